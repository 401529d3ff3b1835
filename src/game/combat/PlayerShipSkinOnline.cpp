#include "game/combat/PlayerShipSkinOnline.h"

#include <fmt/ranges.h>

#include <algorithm>

#include "base/Numbers.h"
#include "base/Text.h"
#include "common/content/Catalogue.h"
#include "common/content/ShipSkinDefinition.h"
#include "common/saving/PlayerSaveUtility.h"

const ShipSkinDefinition* PlayerShipSkinOnline::GetSkin(int32_t skinId) {
  return ContentOf<Catalogue<ShipSkinDefinition>>().Find(skinId);
}

void PlayerShipSkinOnline::ServerUnlockSpecialSkin(int32_t skinId) {
  ServerLoadFirst();
  if (std::ranges::find(unlockedSpecialSkins.Get(), skinId) != unlockedSpecialSkins.Get().end()) return;
  unlockedSpecialSkins.Add(skinId);
  ServerSave();
}

void PlayerShipSkinOnline::Load(int32_t accountId) {
  unlockedSpecialSkins.Clear();
  const std::string ids = PlayerSaveUtility::LoadString(accountId, "SpecialSkins");
  for (const std::string_view id : Split(ids, ',')) {
    if (const auto skinId = ParseInt(id); skinId > 0) unlockedSpecialSkins.Add(*skinId);
  }
}

void PlayerShipSkinOnline::Save(int32_t accountId) {
  PlayerSaveUtility::SaveString(accountId, "SpecialSkins",
                                fmt::format("{}", fmt::join(unlockedSpecialSkins.Get(), ",")));
}
