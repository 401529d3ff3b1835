// What a player reads in every language, and at every size of the interface.
#include <set>

#include "base/Text.h"
#include "common/localization/LocalizationDatabase.h"
#include "common/localization/LocalizationManager.h"
#include "common/localization/ServerTextTranslator.h"
#include "common/localization/TextPattern.h"
#include "common/localization/TextPlaces.h"
#include "common/maps/OwnShip.h"
#include "engine/Input.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/hud/TopBarDrawers.h"
#include "game/loadtest/probes/Probes.h"
#include "game/loadtest/probes/Seen.h"
#include "game/platform/DisplaySettings.h"
#include "game/platform/SettingsMenuV2.h"
#include "game/progression/view/TrophyRoomPanelUI.h"
#include "game/social/PlayerGuildOnline.h"
#include "ui/UiSlider.h"

namespace {

// ---- Languages

// As the server fills a text. Nothing for one with more places.
std::optional<std::string> Filled(std::string_view text) {
  return FillPlaces(Trim(text), {"Kpt7x", "4/1", "1.234", "Qz9", "77"});
}

// How many Turkish texts of the server a player of that language reads in his own.
void CountTranslations(LoadTestMode::Bot& bot, GameLanguage language) {
  int templates = 0, mismatches = 0, plain = 0, allPlain = 0;
  std::vector<std::string> samples;
  std::set<std::string_view> seen;
  for (const LocalizationEntry& entry : LocalizationManager::Instance()->database->entries) {
    if (IsBlank(entry.turkish) || IsBlank(entry.In(language))) continue;
    const bool isTemplate = NextPlace(entry.turkish).has_value();
    // "{0}g" says too little to be known again, and of two with the same words only one can be meant. Clients
    // write these themselves.
    const std::string_view words = Trim(entry.turkish);
    if (isTemplate && (!TextPattern::Make(words) || !seen.insert(words).second)) continue;
    const auto source = Filled(entry.turkish), want = Filled(entry.In(language));
    if (!source || !want) continue;
    const std::string got = ServerTextTranslator::Translate(*source);
    const bool isRight = got == *want;
    (isTemplate ? isRight ? templates : mismatches : allPlain) += 1;
    plain += !isTemplate && isRight;
    if (!isRight && samples.size() < (isTemplate ? 6 : 4))
      samples.push_back(
          fmt::format("{}{}: got='{}' want='{}'", isTemplate ? "" : "PLAIN ", entry.key, got, *want));
  }
  const std::string key = fmt::format("i18n_bulk_{}", EnumName(language));
  bot.Row(key, "templates ok={} mismatch={} | plain ok={}/{}", templates, mismatches, plain, allPlain);
  for (const std::string& sample : samples) bot.Row(key + "_sample", "{}", sample);
}

// ---- The size of everything

std::string SizeOfTrophies() {
  const Object* window = Seen::Find("TrophyRoomPanelUI/Window");
  if (!window) return "closed";
  const Vec2 size = window->Get<UiRect>()->ScreenArea().Size();
  return fmt::format("{:.0f}x{:.0f}px", size.x, size.y);
}

// How many units the play screen is wide and high.
Vec2 Room() {
  return Seen::Find("TopPanel")->GetUpwards<UiCanvas>()->Root().rect().Size();
}

Routine LookAtTrophies(LoadTestMode::Bot& bot, std::string key, std::string picture) {
  TopBarDrawers::Press("TrophyButton");
  co_await RealSeconds{1};
  co_await bot.Shot(std::move(picture));
  bot.Row("uiscale_" + key, "{}", SizeOfTrophies());
  Scene::Current().First<TrophyRoomPanelUI>()->Close();
}

}  // namespace

Routine ProbeLanguages(LoadTestMode::Bot& bot) {
  using enum GameLanguage;
  co_await RealSeconds{5};
  auto& languages = *LocalizationManager::Instance();
  for (const GameLanguage language :
       {English, German, French, Spanish, Portuguese, Italian, Romanian, Turkish}) {
    languages.SetLanguage(language);
    CountTranslations(bot, language);
    co_await NextFrame{};
  }
  for (const GameLanguage language : {English, German, Turkish}) {
    languages.SetLanguage(language);
    // Who has no guild is told so.
    OfOwnShip<PlayerGuildOnline>()->ToServer<&PlayerGuildOnline::CmdDonate>(1, 0);
    co_await RealSeconds{2};
    bot.Row(fmt::format("i18n_server_msg_{}", EnumName(language)), "shown='{}' expected='{}'",
            Seen::NewestNotice(), languages.Get("GUILD_NOT_IN_GUILD", "?"));
  }
  languages.SetLanguage(English);
  bot.Row("i18n_done", "{}", true);
}

Routine ProbeScale(LoadTestMode::Bot& bot) {
  DisplaySettings::SetScalePercent(100);
  co_await RealSeconds{6};
  CloseWelcome();
  auto& settings = *Scene::Current().First<SettingsMenuV2>();
  const auto slider = [] { return Seen::Find("SettingsMenuV2/Slider")->Get<UiSlider>(); };
  const Vec2 screen = Input::Current().screenSize;
  settings.Show(SettingsMenuV2::Page::Graphics);
  co_await RealSeconds{1};
  bot.Row("uiscale_0_start", "screen={:.0f}x{:.0f} percent={} ref={} slider={}", screen.x, screen.y,
          DisplaySettings::ScalePercent(), Room(), slider()->value());
  co_await bot.Shot("ui_1_settings_100.png");
  settings.Close();
  co_await LookAtTrophies(bot, "1_trophy_100", "ui_2_trophy_100.png");
  for (const int percent : {150, 75}) {
    settings.Show(SettingsMenuV2::Page::Graphics);
    co_await RealSeconds{0.5};
    slider()->Set(static_cast<float>((percent - 50) / 25));
    co_await RealSeconds{1};
    co_await bot.Shot(fmt::format("ui_3_settings_{}.png", percent));
    bot.Row(fmt::format("uiscale_2_applied_{}", percent), "percent={} saved={} ref={}",
            DisplaySettings::ScalePercent(), Program::Current().preferences.GetInt("UI_Scale", -1), Room());
    settings.Close();
    co_await LookAtTrophies(bot, fmt::format("3_trophy_{}", percent),
                            fmt::format("ui_4_trophy_{}.png", percent));
  }
  DisplaySettings::SetScalePercent(100);
  co_await RealSeconds{1};
  bot.Row("uiscale_4_reset", "percent={} ref={}", DisplaySettings::ScalePercent(), Room());
  bot.Row("uiscale_done", "{}", true);
}
