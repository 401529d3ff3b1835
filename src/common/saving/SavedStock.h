// A ship's stock in the save store: how much of each record of a catalogue, in a category of its own, such as
// "Ammo_hollow_shot". For the Load and Save of a PlayerModule.
#pragma once

#include <algorithm>

#include "base/Numbers.h"
#include "common/saving/PlayerSaveUtility.h"
#include "net/Synced.h"

namespace SavedStock {

using Stock = SyncedMap<std::string, int32_t>;

inline std::string CategoryOf(std::string_view prefix, std::string_view id) {
  return std::string(prefix) + PlayerSaveUtility::CleanKey(id);
}

// A stock that was never saved stays as the ship was built with it. What a new captain bought ashore comes on
// top of that.
template <class Catalogue>
void Load(int32_t accountId, std::string_view prefix, const Catalogue& catalogue, Stock& stock) {
  const auto isSaved = [&](const auto& each) {
    return PlayerSaveUtility::HasKey(accountId, CategoryOf(prefix, Catalogue::IdOf(each)));
  };
  if (std::ranges::none_of(catalogue, isSaved)) return;
  // Also a first voyage that a crash has ended: what the ship began with is among what was saved.
  if (PlayerSaveUtility::HasSailedBefore(accountId) || PlayerSaveUtility::HasKey(accountId, prefix))
    stock.Clear();
  for (const auto& each : catalogue) {
    const std::string& id = Catalogue::IdOf(each);
    const int32_t count = PlayerSaveUtility::LoadInt(accountId, CategoryOf(prefix, id));
    const int32_t* aboard = stock.Find(id);
    if (count > 0) stock.Set(id, SaturatingAdd(aboard ? *aboard : 0, count));
  }
}

template <class Catalogue>
void Save(int32_t accountId, std::string_view prefix, const Catalogue& catalogue, const Stock& stock) {
  PlayerSaveUtility::SaveInt(accountId, prefix, 1);
  for (const auto& each : catalogue) {
    const int32_t* count = stock.Find(Catalogue::IdOf(each));
    PlayerSaveUtility::SaveInt(accountId, CategoryOf(prefix, Catalogue::IdOf(each)), count ? *count : 0);
  }
  // What the designers have taken from the catalogue may come back.
  for (const auto& [id, count] : stock) PlayerSaveUtility::SaveInt(accountId, CategoryOf(prefix, id), count);
}

// The kind that the captain has chosen; none is as if nothing was ever saved.
inline void LoadChoice(int32_t accountId, std::string_view category, Synced<std::string>& choice) {
  if (std::string saved = PlayerSaveUtility::LoadString(accountId, category); !saved.empty())
    choice = std::move(saved);
}
inline void SaveChoice(int32_t accountId, std::string_view category, const std::string& choice) {
  if (!choice.empty()) PlayerSaveUtility::SaveString(accountId, category, choice);
}

}  // namespace SavedStock
