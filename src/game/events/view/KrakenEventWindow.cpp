#include "game/events/view/KrakenEventWindow.h"

#include <cmath>

#include "base/Format.h"
#include "base/Text.h"
#include "common/content/Catalogue.h"
#include "common/content/ShipSkinDefinition.h"
#include "common/localization/HudUi.h"
#include "common/localization/ShipSkinNames.h"
#include "common/maps/OwnShip.h"
#include "common/windows/HudElements.h"
#include "engine/Clock.h"
#include "engine/Preferences.h"
#include "engine/Scene.h"
#include "game/events/KrakenBoard.h"
#include "game/events/KrakenEvent.h"
#include "game/events/KrakenRewards.h"
#include "game/hud/ShipPreview.h"
#include "game/hud/TopBarDrawers.h"
#include "game/progression/PlayerBattleRankOnline.h"

namespace {

constexpr std::string_view kKrakenSeen = "KrakenEventSeen_kraken2026";
constexpr Color kGold = {1, 0.82f, 0.35f, 1}, kMine = {0.45f, 0.85f, 1, 1};

int64_t SecondsUntil(int64_t unix) {
  return unix - Clock::UnixNow();
}

std::string TrTime(int64_t unix) {
  return KrakenSchedule::Text(FromUnixSeconds(unix), "dd.MM HH:mm");
}

std::string Countdown(int64_t left) {
  constexpr int64_t kHour = 3600;
  if (left < 1) return HudUi::L("şimdi", "now");
  if (left < kHour) return Format("{0:00}:{1:00}", left / 60, left % 60);
  return Format("{0} {1} {2} {3}", left / kHour, HudUi::L("sa", "h"), left % kHour / 60,
                HudUi::L("dk", "min"));
}

std::string StatusText(const KrakenBoard* board) {
  if (!board) return HudUi::L("Bilgi alınıyor…", "Loading…");
  if (!board->enabled)
    return HudUi::L("Kraken etkinliği şu an kapalı.", "The Kraken event is currently closed.");
  if (board->alive)
    return Format(
        HudUi::L("KRAKEN {0} haritasında! Kalan can: %{1}", "THE KRAKEN is on map {0}! HP left: {1}%"),
        board->aliveMap, board->hpPercent);
  if (board->nextSpawnUnix < 1)
    return HudUi::L("Etkinlik sona erdi. Katılan herkese teşekkürler!",
                    "The event is over. Thanks to everyone who joined!");
  return Format(HudUi::L("Sıradaki Kraken: {0} (TR) · {1} haritası · {2} kaldı",
                         "Next Kraken: {0} (TR) · map {1} · in {2}"),
                TrTime(board->nextSpawnUnix), board->nextSpawnMap,
                Countdown(SecondsUntil(board->nextSpawnUnix)));
}

std::string HeaderText(const KrakenBoard& board) {
  if (!board.rows.empty())
    return HudUi::L("Etkinlik Toplam Hasar Sıralaması", "Event Total Damage Ranking") +
           (board.live ? HudUi::L(" · canlı", " · live") : "");
  if (board.live) return HudUi::L("Canlı Hasar Sıralaması", "Live Damage Ranking");
  if (board.lastResultUnix < 1)
    return HudUi::L("Hasar Sıralaması — henüz savaş yok", "Damage Ranking — no battle yet");
  return Format(HudUi::L("Son Savaş · {0} · {1} (TR)", "Last Battle · {0} · {1} (TR)"), board.lastResultMap,
                TrTime(board.lastResultUnix));
}

std::string OwnText(const KrakenBoard& board) {
  if (board.myRank > 0)
    return Format(HudUi::L("Senin sıran: {0}. · {1} hasar", "Your rank: #{0} · {1} damage"), board.myRank,
                  Grouped(board.myDamage));
  if (!board.live) return {};
  return HudUi::L("Henüz hasar vermedin — sıralamaya girmek için Kraken'e saldır!",
                  "You haven't dealt damage yet — attack the Kraken to get ranked!");
}

std::string RewardsText() {
  constexpr std::string_view kMedals[] = {"#FFD15A", "#D9DEE8", "#E0A060", "#99ADCC"};
  const std::string pearls = HudUi::L(" inci", " pearls");
  std::string text;
  int32_t from = 1;
  for (size_t i = 0; i < std::size(kKrakenRewards); ++i) {
    const KrakenReward& reward = kKrakenRewards[i];
    const bool isLast = reward.ranksUntil == INT32_MAX;
    text += Format("<color={0}>{1}{2}.</color>  ", kMedals[i], from,
                   isLast ? "+" : "–" + std::to_string(reward.ranksUntil));
    if (reward.hasShip) text += HudUi::L("Ahtapot Laneti gemisi", "Octopus Curse ship") + " + ";
    text += Grouped(reward.pearls) + pearls;
    if (reward.ammo > 0) text += " + " + Grouped(reward.ammo) + HudUi::L(" Kanlı Cephane", " Bloody Ammo");
    text += "\n";
    if (reward.hasShip)
      text += "<size=88%><color=#9AA8BE>      " +
              Format(HudUi::L("(gemi zaten sendeyse {0} inci)", "(if you already own the ship: {0} pearls)"),
                     Grouped(KrakenReward::PearlsInsteadOfShip)) +
              "</color></size>\n";
    from = isLast ? from : reward.ranksUntil + 1;
  }
  const NpcTemplate* kraken = KrakenEvent::FindKraken();
  return text + "<size=88%><color=#9AA8BE>" +
         Format(
             HudUi::L(
                 "Ödül için etkinlik boyunca toplam en az {0} hasar gerekir. Sıralama etkinlik bitene kadar "
                 "sıfırlanmaz; ödüller etkinlik bitince verilir. Her Kraken ayrıca hasar oranında {1} inci + "
                 "{2} "
                 "XP dağıtır.",
                 "At least {0} total damage during the event is needed for a reward. The ranking never "
                 "resets; "
                 "rewards are given when the event ends. Each Kraken also shares {1} pearls + {2} XP by "
                 "damage."),
             Grouped(KrakenReward::LeastDamage), Grouped(kraken ? kraken->rewardPearl : 0),
             Grouped(kraken ? kraken->rewardXp : 0)) +
         "</color></size>";
}

std::string DetailsText(const KrakenBoard& board) {
  std::string text = "<color=#E8D9A8>" + HudUi::L("Etkinlik Detayları", "Event Details") + "</color>";
  const auto add = [&](const std::string& line) { text += "\n• " + line; };
  add(HudUi::L("Tarih: ", "Dates: ") + board.startDay + " – " + board.endDay);
  add(board.alwaysOn
          ? HudUi::L("Etkinlik boyunca Kraken hep denizde — saat beklemek yok.",
                     "The Kraken is out at sea the whole event — no waiting for a set time.")
          : HudUi::L("Kraken her gün şu saatlerde çıkar (TR): ", "The Kraken surfaces daily at (TR time): ") +
                board.times);
  add(HudUi::L("Haritalar sırayla: ", "Maps in rotation: ") + ReplaceAll(board.maps, ",", ", ") +
      HudUi::L(" — haritanın ortasında yüzeye çıkar.", " — it surfaces in the middle of the map."));
  if (board.respawnMinutes > 0)
    add(Format(HudUi::L("Batırılınca {0} dk sonra sıradaki haritada yenisi çıkar.",
                        "Once sunk, a new one surfaces on the next map {0} min later."),
               board.respawnMinutes));
  if (!board.alwaysOn)
    add(HudUi::L("10 dk ve 1 dk önce duyuru yapılır. Sıralama Kraken batınca kesinleşir.",
                 "Announced 10 and 1 minutes before. The ranking is final when the Kraken sinks."));
  add(HudUi::L("Kraken'in dokunacı gemini 3 sn yavaşlatır — birlikte saldırın!",
               "Its tentacle slows your ship for 3 s — attack together!"));
  return text;
}

}  // namespace

