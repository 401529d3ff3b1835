#include "game/travel/view/MapTitleUI.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

#include "base/Format.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "common/content/Catalogue.h"
#include "common/localization/HudUi.h"
#include "common/localization/LocalizationManager.h"
#include "common/maps/MapCharts.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/MapRulesOnline.h"
#include "common/maps/OwnShip.h"
#include "common/windows/HudBanner.h"
#include "common/windows/HudElements.h"
#include "common/windows/RewardMessageUI.h"
#include "common/windows/ScreenOrder.h"
#include "common/windows/UiKit.h"
#include "engine/Clock.h"
#include "engine/Routine.h"
#include "engine/Scene.h"
#include "game/accounts/view/LoadingScreenUI.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/npc/PlayerBonusMapOnline.h"
#include "game/progression/PlayerLevelOnline.h"

namespace {

constexpr Vec2 kMiddle = {0.5f, 0.5f};
constexpr float kBandHeight = 150, kIntro = 1.1f, kOutro = 0.55f;

// A late frame must not skip the animation.
float Step() {
  return std::min(Clock::Current().UnscaledStep(), 0.05f);
}

}  // namespace

MapTitleUI& MapTitleUI::AddTo(UiRect& hud) {
  return UiRect::Add(hud, "MapTitle").Put(kMiddle, kMiddle, {}, {}).object().Add<MapTitleUI>();
}

void MapTitleUI::OnCreate() {
  BuildCard();
  MapLocationOnline::LocalMapChanged().Subscribe(*this, [this](const MapLocationOnline& ship) {
    if (ship.mapNumber < 1 || ship.mapLayer < 1) return;
    ShowMap(PlayerBonusMapOnline::MapTitle(ship.MapCode()),
            MapRulesOnline::IsPvpMap(ship.mapNumber, ship.mapLayer));
  });
  PlayerLevelOnline::LevelReached().Subscribe(*this, [this](int32_t level) { ShowLevel(level); });
}

void MapTitleUI::BuildCard() {
  UiRect& card = UiRect::Add(*Sibling<UiRect>(), "Card").Put(kMiddle, kMiddle, {}, {820, 170});
  UiCanvas::PutAbove(card.object(), ScreenOrder::Titles);
  card_ = card;
  UiFade& group = card.object().Add<UiFade>();
  group.acceptsInput = group.blocksPointer = false;
  group_ = group;

  UiImage& glow = HudUi::Img("Glow", card, "Combat/soft_circle", {});
  glow.rect().Stretch(-60, -40, -60, -40);
  UiImage& band = HudUi::Img("Band", card, {}, {});
  band.sprite = HudBanner::Band();
  band.mode = SpriteMode::Sliced;
  UiImage& shine = HudUi::Img("Shine", card, "Combat/soft_circle", {});
  shine.rect().sizeDelta = {70, kBandHeight};
  shine.object().SetLocalRotation(-18);

  UiLabel& map = HudUi::Txt("MapText", card, "", 58, {}, {TextSide::Center, TextHeight::Middle});
  map.style.bold = true;
  map.style.overflow = TextOverflow::Shown;
  map.style.readsTags = false;
  map.outlineWidth = 4;
  map.outline = Color::Hex(0x140A02);
  map.rect().Put(kMiddle, kMiddle, {0, 14}, {800, 90});
  UiLabel& type = HudUi::Txt("TypeText", card, "", 19, PveColor);
  HudBanner::StyleText(&type, 19, PveColor);
  type.style.characterSpacing = 8;
  type.rect().sizeDelta = {600, 30};

  glow_ = glow;
  band_ = band;
  shine_ = shine;
  mapText_ = map;
  typeText_ = type;
  lineL_ = HudUi::Img("LineL", card, {}, {});
  lineR_ = HudUi::Img("LineR", card, {}, {});
  card.object().SetActive(false);
}

void MapTitleUI::ShowMap(std::string_view mapCode, bool pvp) {
  constexpr double kStillNews = 10;
  const bool isSeaMap = !mapCode.empty() && mapCode[0] >= '0' && mapCode[0] <= '9';
  // On a bonus map no captain attacks, but its first wave opens fire at once.
  const std::string peace = isSeaMap ? HudUi::L("GÜVENLİ SULAR", "SAFE WATERS")
                                     : LocalizationManager::L("BONUSMAP_TITLE", "Bonus Harita");
  ShowTitle(isSeaMap ? HudUi::L("Harita", "Map") + " " + ReplaceAll(mapCode, "/", "-") : std::string(mapCode),
            pvp ? "PVP  ·  " + HudUi::L("SAVAŞ BÖLGESİ", "WAR ZONE") : "PVE  ·  " + peace,
            pvp ? PvpColor : PveColor, kStillNews);
}

