// The windows in which a captain reads: logbook, titles, profiles and the guide.
#include "common/localization/LocalizationManager.h"
#include "common/maps/OwnShip.h"
#include "common/windows/RewardMessageUI.h"
#include "engine/Preferences.h"
#include "game/accounts/PlayerIdentityOnline.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/accounts/view/CaptainProfileWindow.h"
#include "game/accounts/view/TitlesWindow.h"
#include "game/hud/CaptainGuideWindow.h"
#include "game/hud/LogbookWindowV2.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/RankingManagerOnline.h"
#include "game/progression/view/RankingWindowV2.h"
#include "support/AtSea.h"
#include "support/OnScreen.h"
#include "ui/TestScreen.h"

namespace {

using testing::HasSubstr;
using testing::Not;

class CaptainsBooks : public Screen {
 protected:
  CaptainsBooks() { ComeToSea("Ali"); }

  template <class Window>
  void Open() {
    for (auto* other : scene.All<KitWindow>()) other->Close();
    scene.First<Window>()->Open();
    Sail(1.2);
  }
  std::vector<std::string> Messages() const {
    std::vector<std::string> messages;
    for (const UiLabel* label : scene.FindByName("Entries")->GetAllBelow<UiLabel>()) {
      if (label->object().name() == "Message") messages.push_back(label->text);
    }
    return messages;
  }
};

TEST_F(CaptainsBooks, KeepTheNewestNotices) {
  auto& logbook = *scene.First<LogbookPanelUI>();
  for (int i = 0; i < 60; ++i) RewardMessageUI::Notify("Haber " + std::to_string(i));
  RewardMessageUI::Notify("  ");
  for (int i = 0; i < 2; ++i) RewardMessageUI::Notify("Bu gemi henüz ele geçirilemez.");
  RewardMessageUI::Notify("Dalga 2/5 temizlendi!", "Kayıp Lagün — Dalga 2/5 temizlendi!");
  const auto entries = logbook.GetEntriesNewestFirst();
  ASSERT_EQ(entries.size(), 50u);
  EXPECT_EQ(entries.front().message, "Kayıp Lagün — Dalga 2/5 temizlendi!");
  EXPECT_EQ(entries[1].message, entries[2].message) << "an entry for each";
  EXPECT_EQ(entries.back().message, "Haber 13");

  // Another captain of this device has a logbook of his own; the first one's waits.
  auto& profile = *OfOwnShip<PlayerShipProfileOnline>();
  profile.accountId = 2;
  program.preferences.SetText("Logbook_2",
                              "{\"items\":[{\"ticks\":638000000000000000,\"message\":\"Eski\"}]}");
  ASSERT_EQ(logbook.GetEntriesNewestFirst().size(), 1u);
  EXPECT_EQ(FormatTime(logbook.GetEntriesNewestFirst()[0].time, "dd.MM.yyyy HH:mm"), "28.09.2022 22:13");
  profile.accountId = 3;
  program.preferences.SetText("Logbook_3", "{\"items\":[{");
  EXPECT_TRUE(logbook.GetEntriesNewestFirst().empty());
  profile.accountId = 1;
  EXPECT_EQ(logbook.GetEntriesNewestFirst().size(), 50u);

  profile.accountId = 0;  // he is signing in
  OfOwnShip<PlayerIdentityOnline>()->playerId = 0;
  RewardMessageUI::Notify("Hoş geldin");
  profile.accountId = 2;
  EXPECT_EQ(logbook.GetEntriesNewestFirst().front().message, "Hoş geldin");
  EXPECT_EQ(logbook.GetEntriesNewestFirst().back().message, "Eski");
}

TEST_F(CaptainsBooks, FindNoticesByKindAndWord) {
  for (const char* text : {"Red Korsar batırdın!", "+20 İnci", "<b>Ali</b> hasar aldı", "Sandık açıldı"})
    RewardMessageUI::Notify(text);
  Open<LogbookWindowV2>();
  PressButton("FilterCombat");
  EXPECT_THAT(Messages(), testing::ElementsAre("<b>Ali</b> hasar aldı", "Red Korsar batırdın!"));
  OnScreen<UiTextField>("Search").Set(" KORSAR ");
  EXPECT_THAT(Messages(), testing::ElementsAre("Red Korsar batırdın!"));
  RewardMessageUI::Notify("Red Korsar sana saldırdı");
  Sail(0.2);
  EXPECT_EQ(Messages().size(), 2u) << "a new notice is seen at once";
}

TEST(Logbook, KnowsTheKindInEachLanguage) {
  using Kind = LogbookWindowV2::Kind;
  const std::pair<const char*, Kind> cases[] = {{"Ship SUNK! Reward: 5", Kind::Combat},
                                                {"You sank Ali.", Kind::Combat},
                                                {"Pazarda yer açıldı", Kind::Trade},
                                                {"Belohnung: 5 Gold", Kind::Reward},
                                                {"Tu as coulé Ali", Kind::Combat},
                                                {"Leviathan besiegt!", Kind::Combat},
                                                {"Kanonen gekauft", Kind::Trade},
                                                {"+20 Perle", Kind::Reward},
                                                {"Damage Talisman x1 is on board.\n-500 Gold", Kind::Trade},
                                                {"Hoş geldin", Kind::Other}};
  for (const auto& [text, kind] : cases) EXPECT_EQ(LogbookWindowV2::Classify(text), kind) << text;
}

// By their words: a new translation may take a notice out of its page.
TEST_F(CaptainsBooks, SortTheGamesNoticesInAllLanguages) {
  using Kind = LogbookWindowV2::Kind;
  const std::map<std::string_view, Kind> kinds = {{"MSG_SANK_PLAYER", Kind::Combat},
                                                  {"ISLAND_UNDER_ATTACK", Kind::Combat},
                                                  {"BONUSMAP_RESUMED", Kind::Combat},
                                                  {"MARKET_ITEM_BOUGHT", Kind::Trade},
                                                  {"MARKET_INSUFFICIENT_FUNDS", Kind::Trade},
                                                  {"MSG_GOLD_WON", Kind::Reward},
                                                  {"MSG_BP_EARNED", Kind::Reward},
                                                  {"AUCTION_WON", Kind::Reward}};
  size_t found = 0;
  for (const LocalizationEntry& row : LocalizationManager::Instance()->database->entries) {
    const auto kind = kinds.find(row.key);
    if (kind == kinds.end()) continue;
    ++found;
    for (const auto& [name, language] : EnumEntries(GameLanguage{}))
      EXPECT_EQ(LogbookWindowV2::Classify(row.In(language)), kind->second) << row.In(language);
  }
  EXPECT_EQ(found, kinds.size());
}

TEST_F(CaptainsBooks, LetATitleBeChosenAndTakenOff) {
  const std::string& shown = OfOwnShip<PlayerShipProfileOnline>()->titleId.Get();
  OfOwnShip<PlayerLevelOnline>()->currentLevel = 8;
  Open<TitlesWindow>();
  PressButton("Select");  // of the first one, for level 8
  EXPECT_EQ(shown, "captain_8");
  EXPECT_THAT(OnScreen<UiLabel>("Current").text, HasSubstr("Usta Kaptan"));
  PressButton("Select");  // no longer to be pressed
  Sail(1);
  PressButton("Remove");
  EXPECT_EQ(shown, "");
}

TEST_F(CaptainsBooks, ShowAnyCaptainAtSea) {
  CaptainProfileWindow::OpenFor("nobody");
  Sail(0.5);
  const std::string& text = OnScreen<UiLabel>("ProfileText").text;
  EXPECT_THAT(text, HasSubstr("Oyuncu bulunamadı."));
  PressButton("Me", 0.3);
  EXPECT_THAT(text, HasSubstr("Yükleniyor")) << "the server takes one question a second";
  Sail(1);
  EXPECT_THAT(text, HasSubstr("ID 1"));
  EXPECT_THAT(text, HasSubstr("× 30'luk Top"));

  const std::string foreign = CaptainProfileWindow::TextOf({.name = "<color=red>x", .guildTag = "<b>"});
  EXPECT_THAT(foreign, HasSubstr(WithoutTags("<color=red>x")));
  EXPECT_THAT(foreign, HasSubstr("Saldırı Gücü: -"));
}

TEST_F(CaptainsBooks, ExplainTheGameFromItsOwnTables) {
  Open<CaptainGuideWindow>();
  const std::string& text = OnScreen<UiLabel>("GuideText").text;
  EXPECT_THAT(text, HasSubstr("[+]"));
  PressButton("Page4");
  EXPECT_THAT(text, Not(HasSubstr("Amiral Topu")));
  EXPECT_LT(text.find("Karronad"), text.find("30'luk Top")) << "shorter ranges first";
  PressButton("Page5");
  EXPECT_THAT(text, HasSubstr("← seçili"));
}

TEST_F(CaptainsBooks, SayWhenNoRankingComes) {
  scene.First<RankingManagerOnline>()->object().Destroy();
  Open<RankingWindowV2>();
  EXPECT_THAT(scene.Describe(), HasSubstr("Yükleniyor..."));
  Sail(8);
  EXPECT_THAT(scene.Describe(), HasSubstr("Sıralama alınamadı."));
}

}  // namespace
