// Who has done how much to the Krakens, and what he gets for it.
#include <algorithm>

#include "base/Format.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/Captain.h"
#include "common/content/Catalogue.h"
#include "common/content/ShipSkinDefinition.h"
#include "common/localization/HudUi.h"
#include "common/maps/MapLocationOnline.h"
#include "common/operators/StaffList.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/ServerNotice.h"
#include "engine/Clock.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/economy/Delivery.h"
#include "game/events/KrakenBoard.h"
#include "game/events/KrakenEvent.h"
#include "game/events/KrakenRewards.h"
#include "net/Network.h"
#include "render/text/TextLayout.h"

namespace {

// Administrators fight outside the ranking.
bool IsAdminAccount(int32_t account) {
  return StaffList::Administrators().contains(account);
}

std::string NameOf(const DamageShareOwners::Share& share) {
  const std::string name = share.ship ? Captain::Of(share.ship->object()).name : share.name;
  return IsBlank(name) ? "?" : name;
}

std::string MapOf(const Enemy& kraken) {
  const auto* location = kraken.object().Get<MapLocationOnline>();
  return location ? KrakenSchedule::MapText({location->mapNumber, location->mapLayer}) : std::string();
}

// The first five: "1. Ali (12.000)  2. Veli (900)".
class Leaders {
 public:
  void Add(const std::string& name, int64_t damage) {
    constexpr int kMost = 5;
    if (count_ == kMost) return;
    if (count_++ > 0) text_ += "  ";
    text_ += Format("{0}. {1} ({2})", count_, name, Grouped(damage));
  }
  const std::string& Text() const { return text_; }

 private:
  int count_ = 0;
  std::string text_;
};

}  // namespace

// ---- The totals

void KrakenEvent::ChangeTotals(const std::function<void(KrakenTotals&)>& edit) {
  totals_.Change(edit);
  standingsUntil_ = 0;
}

const KrakenEvent::Standings& KrakenEvent::CurrentStandings() {
  constexpr double kStand = 1;
  const double now = Clock::Current().RealTime();
  if (now < standingsUntil_) return standings_;
  standingsUntil_ = now + kStand;
  KrakenTotals totals = *totals_;
  if (LiveKrakenExists()) {
    for (const auto& share : liveKraken_->ServerDamageRanking()) {
      if (!IsAdminAccount(share.accountId)) totals.Add(share.accountId, NameOf(share), share.damage);
    }
  }
  standings_ = {totals.Sorted(), {}};
  for (const auto& row : standings_.rows)
    standings_.places.emplace(row.acc, static_cast<int32_t>(standings_.places.size()) + 1);
  return standings_;
}

void KrakenEvent::OnNpcDied(NpcIdentityOnline& npc, bool diedForRestart) {
  if (!npc.Template().hasKrakenAttack) return;
  const bool isRunning = schedule_->IsRunning(Clock::Current().UtcNow());
  if (liveKraken_.Get() == &npc) {
    liveKraken_ = nullptr;
    const auto* location = npc.object().Get<MapLocationOnline>();
    if (isRunning) ScheduleRespawn({location->mapNumber, location->mapLayer}, !diedForRestart);
  }
  if (isRunning && !diedForRestart) Count(npc);
}

