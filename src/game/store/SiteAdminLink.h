// The game's link to its website.
#pragma once

#include <string_view>

class SiteAdminLink {
 public:
  // Takes one purchase record for the website. Without a running link there is nothing to do.
  static void EnqueuePurchase(std::string_view) {}
};
