// For whoever looks for a fault in the tiles of the sea: tells in the log which one was clicked, where its
// middle is, and whether something solid lies on it. Add it to any object of the scene.
#pragma once

#include "engine/Component.h"

class Camera;

class IsoGridDebugTester : public Component {
 public:
  Ref<Camera> camera;  // else the main one

  void OnFrame() override;
};