// ---- The sign beside the menus

void KrakenEventWindow::AddTo(Scene& scene) {
  auto& window = scene.Add("KrakenEventWindow").Add<KrakenEventWindow>();
  UiButton* sign = TopBarDrawers::AddBeside("KrakenEventButton", "HudV2/Icons/icon_kraken",
                                            {window, [&window] { window.Toggle(); }});
  if (!sign) return;
  if (Program::Current().preferences.GetInt(kKrakenSeen) != 1) {
    const float side = 0.45f * sign->rect().sizeDelta.x;
    UiImage& badge = HudUi::Img("Badge", sign->rect(), "Icons/badge_new", {1, 1, 1, 1});
    badge.rect().Put({1, 1}, {0.5f, 0.5f}, {-3, -3}, {side, side});
    badge.keepsAspect = true;
    window.badge_ = badge.rect();
  }
  sign->object().SetActive(false);
  window.sign_ = *sign;
}

const KrakenBoard* KrakenEventWindow::Board() {
  const auto* own = OfOwnShip<PlayerBattleRankOnline>();
  return own && own->krakenBoard ? &*own->krakenBoard : nullptr;
}

// From a day and a half before it comes until a day after it was last sunk.
bool KrakenEventWindow::ShouldShowButton() {
  constexpr int64_t kBefore = 36 * 3600, kAfter = 24 * 3600;
  const KrakenBoard* board = Board();
  if (!board || !board->enabled) return false;
  return board->active || board->alive ||
         (board->nextSpawnUnix > 0 && SecondsUntil(board->nextSpawnUnix) < kBefore) ||
         (board->lastResultUnix > 0 && -SecondsUntil(board->lastResultUnix) < kAfter);
}

