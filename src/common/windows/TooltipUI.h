// One box for each program that tells about what is under the pointer. Elements get it by carrying their
// texts:
//
//   element.object().Add<ItemTooltipTrigger>().SetContent("Gülle", "100 hasar");
#pragma once

#include <string>

#include "common/localization/FollowsLanguage.h"
#include "common/localization/GameLanguage.h"
#include "engine/Routine.h"
#include "ui/UiImage.h"
#include "ui/UiLabel.h"

// On the bars at the lower edge of the screen: what explains one of their buttons stands above them all.
class TooltipsAbove : public Component {};

class TooltipUI : public Component {
 public:
  // Builds it on a canvas, hidden.
  static TooltipUI& AddTo(UiRect& canvas);
  static TooltipUI* Instance();

  // After a short delay; a new request replaces the last. Two blank texts are no request. It follows the
  // pointer, mouse or finger, but stays right of what it must not cover.
  void RequestShow(std::string title, std::string body, UiRect* beside = nullptr,
                   int pointer = PointerEvent::kMouse);
  void Hide();
  // New texts for a box that is seen, and nothing otherwise. Triggers do it when their texts change.
  void RefreshIfShowing(const std::string& title, const std::string& body);
  bool IsVisible() const { return isVisible_; }
  // Where the mouse or a finger is, in pixels.
  static Vec2 PlaceOf(int pointer);

  Vec2 cursorOffset = {18, -18};
  float showDelay = 0.12f;

  void OnDisable() override;
  void OnAfterFrame() override;
  std::string Describe() const override { return isVisible_ ? "shown" : "hidden"; }

 private:
  Routine ShowLater(std::string title, std::string body);
  void Show(const std::string& title, const std::string& body);
  void FollowPointer();
  // For a box there, so that it covers no bar while the pointer is on one.
  Vec2 AboveBars(Vec2 place) const;

  Ref<UiFade> fade_;
  Ref<UiLabel> header_, title_, body_;
  Ref<UiRect> beside_;
  int pointer_ = PointerEvent::kMouse;
  Routine pending_;
  bool isVisible_ = false;
};

// Texts of the game follow the player's language by themselves.
class ItemTooltipTrigger : public FollowsLanguage, public HandlesHover, public ExplainsItself {
 public:
  std::string title, body;
  Ref<UiRect> beside;
  void SetContent(std::string newTitle, std::string newBody);

  void ShowLanguage() override;
  void OnDisable() override;
  void OnPointerEnter(const PointerEvent&) override;
  void OnPointerExit(const PointerEvent&) override { OnDisable(); }
  bool HasHint() const override { return !title.empty() || !body.empty(); }

 private:
  GameLanguage shownIn_{};
  bool isPointedAt_ = false;
};
