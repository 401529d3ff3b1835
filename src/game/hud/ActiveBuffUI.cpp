#include "game/hud/ActiveBuffUI.h"

#include <algorithm>
#include <cmath>

#include "base/Format.h"
#include "common/content/Catalogues.h"
#include "common/content/Databases.h"
#include "common/content/NpcNames.h"
#include "common/content/UsableItemDefinition.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/OwnShip.h"
#include "common/maps/ShipMovement.h"
#include "engine/Clock.h"
#include "game/combat/PlayerRepairOnline.h"
#include "game/combat/PlayerSlowEffectOnline.h"
#include "game/combat/PlayerTimedBuffOnline.h"
#include "game/economy/PlayerItemInventoryOnline.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/events/EventNpcManager.h"
#include "game/events/PearlEventNetworkOnline.h"
#include "game/hud/BuffSlotFx.h"
#include "game/hud/HudLayout.h"
#include "game/hud/SlotIcon.h"
#include "game/npc/PlayerBonusMapOnline.h"
#include "game/social/PlayerGuildOnline.h"
#include "game/store/PlayerPremiumOnline.h"
#include "ui/UiLayout.h"

namespace {

constexpr double kBuffRefreshSeconds = 0.2;

std::string Seconds(double left) {
  return std::to_string(std::llround(std::ceil(left))) + "s";
}

std::string MinutesAndSeconds(double left) {
  const auto seconds = std::llround(std::ceil(left));
  return Format("{0:D2}:{1:D2}", seconds / 60, seconds % 60);
}

std::string Days(int64_t count) {
  return FormatOrRaw(L("BUFF_PREMIUM_TIMER_DAYS", "{0}g"), count);
}
std::string Hours(int64_t count) {
  return FormatOrRaw(L("BUFF_PREMIUM_TIMER_HOURS", "{0}sa"), count);
}
std::string Minutes(int64_t count) {
  return FormatOrRaw(L("BUFF_PREMIUM_TIMER_MINUTES", "{0}dk"), count);
}

// "1g 23sa", "23sa 59dk", "59dk"
std::string DaysAndHours(int64_t seconds) {
  const int64_t minutes = std::max<int64_t>(1, seconds / 60), hours = minutes / 60;
  if (hours >= 24) return Days(hours / 24) + " " + Hours(hours % 24);
  return hours > 0 ? Hours(hours) + " " + Minutes(minutes % 60) : Minutes(minutes);
}

}  // namespace

ActiveBuffUI& ActiveBuffUI::AddTo(UiRect& hud) {
  UiRect& root = UiRect::Add(hud, "ActiveBuffPanel").Put({0, 1}, {0, 1}, {370, -98}, {});
  root.object().Add<MovablePanel>("buffs", "Etkin takviyeler", "Active boosts", Vec2{278, 62});
  UiGroup& group = root.object().Add<UiGroup>();
  group.direction = UiGroup::Direction::Row;
  group.spacing = 12;
  group.setsWidth = group.setsHeight = group.stretchesWidth = group.stretchesHeight = false;
  auto& fit = root.object().Add<UiFitContent>();
  fit.width = fit.height = true;
  auto& strip = root.object().Add<ActiveBuffUI>();
  PlayerBonusMapOnline::WaveShown().Subscribe(strip, [&strip](int32_t map, int32_t wave, int32_t alive) {
    strip.wave_ = {map, wave, alive};
  });
  return strip;
}

std::string ActiveBuffUI::FormatLeft(int64_t seconds) {
  constexpr int64_t kHour = 3600, kDay = 24 * kHour;
  seconds = std::max<int64_t>(0, seconds);
  const auto roundedUp = [seconds](int64_t unit) { return (seconds + unit - 1) / unit; };
  if (seconds >= kDay) return Days(roundedUp(kDay));
  if (seconds >= kHour) return Hours(roundedUp(kHour));
  return Minutes(roundedUp(60));
}