void KrakenEventWindow::OnFrame() {
  KitWindow::OnFrame();
  if (Clock::Current().RealTime() >= nextRequest_) Request();
  if (sign_) sign_->object().SetActive(ShouldShowButton());
  if (badge_) {
    const auto scale = static_cast<float>(1 + 0.12 * std::sin(5 * Clock::Current().RealTime()));
    badge_->object().SetLocalScale({scale, scale});
  }
}

void KrakenEventWindow::Request() {
  constexpr double kOpen = 2, kClosed = 30;
  auto* own = OfOwnShip<PlayerBattleRankOnline>();
  if (!own) return;
  nextRequest_ = Clock::Current().RealTime() + (IsOpen() ? kOpen : kClosed);
  own->ToServer<&PlayerBattleRankOnline::CmdRequestKrakenBoard>();
}

// ---- The window

void KrakenEventWindow::BuildContent(UiRect& body) {
  constexpr float kPrize = 418, kGap = 8, kPad = 12;
  const auto half = [&](const char* name, const char* look, float x, float width) -> UiRect& {
    UiRect& panel = Panel(name, body, look).rect();
    Box(panel, x, 0, width, 0);
    return UiRect::Add(panel, "Inside").Stretch(kPad, kPad, kPad, kPad);
  };
  BuildPrize(half("Prize", "card", 0, kPrize));
  BuildRanking(half("Hunt", "well", kPrize + kGap, 0));
}

void KrakenEventWindow::BuildPrize(UiRect& parent) {
  const auto title = [&](const char* name, std::string text, float size, float y) {
    UiLabel& label = Label(name, parent, std::move(text), size, UiKit::Title);
    label.style.minSize = 12;
    Box(label.rect(), 4, y, 0, 24);
  };
  title("ShipTitle", HudUi::L("Birincilik Ödülü: Ahtapot Laneti", "First Place Reward: Octopus Curse"), 18,
        0);
  UiRect& stage = Panel("Stage", parent).rect();
  Box(stage, 0, 28, 0, 270);
  const ShipSkinDefinition* skin = ContentOf<Catalogue<ShipSkinDefinition>>().Find(KrakenReward::ShipSkinId);
  if (skin) ShipPreview::AddTo(stage, skin->model3D).degreesPerSecond = 14;
  UiLabel& hint =
      Label("Hint", stage, ShipPreview::Hint(), 12, UiKit::Sub, {TextSide::Center, TextHeight::Bottom});
  hint.rect().Stretch(6, 6, 6, 6);
  if (skin)
    Box(Label("ShipInfo", parent,
              ShipSkinNames::Localized(skin->skinName) + " · " + HudUi::L("Elit +", "Elite +") +
                  Grouped(skin->bonusHp) + " " + HudUi::L("Can", "HP"),
              14, UiKit::Text)
            .rect(),
        4, 302, 0, 22);
  title("RewardsTitle",
        HudUi::L("Etkinlik Sonu Ödülleri (toplam hasar)", "End-of-Event Rewards (total damage)"), 17, 332);
  UiLabel& rewards =
      Label("Rewards", parent, RewardsText(), 14.5f, UiKit::Text, {TextSide::Left, TextHeight::Top});
  rewards.style.wraps = true;
  rewards.style.minSize = 9;
  Box(rewards.rect(), 4, 360, 0, 0);
}

