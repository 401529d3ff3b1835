#include "game/travel/view/HarborPresence.h"

#include <utility>

#include "base/Format.h"
#include "common/Captain.h"
#include "common/localization/HudUi.h"
#include "common/maps/HarborZone.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/OwnShip.h"
#include "engine/Clock.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/hud/QuietMoment.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/progression/PlayerQuestOnline.h"
#include "game/travel/view/HarborWindow.h"
#include "render/SpriteRenderer.h"
#include "render/WorldText.h"

void HarborPresence::OnFrame() {
  constexpr double kInterval = 0.5;
  const double now = Clock::Current().UnscaledTime();
  if (now < nextCheck_) return;
  nextCheck_ = now + kInterval;
  ShowMarker();
  if (!Network::Current().localPlayer()) {
    seenSince_ = -1;
    return;
  }
  if (seenSince_ < 0) seenSince_ = now;
  OpenOnArrival(now - seenSince_);
  Introduce(now - seenSince_);
}

void HarborPresence::OnDestroy() {
  if (marker_) marker_->Destroy();
}

// ---- At sea

Object& HarborPresence::BuildMarker() {
  static constexpr int kOrder = 10;  // ships lie over it
  return Scene::Current().Build("HarborAnchor", [](Object& marker) {
    marker.SetLocalScale({0.8f, 0.8f});
    marker.Add<SpriteRenderer>(Sprites::Load("HudV2/Underwater/anchor_0"), kOrder).color = {1, 0.92f, 0.7f,
                                                                                            0.95f};
    Object& label = marker.AddChild("Label");
    label.SetLocalPosition({0, -1.6f});
    auto& text = label.Add<WorldText>();
    text.sortingOrder = kOrder + 1;
    text.style.size = 0.9f;
    text.style.font = Fonts::Load(Fonts::kTitles);
    text.paint.color = UiKit::Title;
    text.paint.outline = {0.02f, 0.04f, 0.08f, 0.9f};
    text.paint.outlineWidth = 0.08f;
  });
}

void HarborPresence::ShowMarker() {
  const auto* place = OfOwnShip<MapLocationOnline>();
  const auto harbor = HarborZone::TryGetPoint();
  const bool isHere = harbor && place && place->IsOn(HarborZone::MapNumber, HarborZone::MapLayer);
  if (isHere && !marker_) marker_ = BuildMarker();
  if (!marker_) return;
  marker_->SetActive(isHere);
  if (!isHere) return;
  marker_->SetPosition(*harbor);
  // The names of ships that lie there stand in the same place.
  marker_->GetBelow<WorldText>()->text = HarborWindow::Docked() ? "" : HudUi::L("Liman", "Harbor");
}

// ---- The window

void HarborPresence::OpenOnArrival(double sinceSeen) {
  constexpr double kSettled = 3;  // who enters the game in the harbour has not arrived
  constexpr double kStays = 2;    // who stops for a moment is only passing through
  if (!HarborWindow::Docked()) {
    // What opened by itself does not stay in the way at sea.
    if (std::exchange(hasOpened_, false)) Sibling<HarborWindow>()->Close();
    isExpected_ = true;
    return;
  }
  // Who has a window open here knows what he wants.
  if (sinceSeen < kSettled || KitWindow::OpenCount() > 0) isExpected_ = false;
  if (!isExpected_ || !QuietMoment::IsFreeSince(kStays)) return;
  isExpected_ = false;
  hasOpened_ = true;
  QuietMoment::Open(*Sibling<HarborWindow>());
}

// While he lies there and does nothing else. Whoever sails at once finds the window when he comes back.
void HarborPresence::Introduce(double sinceSeen) {
  constexpr double kFirstLook = 6, kRests = 5;
  const int32_t account = Captain::Own().account;
  const auto* level = OfOwnShip<PlayerLevelOnline>();
  if (sinceSeen < kFirstLook || account < 1 || level->currentLevel > 1) return;
  Preferences& saved = Program::Current().preferences;
  const std::string key = Format("VYK.HarborIntro.{0}", account);
  if (saved.GetInt(key) == 1) return;
  const bool isNew = level->questXp < 1 && OfOwnShip<PlayerQuestOnline>()->CompletedQuestCount() == 0;
  if (isNew && !(HarborWindow::Docked() && QuietMoment::HasLasted(kRests))) return;
  saved.SetInt(key, 1);
  if (!isNew) return;
  hasOpened_ = true;
  QuietMoment::Open(*Sibling<HarborWindow>());
}
