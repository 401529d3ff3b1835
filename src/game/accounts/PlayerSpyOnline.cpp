#include "game/accounts/PlayerSpyOnline.h"

#include <algorithm>
#include <cmath>

#include "base/Format.h"
#include "base/Text.h"
#include "common/PlayerText.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/localization/ServerTextTranslator.h"
#include "common/maps/MapGridLayout.h"
#include "common/maps/OnlineSeaMap.h"
#include "common/windows/RewardMessageUI.h"
#include "engine/Clock.h"
#include "engine/Object.h"
#include "engine/Scene.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/combat/ShipAttackPower.h"
#include "game/economy/PlayerCannonInventoryOnline.h"
#include "game/economy/PlayerPirateInventoryOnline.h"
#include "game/economy/PlayerShipInventoryOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/islands/PlayerCastleOnline.h"
#include "game/npc/PlayerBonusMapOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/social/PlayerGuildOnline.h"

namespace {

constexpr size_t kLongestSearch = 32;

using Face = PlayerShipProfileOnline;

// An account's number means that account, whatever others call themselves. Of several with one name, the
// first that may be found.
Face* FindCaptain(Scene& scene, std::string_view text, bool (*mayBeFound)(const Face&)) {
  const auto captains = scene.All<Face>();
  const auto account = std::ranges::find_if(captains, [text](const Face* each) {
    return each->accountId > 0 && FormatNumber(each->accountId.Get()) == text;
  });
  if (account != captains.end()) return mayBeFound(**account) ? *account : nullptr;
  const auto named = std::ranges::find_if(captains, [&](const Face* each) {
    return EqualIgnoreCase(each->playerName.Get(), text) && mayBeFound(*each);
  });
  return named == captains.end() ? nullptr : *named;
}

bool IsAfloat(const Face& captain) {
  const auto* stats = captain.object().Get<PlayerStatsOnline>();
  return !(stats && stats->isDead);
}

bool IsAnybody(const Face&) {
  return true;
}

void AddAttack(const Object& ship, CaptainProfileData& data) {
  const auto power = ShipAttackPower::Compute(ship);
  if (power.ammo) data.ammoId = power.ammo->ammoId;
  if (!power.anyCannon) return;
  data.attack = power.damage;
  data.bestRange = power.bestRange;
  data.worstRange = power.worstRange;
  data.bestReload = power.bestReload;
  data.worstReload = power.worstReload;
}

void AddEquipment(const Object& ship, CaptainProfileData& data) {
  const auto list = [](const auto& equipped, std::vector<std::string>& ids, std::vector<int32_t>& counts) {
    auto equipment = ListEquipment(equipped.Get());
    ids = std::move(equipment.ids);
    counts = std::move(equipment.counts);
  };
  if (const auto* cannons = ship.Get<PlayerCannonInventoryOnline>()) {
    data.maxCannons = cannons->CurrentMaxEquippedCannons();
    list(cannons->equippedCannons, data.cannonIds, data.cannonCounts);
  }
  if (const auto* sails = ship.Get<PlayerShipInventoryOnline>()) {
    list(sails->equippedSails, data.sailIds, data.sailCounts);
  }
  if (const auto* pirates = ship.Get<PlayerPirateInventoryOnline>()) {
    list(pirates->equippedPirates, data.pirateIds, data.pirateCounts);
  }
}

CaptainProfileData ServerBuildProfile(const PlayerShipProfileOnline& profile) {
  const Object& ship = profile.object();
  CaptainProfileData data{.name = profile.playerName, .accountId = profile.accountId};
  if (const auto* level = ship.Get<PlayerLevelOnline>()) data.level = level->currentLevel;
  if (const auto* stats = ship.Get<PlayerStatsOnline>()) {
    data.eliteLevel = stats->eliteLevel;
    data.maxHp = stats->maxHp;
  }
  if (const auto* guild = ship.Get<PlayerGuildOnline>(); guild && guild->guildId >= 1)
    data.guildTag = guild->guildTag;
  if (const auto* skins = ship.Get<PlayerShipSkinOnline>()) {
    if (const auto* skin = skins->GetSkin(skins->selectedSkinId)) data.skinName = skin->skinName;
  }
  if (const auto* buffs = ship.Get<PlayerTimedBuffOnline>()) data.gunner = buffs->hasGunnerSupport;
  if (const auto* bonusMaps = ship.Get<PlayerBonusMapOnline>())
    data.mapDamage = bonusMaps->DamageBonusPercent();
  data.castleDamage = PlayerCastleOnline::Get(ship, CastleStat::DamagePercent);
  AddAttack(ship, data);
  AddEquipment(ship, data);
  return data;
}

}  // namespace

// ---- Spying

