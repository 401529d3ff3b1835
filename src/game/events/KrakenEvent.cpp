#include "game/events/KrakenEvent.h"

#include <algorithm>

#include "base/Format.h"
#include "base/Log.h"
#include "common/content/Catalogue.h"
#include "common/localization/HudUi.h"
#include "common/maps/HarborZone.h"
#include "common/operators/AccountsNamed.h"
#include "common/windows/ServerNotice.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/npc/NpcPatrolController.h"
#include "game/npc/NpcSpawner.h"
#include "game/social/ChatNetworkManager.h"
#include "net/Network.h"

using Map = KrakenSchedule::Map;

namespace {

UtcTime Now() {
  return Clock::Current().UtcNow();
}

// The middle, or as near to it as the harbour allows.
Vec2 PlaceOn(Map map, const NpcTemplate& kraken) {
  const Vec2 middle = MapGridLayout::Instance()->GetMapBounds(map.mapNumber, map.mapLayer).Center();
  const auto harbor = HarborZone::TryGetPoint();
  const float distance = NpcPatrolController::OutOfSightOfHarbor(kraken.detectionRange);
  if (!harbor || Distance(*harbor, middle) >= distance) return middle;
  return *harbor + (middle - *harbor).Normalized() * distance;
}

}  // namespace

KrakenEvent* KrakenEvent::Instance() {
  return Scene::Current().First<KrakenEvent>();
}

const NpcTemplate* KrakenEvent::FindKraken() {
  const auto& all = ContentOf<Catalogue<NpcTemplate>>();
  const auto found = std::ranges::find_if(all, &NpcTemplate::hasKrakenAttack);
  return found == all.end() ? nullptr : &*found;
}

void KrakenEvent::OnStart() {
  if (Network::Current().IsServer()) Open();
}

Routine KrakenEvent::Open() {
  co_await schedule_.Load(*this);
  co_await totals_.Load(*this);
  revokeShipFrom_ = AccountsNamed("krakenShipTakenBack");
  NpcIdentityOnline::ServerDied().Subscribe(*this, [this](NpcIdentityOnline& npc, NetworkIdentity*,
                                                          bool forRestart) { OnNpcDied(npc, forRestart); });
  Every(1, 1, [this] { Tick(); });
}

void KrakenEvent::Change(const std::function<void(KrakenSchedule&)>& edit) {
  schedule_.Change(edit);
  FollowTheDays();
}

// ---- When it comes

void KrakenEvent::Tick() {
  TickEventEnd();
  const UtcTime now = Now();
  if (!schedule_->IsRunning(now) || schedule_->maps.empty()) return;
  schedule_->alwaysOn ? KeepAtSea() : FollowTheClock(now);
  if (schedule_->pending) BringTheNextOne(now);
}

void KrakenEvent::KeepAtSea() {
  constexpr double kNextTry = 30;
  const double now = Clock::Current().RealTime();
  if (schedule_->pending || LiveKrakenExists() || now < nextAlwaysOnTry_) return;
  nextAlwaysOnTry_ = now + kNextTry;
  SpawnNow(schedule_->maps.front(), false);
}

void KrakenEvent::FollowTheClock(UtcTime now) {
  constexpr auto kLatest = 3min;
  for (const auto& [at, map] : schedule_->TimesOn(KrakenSchedule::DayOf(now))) {
    for (const int minutes : {10, 1}) {
      const UtcTime moment = at - std::chrono::minutes(minutes);
      if (now >= moment && now < moment + 1min && IsFirst(at, minutes)) AnnounceSoon(minutes, map);
    }
    if (now >= at && now < at + kLatest && IsFirst(at, 0)) SpawnNow(map, false);
  }
}

void KrakenEvent::BringTheNextOne(UtcTime now) {
  const auto [at, map] = *schedule_->pending;
  const UtcTime latest = now + std::chrono::minutes(schedule_->respawnMinutes);
  if (schedule_->respawnMinutes > 0 && at > latest)  // the last one was sunk while the clock was ahead
    return Change([latest](KrakenSchedule& schedule) { schedule.pending->at = latest; });
  if (!LiveKrakenExists() && now < at) {
    if (now >= at - 1min && IsFirst(at, 1)) AnnounceSoon(1, map);
    return;
  }
  Change([](KrakenSchedule& schedule) { schedule.pending.reset(); });
  if (!LiveKrakenExists()) SpawnNow(map, false);
}

std::string KrakenEvent::SpawnNow(Map map, bool force) {
  if (!force && LiveKrakenExists()) {
    LogInfo("[Kraken] Zamanlı çıkış atlandı — önceki Kraken hâlâ yaşıyor.");
    return "Önceki Kraken hâlâ yaşıyor.";
  }
  NpcSpawner* spawner = NpcSpawner::Instance();
  const NpcTemplate* kind = FindKraken();
  if (!spawner || !kind) return "Kraken prefabı ya da NpcSpawner bulunamadı.";
  NpcIdentityOnline& kraken = spawner->ServerAdminSpawnBoss(*kind, PlaceOn(map, *kind), map.mapNumber,
                                                            map.mapLayer, {}, schedule_->hpMultiplier);
  kraken.object().Get<NpcPatrolController>()->distanceFromHarbor =
      NpcPatrolController::OutOfSightOfHarbor(kind->detectionRange);
  OnKrakenSpawned(kraken, map);
  return Format("Kraken {0} haritasında çıktı (can {1}).", KrakenSchedule::MapText(map),
                Grouped(kraken.maxHp.Get()));
}

