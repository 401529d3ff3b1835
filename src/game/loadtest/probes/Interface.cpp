// What a player reads and presses, in every language, at every scale, and on screens of any shape.
#include "ui/Interface.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/localization/LocalizationDatabase.h"
#include "common/localization/LocalizationManager.h"
#include "common/localization/ServerTextTranslator.h"
#include "common/maps/OwnShip.h"
#include "common/windows/KitWindow.h"
#include "engine/CommandLine.h"
#include "engine/Input.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/hud/TopBarDrawers.h"
#include "game/loadtest/probes/Probes.h"
#include "game/loadtest/probes/Seen.h"
#include "game/platform/DisplaySettings.h"
#include "game/platform/SettingsMenuV2.h"
#include "game/progression/view/LoginBonusPanelUI.h"
#include "game/progression/view/TrophyRoomPanelUI.h"
#include "game/social/PlayerGuildOnline.h"

namespace {

// ---- Languages

// "{0}" and its like, by values that no text has.
std::string Filled(const std::string& text) {
  std::string filled = text;
  for (const auto& [place, value] :
       {std::pair("{0}", "Kpt7x"), {"{1}", "4/1"}, {"{2}", "1.234"}, {"{3}", "Qz9"}})
    filled = ReplaceAll(filled, place, value);
  return std::string(Trim(filled));
}

// How many Turkish texts of the server a player of that language reads in his own.
void CountTranslations(LoadTestMode::Bot& bot, GameLanguage language) {
  int right = 0, all = 0;
  std::vector<std::string> samples;
  for (const LocalizationEntry& entry : LocalizationManager::Instance()->database->entries) {
    const std::string& wanted = entry.In(language);
    if (IsBlank(entry.turkish) || IsBlank(wanted)) continue;
    const std::string got = ServerTextTranslator::Translate(Filled(entry.turkish));
    ++all;
    if (got == Filled(wanted))
      ++right;
    else if (samples.size() < 6)
      samples.push_back(fmt::format("{}: got='{}' want='{}'", entry.key, got, Filled(wanted)));
  }
  const std::string key = fmt::format("i18n_bulk_{}", kLanguageCodes[static_cast<size_t>(language)]);
  bot.Row(key, "ok={}/{}", right, all);
  for (const std::string& sample : samples) bot.Row(key + "_sample", "{}", sample);
}

// ---- The whole interface

std::string SizeOf(const Object* element) {
  if (!element) return "closed";
  const Rect area = element->Get<UiRect>()->ScreenArea();
  return fmt::format("{:.0f}x{:.0f}px", area.Width(), area.Height());
}

// Controls of a window whose middle something else covers, or that lie beside the screen.
int CountUnreachable(LoadTestMode::Bot& bot, const std::string& tag, const Object& window) {
  int missed = 0;
  const Vec2 screen = Input::Current().screenSize;
  for (const UiControl* control : window.GetAllBelow<UiControl>()) {
    const Rect area = control->rect().ScreenArea();
    const Vec2 middle = area.Center();
    if (!control->AcceptsInput() || area.Width() < 4 || area.Height() < 4) continue;
    const auto hits = Interface::Current().HitsAt(middle);
    const bool isHit =
        !hits.empty() && (hits[0] == &control->object() || hits[0]->IsBelow(control->object()));
    // What was scrolled away is reached by scrolling.
    const UiScroll* list = control->object().GetUpwards<UiScroll>();
    if (isHit || (list && !list->rect().ScreenArea().Contains(middle))) continue;
    ++missed;
    bot.Row(tag + (Rect{{}, screen}.Contains(middle) ? "_CLICK_MISS" : "_CLICK_OFFSCREEN"), "{} at {} -> {}",
            control->object().PathInTree(), middle, hits.empty() ? "nothing" : hits[0]->PathInTree());
  }
  return missed;
}

}  // namespace