void PlayerSpyOnline::CmdSpyTarget(std::string searchText) {
  const auto refuse = [this](std::string message) {
    ToOwner<&PlayerSpyOnline::TargetSpyResult>(false, std::move(message));
  };
  if (IsBlank(searchText)) return refuse(HudUi::Pack("ID veya nick yaz.", "Enter an ID or a name."));
  const double now = Clock::Current().NetworkTime();
  if (now < nextSpyAllowed_) return refuse(L("SPY_TOO_FAST", "Çok hızlı. Biraz bekle."));
  nextSpyAllowed_ = now + 1;

  auto* wallet = Sibling<PlayerWalletOnline>();
  if (!wallet) return refuse(L("SPY_WALLET_NOT_FOUND", "Cüzdan bulunamadı."));
  if (spyPearlCost < 1) return refuse(L("SPY_FEE_CANNOT_BE_ZERO", "Casus ücreti 0 olamaz."));
  if (wallet->pearl < spyPearlCost) {
    return refuse(
        FormatOrRaw(L("SPY_NOT_ENOUGH_PEARL", "Yetersiz inci. Casus bedeli: {0} İnci."), spyPearlCost));
  }
  const auto* target = FindCaptain(scene(), Trim(searchText), IsAfloat);
  if (!target) return refuse(L("SPY_PLAYER_NOT_FOUND", "Oyuncu bulunamadı."));
  if (&target->object() == &object()) return refuse(L("SPY_CANNOT_SPY_SELF", "Kendini casuslayamazsın."));

  wallet->ServerSetCurrencies(wallet->gold, wallet->pearl - spyPearlCost);
  const std::string& name = target->playerName.Get();
  const Sighting there =
      PlayerStealthOnline::ServerWhereabouts(target->object(), PlayerStealthOnline::Asker::Confidant);
  ToOwner<&PlayerSpyOnline::TargetSpyFound>(IsBlank(name) ? "Oyuncu" : name, there.MapCode(),
                                            GetTargetMapCoordinate(there));
}

std::string PlayerSpyOnline::GetTargetMapCoordinate(const Sighting& target) const {
  const auto* grid = MapGridLayout::Instance();
  const auto* sea = grid ? grid->GetMap(target.mapNumber, target.mapLayer) : nullptr;
  if (!sea && grid) {
    const Rect bounds = grid->GetMapBounds(target.mapNumber, target.mapLayer);
    if (bounds.Width() > 1 && bounds.Height() > 1) {
      return GetCoordinateFromBounds(target.place, bounds, minColumn, maxColumn, minRow, maxRow);
    }
  }
  if (!sea) sea = OnlineSeaMap::Instance();
  return sea ? ReplaceAll(sea->GetCoordText(target.place), "/", " ") : "?? ??";
}

std::string PlayerSpyOnline::GetCoordinateFromBounds(Vec2 position, const Rect& bounds, int32_t minColumn,
                                                     int32_t maxColumn, std::string_view minRow,
                                                     std::string_view maxRow) {
  // `way` goes from 0 at the first of them to 1 behind the last.
  const auto pick = [](float way, float size, int32_t first, int32_t last) {
    const float share = size == 0 ? 0 : std::clamp(way / size, 0.0f, 1.0f);
    return std::min(first + static_cast<int32_t>(std::floor(share * static_cast<float>(last - first + 1))),
                    last);
  };
  const int32_t column = pick(position.x - bounds.min.x, bounds.Width(), minColumn, maxColumn);
  const int32_t row = pick(bounds.max.y - position.y, bounds.Height(), OnlineSeaMap::RowToIndex(minRow),
                           OnlineSeaMap::RowToIndex(maxRow));
  return Format("{0} {1}", column, OnlineSeaMap::IndexToRow(row));
}

void PlayerSpyOnline::TargetSpyResult(bool, std::string message) {
  Tell(message);
}

void PlayerSpyOnline::TargetSpyFound(std::string name, std::string mapCode, std::string place) {
  Tell(HudUi::Finished(FormatOrRaw(L("SPY_RESULT_LOCATION", "{0} konumu: {1} {2}"), name,
                                   PlayerBonusMapOnline::MapTitle(mapCode), place)));
}

void PlayerSpyOnline::Tell(const std::string& answer) {
  spyAnswered.Raise(ServerTextTranslator::Translate(answer));
  RewardMessageUI::Notify(answer);
}

// ---- Profiles

void PlayerSpyOnline::CmdRequestCaptainProfile(std::string searchText) {
  const std::string text = PlayerText(searchText, kLongestSearch);
  const auto* target =
      text.empty() ? Sibling<PlayerShipProfileOnline>() : FindCaptain(scene(), text, IsAnybody);
  if (target)
    ToOwner<&PlayerSpyOnline::TargetCaptainProfile>(true, "", ServerBuildProfile(*target));
  else
    ToOwner<&PlayerSpyOnline::TargetCaptainProfile>(false, L("SPY_PLAYER_NOT_FOUND", "Oyuncu bulunamadı."),
                                                    CaptainProfileData{});
}

void PlayerSpyOnline::TargetCaptainProfile(bool ok, std::string error, CaptainProfileData data) {
  profileReceived.Raise(ok, ServerTextTranslator::Translate(error), data);
}