void ActiveBuffUI::OnFrame() {
  const double now = Clock::Current().UnscaledTime();
  if (now < nextRefresh_) return;
  nextRefresh_ = now + kBuffRefreshSeconds;
  const std::vector<Buff> running = Running();
  for (const auto& [name, slot] : slots_)
    slot->object().SetActive(std::ranges::find(running, name, &Buff::name) != running.end());
  int place = 0;
  for (const Buff& buff : running) {
    Ref<BuffSlotFx>& slot = slots_[buff.name];
    if (!slot) slot = BuffSlotFx::AddTo(*Sibling<UiRect>(), buff.name, buff.accent);
    slot->Show(buff.icon, buff.text, buff.title, buff.body);
    if (slot->object().SiblingIndex() != place) slot->object().SetSiblingIndex(place);
    ++place;
  }
}

std::vector<ActiveBuffUI::Buff> ActiveBuffUI::Running() const {
  std::vector<Buff> buffs;
  AddItems(buffs);
  AddShipStates(buffs);
  AddMemberships(buffs);
  AddEvents(buffs);
  AddBonusMaps(buffs);
  return buffs;
}

void ActiveBuffUI::AddItems(std::vector<Buff>& buffs) {
  const auto* items = OfOwnShip<PlayerItemInventoryOnline>();
  if (!items) return;
  const double now = Clock::Current().NetworkTime();
  const auto addUses = [&](const char* id, bool isOn, std::string title, const std::string& body,
                           Color accent) {
    const int32_t left = items->GetItemAmount(id);
    if (!isOn || left < 1) return;
    const std::string amount = left > 999'999 ? "∞" : Grouped(left);
    buffs.push_back({id, std::string("Icons/") + id, amount, std::move(title),
                     body + FormatOrRaw(L("BUFF_TOOLTIP_REMAINING_USES_LINE", "\nKalan hak: {0}"), amount),
                     accent});
  };
  addUses("powder", items->powderEnabled, L("BUFF_TOOLTIP_POWDER_TITLE", "Barut"),
          HudUi::L("Her atışta topların %10 daha fazla hasar verir. Her atış 1 barut harcar.",
                   "Each shot deals 10% more damage. Each shot uses 1 powder."),
          {1, 0.55f, 0.2f, 1});
  addUses("shield", items->shieldEnabled, L("BUFF_TOOLTIP_SHIELD_TITLE", "Kalkan"),
          HudUi::L("Aldığın her isabette hasar %10 azalır. Her isabet 1 kalkan harcar.",
                   "Every hit you take deals 10% less damage. Each hit uses 1 shield."),
          {0.4f, 0.7f, 1, 1});
  if (const double left = items->scoutEndTime - now; left > 0.05)
    buffs.push_back(
        {"scout",
         "Icons/scouts_knowledge",
         MinutesAndSeconds(left),
         L("ITEM_SCOUTS_KNOWLEDGE", "Gözcü Bilgisi"),
         L("SCOUT_TOOLTIP", "Top, zıpkın ve ele geçirme menzillerin geminin etrafında görünüyor."),
         {0.45f, 0.85f, 1, 1}});
  if (!items->speedBoostActive) return;
  // Using it began its wait: from that follows when its effect ends.
  const float multiplier = OfOwnShip<ShipMovement>()->speedMultiplier;
  for (const auto& [id, nextUse] : items->nextUseTimes) {
    const UsableItemDefinition* item = ItemDatabase::GetItem(id);
    // Whatever else was used waits as well.
    if (!item || UseOf(*item) != ItemUse::Speed || item->speedMultiplier != multiplier) continue;
    const double left = nextUse - item->cooldownSeconds + item->durationSeconds - now;
    if (left <= 0) continue;
    const auto gain = std::lrint((multiplier - 1) * 100);
    buffs.push_back({"speed",
                     item->GetMainIcon(),
                     Seconds(left),
                     L(item->nameKey, item->displayName),
                     Format(HudUi::L("%{0} hız artışı", "+{0}% speed"), gain),
                     {0.45f, 0.85f, 1, 1}});
    return;
  }
}

