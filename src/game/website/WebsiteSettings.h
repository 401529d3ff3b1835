// Tells operators, when the server starts, which of their settings for websites name nothing. The server goes
// on without: else only players would notice.
#pragma once

#include "engine/Component.h"

class WebsiteSettings : public Component {
 public:
  void OnStart() override;
};
