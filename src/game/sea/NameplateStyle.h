// What stands under a ship: the captain's name, guild, title, account number, flag and ranks, each in its
// look. NameplateLayout keeps all in their places.
#pragma once

#include "common/localization/FollowsLanguage.h"

class PlayerGuildOnline;
class PlayerShipProfileOnline;
class SpriteRenderer;
class WorldText;

class NameplateStyle : public FollowsLanguage {
 public:
  // Builds the plate below a ship that is being built.
  static void AddTo(Object& ship);

  void OnCreate() override;
  void ShowLanguage() override { Refresh(); }
  // The wide line that tells of the captain's bounty. Null for who has none.
  const WorldText* WantedLine() const;

 private:
  WorldText& AddText(const char* name, float size, bool bold);
  // Shows the rank of that kind, also when it changes.
  template <class Rank>
  void AddBadge(const char* name);
  std::string TitleLine() const;
  void Refresh();
  void ShowGuild(const PlayerGuildOnline& guild);

  PlayerShipProfileOnline* captain_ = nullptr;
  WorldText *name_ = nullptr, *guildTag_ = nullptr, *title_ = nullptr, *id_ = nullptr;
  SpriteRenderer* flag_ = nullptr;
};