void ActiveBuffUI::AddShipStates(std::vector<Buff>& buffs) {
  const double now = Clock::Current().NetworkTime();
  if (const auto* repair = OfOwnShip<PlayerRepairOnline>(); repair && repair->isRepairing)
    buffs.push_back(
        {"repair",
         "HudV2/Icons/act_repair",
         "",
         L("BUFF_TOOLTIP_REPAIR_TITLE", "Tamir Ediliyor"),
         HudUi::L("Marangozların gemini onarıyor, canın düzenli olarak dolar. Saldırırsan, hasar alırsan "
                  "ya da canın dolunca tamir durur.",
                  "Your carpenters are fixing your ship and your HP refills steadily. Repair stops if you "
                  "attack, take damage or reach full HP."),
         {0.5f, 1, 0.7f, 1}});
  if (const auto* stealth = OfOwnShip<PlayerStealthOnline>();
      stealth && stealth->invisibleActive && stealth->invisibleEndTime > now)
    buffs.push_back({"tortuga",
                     "Icons/tortuga_light",
                     MinutesAndSeconds(stealth->invisibleEndTime - now),
                     L("BUFF_TOOLTIP_TORTUGA_TITLE", "Tortuga Işığı"),
                     L("BUFF_TOOLTIP_TORTUGA_BODY", "Gizlilik aktif — bu süre boyunca haritada görünmezsin."),
                     {0.4f, 1, 0.9f, 1}});
  if (const auto* slow = OfOwnShip<PlayerSlowEffectOnline>();
      slow && slow->isSlowed && slow->slowEndTime > now)
    buffs.push_back({"slow",
                     "Icons/Ammo_Ice",
                     Seconds(slow->slowEndTime - now),
                     L("BUFF_TOOLTIP_SLOW_TITLE", "Yavaşlatıldın"),
                     L("BUFF_TOOLTIP_SLOW_BODY", "Bir süreliğine hızın düştü."),
                     {0.7f, 0.5f, 1, 1}});
}

void ActiveBuffUI::AddMemberships(std::vector<Buff>& buffs) {
  if (const auto* premium = OfOwnShip<PlayerPremiumOnline>(); premium && premium->IsPremium())
    buffs.push_back({"premium",
                     "Icons/premium_30",
                     FormatLeft(premium->RemainingSeconds()),
                     L("BUFF_TOOLTIP_PREMIUM_TITLE", "Premium Üyelik"),
                     L("BUFF_TOOLTIP_PREMIUM_BODY",
                       "Market alışverişlerinde %10 indirim ve diğer premium avantajlar aktif."),
                     {1, 0.82f, 0.35f, 1}});
  if (const int32_t percent = PlayerGuildOnline::OwnMarketDiscount(); percent > 0)
    buffs.push_back({"islands",
                     "HudV2/Icons/icon_market",
                     HudUi::Percent(std::to_string(percent)),
                     L("BUFF_TOOLTIP_ISLAND_DISCOUNT_TITLE", "Ada Pazar İndirimi"),
                     FormatOrRaw(L("BUFF_TOOLTIP_ISLAND_DISCOUNT_BODY", {}), percent),
                     {0.6f, 0.95f, 0.7f, 1}});
  if (const auto* timed = OfOwnShip<PlayerTimedBuffOnline>(); timed && timed->IsCrystalBlessingActive())
    buffs.push_back({"crystal",
                     "Icons/crystal_blessing",
                     DaysAndHours(timed->GetCrystalBlessingRemainingSeconds()),
                     L("MARKET_CRYSTAL_BLESSING", "Kristal Nimeti"),
                     "",
                     {0.45f, 0.85f, 1, 1}});
}

