#include "game/combat/PlayerBoardingOnline.h"

#include <algorithm>
#include <cmath>

#include "base/Format.h"
#include "base/Json.h"
#include "base/Numbers.h"
#include "common/content/Catalogue.h"
#include "common/content/PlayerShipTemplate.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/HarborZone.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/MapRulesOnline.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/saving/TrailData.h"
#include "common/windows/RewardMessageUI.h"
#include "engine/Clock.h"
#include "engine/ProgramLocal.h"
#include "engine/Scene.h"
#include "game/combat/CombatRange.h"
#include "game/combat/Combatant.h"
#include "game/economy/PlayerPirateInventoryOnline.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/islands/PlayerCastleOnline.h"
#include "game/progression/TrophyBonusManager.h"
#include "game/social/DuelManager.h"
#include "game/social/PlayerGuildOnline.h"
#include "net/Network.h"

using Kind = Combatant::Kind;

namespace {

constexpr double kImmunitySeconds = 3600, kCooldownSeconds = 15;
constexpr float kBeside = 12;  // so near is a ship that he can mean without aiming at it

float DistanceBetween(const Object& one, const Object& other) {
  return CombatRange::Distance(one.position().Flat(), other.position().Flat());
}

int64_t PowerOf(const Object& ship) {
  const auto* pirates = ship.Get<PlayerPirateInventoryOnline>();
  return pirates ? pirates->BoardingPower() : 0;
}

// The weaker side loses everybody, the stronger one as much strength.
int32_t KillPirates(Object& ship, int64_t power, int64_t againstPower) {
  auto* pirates = ship.Get<PlayerPirateInventoryOnline>();
  if (!pirates || power < 1) return 0;
  return pirates->ServerKillEquipped(static_cast<float>(std::min(power, againstPower)) /
                                     static_cast<float>(power));
}

}  // namespace

Event<const PlayerBoardingOnline::Boarding&>& PlayerBoardingOnline::CaptainBoarded() {
  static const ProgramLocal<Event<const Boarding&>> boarded;
  return *boarded;
}

Event<Object&>& PlayerBoardingOnline::NpcBoarded() {
  static const ProgramLocal<Event<Object&>> boarded;
  return *boarded;
}

// ---- Who can be boarded. The same on both sides, so that the button tells the truth

PlayerBoardingOnline::Obstacle PlayerBoardingOnline::ObstacleTo(const Combatant& target) const {
  const PlayerShipTemplate& rules = ContentOf<PlayerShipTemplate>();
  const Object& ship = target.object();
  const auto* own = Sibling<Combatant>();
  const auto* location = Sibling<MapLocationOnline>();
  const bool isNpc = target.kind() == Kind::NpcShip;
  if (&ship == &object() || !own || own->currentHp < 1 || target.currentHp < 1 || target.maxHp < 1 ||
      !location || !location->IsSameMap(ship.Get<MapLocationOnline>()) ||
      !(isNpc ? target.EffectiveRemainingHp() > 0
              : target.kind() == Kind::CaptainsShip && !PlayerStealthOnline::IsHidden(ship)))
    return Obstacle::NothingThere;
  if (PowerOf(object()) < 1) return Obstacle::NoPirates;
  if (HarborZone::Contains(object())) return Obstacle::Harbour;
  const bool mayFightHere = isNpc ? !MapRulesOnline::IsSpecialMap(location->mapNumber, location->mapLayer)
                                  : MapRulesOnline::IsPvpMap(location->mapNumber, location->mapLayer);
  if (!mayFightHere) return Obstacle::Map;
  const double now = Clock::Current().NetworkTime();
  if (!isNpc) {
    if (PlayerGuildOnline::AreFleetMates(object(), ship) || DuelManager::AreDueling(object(), ship))
      return Obstacle::Company;
    const auto* theirs = ship.Get<PlayerBoardingOnline>();
    if (theirs && now - theirs->lastBoardedTime < kImmunitySeconds) return Obstacle::BoardedLately;
  }
  if (now < (isNpc ? nextNpcBoardTime : nextCaptainBoardTime)) return Obstacle::Rest;
  const float share = static_cast<float>(target.currentHp) / static_cast<float>(target.maxHp);
  if (share > rules.boardingHpThreshold) return Obstacle::Hull;
  return DistanceBetween(object(), ship) > rules.boardingRange ? Obstacle::Distance : Obstacle::None;
}

