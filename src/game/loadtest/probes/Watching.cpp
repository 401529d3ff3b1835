// What a bot can write down beside whatever else it does, or over and over in place of playing. Each takes
// few lines; what is longer has a file of its own.
#include "common/localization/LocalizationManager.h"
#include "common/maps/OwnShip.h"
#include "common/maps/ShipMovement.h"
#include "engine/Clock.h"
#include "engine/CommandLine.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/combat/Combatant.h"
#include "game/events/HalloweenEventManager.h"
#include "game/hud/TopBarDrawers.h"
#include "game/loadtest/probes/Probes.h"
#include "game/loadtest/probes/Seen.h"
#include "game/progression/EventQuestManager.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/progression/PlayerRankOnline.h"
#include "game/social/PlayerGuildOnline.h"
#include "render/SpriteRenderer.h"
#include "ui/UiLabel.h"
#include "ui/UiTextField.h"

namespace {

Routine SampleSpeed(LoadTestMode::Bot& bot) {
  const auto place = [] { return OfOwnShip<ShipMovement>()->object().position().Flat(); };
  const double begin = Clock::Current().RealTime();
  while (true) {
    const double start = Clock::Current().RealTime();
    float way = 0;
    while (Clock::Current().RealTime() < start + 0.5) {
      const Vec2 last = OfOwnShip<ShipMovement>() ? place() : Vec2();
      co_await NextFrame{};
      if (OfOwnShip<ShipMovement>()) way += Distance(last, place());
    }
    const auto* ship = OfOwnShip<ShipMovement>();
    if (!ship) continue;
    const double now = Clock::Current().RealTime();
    bot.AddEvent(fmt::format("clientspeed,{:.1f},{:.3f},formula={:.3f} flat={} speedMul={} timed={}",
                             now - begin, way / (now - start), ship->GetMoveSpeed(),
                             ship->flatSpeedBonus.Get(), ship->speedMultiplier.Get(),
                             ship->timedBuffSpeedMultiplier.Get()));
  }
}

// Once, when the client has heard of the day's events.
Routine LogEvents(LoadTestMode::Bot& bot) {
  co_await RealSeconds{40};
  const Until isKnown{[] { return HalloweenEventManager::Instance() != nullptr; }};
  co_await isKnown;
  const auto* quests = EventQuestManager::Instance();
  bot.AddEvent(fmt::format("client_halloween,eventActive={},quests_today={}",
                           RowText::Of(HalloweenEventManager::Instance()->eventActive.Get()),
                           quests ? RowText::OneField(quests->todaysEventQuestIds) : "-"));
}

std::string PlaceOf(const Object* element) {
  if (!element) return "null";
  const UiRect& rect = *element->Get<UiRect>();
  return RowText::Of(rect.anchoredPosition) + " size=" + RowText::Of(rect.Size());
}

}  // namespace

void StartWatching(LoadTestMode::Bot& bot) {
  const CommandLine& words = Program::Current().commandLine;
  if (words.Has("-speedsample")) SampleSpeed(bot);
  if (words.Has("-eventswitchbot")) LogEvents(bot);
  if (!words.Has("-popuplog")) return;
  Combatant::ImpactSeen().Subscribe(bot, [&bot](Combatant&, const Combatant::Impact& impact) {
    bot.AddEvent(fmt::format("popup,{},{}", ToUnixMilliseconds(Clock::Current().UtcNow()), impact.damage));
  });
}

Routine ProbeGuildName(LoadTestMode::Bot& bot) {
  co_await RealSeconds{50};  // until the server's scenario has founded a guild
  TopBarDrawers::Press("GuildButton");
  co_await RealSeconds{1};
  const Object *name = Seen::Find("GuildPanelUI/ChangeNameInput"),
               *tag = Seen::Find("GuildPanelUI/ChangeTagInput"),
               *rename = Seen::Find("GuildPanelUI/ChangeNameButton"),
               *retag = Seen::Find("GuildPanelUI/ChangeTagButton");
  if (!name || !rename) {
    bot.Row("guildname_ui", "no panel");
    co_return;
  }
  auto& field = *name->Get<UiTextField>();
  bot.Row("guildname_ui",
          "nameInput={} nameButton={} tagInput={} tagButton={} label='{}' placeholder='{}' tagLabel='{}' "
          "limit={} "
          "sameParent={}",
          PlaceOf(name), PlaceOf(rename), PlaceOf(tag), PlaceOf(retag), Seen::Read(rename),
          field.placeholder->text, Seen::Read(retag), field.limit, tag && name->parent() == tag->parent());
  field.Set("Sea Wolves");
  co_await bot.Click("GuildPanelUI/ChangeNameButton", 2);
  bot.Row("guildname_after", "{}", OfOwnShip<PlayerGuildOnline>()->guildName);
}

Routine ProbeRank(LoadTestMode::Bot& bot) {
  for (;; co_await RealSeconds{2}) {
    if (!OfOwnShip<PlayerRankOnline>()) continue;  // the server is starting again
    const auto& rank = *OfOwnShip<PlayerRankOnline>();
    const Object* icon = rank.object().FindBelow("RankIcon");
    const auto* picture = icon ? icon->Get<SpriteRenderer>() : nullptr;
    bot.AddEvent(fmt::format("rank_probe,{},icon_obj={} enabled={} sprite={} active={}", rank.rankId.Get(),
                             RowText::Of(icon != nullptr), RowText::Of(picture && picture->IsEnabled()),
                             picture && picture->sprite ? picture->sprite->name : "none",
                             RowText::Of(icon && icon->IsActive())));
  }
}

Routine ProbeQuests(LoadTestMode::Bot& bot) {
  TopBarDrawers::Press("QuestButton");
  while (true) {
    co_await RealSeconds{2};
    if (!OfOwnShip<PlayerQuestOnline>()) continue;
    std::string active, rows;
    for (const auto& [id, progress] : OfOwnShip<PlayerQuestOnline>()->activeQuests)
      active += (active.empty() ? "" : " ") + id;
    for (const Object* row : Seen::All("QuestWindowV2/Quests/Row")) rows += '[' + Seen::Read(row) + "] ";
    bot.AddEvent(fmt::format("quest_panel,lvl{},active={} rows={}",
                             OfOwnShip<PlayerLevelOnline>()->currentLevel.Get(), active,
                             RowText::OneField(rows)));
  }
}
