#include "common/localization/LocalizationManager.h"
#include "common/maps/OwnShip.h"
#include "engine/Scene.h"
#include "game/hud/TopBarDrawers.h"
#include "game/loadtest/probes/Probes.h"
#include "game/loadtest/probes/Seen.h"
#include "game/progression/PlayerDailyMissionsOnline.h"
#include "game/progression/view/TrophyRoomPanelUI.h"

namespace {

constexpr const char *kTab = "TrophyRoomPanelUI/Tab", *kClaimMission = "TrophyRoomPanelUI/Missions/Claim";

const PlayerDailyMissionsOnline& OwnMissions() {
  return *OfOwnShip<PlayerDailyMissionsOnline>();
}

std::string Ids() {
  std::string ids;
  for (const std::string& id : OwnMissions().missionIds) ids += (ids.empty() ? "" : ";") + id;
  return ids;
}

}  // namespace

Routine ProbeDailyMissions(LoadTestMode::Bot& bot) {
  co_await bot.WaitUntil([] { return OwnMissions().missionIds.Size() > 0; }, 120);
  co_await RealSeconds{6};
  CloseWelcome();
  TopBarDrawers::Press("TrophyButton");
  co_await RealSeconds{1.2};
  co_await bot.Shot("dm_1_trophy_view.png");
  bot.Row("dm_ui_1_trophy_open", "open={} tab={}", Seen::Find("TrophyRoomPanelUI") != nullptr,
          Seen::Find(kTab, 1) != nullptr);
  co_await bot.Click(kTab, 1.2, 1);
  co_await bot.Shot("dm_2_missions.png");
  bot.Row("dm_ui_2_missions_tab", "showing={} ids={}", Seen::Find("TrophyRoomPanelUI/Missions") != nullptr,
          Ids());

  co_await bot.WaitUntil([] { return OwnMissions().AllComplete(); }, 120);
  co_await RealSeconds{1.5};
  co_await bot.Shot("dm_3_all_complete.png");
  const std::string first = OwnMissions().missionIds[0];
  bot.Row("dm_ui_3_claim_button", "found={} interactable={} claimable={}",
          Seen::Find(kClaimMission) != nullptr, Seen::CanPress(kClaimMission),
          OwnMissions().ClaimableCount());
  co_await bot.Click(kClaimMission, 1.5);
  co_await bot.Shot("dm_4_first_claimed.png");
  bot.Row("dm_ui_4_first_claimed", "claimed={} buttonVisible={}", OwnMissions().IsClaimed(first),
          Seen::All(kClaimMission).size() == OwnMissions().missionIds.Size() + 1);

  co_await bot.WaitUntil([] { return OwnMissions().ClaimableCount() == 1; }, 60);
  co_await RealSeconds{1};
  bot.Row("dm_ui_5_bonus_button", "interactable={}", Seen::CanPress(kClaimMission));
  co_await bot.Click(kClaimMission, 1.5);
  co_await bot.Shot("dm_5_bonus_claimed.png");
  bot.Row("dm_ui_5_bonus_claimed", "{}", OwnMissions().bonusClaimed);

  const std::function<bool()> isNewDay = [before = Ids()] { return Ids() != before; };
  co_await bot.WaitUntil(isNewDay, 90);
  co_await RealSeconds{2};
  co_await bot.Shot("dm_6_new_day.png");
  bot.Row("dm_ui_6_new_day", "ids={}", Ids());
  for (const auto& [language, picture] : {std::pair(GameLanguage::English, "dm_7_english.png"),
                                          {GameLanguage::German, "dm_8_german.png"},
                                          {GameLanguage::Turkish, ""}}) {
    LocalizationManager::Instance()->SetLanguage(language);
    co_await RealSeconds{0.5};
    if (*picture) co_await bot.Shot(picture);
  }
  co_await bot.Click(kTab, 1, 0);
  co_await bot.Shot("dm_9_back_to_trophies.png");
  bot.Row("dm_ui_9_back", "showing={} shelvesVisible={}", Seen::Find("TrophyRoomPanelUI/Missions") != nullptr,
          Seen::Find("TrophyRoomPanelUI/Shelf") != nullptr);
  Scene::Current().First<TrophyRoomPanelUI>()->Close();
  co_await RealSeconds{0.5};
  co_await bot.Shot("dm_10_topbar_dot.png");
  bot.Row("dm_ui_done", "{}", true);
}
