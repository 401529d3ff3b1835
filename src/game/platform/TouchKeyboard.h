// Keys on the screen, for text fields that were chosen with a finger. A line over them shows what one writes,
// wherever the field is. They have the letters of the player's language; a finger that stays on one finds its
// accents in all languages above it.
#pragma once

#include <string>
#include <string_view>

#include "engine/Program.h"
#include "ui/PointerEvent.h"
#include "ui/UiLabel.h"

class TouchKeyboard : public Component {
 public:
  static void Start(Program& program);
  static bool IsOpen();

  void OnAfterFrame() override;

 private:
  enum class Page { Small, Capitals, Signs };
  void Show(Page page);
  float AwayFromField() const;
  void AddKey(UiRect& row, std::string label, float width, std::string key, std::string text);
  void AddPageKey(UiRect& row, std::string label, Page page);
  void Press(const std::string& key, const std::string& text);
  void Finish();

  void FollowFinger();
  void ShowAccents();
  void PressAccent(const std::string& accent);

  Page page_ = Page::Small;
  Ref<UiRect> board_, accents_;
  Ref<UiLabel> line_;
  // The letter that was pressed last, by which finger, when and where.
  struct Letter {
    std::string text;
    int finger = PointerEvent::kMouse;
    double since = 0;
    Vec2 at;
    std::string before;  // what stood in the field
    bool repeats = false;
  } letter_;
};
