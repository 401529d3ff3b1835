// Shows the sea in a smaller, framed window in the middle of a large screen, for players who like it as it
// was. The interface keeps the whole screen.
#pragma once

#include <span>
#include <string>

#include "engine/Component.h"
#include "ui/UiCanvas.h"

class ScreenFrameManager : public Component {
 public:
  static constexpr int kNone = -1;
  struct FrameOption {
    Rect cameraViewport;       // as parts of the screen
    std::string Size() const;  // on this one, in pixels: "1024x768"
  };
  static std::span<const FrameOption> Options();

  static void AddTo(Scene& scene);
  // The player's choice: kNone, or a number of an option.
  static int Chosen();
  // Any other number is kNone.
  static void ApplyFrame(int index);

  // Until the next choice; photos are taken without a frame.
  void Show(int index);

  void OnStart() override { Show(Chosen()); }

 private:
  void Build(const Rect& viewport);

  Ref<UiCanvas> frame_;
};
