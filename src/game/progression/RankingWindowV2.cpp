#include "game/progression/RankingWindowV2.h"

#include "base/Format.h"
#include "base/Numbers.h"
#include "common/content/Databases.h"
#include "common/content/RankDefinitions.h"
#include "common/localization/HudUi.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/hud/OwnShip.h"
#include "game/hud/SlotIcon.h"
#include "game/hud/TopBarDrawers.h"
#include "game/progression/PlayerRankingRequestOnline.h"
#include "game/progression/PlayerRankingStatsOnline.h"

namespace {

struct Category {
  RankingType type;
  std::string_view turkish, english;
};
constexpr Category kCategories[] = {{RankingType::ExperiencePoints, "Tecrübe Puanı", "Experience"},
                                    {RankingType::ElitePoints, "Elit Puanı", "Elite Points"},
                                    {RankingType::BattlePoints, "Savaş Puanı", "Battle Points"},
                                    {RankingType::NpcDamage, "NPC Hasarı", "NPC Damage"},
                                    {RankingType::PlayerDamage, "Oyuncu Hasarı", "Player Damage"}};

constexpr Color kMedals[] = {{1, 0.82f, 0.35f, 1}, {0.82f, 0.86f, 0.92f, 1}, {0.86f, 0.60f, 0.38f, 1}};

void AddRow(UiRect& row, const RankingEntry& entry, bool isOwn) {
  const bool hasMedal = entry.rank >= 1 && entry.rank <= 3;
  UiLabel& place =
      UiKit::Txt("Place", row, std::to_string(entry.rank), hasMedal ? 17 : 14,
                 hasMedal ? kMedals[entry.rank - 1] : UiKit::Sub, {TextSide::Center, TextHeight::Middle});
  place.rect().Put({0, 0.5f}, {0, 0.5f}, {4, 0}, {50, 26});
  UiLabel& name = UiKit::Txt("Name", row, entry.playerName, 15, isOwn ? UiKit::Title : UiKit::Text,
                             {TextSide::Left, TextHeight::Middle});
  name.style.readsTags = false;
  name.style.minSize = 10;
  name.rect().Put({0, 0.5f}, {0, 0.5f}, {62, 0}, {240, 26});
  UiLabel& score = UiKit::Txt("Score", row, SlotIcon::Grouped(entry.score), 15, UiKit::Text,
                              {TextSide::Right, TextHeight::Middle});
  score.rect().Put({1, 0.5f}, {1, 0.5f}, {-12, 0}, {150, 26});
}

}  // namespace

RankingWindowV2& RankingWindowV2::AddTo(Scene& scene) {
  auto& window = scene.Add("RankingWindow").Add<RankingWindowV2>();
  TopBarDrawers::Offer("RankingButton", {window, [&window] { window.Toggle(); }});
  return window;
}

// ---- Layout

void RankingWindowV2::BuildContent(UiRect& body) {
  UiImage& categories = Panel("Categories", body);
  Box(categories.rect(), 0, 0, 190, 0);
  Section(categories.rect(), "Kategori", "Category", 12, 8, 170);
  tabs_.clear();
  for (const Category& category : kCategories) {
    UiButton& tab = UiKit::Tab(std::string(category.english), categories.rect(),
                               HudUi::L(category.turkish, category.english),
                               {*this, [this, type = category.type] { Request(type); }}, 14);
    Box(tab.rect(), 6, 34 + 40 * static_cast<float>(tabs_.size()), -6, 36);
    tabs_.push_back(tab);
  }
  BuildTable(body);
  BuildRankCard(body);
}

void RankingWindowV2::BuildTable(UiRect& body) {
  UiRect& table = Box(Panel("Table", body).rect(), 200, 0, 480, 0);
  const auto heading = [&](std::string_view turkish, std::string_view english, float x, float width,
                           TextSide side) {
    Box(Label("Heading", table, HudUi::L(turkish, english), 12, UiKit::Sub, {side, TextHeight::Middle})
            .rect(),
        x, 8, width, 22);
  };
  heading("#", "#", 8, 50, TextSide::Center);
  heading("KAPTAN", "CAPTAIN", 70, 220, TextSide::Left);
  heading("PUAN", "SCORE", 290, 170, TextSide::Right);
  UiScroll& scroll = UiKit::Scroll("List", table);
  scroll.rect().Stretch(4, 44, 4, 32);
  list_ = scroll.content;
  Vertical(*list_, 2, 2);
  UiLabel& status = Label("Status", table, "", 14, UiKit::Sub, {TextSide::Center, TextHeight::Middle});
  status.rect().Stretch(20, 44, 20, 32);
  status_ = status;
  UiImage& bar = Panel("OwnPlace", table, "tab_on");
  bar.rect().Put({0.5f, 0}, {0.5f, 0}, {0, 4}, {472, 34});
  UiLabel& own = Label("Text", bar.rect(), "", 15, UiKit::Title, {TextSide::Center, TextHeight::Middle});
  own.rect().Stretch(8, 0, 8, 0);
  ownPlace_ = own;
}