void KrakenEvent::ScheduleRespawn(Map map, bool announce) {
  const UtcTime at = Now() + std::chrono::minutes(schedule_->respawnMinutes);
  if (schedule_->respawnMinutes < 1 || schedule_->maps.empty() || !schedule_->IsEventDay(at)) return;
  const Map next = schedule_->NextMapAfter(map);
  Change([&](KrakenSchedule& schedule) { schedule.pending = {at, next}; });
  if (announce)
    AnnounceAll(
        HudUi::Pack("Kraken batırıldı! Derinlerden yenisi {0} dakika sonra {1} haritasında yüzeye çıkacak.",
                    "The Kraken has been sunk! Another one surfaces on map {1} in {0} minutes.",
                    {std::to_string(schedule_->respawnMinutes), KrakenSchedule::MapText(next)}));
}

// ---- What is said of it

void KrakenEvent::AnnounceAll(const std::string& packed) {
  ServerNotice::ToAll(packed);
  ToChat(packed);
}

void KrakenEvent::ToChat(std::string packed) {
  if (auto* chat = ChatNetworkManager::Instance()) chat->ServerBroadcastSystemMessage(std::move(packed));
}

void KrakenEvent::OnKrakenSpawned(NpcIdentityOnline& kraken, Map map) {
  liveKraken_ = kraken;
  const std::string where = KrakenSchedule::MapText(map);
  LogInfo("[Kraken] {} haritasında çıktı — can {}", where, kraken.maxHp.Get());
  if (schedule_->IsRunning(Now()))
    AnnounceAll(HudUi::Pack(
        "KRAKEN {0} haritasında yüzeye çıktı! Hasarın etkinlik toplamına eklenir; etkinlik sonunda toplam "
        "hasarda ilk 5 Ahtapot Laneti gemisini kazanır, herkese inci!",
        "The KRAKEN has surfaced on map {0}! Your damage adds to the event total; at the end the top 5 in "
        "total damage win the Octopus Curse ship, pearls for everyone!",
        {where}));
  else
    AnnounceAll(HudUi::Pack("KRAKEN {0} haritasında yüzeye çıktı! Hasarı en yüksek kaptanlar ödülü paylaşır.",
                            "The KRAKEN has surfaced on map {0}! The top damage dealers share the reward.",
                            {where}));
}

void KrakenEvent::AnnounceSoon(int minutes, Map map) {
  if (LiveKrakenExists()) return;
  AnnounceAll(
      HudUi::Pack("Derinlerde bir şey kıpırdıyor... KRAKEN {0} dakika sonra {1} haritasında yüzeye çıkacak!",
                  "Something stirs in the deep... The KRAKEN surfaces on map {1} in {0} minutes!",
                  {std::to_string(minutes), KrakenSchedule::MapText(map)}));
}

std::string KrakenEvent::StatusText() {
  const KrakenSchedule& set = *schedule_;
  const UtcTime now = Now();
  const auto onDay = [](KrakenSchedule::Day day, std::string_view form) {
    return KrakenSchedule::Text(day, form);
  };
  std::string text = Format(
      "Kraken etkinliği: {0} · tarih {1}–{2} (bugün etkinlik günü{3}) · saatler (TR) {4} · haritalar {5} · "
      "can x{6}",
      set.active ? "AÇIK" : "KAPALI", onDay(set.startDay, "dd.MM"), onDay(set.endDay, "dd.MM.yyyy"),
      set.IsEventDay(now) ? "" : " DEĞİL", set.TimesText(), set.MapsText(),
      FormatNumber(set.hpMultiplier, "0.##"));
  if (set.alwaysOn) text += " · SÜREKLİ (saat yok)";
  text += set.respawnMinutes < 1 ? " · yeniden çıkış kapalı"
                                 : Format(" · batınca {0} dk sonra yeniden çıkar", set.respawnMinutes);
  const auto next = set.NextSpawn(now, LiveKrakenExists());
  text += next ? Format(" · sıradaki: {0} → {1}", KrakenSchedule::Text(next->at, "dd.MM HH:mm"),
                        KrakenSchedule::MapText(next->map))
               : " · sıradaki çıkış yok";
  if (LiveKrakenExists()) text += " · şu an yaşayan Kraken var";
  const auto totals = totals_->Sorted();
  text += totals.empty() ? " · toplam hasar yok"
                         : Format(" · toplam hasar lideri: {0} ({1}), sıralamada {2} kişi", totals[0].name,
                                  Grouped(totals[0].damage), totals.size());
  if (totals_->isEnded)
    text +=
        Format(" · etkinlik bitti, ödüller: {0}/{1} verildi",
               std::ranges::count_if(totals_->ranks, [](const auto& each) { return each.second.isHandled; }),
               totals_->ranks.size());
  return text;
}