Combatant* PlayerBoardingOnline::Nearest(const std::function<bool(Obstacle)>& counts) const {
  Combatant* nearest = nullptr;
  float least = 0;
  for (Combatant* each : scene().All<Combatant>()) {
    if (!counts(ObstacleTo(*each))) continue;
    const float distance = DistanceBetween(object(), each->object());
    if (!nearest || distance < least) {
      nearest = each;
      least = distance;
    }
  }
  return nearest;
}

Combatant* PlayerBoardingOnline::FindBoardTarget() const {
  return Nearest([](Obstacle obstacle) { return obstacle == Obstacle::None; });
}

void PlayerBoardingOnline::TryBoard(const Combatant* aim) {
  if (const Combatant* target = FindBoardTarget())
    return ToServer<&PlayerBoardingOnline::CmdAttemptBoard>(NetworkRef::To(*target));
  // He means the ship that he aims at, else the one beside him that is no friend's.
  if (!aim || ObstacleTo(*aim) == Obstacle::NothingThere) {
    aim = Nearest([](Obstacle each) { return each != Obstacle::NothingThere && each != Obstacle::Company; });
    if (aim && DistanceBetween(object(), aim->object()) > kBeside) aim = nullptr;
  }
  RewardMessageUI::Notify(WhatIsMissing(aim));
}

std::string PlayerBoardingOnline::WhatIsMissing(const Combatant* target) const {
  if (PowerOf(object()) < 1) {
    return HudUi::L(
        "Güvertende korsan yok. Satın al: Market → Mürettebat.\nKuşan: Gemi Paneli → Depo → Korsanlar.",
        "You have no pirates on deck. Buy them: Market → Crew.\nEquip them: Ship Panel → Depot → Pirates.");
  }
  switch (target ? ObstacleTo(*target) : Obstacle::NothingThere) {
    case Obstacle::Harbour:
      return HudUi::L("Limanda gemi ele geçirilemez. Önce denize açıl.",
                      "Ships cannot be boarded in the harbor. Put to sea first.");
    case Obstacle::Map:
      return HudUi::L("Bu gemi bu haritada ele geçirilemez.", "This ship cannot be boarded on this map.");
    case Obstacle::Company:
      return HudUi::L("Filondan birini ya da düello rakibini ele geçiremezsin.",
                      "You cannot board a ship of your guild or your opponent in a duel.");
    case Obstacle::BoardedLately:
      return HudUi::L("Bu gemi son bir saat içinde ele geçirildi. Yeniden ele geçirmek için bekle.",
                      "This ship was boarded within the last hour. Wait before you board it again.");
    case Obstacle::Rest: {
      const double ready = target->kind() == Kind::NpcShip ? nextNpcBoardTime : nextCaptainBoardTime;
      return Format(HudUi::L("Korsanların dinleniyor: {0} saniye sonra yeniden deneyebilirsin.",
                             "Your pirates are resting: you can try again in {0} seconds."),
                    std::ceil(ready - Clock::Current().NetworkTime()));
    }
    case Obstacle::Hull:
      return Format(HudUi::L("Bu gemi henüz ele geçirilemez: canı en fazla {0} olmalı.",
                             "This ship cannot be boarded yet: its hull must be at {0} or less."),
                    HudUi::Percent(Decimal(ContentOf<PlayerShipTemplate>().boardingHpThreshold * 100)));
    case Obstacle::Distance:
      return HudUi::L("Bu gemi çok uzakta: ele geçirmek için tam üstüne sür.",
                      "This ship is too far away: sail right into it to board it.");
    default:
      return HudUi::L("Yakınında ele geçirebileceğin bir gemi yok.", "There is no ship near you to board.");
  }
}

