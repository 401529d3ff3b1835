#include "game/combat/PlayerHarpoonOnline.h"

#include "common/content/Catalogues.h"
#include "common/saving/SavedStock.h"

void PlayerHarpoonOnline::Load(int32_t accountId) {
  SavedStock::Load(accountId, "Harpoon_", Content().harpoons, inventory);
  if (!Content().harpoons.IsEmpty()) selectedHarpoonId = Content().harpoons[0].harpoonId;
  SavedStock::LoadChoice(accountId, "SelectedHarpoon", selectedHarpoonId);
}

void PlayerHarpoonOnline::Save(int32_t accountId) {
  SavedStock::Save(accountId, "Harpoon_", Content().harpoons, inventory);
  SavedStock::SaveChoice(accountId, "SelectedHarpoon", selectedHarpoonId);
}
