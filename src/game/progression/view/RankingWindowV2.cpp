#include "game/progression/view/RankingWindowV2.h"

#include "base/Format.h"
#include "common/content/Catalogue.h"
#include "common/content/RankDefinitions.h"
#include "common/localization/HudUi.h"
#include "common/maps/OwnShip.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/hud/TopBarDrawers.h"
#include "game/progression/PlayerRankOnline.h"
#include "game/progression/PlayerRankingRequestOnline.h"
#include "game/progression/RankThresholds.h"
#include "game/progression/view/NextGoal.h"

namespace {

struct Category {
  RankingType type;
  std::string_view turkish, english;
};
constexpr Category kCategories[] = {{RankingType::ExperiencePoints, "Tecrübe Puanı", "Experience"},
                                    {RankingType::ElitePoints, "Elit Puanı", "Elite Points"},
                                    {RankingType::BattlePoints, "Savaş Puanı", "Battle Points"},
                                    {RankingType::NpcDamage, "NPC Hasarı", "NPC Damage"},
                                    {RankingType::PlayerDamage, "Oyuncu Hasarı", "Player Damage"},
                                    {RankingType::GuildXp, "Filo Sıralaması", "Guild Ranking"}};

constexpr Color kMedals[] = {{1, 0.82f, 0.35f, 1}, {0.82f, 0.86f, 0.92f, 1}, {0.86f, 0.60f, 0.38f, 1}};

void AddRow(UiRect& row, const RankingEntry& entry, bool isOwn) {
  const bool hasMedal = entry.rank >= 1 && entry.rank <= 3;
  UiLabel& place =
      UiKit::Txt("Place", row, entry.rank > 0 ? std::to_string(entry.rank) : "-", hasMedal ? 17 : 14,
                 hasMedal ? kMedals[entry.rank - 1] : UiKit::Sub, {TextSide::Center, TextHeight::Middle});
  place.rect().Put({0, 0.5f}, {0, 0.5f}, {4, 0}, {50, 26});
  UiLabel& name = UiKit::Txt("Name", row, entry.playerName, 15, isOwn ? UiKit::Title : UiKit::Text,
                             {TextSide::Left, TextHeight::Middle});
  name.style.readsTags = false;
  name.style.minSize = 10;
  name.rect().Put({0, 0.5f}, {0, 0.5f}, {62, 0}, {240, 26});
  UiLabel& score =
      UiKit::Txt("Score", row, Grouped(entry.score), 15, UiKit::Text, {TextSide::Right, TextHeight::Middle});
  score.rect().Put({1, 0.5f}, {1, 0.5f}, {-12, 0}, {150, 26});
}

UiImage& AddPicture(UiRect& parent) {
  UiImage& picture = UiKit::Img("Picture", parent);
  picture.keepsAspect = true;
  return picture;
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
                           TextSide side) -> UiLabel& {
    UiLabel& label =
        Label("Heading", table, HudUi::L(turkish, english), 12, UiKit::Sub, {side, TextHeight::Middle});
    Box(label.rect(), x, 8, width, 22);
    return label;
  };
  heading("#", "#", 8, 50, TextSide::Center);
  who_ = heading("KAPTAN", "CAPTAIN", 70, 220, TextSide::Left);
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
  UiImage& icon = AddPicture(Box(Panel("Icon", card).rect(), 14, 36, -14, 150));
  icon.rect().Stretch(10, 10, 10, 10);
  rankIcon_ = icon;
  const auto line = [&](UiRect& place, float y, float height, float size, Color color) {
    UiLabel& label = Label("Line", place, "", size, color, {TextSide::Center, TextHeight::Middle});
    label.style.wraps = true;
    label.style.minSize = 10;
    Box(label.rect(), 8, y, -8, height);
    return Ref<UiLabel>(label);
  };
  rankName_ = line(card, 192, 28, 18, UiKit::Title);
  rankPoints_ = line(card, 220, 22, 14, UiKit::Text);
  ProgressBar& bar = ProgressBar::AddTo(card, "track");
  Box(bar.rect(), 14, 250, -14, 12);
  progress_ = bar;
  nextNeed_ = line(card, 264, 48, 12, UiKit::Sub);
  const auto neighbour = [&](Neighbour& rank, float x, std::string_view turkish, std::string_view english) {
    UiRect& place = Box(Panel("Neighbour", card).rect(), x, 316, 116, 170);
    Label("Heading", place, HudUi::Capitals(HudUi::L(turkish, english)), 11, UiKit::Sub,
          {TextSide::Center, TextHeight::Middle})
        .rect()
        .Put({0.5f, 1}, {0.5f, 1}, {0, -6}, {110, 16});
    UiImage& picture = AddPicture(place);
    Box(picture.rect(), 16, 26, -16, 90);
    rank = {place, picture, line(place, 120, 44, 12, UiKit::Text)};
  };
  battleRank_ = line(card, 490, 28, 13, UiKit::Text);
  neighbour(lower_, 14, "Bir alt", "Lower");
  neighbour(next_, 140, "Sonraki", "Next");
}

// ---- What it shows

void RankingWindowV2::OnOpened() {
  Request(current_);
  if (auto* rank = OfOwnShip<PlayerRankOnline>()) rank->ToServer<&PlayerRankOnline::CmdRequestRankProgress>();
}