// ---- The fight

void PlayerBoardingOnline::CmdAttemptBoard(NetworkRef aim) {
  const NetworkIdentity* seen = aim.SeenBy(connection());
  auto* target = seen ? seen->object().Get<Combatant>() : nullptr;
  if (!target || ObstacleTo(*target) != Obstacle::None) return;
  // Whoever is boarded can answer.
  if (auto* stealth = Sibling<PlayerStealthOnline>()) stealth->ServerBreakInvisible();
  target->kind() == Kind::NpcShip ? BoardNpc(*target) : BoardCaptain(*target);
}

void PlayerBoardingOnline::BoardCaptain(Combatant& target) {
  Object& victim = target.object();
  const int64_t attack = PowerOf(object());
  int64_t defence = PowerOf(victim);
  const float castle = PlayerCastleOnline::Get(victim, CastleStat::BoardingDefensePercent);
  if (castle > 0) defence = RoundHalfEven<int64_t>((castle / 100.0 + 1) * static_cast<double>(defence));
  const int32_t lost = KillPirates(object(), attack, defence),
                victimLost = KillPirates(victim, defence, attack);

  const std::string name = Sibling<Combatant>()->FighterName(), victimsName = target.FighterName();
  const bool hasSucceeded = attack > defence;
  const int64_t gold = hasSucceeded ? StealGold(victim, victimsName) : 0;
  auto* theirs = victim.Get<PlayerBoardingOnline>();
  if (hasSucceeded) {
    ActivityLog::Event(this, "pvp.boarding", Format("Gemiye çıktı: {0} ({1} altın aldı)", victimsName, gold),
                       AuditSeverity::Notice, TrailData({{"target", victimsName}, {"gold", gold}}));
    if (theirs) theirs->lastBoardedTime = Clock::Current().NetworkTime();
  } else {
    nextCaptainBoardTime = Clock::Current().NetworkTime() + kCooldownSeconds;
  }
  CaptainBoarded().Raise({object(), victim, gold, hasSucceeded});
  Tell({hasSucceeded ? Outcome::Boarded : Outcome::Failed, victimsName, gold, lost});
  if (theirs) theirs->Tell({hasSucceeded ? Outcome::WasBoarded : Outcome::Defended, name, gold, victimLost});
}

int64_t PlayerBoardingOnline::StealGold(Object& victim, const std::string& victimsName) {
  auto* own = Sibling<PlayerWalletOnline>();
  auto* theirs = victim.Get<PlayerWalletOnline>();
  if (!own || !theirs) return 0;
  const double all = static_cast<double>(theirs->gold);
  const float share =
      Clamp01(ContentOf<PlayerShipTemplate>().stealPercent +
              TrophyBonusManager::GetBonusPercent(object(), TrophyStat::BoardingStealBonusPercent) / 100);
  int64_t gold = RoundHalfEven<int64_t>(double{share} * all);
  const float castle = PlayerCastleOnline::Get(object(), CastleStat::BoardingGoldPercent);
  if (castle > 0) gold = RoundHalfEven<int64_t>((castle / 100.0 + 1) * static_cast<double>(gold));
  gold = std::min(gold, theirs->gold.Get());
  // Not by Coffer::Move: the trail of each names the other.
  PlayerSaveUtility::SaveTogether([&] {
    {
      const auto context =
          ActivityLog::Context("boarding", "saldıran: " + Sibling<Combatant>()->FighterName());
      if (!theirs->ServerSpendGold(gold)) gold = 0;
    }
    const auto context = ActivityLog::Context("boarding", "hedef: " + victimsName);
    own->ServerAddGold(gold);
  });
  return gold;
}