void MapTitleUI::ShowLevel(int32_t level) {
  const auto& maps = ContentOf<Catalogue<MapLevelEntry>>();
  const auto opened = std::ranges::find(maps, level, &MapLevelEntry::requiredLevel);
  ShowTitle(Format(HudUi::L("Seviye {0}", "Level {0}"), level),
            opened == maps.end()
                ? ""
                : Format(HudUi::L("Yeni sular açıldı: harita {0}", "New waters are open: map {0}"),
                         opened->mapNumber),
            HudUi::Gold, std::numeric_limits<double>::infinity());
}

void MapTitleUI::ShowTitle(std::string_view title, std::string_view below, Color color, double patience) {
  mapText_->text = HudUi::Capitals(title);
  typeText_->text = HudUi::Capitals(below);
  routine_.Stop();
  routine_ = Show(color, patience);
}

// Over the sails of the own ship, clear of notices and windows, and smaller where there is little room.
bool MapTitleUI::FindPlace(float hurry) {
  constexpr float kSmallest = 0.5f, kShip = 0.176f;  // of the way up from the middle of the screen
  const float middle = Sibling<UiRect>()->Parent()->Size().y / 2;
  float to = middle * (1 - kShip), from = to - kBandHeight;
  if (const auto* notices = scene().First<RewardMessageUI>()) {
    const RewardMessageUI::Room room = notices->RoomForTitle(mapText_->PreferredSize().x);
    from = std::max(from, room.from);
    to = std::min(to, room.to);
  }
  const float scale = std::min((to - from) / kBandHeight, 1.0f);
  if (scale < kSmallest) return false;
  card_->object().SetLocalScale({scale, scale});
  place_ += (middle - (from + to) / 2 - place_) * std::min(hurry, 1.0f);
  card_->anchoredPosition.y = place_;
  return true;
}

Routine MapTitleUI::Show(Color color, double patience) {
  constexpr float kRead = 1.5f, kFollows = 12;
  mapText_->style.characterSpacing = 6;
  const float bandWidth = std::max(560.0f, mapText_->PreferredSize().x + 260);
  const float lineGap = typeText_->PreferredSize().x / 2 + 18;
  const float whole = kIntro + std::max(2.4f, showSeconds - 0.5f - kOutro) - 0.6f;
  const auto isSunk = [] {
    const auto* ship = OfOwnShip<PlayerStatsOnline>();
    return ship && ship->isDead;
  };
  // A title that had to give way before one could read it comes again.
  for (float time = 0; time < kRead && !isSunk();) {
    card_->object().SetActive(false);
    // The loading screen would hide the first one.
    while (scene().First<LoadingScreenUI>()) co_await NextFrame{};
    for (; !FindPlace(1); patience -= Clock::Current().UnscaledStep()) {
      if (patience <= 0) co_return;
      co_await NextFrame{};
    }
    card_->object().SetActive(true);
    for (time = 0; time < whole && FindPlace(kFollows * Step()) && !(isSunk() && time > kIntro);) {
      time += Step();
      if (time < kIntro) {
        ShowIntro(time, color, bandWidth, lineGap);
      } else {
        shine_->color.a = 0;
        glow_->color.a = 0.16f + 0.06f * std::sin(3 * (time - kIntro));
      }
      co_await NextFrame{};
    }
    for (float left = kOutro; left > 0;) {
      left -= Step();
      const float gone = UiKit::EaseOut(1 - left / kOutro);
      group_->alpha = 1 - gone;
      card_->anchoredPosition.y = place_ + 18 * gone;
      co_await NextFrame{};
    }
  }
  card_->object().SetActive(false);
}

void MapTitleUI::ShowIntro(float time, Color color, float bandWidth, float lineGap) {
  const float title = UiKit::EaseOut(2 * time), type = UiKit::EaseOut((time - 0.18f) / 0.4f);
  group_->alpha = Clamp01(4 * time);
  band_->rect().sizeDelta = {Lerp(bandWidth / 4, bandWidth, title), kBandHeight};
  glow_->color = color.WithAlpha(0.22f * title);

  mapText_->object().SetLocalScale({1.3f - 0.3f * title, 1.3f - 0.3f * title});
  mapText_->style.characterSpacing = 30 - 24 * title;
  mapText_->color = {1, 0.96f, 0.8f, title};
  mapText_->lowerColor = Color{0.93f, 0.68f, 0.26f, title};

  typeText_->color = color.WithAlpha(type);
  typeText_->rect().anchoredPosition = {0, -56 + 12 * type};
  for (const float side : {-1.0f, 1.0f}) {
    UiImage& line = side < 0 ? *lineL_ : *lineR_;
    line.rect().Put(kMiddle, kMiddle, {side * (55 * type + lineGap), -44}, {110 * type, 2});
    line.color = color.WithAlpha(0.85f * type);
  }

  const float way = Clamp01((time - 0.3f) / 0.8f);
  shine_->rect().anchoredPosition = {bandWidth * (0.9f * way - 0.45f), 14};
  shine_->color = {1, 0.95f, 0.8f, 0.22f * std::sin(std::numbers::pi_v<float> * way)};
}