void KrakenEvent::Count(NpcIdentityOnline& kraken) {
  auto ranking = kraken.ServerDamageRanking();
  std::erase_if(ranking, [](const auto& share) { return IsAdminAccount(share.accountId); });
  if (ranking.empty()) return;
  FollowTheDays();
  lastResultUnix_ = Clock::UnixNow();
  lastResultMap_ = MapOf(kraken);
  Leaders leaders;
  ChangeTotals([&](KrakenTotals& totals) {
    for (const auto& share : ranking) {
      totals.Add(share.accountId, NameOf(share), share.damage);
      leaders.Add(WithoutTags(NameOf(share)), share.damage);
    }
  });

  const Standings& standings = CurrentStandings();
  for (const auto& share : ranking) {
    const auto place = standings.places.find(share.accountId);
    if (!share.ship || place == standings.places.end()) continue;
    ServerNotice::ToOwner(
        *share.ship,
        HudUi::Pack(
            "Kraken battı! Bu savaşta {0} hasar · etkinlik toplamında {1}. sıradasın ({2} hasar).",
            "The Kraken is down! {0} damage this battle · you are #{1} in the event total ({2} damage).",
            {Grouped(share.damage), std::to_string(place->second),
             Grouped(totals_->DamageOf(share.accountId))}));
  }
  ToChat(HudUi::Pack("<color=#FFB347>KRAKEN BATTI! Hasar sıralaması: {0}</color>",
                     "<color=#FFB347>THE KRAKEN IS DOWN! Damage ranking: {0}</color>", {leaders.Text()}));
  if (standings.rows.empty()) return;
  const KrakenTotals::TotalRow& first = standings.rows.front();
  ServerNotice::ToAll(HudUi::Pack(
      "Etkinlik toplam hasar lideri: {0} ({1}) — etkinlik sonunda ilk 5 Ahtapot Laneti gemisini alır!",
      "Event total damage leader: {0} ({1}) — the top 5 at the end of the event win the Octopus Curse ship!",
      {first.name, Grouped(first.damage)}));
}

KrakenBoard KrakenEvent::BuildBoard(const Object& captain) {
  KrakenEvent* event = Instance();
  if (!event || !event->IsOpen()) return {};
  const KrakenSchedule& set = *event->schedule_;
  const UtcTime now = Clock::Current().UtcNow();
  KrakenBoard board = {.active = set.IsRunning(now),
                       .enabled = set.active,
                       .lastResultUnix = event->lastResultUnix_,
                       .lastResultMap = event->lastResultMap_,
                       .startDay = KrakenSchedule::Text(set.startDay, "dd.MM.yyyy"),
                       .endDay = KrakenSchedule::Text(set.endDay, "dd.MM.yyyy"),
                       .times = set.TimesText(),
                       .maps = set.MapsText(),
                       .respawnMinutes = set.respawnMinutes,
                       .alwaysOn = set.alwaysOn};
  if (event->LiveKrakenExists()) {
    const Enemy& kraken = *event->liveKraken_;
    board.alive = board.live = true;
    board.aliveMap = MapOf(kraken);
    board.maxHp = kraken.maxHp;
    board.hpPercent =
        std::clamp(RoundHalfEven(100.0 * kraken.currentHp / std::max(kraken.maxHp.Get(), 1)), 0, 100);
  }
  if (const auto next = set.NextSpawn(now, board.alive)) {
    board.nextSpawnUnix = ToUnixSeconds(next->at);
    board.nextSpawnMap = KrakenSchedule::MapText(next->map);
  }
  constexpr size_t kRows = 10;
  const Standings& standings = event->CurrentStandings();
  for (size_t i = 0; i < std::min(kRows, standings.rows.size()); ++i)
    board.rows.push_back({standings.rows[i].name, standings.rows[i].damage});
  const auto own = standings.places.find(Captain::Of(captain).account);
  if (own != standings.places.end()) {
    board.myRank = own->second;
    board.myDamage = standings.rows[static_cast<size_t>(own->second) - 1].damage;
  }
  return board;
}

// ---- When the event is over

void KrakenEvent::TickEventEnd() {
  FollowTheDays();
  TakeBackShips();
  DeliverEndRewards();
}

// Staff may change the days at any time, and operators while the server is down.
void KrakenEvent::FollowTheDays() {
  const UtcTime now = Clock::Current().UtcNow();
  const KrakenDays set = schedule_->Days();
  const bool isSameHunt = totals_->days.Overlap(set);
  // A first day that is moved leaves no day out on which it was hunted: the next correction may go back.
  const KrakenDays days = {std::min(totals_->days.first, set.first), set.last};
  const bool isMoved = days != totals_->days;
  // The clock may have been ahead for a while. What ended on time stays so: it may be behind now.
  const bool goesOn = totals_->isEnded && !schedule_->IsOver(now) && (isMoved || totals_->endedLate);
  if (isSameHunt && (isMoved || goesOn))
    ChangeTotals([&](KrakenTotals& totals) {
      totals.days = days;
      if (goesOn) totals.GoOn();
    });
  if (!totals_->isEnded) TakeOutStaff();
  if (!totals_->isEnded && !totals_->totals.empty() && KrakenSchedule::DayOf(now) > totals_->days.last)
    End(now);
  if (!isSameHunt && schedule_->IsRunning(now))
    ChangeTotals([&](KrakenTotals& totals) { totals.BeginAnew(set); });
}