void ActiveBuffUI::AddEvents(std::vector<Buff>& buffs) {
  if (const double left = PearlEventNetworkOnline::SecondsRemaining(); left > 0)
    buffs.push_back({"pearls",
                     "Icons/pearl",
                     left < 3600 ? MinutesAndSeconds(left) : FormatLeft(static_cast<int64_t>(left)),
                     L("BUFF_TOOLTIP_PEARL_EVENT_TITLE", "x3 İnci Etkinliği"),
                     L("BUFF_TOOLTIP_PEARL_EVENT_BODY",
                       "Sınırlı süreliğine! İnci Paketi satın alırsan x3 İnci kazanırsın."),
                     {0.8f, 0.9f, 1, 1}});
  const auto* hunts = EventNpcManager::Instance();
  const auto* location = OfOwnShip<MapLocationOnline>();
  const int32_t* ships = hunts && location ? hunts->shown.Find(location->MapCode()) : nullptr;
  if (!ships) return;
  const auto add = [&](const char* name, const char* icon, const std::string& text, const std::string& title,
                       const std::string& body) {
    buffs.push_back({name, icon, text, NpcNames::DisplayInText(title), NpcNames::DisplayInText(body),
                     Color(1, 0.6f, 0.3f, 1)});
  };
  if (*ships > 0)
    add("hunt", "Icons/quest_sink", Grouped(*ships), L("BUFF_TOOLTIP_HUNT_COUNTER_TITLE", "Av Haritası"),
        FormatOrRaw(L("BUFF_TOOLTIP_HUNT_COUNTER_BODY",
                      "Amatsu'yu ortaya çıkarmak için {0} Sunflare daha batırılmalı."),
                    Grouped(*ships)));
  else
    add("huntAdmiral", "Icons/t_admiral_epaulette", "",
        L("BUFF_TOOLTIP_HUNT_ADMIRAL_TITLE", "Amatsu Ortaya Çıktı!"),
        L("BUFF_TOOLTIP_HUNT_ADMIRAL_BODY",
          "Amatsu haritada aktif — son vuruşu yapan kaptan özel bir gemi tasarımı kazanır."));
}

void ActiveBuffUI::AddBonusMaps(std::vector<Buff>& buffs) const {
  constexpr Color kAccent = {1, 0.85f, 0.45f, 1};
  const BonusMapDatabase& catalogue = *Content().bonusMaps;
  if (const auto* map = catalogue.Get(wave_.map))
    buffs.push_back({"wave", map->mapIcon, Format("{0}/{1}", wave_.number, map->waves.size()),
                     PlayerBonusMapOnline::MapName(wave_.map),
                     FormatOrRaw(L("BONUSMAP_WAVE_TOOLTIP", "Dalga {0}/{1}\nKalan NPC: {2}"), wave_.number,
                                 map->waves.size(), std::max(0, wave_.alive)),
                     kAccent});
  const auto* prizes = OfOwnShip<PlayerBonusMapOnline>();
  if (!prizes) return;
  const int64_t now = Clock::UnixNow();
  std::string damage;
  for (int32_t i = 0; i < std::min(catalogue.Count(), PlayerBonusMapOnline::MaxMaps); ++i) {
    const auto& map = *catalogue.Get(i);
    const auto state = prizes->StateOf(i);
    const auto value = [&map](BonusMapDatabase::PrizeType type) {
      return PlayerBonusMapOnline::PrizeValue(map, type);
    };
    if (state.damageEnd > now)
      damage +=
          (damage.empty() ? "" : "\n") +
          FormatOrRaw(L("BONUSMAP_DMG_LINE", "{0}: %{1} ({2})"), PlayerBonusMapOnline::MapName(i),
                      Decimal(value(BonusMapDatabase::PrizeType::Damage)), FormatLeft(state.damageEnd - now));
    if (state.hullEnd <= now) continue;
    const auto hull = std::lround(value(BonusMapDatabase::PrizeType::HullHp));
    buffs.push_back({"hull" + std::to_string(i), map.hullIcon, "+" + SlotIcon::Compact(hull),
                     FormatOrRaw(L("BONUSMAP_HULL_TITLE", "{0} Gövdesi"), PlayerBonusMapOnline::MapName(i)),
                     FormatOrRaw(L("BONUSMAP_HULL_BODY", "+{0} Can\nKalan süre: {1}"), Grouped(hull),
                                 FormatLeft(state.hullEnd - now)),
                     kAccent});
  }
  if (!damage.empty())
    buffs.push_back({"dmg", catalogue.damageIcon, HudUi::Percent(Decimal(prizes->DamageBonusPercent())),
                     L("BONUSMAP_DMG_TITLE", "Ekstra Hasar"), damage, kAccent});
}
