// The menus of the top bar: seven buttons, each with a drawer of entries. A window takes its entry by name:
//
//   TopBarDrawers::Offer("LogbookButton", {window, [&window] { window.Toggle(); }});
//
// An entry that nobody has taken is not seen, nor is a menu without entries.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Event.h"
#include "ui/UiCanvas.h"
#include "ui/UiControl.h"

class TopBarDrawers : public Component {
 public:
  static TopBarDrawers& AddTo(UiRect& bar);
  // The entry's button, for those who want to hide it at times. Null where there is no top bar. While
  // `hasNews` says yes, red dots lead there.
  static UiButton* Offer(std::string_view entry, OwnedCall onClick, std::function<bool()> hasNews = {});
  // What one reads beside the drawer while the pointer is on the entry.
  static void Explain(std::string_view entry, std::string title, std::string tip);
  // A sign right of the menus, for a window that is one press away. Null where there is no top bar.
  static UiButton* AddBeside(std::string name, std::string_view icon, OwnedCall onClick);
  // For other windows that lead there. False for an entry that nobody has taken.
  static bool Press(std::string_view entry);

  void CloseAll();

  void OnFrame() override;

 private:
  static UiButton* Find(std::string_view entry);
  struct Menu {
    Ref<UiButton> button;
    Ref<UiRect> drawer;
    Ref<UiFade> fade;
    std::vector<Ref<UiButton>> rows;
    float open = 0;  // 0 to 1
  };
  static constexpr int kNone = -1;

  // As large as the hand needs it that plays now.
  void SizeForHand() const;
  void BuildMenu(UiRect& row, int index);
  void BuildDrawer(Menu& menu, int index);
  void Click(int index);
  // Places the rows that are seen, and gives the drawer its height.
  static void SetOpen(Menu& menu, float open);

  // In the middle of the bar, or further right where that would cover the money. For fingers as much larger
  // as there is room.
  void PlaceRow();

  Ref<UiRect> row_, beside_;
  std::vector<Menu> menus_;
  int current_ = kNone;
  Ref<Object> blocker_;  // closes the drawer wherever else one presses
};
