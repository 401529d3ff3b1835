// How far the captain sees with the telescopes of his castles.
#pragma once

#include "common/maps/OwnShip.h"
#include "game/islands/PlayerCastleOnline.h"
#include "game/sea/SeaCameraController.h"

class CastleVision : public Component {
 public:
  void OnFrame() override {
    const auto* own = OfOwnShip<PlayerCastleOnline>();
    auto* camera = SeaCameraController::Instance();
    if (own && camera) camera->SetVisionBonusPercent(own->GetValue(CastleStat::VisionPercent));
  }
};