void KrakenEvent::TakeOutStaff() {
  const auto isStaff = [](const auto& row) { return IsAdminAccount(row.first); };
  if (std::ranges::none_of(totals_->totals, isStaff)) return;
  ChangeTotals([&](KrakenTotals& totals) {
    for (const auto& [account, row] : totals.totals) {
      if (IsAdminAccount(account))
        LogInfo("[Kraken] admin hesabı sıralamadan çıkarıldı: {} ({}, {} hasar)", account, row.name,
                row.damage);
    }
    std::erase_if(totals.totals, isStaff);
  });
}

void KrakenEvent::End(UtcTime now) {
  const bool isLate = KrakenSchedule::DayOf(now - 10s) > totals_->days.last;
  ChangeTotals([isLate](KrakenTotals& totals) {
    totals.End();
    totals.endedLate = isLate;
  });
  Leaders leaders, forChat;
  for (const auto& row : totals_->Sorted()) {
    leaders.Add(row.name, row.damage);
    forChat.Add(WithoutTags(row.name), row.damage);
  }
  const auto news = [](const std::string& text) {
    return HudUi::Pack(
        "KRAKEN ETKİNLİĞİ BİTTİ! Toplam hasar sıralaması: {0} — Ahtapot Laneti gemisi ilk 5'in!",
        "THE KRAKEN EVENT IS OVER! Total damage ranking: {0} — the Octopus Curse ship goes to the top 5!",
        {text});
  };
  ServerNotice::ToAll(news(leaders.Text()));
  ToChat(news(forChat.Text()));
}

// Who has just come first looks around.
NetworkIdentity* KrakenEvent::SettledShipOf(int32_t account) {
  constexpr double kSettles = 15;
  const Captain captain = Captain::AtSea(account);
  if (!captain || !captain.ship->owner() || !PlayerModule::AreAllLoaded(captain.ship->object()))
    return nullptr;
  const double now = Clock::Current().RealTime();
  return now - firstSeen_.emplace(account, now).first->second < kSettles ? nullptr : captain.ship;
}

void KrakenEvent::TakeBackShips() {
  for (const int32_t account : revokeShipFrom_) {
    NetworkIdentity* ship = totals_->revoked.contains(account) ? nullptr : SettledShipOf(account);
    if (!ship) continue;
    PlayerSaveUtility::SaveTogether([&] {
      auto* skins = ship->object().Get<PlayerShipSkinOnline>();
      const bool hadIt = skins->ServerRevokeSpecialSkin(KrakenReward::ShipSkinId);
      ChangeTotals([&](KrakenTotals& totals) { totals.revoked.insert(account); });
      if (!hadIt) return;
      ActivityLog::Event(skins, "event.kraken_rank",
                         "Kraken gemisi geri alındı (yanlışlıkla batış başına verilmişti)");
      ServerNotice::ToOwner(
          *ship,
          HudUi::Pack(
              "Ahtapot Laneti gemisi bir hata nedeniyle verilmişti ve geri alındı. Gemi etkinlik sonunda "
              "TOPLAM hasarda 1. olana verilecek — hasarın sıralamada sayılmaya devam ediyor!",
              "The Octopus Curse ship was given by mistake and has been taken back. It goes to the #1 in "
              "TOTAL damage at the end of the event — your damage still counts in the ranking!"));
    });
  }
}

void KrakenEvent::DeliverEndRewards() {
  // Each one writes the file anew.
  constexpr int kMostAtOnce = 20;
  int given = 0;
  for (const KrakenTotals::Prize& prize : totals_->Waiting()) {
    NetworkIdentity* ship = SettledShipOf(prize.acc);
    if (ship && DeliverEndReward(prize, *ship) && ++given == kMostAtOnce) return;
  }
}