void RankingWindowV2::BuildRankCard(UiRect& body) {
  UiRect& card = Box(Panel("RankCard", body, "card").rect(), 690, 0, 0, 0);
  Section(card, "Rütbem", "My Rank", 14, 10, 240);
  UiRect& frame = Box(Panel("Icon", card).rect(), 14, 36, -14, 190);
  UiImage& icon = UiKit::Img("Picture", frame);
  icon.keepsAspect = true;
  icon.rect().Stretch(14, 14, 14, 14);
  rankIcon_ = icon;
  const auto line = [&](float y, float height, float size, Color color) {
    UiLabel& label = Label("Line", card, "", size, color, {TextSide::Center, TextHeight::Middle});
    label.style.wraps = true;
    label.style.minSize = 10;
    Box(label.rect(), 14, y, -14, height);
    return Ref<UiLabel>(label);
  };
  rankName_ = line(238, 30, 19, UiKit::Title);
  rankPoints_ = line(270, 24, 14, UiKit::Text);
  UiImage& track = Panel("Track", card, "track");
  Box(track.rect(), 14, 304, -14, 12);
  UiImage& fill = UiKit::Img("Fill", track.rect(), "handle");
  fill.rect().Stretch(1, 1, 1, 1);
  progress_ = fill;
  nextRank_ = line(324, 64, 13, UiKit::Sub);
}

// ---- What it shows

void RankingWindowV2::Request(RankingType type) {
  current_ = type;
  for (size_t i = 0; i < tabs_.size(); ++i) UiKit::Choose(tabs_[i].Get(), kCategories[i].type == type);
  Clear(*list_);
  status_->text = HudUi::L("Yükleniyor...", "Loading...");
  ownPlace_->text = "";
  askAgain_ = 0;
}

// Asks until the answer is there: the server may still be reading its records.
void RankingWindowV2::Tick() {
  constexpr double kPatience = 2;
  auto* requests = OfOwnShip<PlayerRankingRequestOnline>();
  if (!requests) return;
  if (requests->rankingAnswers != shownAnswers_) {
    shownAnswers_ = requests->rankingAnswers;
    if (requests->ranking.type == current_) ShowAnswer();
  }
  const double now = Clock::Current().UnscaledTime();
  if (status_->text.empty() || now < askAgain_) return;
  askAgain_ = now + kPatience;
  requests->ToServer<&PlayerRankingRequestOnline::CmdRequestRanking>(current_);
}

void RankingWindowV2::ShowAnswer() {
  const auto& [type, top, myRank] = OfOwnShip<PlayerRankingRequestOnline>()->ranking;
  Clear(*list_);
  status_->text = "";
  for (const RankingEntry& entry : top) {
    const bool isOwn = entry.rank == myRank;
    AddRow(Row(*list_, 34, isOwn ? "tab_on" : "tab"), entry, isOwn);
  }
  if (top.empty())
    Label("Nobody", Row(*list_, 60), HudUi::L("Henüz kimse yok.", "Nobody yet."), 14, UiKit::Sub,
          {TextSide::Center, TextHeight::Middle})
        .rect()
        .Stretch();
  ownPlace_->text =
      HudUi::L("Senin sıran: ", "Your rank: ") + (myRank > 0 ? "#" + SlotIcon::Grouped(myRank) : "-");
}

void RankingWindowV2::ShowBattleRank() {
  const auto* ranking = OfOwnShip<PlayerRankingStatsOnline>();
  if (!ranking) return;
  const int64_t points = ranking->battlePoint;
  const auto* rank = BattleRankDatabase::GetRankByPoint(points);
  const auto* next = BattleRankDatabase::GetNextRank(points);
  const auto nameOf = [](const BattleRankDefinition& each) {
    return HudUi::L(each.rankName, each.rankNameEnglish);
  };
  rankIcon_->sprite = rank ? Sprites::Load(rank->icon) : nullptr;
  rankIcon_->object().SetActive(rank);
  rankName_->text = rank ? nameOf(*rank) : HudUi::L("Henüz rütben yok", "No rank yet");
  rankPoints_->text = HudUi::L("Puan: ", "Points: ") + SlotIcon::Grouped(points);
  const float share = next ? static_cast<float>(points) / static_cast<float>(next->requiredBattlePoint) : 1;
  progress_->rect().anchorMax.x = Clamp01(share);
  progress_->object().SetActive(share > 0);
  nextRank_->text =
      next ? Format(HudUi::L("Sonraki rütbe: {0} puan · {1} kaldı", "Next rank: {0} pts · {1} to go"),
                    SlotIcon::Grouped(next->requiredBattlePoint),
                    SlotIcon::Grouped(next->requiredBattlePoint - points)) +
                 "\n" + nameOf(*next)
           : HudUi::L("En yüksek rütbedesin.", "You are at the highest rank.");
}