void RankingWindowV2::Request(RankingType type) {
  current_ = type;
  for (size_t i = 0; i < tabs_.size(); ++i) UiKit::Choose(tabs_[i].Get(), kCategories[i].type == type);
  StartAtTop(*list_);
  Clear(*list_);
  who_->text = type == RankingType::GuildXp ? HudUi::L("FİLO", "GUILD") : HudUi::L("KAPTAN", "CAPTAIN");
  status_->text = HudUi::L("Yükleniyor...", "Loading...");
  ownPlace_->text = "";
  askAgain_ = 0;
  tries_ = 0;
}

// The server may still be reading its records, so one silence means little.
void RankingWindowV2::Tick() {
  constexpr double kPatience = 2.2;
  constexpr int kMostTries = 3;
  auto* requests = OfOwnShip<PlayerRankingRequestOnline>();
  if (!requests) return;
  if (requests->rankingAnswers != shownAnswers_) {
    shownAnswers_ = requests->rankingAnswers;
    if (requests->ranking.type == current_) ShowAnswer();
  }
  const double now = Clock::Current().UnscaledTime();
  if (status_->text.empty() || now < askAgain_) return;
  if (tries_ == kMostTries) {
    status_->text = HudUi::L("Sıralama alınamadı.", "Could not load the ranking.");
    return;
  }
  ++tries_;
  askAgain_ = now + kPatience;
  requests->ToServer<&PlayerRankingRequestOnline::CmdRequestRanking>(current_);
}

void RankingWindowV2::ShowAnswer() {
  const auto& [type, top, myRank] = OfOwnShip<PlayerRankingRequestOnline>()->ranking;
  Clear(*list_);
  status_->text = "";
  for (const RankingEntry& entry : top) {
    const bool isOwn = myRank > 0 && entry.rank == myRank;
    AddRow(Row(*list_, 34, isOwn ? "tab_on" : "tab"), entry, isOwn);
  }
  if (top.empty())
    Label("Nobody", Row(*list_, 60), HudUi::L("Henüz kimse yok.", "Nobody yet."), 14, UiKit::Sub,
          {TextSide::Center, TextHeight::Middle})
        .rect()
        .Stretch();
  ownPlace_->text = HudUi::L("Senin sıran: ", "Your rank: ") + (myRank > 0 ? "#" + Grouped(myRank) : "-");
}

void RankingWindowV2::ShowRank() {
  const auto* own = OfOwnShip<PlayerRankOnline>();
  if (!own) return;
  const auto battleRank = NextGoal::BattleRank();
  battleRank_->text = battleRank ? battleRank->Text() : "";
  const auto& ranks = ContentOf<Catalogue<RankDefinition>>();
  const RankDefinition* rank = own->GetCurrentRank();
  const auto show = [&](UiImage& icon, UiLabel& name, const RankDefinition* each, std::string nobody) {
    icon.sprite = each ? Sprites::Load(each->icon) : nullptr;
    icon.object().SetActive(each);
    name.text = each ? each->Name() : std::move(nobody);
  };
  show(*rankIcon_, *rankName_, rank, HudUi::L("Henüz rütben yok", "No rank yet"));
  rankPoints_->text = HudUi::L("Puan: ", "Points: ") + Grouped(own->rankPoint);
  const RankDefinition* next = ranks.Find(RankThresholds::GetNextRankId(own->rankId));
  show(*lower_.icon, *lower_.name, ranks.Find(RankThresholds::GetLowerRankId(own->rankId)),
       HudUi::L("En alt rütbe", "Lowest rank"));
  show(*next_.icon, *next_.name, next, HudUi::L("En yüksek rütbe", "Highest rank"));
  for (const Neighbour& neighbour : {lower_, next_}) neighbour.card->object().SetActive(rank);

  const int64_t needed = own->nextRankNeededPoint.value_or(0);
  float share = rank && !next ? 1 : 0;
  if (!rank) {
    nextNeed_->text =
        RankThresholds::HasEarnedRankPoints(own->rankPoint)
            ? HudUi::L("Puanın sayılıyor — rütben günlük sıfırlamada belirlenir.",
                       "Your points count — your rank is set at the daily reset.")
            : HudUi::L("Rütbe kazanmak için savaş puanı topla.", "Earn battle points to get a rank.");
  } else if (!next) {
    nextNeed_->text = HudUi::L("En yüksek rütbedesin.", "You are at the highest rank.");
  } else if (!own->nextRankNeededPoint) {
    nextNeed_->text = HudUi::L("Hesaplanıyor...", "Calculating...");
  } else if (own->rankPoint >= needed) {
    share = 1;
    nextNeed_->text = HudUi::L("Yeterli puan! Rütben günlük sıfırlamada güncellenir.",
                               "Enough points! Your rank updates at the daily reset.");
  } else {
    share = static_cast<float>(own->rankPoint) / static_cast<float>(needed);
    nextNeed_->text =
        Format(HudUi::L("Sonraki rütbe: {0} puan · {1} kaldı", "Next rank: {0} pts · {1} to go"),
               Grouped(needed), Grouped(needed - own->rankPoint));
  }
  progress_->Show(share);
}