// False while the ship has no room for it.
bool KrakenEvent::DeliverEndReward(const KrakenTotals::Prize& prize, NetworkIdentity& ship) {
  const auto& [account, rank, total] = prize;
  const KrakenReward& reward = *std::ranges::find_if(
      kKrakenRewards, [&](const KrakenReward& each) { return rank <= each.ranksUntil; });
  const std::string place = std::to_string(rank), pearls = Grouped(reward.pearls);
  std::vector<Goods> goods = {{Goods::Pearl, reward.pearls}};
  std::string trail = Format("{0} inci", reward.pearls), notice;
  if (total < KrakenReward::LeastDamage) {
    goods.clear();
    trail = Format("{0} hasar, ödül için en az {1} gerekir", total, KrakenReward::LeastDamage);
    notice = HudUi::Pack(
        "Kraken etkinliğinde toplam hasarda {0}. oldun ({1} hasar) — ödül için en az {2} hasar gerekiyordu.",
        "You were #{0} in total damage in the Kraken event ({1} damage) — at least {2} damage was needed for "
        "a "
        "reward.",
        {place, Grouped(total), Grouped(KrakenReward::LeastDamage)});
  } else if (reward.hasShip &&
             (!ContentOf<Catalogue<ShipSkinDefinition>>().Has(KrakenReward::ShipSkinId) ||
              ship.object().Get<PlayerShipSkinOnline>()->HasSpecialSkin(KrakenReward::ShipSkinId))) {
    goods = {{Goods::Pearl, KrakenReward::PearlsInsteadOfShip}};
    trail = Format("gemi zaten var, {0} inci", KrakenReward::PearlsInsteadOfShip);
    notice = HudUi::Pack("Kraken etkinliğinde toplam hasarda {0}. oldun — gemi zaten sende, yerine {1} inci!",
                         "You were #{0} in total damage in the Kraken event — you already own the ship, so "
                         "you get {1} pearls!",
                         {place, Grouped(KrakenReward::PearlsInsteadOfShip)});
  } else if (reward.hasShip) {
    goods.push_back({Goods::ShipSkin, 1, std::to_string(KrakenReward::ShipSkinId)});
    trail = Format("skin {0} + {1} inci", KrakenReward::ShipSkinId, reward.pearls);
    notice = HudUi::Pack(
        "Kraken etkinliğinde toplam hasarda {0}. oldun — Ahtapot Laneti gemisi ve {1} inci senin!",
        "You were #{0} in total damage in the Kraken event — the Octopus Curse ship and {1} pearls are "
        "yours!",
        {place, pearls});
  } else if (reward.ammo > 0) {
    goods.push_back({Goods::Ammo, reward.ammo, std::string(KrakenReward::AmmoId)});
    trail += Format(" + {0} {1}", reward.ammo, KrakenReward::AmmoId);
    notice = HudUi::Pack(
        "Kraken etkinliğinde toplam hasarda {0}. oldun — {1} inci ve {2} Kanlı Cephane kazandın!",
        "You were #{0} in total damage in the Kraken event — you won {1} pearls and {2} Bloody Ammo!",
        {place, pearls, Grouped(reward.ammo)});
  } else {
    notice = HudUi::Pack("Kraken etkinliğinde toplam hasarda {0}. oldun — {1} inci kazandın!",
                         "You were #{0} in total damage in the Kraken event — you earned {1} pearls!",
                         {place, pearls});
  }

  bool isGiven = false;
  PlayerSaveUtility::SaveTogether([&] {
    isGiven = goods.empty() || Delivery::Give(ship.object(), goods) == DeliveryResult::Given;
    if (isGiven) ChangeTotals([&](KrakenTotals& totals) { totals.SetHandled(prize); });
  });
  if (isGiven) {
    ActivityLog::Event(&ship, "event.kraken_rank", Format("Kraken etkinliği toplam {0}. — {1}", rank, trail));
    ServerNotice::ToOwner(ship, notice);
  } else if (toldOfNoRoom_.insert(account).second) {
    ServerNotice::ToOwner(
        ship, HudUi::Pack("Kraken etkinliğinin ödülü gemine sığmıyor. Yer açınca otomatik verilecek; hakkın "
                          "kaybolmadı.",
                          "Your reward of the Kraken event does not fit your ship. It will be delivered "
                          "automatically once you free space; it is not lost."));
  }
  return isGiven;
}