Routine ProbeLanguages(LoadTestMode::Bot& bot) {
  co_await RealSeconds{20};  // until the welcome is gone
  auto& languages = *LocalizationManager::Instance();
  for (int language = 0; language < kGameLanguages; ++language) {
    languages.SetLanguage(static_cast<GameLanguage>(language));
    CountTranslations(bot, static_cast<GameLanguage>(language));
    co_await NextFrame{};
  }
  for (const GameLanguage language : {GameLanguage::English, GameLanguage::German, GameLanguage::Turkish}) {
    languages.SetLanguage(language);
    OfOwnShip<PlayerGuildOnline>()->ToServer<&PlayerGuildOnline::CmdDonate>(1, 0);
    co_await RealSeconds{1};
    bot.Row(fmt::format("i18n_server_msg_{}", kLanguageCodes[static_cast<size_t>(language)]),
            "shown='{}' expected='{}'", Seen::Read(Seen::Find("RewardMessages")),
            languages.Get("GUILD_NOT_IN_GUILD", "?"));
    co_await RealSeconds{5};  // until it is gone
  }
  bot.Row("i18n_done", "{}", true);
}

Routine ProbeScale(LoadTestMode::Bot& bot) {
  co_await RealSeconds{6};
  Scene::Current().First<LoginBonusPanelUI>()->Close();
  auto& settings = *Scene::Current().First<SettingsMenuV2>();
  auto& trophies = *Scene::Current().First<TrophyRoomPanelUI>();
  for (const int percent : {100, 150, 75, 100}) {
    DisplaySettings::SetScalePercent(percent);
    settings.Show(SettingsMenuV2::Page::Graphics);
    co_await RealSeconds{1};
    co_await bot.Shot(fmt::format("ui_settings_{}.png", percent));
    settings.Close();
    trophies.Open();
    co_await RealSeconds{1};
    co_await bot.Shot(fmt::format("ui_trophy_{}.png", percent));
    bot.Row(fmt::format("uiscale_{}", percent), "percent={} trophies={}", DisplaySettings::ScalePercent(),
            SizeOf(Seen::Find("TrophyRoomPanelUI/Window")));
    trophies.Close();
  }
  bot.Row("uiscale_done", "{}", true);
}

Routine ProbeLayout(LoadTestMode::Bot& bot) {
  co_await RealSeconds{6};
  Scene::Current().First<LoginBonusPanelUI>()->Close();
  co_await RealSeconds{1};
  const Vec2 screen = Input::Current().screenSize;
  bot.Row("uw_screen", "{:.0f}x{:.0f} aspect={:.3f}", screen.x, screen.y, screen.x / screen.y);
  co_await bot.Shot("uw_0_hud.png");
  int faults = 0, windows = 0;
  for (const std::string name :
       {"SettingsButton", "MarketButton", "LogbookButton", "ShipPanelButton", "RankingButton", "GuildButton",
        "MojoButton", "QuestButton", "TrophyButton", "InviteButton", "LoginBonusButton", "WorkshopButton",
        "SeasonLeagueButton", "CaptainProfileButton"}) {
    for (KitWindow* window : Scene::Current().All<KitWindow>()) window->Close();
    if (!TopBarDrawers::Press(name)) continue;
    co_await RealSeconds{1.2};
    for (const KitWindow* window : Scene::Current().All<KitWindow>()) {
      const Object* root = window->IsOpen() ? Seen::Find(std::string(window->TypeName())) : nullptr;
      if (!root) continue;
      ++windows;
      const Rect area = Seen::Find(fmt::format("{}/Window", window->TypeName()))->Get<UiRect>()->ScreenArea();
      const bool isInside =
          area.min.x > -4 && area.min.y > -4 && area.max.x < screen.x + 4 && area.max.y < screen.y + 4;
      const int missed = CountUnreachable(bot, fmt::format("uw_{}", name), *root);
      bot.Row(fmt::format("uw_{}_panel", name), "{}-{}{} miss={}", area.min, area.max,
              isInside ? "" : " OFFSCREEN", missed);
      faults += missed + !isInside;
    }
    co_await bot.Shot(fmt::format("uw_{}.png", name));
  }
  bot.Row("uw_done", "windows={} faults={}", windows, faults);
}
