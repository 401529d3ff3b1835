// Makes the harbour of the first map seen and found: an anchor marks it at sea, and its window opens when the
// captain comes in and stays. A new one is shown it once.
#pragma once

#include "engine/Component.h"

class HarborPresence : public Component {
 public:
  void OnFrame() override;
  void OnDestroy() override;

 private:
  static Object& BuildMarker();
  void ShowMarker();
  void OpenOnArrival(double sinceSeen);
  void Introduce(double sinceSeen);

  Ref<Object> marker_;
  bool isExpected_ = false, hasOpened_ = false;
  // All in unscaled time; below 0 while there is nothing to count from.
  double nextCheck_ = 0, seenSince_ = -1;
};
