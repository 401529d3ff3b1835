// What stands under a captain's ship: name, guild, title and account number, each in its look, and whatever
// other features add. NameplateLayout keeps all in their places.
//
//   if (NameplateLayout* plate = NameplateStyle::Of(ship)) plate->AddBadge("Rank", …);
#pragma once

#include "common/localization/FollowsLanguage.h"

class NameplateLayout;
class PlayerGuildOnline;
class PlayerShipProfileOnline;
class WorldText;

class NameplateStyle : public FollowsLanguage {
 public:
  // Of a ship that is being built: whoever asks first makes it. Null where nobody looks at it.
  static NameplateLayout* Of(Object& ship);

  void OnCreate() override;
  void ShowLanguage() override { Refresh(); }
  // The wide line that tells of the captain's bounty. Null for who has none.
  const WorldText* WantedLine() const;

 private:
  WorldText& AddText(const char* name, float size, bool bold);
  std::string TitleLine() const;
  void Refresh();
  void ShowGuild(const PlayerGuildOnline& guild);

  PlayerShipProfileOnline* captain_ = nullptr;
  WorldText *name_ = nullptr, *guildTag_ = nullptr, *title_ = nullptr, *id_ = nullptr;
};
