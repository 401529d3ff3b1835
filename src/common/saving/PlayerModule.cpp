/*
 * Loads each module once and spares the disk when changes come quickly. ServerSaveSoon raises a
 * flag and starts one timer; a ServerSave in the meantime lowers the flag, and the timer then
 * finds nothing to do.
 */
#include "common/saving/PlayerModule.h"

#include <algorithm>
#include <utility>

#include "common/Captain.h"
#include "common/saving/PlayerSaveUtility.h"
#include "engine/Object.h"

namespace {

constexpr double kLatestSave = 3;

}  // namespace

bool PlayerModule::AreAllLoaded(const Object& ship) {
  return std::ranges::all_of(ship.GetAllBelow<PlayerModule>(Object::Which::All), &PlayerModule::IsLoaded);
}

void PlayerModule::ServerLoad(int32_t accountId) {
  if (isLoaded_) return;
  Load(accountId);
  isLoaded_ = true;
}

void PlayerModule::ServerLoadFirst() {
  if (const int32_t account = Captain::AccountToSave(object())) ServerLoad(account);
}

// The flag falls even when nothing may be written, so a later ServerSaveSoon can start a new
// timer.
void PlayerModule::ServerSave() {
  isSaveDue_ = false;
  const int32_t account = Captain::AccountToSave(object());
  if (!isLoaded_ || account == 0) return;
  Save(account);
  PlayerSaveUtility::Flush(account);
}

void PlayerModule::ServerSaveSoon() {
  if (std::exchange(isSaveDue_, true)) return;
  After(kLatestSave, [this] {
    if (isSaveDue_) ServerSave();
  });
}
