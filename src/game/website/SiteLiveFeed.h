// Shows the operator's website the server as it is: every 5 s its state, who sails where, and what the trail
// has recorded since. While more of that waits than it takes at once, the rest follows each second.
#pragma once

#include <cstdint>
#include <string>

#include "engine/Component.h"
#include "engine/Routine.h"

class SiteLiveFeed : public Component {
 public:
  void OnStart() override;

 private:
  Routine Tell();
  Routine TellNews(std::string key);
  Routine TellNext(std::string key);

  Routine telling_;
  int64_t lastEventId_ = -1;  // that the website has; −1 for none
  bool hasMore_ = false;      // may be: the last that it took was full
  int failures_ = 0;
};
