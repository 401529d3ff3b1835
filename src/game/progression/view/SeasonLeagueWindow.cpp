#include "game/progression/view/SeasonLeagueWindow.h"

#include <algorithm>

#include "base/Format.h"
#include "common/localization/HudUi.h"
#include "common/maps/OwnShip.h"
#include "common/windows/RestsUntilAnswered.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/hud/TopBarDrawers.h"
#include "game/progression/PlayerRankingRequestOnline.h"
#include "game/progression/SeasonLeague.h"

SeasonLeagueWindow& SeasonLeagueWindow::AddTo(Scene& scene) {
  auto& window = scene.Add("SeasonLeagueWindow").Add<SeasonLeagueWindow>();
  TopBarDrawers::Offer("SeasonLeagueButton", {window, [&window] { window.Toggle(); }}, [] {
    const auto* own = OfOwnShip<PlayerRankingRequestOnline>();
    return own && own->hasSeasonReward;
  });
  return window;
}

void SeasonLeagueWindow::BuildContent(UiRect& body) {
  const auto line = [&](float y, float height, float size, Color color) {
    UiLabel& label = Label("Line", body, "", size, color, {TextSide::Left, TextHeight::Middle});
    label.style.minSize = 11;
    Box(label.rect(), 12, y, -12, height);
    return Ref<UiLabel>(label);
  };
  header_ = line(4, 28, 18, UiKit::Title);
  const Ref<UiLabel> rules = line(34, 54, 14, UiKit::Sub);
  rules->style.wraps = true;
  rules->text = HudUi::L(
      "Her ay (UTC) sıfırlanan rekabet: bu sezonda kazandığın savaş puanı (BP) sayılır. Ay bitince ilk 100 "
      "sabitlenir; en az 1.000 BP toplayanlar kademe ödülünü buradan bir kez alır (bitmiş son 3 sezon için).",
      "A competition that resets every month (UTC): the battle points (BP) you earn this season count. When "
      "the month ends the top 100 are locked; players with at least 1.000 BP claim their tier reward here "
      "once "
      "(for the last 3 finished seasons).");
  mine_ = line(92, 26, 17, UiKit::Text);
  UiImage& well = Panel("ListArea", body);
  Box(well.rect(), 12, 122, 470, -12);
  UiScroll& scroll = UiKit::Scroll("List", well.rect());
  scroll.rect().Stretch(4, 4, 4, 4);
  list_ = scroll.content;
  Vertical(*list_, 4);
  BuildRewards(body);
}

void SeasonLeagueWindow::BuildRewards(UiRect& body) {
  constexpr float kLeft = 496;
  Section(body, "Kademe ödülleri", "Tier rewards", kLeft, 122, 330);
  std::string tiers;
  for (const SeasonLeague::Tier& tier : SeasonLeague::Tiers) {
    const std::string places = tier.fromPlace == tier.toPlace
                                   ? std::to_string(tier.fromPlace)
                                   : Format("{0}–{1}", tier.fromPlace, tier.toPlace);
    tiers += Format(HudUi::L("{0}. sıra: {1} altın · {2} inci", "Place {0}: {1} gold · {2} pearls"), places,
                    Grouped(tier.gold), Grouped(tier.pearl)) +
             "\n";
  }
  const auto text = [&](std::string words, float y, float height) {
    UiLabel& label =
        Label("Text", body, std::move(words), 14, UiKit::Text, {TextSide::Left, TextHeight::Top});
    label.style.wraps = true;
    label.style.minSize = 10;
    Box(label.rect(), kLeft, y, -12, height);
    return Ref<UiLabel>(label);
  };
  text(std::move(tiers), 148, 200)->style.lineSpacing = 14;
  Section(body, "Geçen sezon", "Last season", kLeft, 356, 330);
  reward_ = text("", 382, 80);
  UiButton& claim = UiKit::Btn(
      "Claim", body, HudUi::L("Ödülü Al", "Claim"), UiKit::Variant::Success,
      {*this, [] {
         if (auto* own = OfOwnShip<PlayerRankingRequestOnline>())
           own->ToServer<&PlayerRankingRequestOnline::CmdClaimSeasonReward>(own->league.rewardSeasonId);
       }});
  Box(claim.rect(), kLeft, 470, 160, 40);
  claim.isInteractable = false;
  claim_ = RestsUntilAnswered::On(claim);
  shownAnswers_ = 0;
}

void SeasonLeagueWindow::Tick() {
  constexpr double kInterval = 30;
  auto* requests = OfOwnShip<PlayerRankingRequestOnline>();
  if (!requests) return;
  if (const double now = Clock::Current().UnscaledTime(); now >= nextRequest_) {
    nextRequest_ = now + kInterval;
    requests->ToServer<&PlayerRankingRequestOnline::CmdRequestSeason>();
  }
  if (requests->leagueAnswers == shownAnswers_) return;
  shownAnswers_ = requests->leagueAnswers;
  Show(requests->league);
}

void SeasonLeagueWindow::ShowTimeLeft() {
  const auto* requests = OfOwnShip<PlayerRankingRequestOnline>();
  if (!requests || requests->league.seasonId.empty()) {
    header_->text = HudUi::L("Sezon bilgisi bekleniyor…", "Waiting for season data…");
    return;
  }
  const int64_t left = std::max<int64_t>(0, requests->league.endUnix - Clock::UnixNow());
  header_->text =
      Format(HudUi::L("Sezon {0} · Bitişe {1} gün {2} sa {3} dk", "Season {0} · Ends in {1}d {2}h {3}m"),
             requests->league.seasonId, left / 86400, left % 86400 / 3600, left % 3600 / 60);
}

void SeasonLeagueWindow::Show(const SeasonLeagueInfo& info) {
  ShowTimeLeft();
  mine_->text = info.myPlace < 1
                    ? HudUi::L("Bu sezon henüz BP kazanmadın.", "You have not earned BP this season yet.")
                    : Format(HudUi::L("Senin sezon puanın: {0} BP · Sıran: {1}",
                                      "Your season score: {0} BP · Place: {1}"),
                             Grouped(info.myScore), info.myPlace);
  Clear(*list_);
  const auto addRow = [&](std::string text, Color color) {
    UiLabel& label = Label("Entry", Row(*list_, 34), std::move(text), 15, color);
    label.style.readsTags = false;
    label.style.minSize = 10;
    label.rect().Stretch(10, 0, 10, 0);
  };
  for (const RankingEntry& entry : info.top)
    addRow(Format("{0}.  {1}  —  {2} BP", entry.rank, entry.playerName, Grouped(entry.score)),
           entry.rank == info.myPlace ? UiKit::Title : UiKit::Text);
  if (info.top.empty())
    addRow(HudUi::L("Bu sezon henüz kimse BP kazanmadı.", "Nobody has earned BP this season yet."),
           UiKit::Sub);
  const bool hasReward = !info.rewardSeasonId.empty();
  reward_->text = !hasReward
                      ? HudUi::L("Alınabilecek sezon ödülün yok.", "You have no season reward to claim.")
                      : Format(HudUi::L("{0}: {1}. sıra ({2} BP)\n+{3} altın · +{4} inci{5}",
                                        "{0}: place {1} ({2} BP)\n+{3} gold · +{4} pearls{5}"),
                               info.rewardSeasonId, info.rewardPlace, Grouped(info.rewardScore),
                               Grouped(info.rewardGold), Grouped(info.rewardPearl),
                               info.rewardClaimed ? HudUi::L(" · Alındı", " · Claimed") : std::string());
  claim_->isInteractable = hasReward && !info.rewardClaimed;
}