void PlayerBoardingOnline::BoardNpc(Combatant& target) {
  const PlayerShipTemplate& rules = ContentOf<PlayerShipTemplate>();
  const std::string name = target.FighterName(), trailName = target.TrailName();
  const auto reward = target.RewardForBoarders();
  if (!reward) return Tell({Outcome::NpcNotBoardable, name});

  nextNpcBoardTime = Clock::Current().NetworkTime() + kCooldownSeconds;
  const int32_t hpPerPower = std::max(1, rules.npcHpPerDefensePower);
  const int64_t attack = PowerOf(object()),
                defence = (int64_t{target.currentHp} + hpPerPower - 1) / hpPerPower;
  const int32_t lost = KillPirates(object(), attack, defence);
  if (defence >= attack) return Tell({Outcome::NpcFailed, name, 0, lost});

  target.ServerTakeDamage(target.currentHp, &identity());
  const auto gold = RoundHalfEven<int64_t>(static_cast<double>(*reward) * double{rules.npcBoardingLootBonus});
  if (auto* wallet = Sibling<PlayerWalletOnline>()) {
    const auto context = ActivityLog::Context("boarding_npc", trailName);
    wallet->ServerAddGold(gold);
  }
  ActivityLog::Event(this, "pve.boarding",
                     Format("NPC ele geçirdi: {0} ({1} ganimet altını)", trailName, gold),
                     AuditSeverity::Info, TrailData({{"npc", trailName}, {"gold", gold}}));
  NpcBoarded().Raise(object());
  Tell({Outcome::NpcBoarded, name, gold, lost});
}

// ---- What is said of it

void PlayerBoardingOnline::Tell(Report report) {
  if (connection()) ToOwner<&PlayerBoardingOnline::TargetShowReport>(std::move(report));
}

void PlayerBoardingOnline::TargetShowReport(Report report) {
  const auto text = [&]() -> std::string {
    switch (report.outcome) {
      case Outcome::Boarded:
        return L("BOARDING_SUCCESS_POPUP", "{0} oyuncusunu ele geçirdin! {1} altın kazandın!{2}");
      case Outcome::Failed:
        return L("BOARDING_FAILED_POPUP", "{0} oyuncusunu ele geçiremedin — korsanların yetersiz kaldı!{1}");
      case Outcome::WasBoarded:
        return L("BOARDING_VICTIM_NOTICE", "{0} oyuncusu tarafından ele geçirildin!{1}");
      case Outcome::Defended:
        return L("BOARDING_DEFENDED_NOTICE",
                 "{0} oyuncusunun ele geçirme girişimini korsanların savuşturdu!{1}");
      case Outcome::NpcBoarded:
        return HudUi::L("{0} gemisini ele geçirdin! +{1} ganimet altını{2}",
                        "You boarded {0}! +{1} loot gold{2}");
      case Outcome::NpcFailed:
        return HudUi::L("{0} gemisini ele geçiremedin — mürettebatı direndi!{1}",
                        "Boarding {0} failed — its crew held!{1}");
      case Outcome::NpcNotBoardable:
        return HudUi::L("{0} ele geçirilemez.", "{0} cannot be boarded.");
    }
    return {};
  }();
  std::string losses;
  if (report.outcome == Outcome::WasBoarded && report.gold > 0)
    losses = Format(HudUi::L("\nKaybettiğin altın: {0}", "\nGold lost: {0}"), Grouped(report.gold));
  if (report.piratesLost > 0) {
    losses += FormatOrRaw(L("BOARDING_CASUALTY_LINE", "\n{0} korsanın çatışmada öldü."),
                          Grouped(report.piratesLost));
  }
  const bool hasGold = report.outcome == Outcome::Boarded || report.outcome == Outcome::NpcBoarded;
  RewardMessageUI::Notify(HudUi::Finished(hasGold
                                              ? FormatOrRaw(text, report.other, Grouped(report.gold), losses)
                                              : FormatOrRaw(text, report.other, losses)));
}
