// The sea without the interface: F2 enters and leaves, F3 takes a photo, H hides names, hit points and
// rings too.
#pragma once

#include <set>
#include <vector>

#include "engine/Ref.h"
#include "engine/Routine.h"
#include "ui/UiCanvas.h"

class Program;
class UiLabel;

class PhotoMode : public Component {
 public:
  // From the first scene on.
  static void Start(Program& program);

  bool IsActive() const { return isActive_; }

  void OnFrame() override;
  void OnAfterFrame() override;

 private:
  void Switch(bool on);
  void HideNames(bool hidden);
  void HideNewNames();
  void BuildHint();
  void ShowHint();
  void Say(std::string message);
  Routine TakePhoto();

  bool isActive_ = false, namesHidden_ = false;
  std::vector<Ref<UiCanvas>> hiddenCanvases_;
  std::set<Ref<Object>> hiddenNames_;  // and all else that only tells something
  Ref<UiCanvas> hintCanvas_;
  Ref<UiLabel> hint_, toast_;
  double toastUntil_ = 0;
  Routine photo_;
};
