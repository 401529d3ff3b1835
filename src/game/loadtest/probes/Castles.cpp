#include "common/localization/LocalizationManager.h"
#include "common/maps/OwnShip.h"
#include "engine/Scene.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/islands/PlayerCastleOnline.h"
#include "game/islands/view/CastlePanelUI.h"
#include "game/loadtest/probes/Probes.h"
#include "game/loadtest/probes/Seen.h"

Routine ProbeCastles(LoadTestMode::Bot& bot) {
  co_await bot.WaitUntil([] { return OfOwnShip<PlayerWalletOnline>()->pearl >= 1'000'000; }, 120);
  co_await RealSeconds{2};
  CloseWelcome();
  auto* window = Scene::Current().First<CastlePanelUI>();
  if (!window) throw std::runtime_error("no CastlePanelUI");
  bot.Row("castle_ui_button", "found active={}", Seen::Find("CastleButton") != nullptr);
  co_await bot.Shot("castle_0_topbar.png");
  co_await bot.Click("CastleButton", 1.5);
  if (!window->IsOpen()) window->Open();
  co_await bot.Shot("castle_1_open.png");
  window->OpenDetails(0);
  co_await RealSeconds{0.8};
  co_await bot.Shot("castle_2_details_fore.png");
  for (const std::string button : {"SlotRow0/BuySlot", "SlotRow0/BuySlot", "SkillRow2/BuySkill",
                                   "SkillRow2/BuySkill", "SkillRow2/Activate"}) {
    const std::string path = "CastlePanelUI/" + button;
    if (!Seen::CanPress(path)) bot.Row("castle_ui_not_clickable", "{}", path);
    co_await bot.Click(path, 1.2);
  }
  const auto& castles = *OfOwnShip<PlayerCastleOnline>();
  bot.Row("castle_ui_state", "slot0 lvl={} skill={} pearls={}", castles.GetSlotLevel(0),
          castles.GetSlotSkill(0), OfOwnShip<PlayerWalletOnline>()->pearl);
  co_await bot.Shot("castle_3_after_buy.png");
  window->OpenDetails(6);
  co_await RealSeconds{0.8};
  co_await bot.Shot("castle_4_details_aft.png");
  window->Close();
  LocalizationManager::Instance()->SetLanguage(GameLanguage::English);
  window->Open();
  window->OpenDetails(0);
  co_await RealSeconds{0.8};
  co_await bot.Shot("castle_5_english.png");
  LocalizationManager::Instance()->SetLanguage(GameLanguage::Turkish);
  window->Close();
  bot.Row("castle_ui_done", "{}", true);
}