void KrakenEventWindow::BuildRanking(UiRect& parent) {
  constexpr float kTop = 84, kStep = 28;
  const auto label = [&](std::string name, float size, Color color, float y, float height) -> UiLabel& {
    UiLabel& made = Label(std::move(name), parent, "", size, color);
    Box(made.rect(), 0, y, 0, height);
    return made;
  };
  UiLabel& status = label("Status", 17, kGold, 0, 48);
  status.style.wraps = true;
  status_ = status;
  header_ = label("RankHeader", 16, UiKit::Title, 56, 24);
  for (size_t i = 0; i < rows_.size(); ++i) {
    UiRect& card = Panel("Row" + std::to_string(i), parent, "card").rect();
    Box(card, 0, kTop + kStep * static_cast<float>(i), 0, 26);
    const auto cell = [&](std::string name, float x, float width, TextSide side) -> UiLabel& {
      UiLabel& made = Label(std::move(name), card, "", 15, UiKit::Text, {side, TextHeight::Glyphs});
      made.style.readsTags = false;
      Box(made.rect(), x, 0, width, 0);
      return made;
    };
    rows_[i] = {card, cell("Rank", 8, 36, TextSide::Left), cell("Name", 46, -150, TextSide::Left),
                cell("Damage", 300, -10, TextSide::Right)};
  }
  UiLabel& own = label("Mine", 15, kMine, 366, 38);
  own.style.wraps = true;
  own.style.minSize = 10;
  own_ = own;
  UiLabel& details = Label("Details", parent, "", 13.5f, UiKit::Sub, {TextSide::Left, TextHeight::Top});
  details.style.wraps = true;
  details.style.minSize = 9;
  Box(details.rect(), 0, 408, 0, 0);
  details_ = details;
}

void KrakenEventWindow::OnOpened() {
  Program::Current().preferences.SetInt(kKrakenSeen, 1);
  if (badge_) badge_->object().Destroy();
  nextRequest_ = 0;
}

void KrakenEventWindow::ShowNow() {
  const KrakenBoard* board = Board();
  status_->text = StatusText(board);
  ShowRows(board ? *board : KrakenBoard());
  header_->text = board ? HeaderText(*board) : "";
  own_->text = board ? OwnText(*board) : "";
  details_->text = board ? DetailsText(*board) : "";
}

void KrakenEventWindow::ShowRows(const KrakenBoard& board) {
  constexpr Color kPlaces[] = {kGold, {0.85f, 0.88f, 0.93f, 1}, {0.88f, 0.63f, 0.38f, 1}};
  for (size_t i = 0; i < rows_.size(); ++i) {
    const Row& row = rows_[i];
    const bool isTaken = i < board.rows.size();
    row.card->object().SetActive(isTaken || i == 0);
    row.rank->text = isTaken ? std::to_string(i + 1) + "." : "";
    row.name->text = isTaken  ? board.rows[i].name
                     : i == 0 ? HudUi::L("Kraken'e ilk hasarı veren burada görünür.",
                                         "The first to hit the Kraken shows up here.")
                              : "";
    row.damage->text = isTaken ? Grouped(board.rows[i].damage) : "";
    const Color color = !isTaken ? UiKit::Sub : i < std::size(kPlaces) ? kPlaces[i] : UiKit::Text;
    row.rank->color = row.name->color = row.damage->color = color;
  }
}
