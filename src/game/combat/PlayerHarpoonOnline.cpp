#include "game/combat/PlayerHarpoonOnline.h"

#include "common/content/Catalogue.h"
#include "common/content/HarpoonDefinition.h"
#include "common/saving/SavedStock.h"

void PlayerHarpoonOnline::Load(int32_t accountId) {
  SavedStock::Load(accountId, "Harpoon_", ContentOf<Catalogue<HarpoonDefinition>>(), inventory);
  if (!ContentOf<Catalogue<HarpoonDefinition>>().IsEmpty())
    selectedHarpoonId = ContentOf<Catalogue<HarpoonDefinition>>()[0].harpoonId;
  SavedStock::LoadChoice(accountId, "SelectedHarpoon", selectedHarpoonId);
}

void PlayerHarpoonOnline::Save(int32_t accountId) {
  SavedStock::Save(accountId, "Harpoon_", ContentOf<Catalogue<HarpoonDefinition>>(), inventory);
  SavedStock::SaveChoice(accountId, "SelectedHarpoon", selectedHarpoonId);
}
