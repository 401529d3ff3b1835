// While the own ship lies on the ground: who sank it, which the logbook keeps, and the ways back to sea.
#pragma once

#include "common/localization/GameLanguage.h"
#include "engine/Component.h"
#include "ui/UiRect.h"

class PlayerStatsOnline;
class UiButton;
class UiLabel;

class DeathRespawnUI : public Component {
 public:
  static DeathRespawnUI& AddTo(UiRect& hud);

  void OnFrame() override;

 private:
  enum class Where { OnTheMap, AtHarbor };
  void Build();
  void RequestRespawn(Where where);
  void Show(const PlayerStatsOnline& ship);

  Ref<UiRect> root_;
  Ref<UiLabel> reason_;
  Ref<UiButton> sea_, harbor_;
  GameLanguage language_{};  // in which it was built
  double lastAfloat_ = 0;
  double loggedFor_ = -1;  // the lastAfloat_ of the sinking that stands in the logbook
};
