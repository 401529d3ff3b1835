// What the windows of groups, friends and duels share: they lie beside the sea while one sails on, have a
// field for another captain's name or number, and a line that says how the last request went.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "common/windows/KitWindow.h"

struct GroupNoticeMsg;

class SocialWindow : public KitWindow {
 public:
  bool IsMenu() const override { return false; }
  void OnCreate() override;

 protected:
  // Whether the line shows that notice.
  virtual bool Concerns(std::string_view noticeKey) const = 0;
  // Every few seconds while the window is open: what others do changes the lists.
  virtual void AskForNews() {}
  void OnOpened() override { nextQuestion_ = 0; }
  void Tick() override;

  // ---- For the content. The field stands on top, `right` before the edge; below it the line
  UiTextField& AddField(UiRect& body, const std::string& hint, float right,
                        std::function<void()> onEnter = {});
  // What is written there, once: the field is empty then.
  static std::string Take(UiTextField& field);
  void AddStatus(UiRect& body, float y);

  // A captain in a list: his name with his number, and at the right where he is.
  struct Person {
    Ref<UiRect> row;
    Ref<UiLabel> name, place;
    int32_t account = 0;
  };
  // What else the row holds stands in its last `right` units.
  static Person AddPerson(UiRect& row, float right);
  static std::string NameText(std::string_view name, int32_t account, std::string_view color = {},
                              std::string_view more = {});
  static std::string MapText(std::string_view mapCode);
  static UiButton& AddRemove(UiRect& row, OwnedCall onClick);

 private:
  Ref<UiLabel> status_;
  double statusUntil_ = 0, nextQuestion_ = 0;
};
