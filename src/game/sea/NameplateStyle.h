// What stands under a ship: the captain's name, title, account number and flag, each in its look. Other
// features put their signs beside them: the text "GuildTag" is there from the start, empty, and so are the
// badges "RankIcon" and "BPIcon". NameplateLayout keeps all in their places.
#pragma once

#include "common/localization/FollowsLanguage.h"

class PlayerShipProfileOnline;
class SpriteRenderer;
class WorldText;

class NameplateStyle : public FollowsLanguage {
 public:
  // Builds the plate below a ship that is being built.
  static void AddTo(Object& ship);
  // A picture by its resource path; empty for none. Does nothing for a ship without a plate.
  static void ShowBadge(const Object& ship, std::string_view badge, const std::string& picture);

  void OnCreate() override;
  void ShowLanguage() override { Refresh(); }

 private:
  WorldText& AddText(const char* name, float size, bool bold);
  std::string TitleLine() const;
  void Refresh();

  PlayerShipProfileOnline* captain_ = nullptr;
  WorldText *name_ = nullptr, *title_ = nullptr, *id_ = nullptr;
  SpriteRenderer* flag_ = nullptr;
};
