// The program's picture: the world as the main camera sees it, and the interface over it, as one draw list.
// It is the same with and without a graphics device. A window wants one in each frame; where there is none,
// it is made when somebody asks for it.
#pragma once

#include <functional>
#include <string>

#include "engine/Event.h"
#include "render/DrawList.h"

class Picture {
 public:
  Picture();
  static Picture& Current();

  // Of the latest frame.
  const DrawList& list();
  // There is a window. Without one nothing needs to be ready for the screen.
  bool IsSeen() const { return ready.HasSubscribers(); }

  // The interface adds itself here, with DrawPass::Interface.
  Event<DrawList&> drawInterface;
  // The list is complete and in order. A window hears it in each frame.
  Event<const DrawList&> ready;

  // For the settings; the window follows from the next frame on.
  bool isFullScreen = false;
  bool isSynchronised = true;  // with the screen: no picture is torn
  // Set anew in each frame in which the mouse is over something to aim at.
  bool isAiming = false;

  // The latest picture as pixels, for photos. Null without a graphics device.
  TexturePtr Capture() const { return capture ? capture() : nullptr; }
  std::function<TexturePtr()> capture;  // set by the device
  // For films: takes the next picture that is shown, once. It comes some pictures later, because nobody waits
  // for the device.
  std::function<void(TexturePtr)> film;

 private:
  void Compose();

  DrawList list_;
  bool isDue_ = false;
};

// The bytes of a PNG file. Callable on a worker thread.
std::string EncodePng(const Texture& texture);
