#include "game/events/view/EventPuzzlePanelUI.h"

#include "base/Format.h"
#include "common/content/EventDefinitions.h"
#include "common/localization/LocalizationManager.h"
#include "common/localization/ShipSkinNames.h"
#include "common/maps/OwnShip.h"
#include "common/windows/RestsUntilAnswered.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/events/HalloweenEventManager.h"
#include "game/hud/CooldownLabel.h"
#include "game/hud/TopBarDrawers.h"

namespace {

constexpr Color kCandlelight = {1, 0.86f, 0.5f, 1}, kMissing = {0.16f, 0.15f, 0.2f, 1},
                kQuestion = {1, 0.6f, 0.15f, 0.85f}, kPumpkin = {1, 0.55f, 0.08f, 1},
                kUnlit = {0.16f, 0.13f, 0.11f, 1};

constexpr std::string_view kPuzzleSeen = "EventPuzzleSeen";

// Upper left, upper right, lower left, lower right.
SpritePtr QuarterOf(const SpritePtr& picture, int piece) {
  if (!picture) return nullptr;
  const Vec2 size = picture->area.Size() / 2;
  const Vec2 corner = {piece % 2 == 0 ? 0 : size.x, piece < 2 ? size.y : 0};
  Sprite quarter = *picture;
  quarter.area = Rect::FromSize(picture->area.min + corner, size);
  return std::make_shared<Sprite>(std::move(quarter));
}

bool IsEventOn() {
  const auto* event = HalloweenEventManager::Instance();
  return event && event->eventActive;
}

// Who has all pieces can fetch the ship afterwards as well.
bool IsOffered() {
  const auto* puzzle = OfOwnShip<PlayerEventPuzzleOnline>();
  return IsEventOn() || (puzzle && puzzle->IsClaimable());
}

const std::string& EventId() {
  return HalloweenEventManager::Definition().eventId;
}
bool HasSeenEvent() {
  return Program::Current().preferences.GetText(kPuzzleSeen) == EventId();
}

}  // namespace

void EventPuzzlePanelUI::AddTo(Scene& scene) {
  auto& window = scene.Add("EventPuzzlePanelUI").Add<EventPuzzlePanelUI>();
  const auto hasNews = [] {
    const auto* puzzle = OfOwnShip<PlayerEventPuzzleOnline>();
    return puzzle && (puzzle->IsClaimable() || (IsEventOn() && !HasSeenEvent()));
  };
  UiButton* entry =
      TopBarDrawers::Offer("EventPuzzleButton", {window, [&window] { window.Toggle(); }}, hasNews);
  if (entry) window.entry_ = *entry;
}

void EventPuzzlePanelUI::OnOpened() {
  Program::Current().preferences.SetText(kPuzzleSeen, EventId());
}

void EventPuzzlePanelUI::OnFrame() {
  KitWindow::OnFrame();
  if (entry_) entry_->object().SetActive(IsOffered());
  if (IsOpen() && !IsOffered()) Close();
}

void EventPuzzlePanelUI::BuildContent(UiRect& body) {
  constexpr float kTop = 34;
  UiLabel& progress = Label("Progress", body, "", 17, UiKit::Text);
  Box(progress.rect(), 4, 0, 130, kTop);
  progress_ = progress;
  UiRect& bar = UiKit::Img("Bar", body, "well").rect();
  Box(bar, 140, 8, 204, 18);
  for (size_t i = 0; i < bar_.size(); ++i) {
    UiImage& part = UiKit::Img("Seg" + std::to_string(i + 1), bar);
    Box(part.rect(), 3 + 50 * static_cast<float>(i), 3, 48, 12);
    bar_[i] = part;
  }
  UiImage& icon = UiKit::Img("RewardIcon", body);
  icon.keepsAspect = true;
  Box(icon.rect(), 356, -3, 40, 40);
  rewardIcon_ = icon;
  UiButton& claim = UiKit::Btn("ClaimButton", body, "…", UiKit::Variant::Success,
                               {*this, [] {
                                  if (auto* puzzle = OfOwnShip<PlayerEventPuzzleOnline>())
                                    puzzle->ToServer<&PlayerEventPuzzleOnline::CmdClaim>();
                                }});
  claim.rect().Put({1, 1}, {1, 1}, {-4, 0}, {150, kTop});
  claim_ = RestsUntilAnswered::On(claim);
  const auto line = [&](const char* name, float size, Color color, float y, float height) -> UiLabel& {
    UiLabel& label = Label(name, body, "", size, color, {TextSide::Center, TextHeight::Middle});
    label.style.wraps = true;
    Box(label.rect(), 0, y, 0, height);
    return label;
  };
  reward_ = line("Reward", 15, kCandlelight, 38, 22);
  BuildPicture(body);
  hint_ = line("Hint", 15, UiKit::Text, 402, 40);
  hint_->text = L("HALLOWEEN_PUZZLE_HINT",
                  "Pumpkin her 3 saatte bir çıkar. Son vuruşu yapan 1 yapboz parçası kazanır.");
  timer_ = line("Timer", 16, kCandlelight, 442, 24);
}

void EventPuzzlePanelUI::BuildPicture(UiRect& body) {
  constexpr Vec2 kQuarter = {288, 162};
  constexpr float kRim = 4;
  UiImage& frame = UiKit::Img("ImageFrame", body);
  frame.color = {0.55f, 0.42f, 0.22f, 1};
  frame.rect().Put({0.5f, 1}, {0.5f, 1}, {0, -64}, kQuarter * 2 + Vec2(2 * kRim, 2 * kRim));
  const SpritePtr picture = Sprites::Load(HalloweenEventManager::Definition().puzzleImage);
  for (int i = 0; i < PlayerEventPuzzleOnline::PieceCount; ++i) {
    UiImage& piece = UiKit::Img("Piece" + std::to_string(i + 1), frame.rect());
    piece.sprite = QuarterOf(picture, i);
    const Vec2 place = {(static_cast<float>(i % 2) - 0.5f) * kQuarter.x, (i < 2 ? 0.5f : -0.5f) * kQuarter.y};
    piece.rect().Put({0.5f, 0.5f}, {0.5f, 0.5f}, place, kQuarter - Vec2(2, 2));
    UiLabel& missing =
        Label("Missing", piece.rect(), "?", 64, kQuestion, {TextSide::Center, TextHeight::Middle});
    missing.rect().Stretch();
    pieces_[static_cast<size_t>(i)] = {piece, missing};
  }
}

void EventPuzzlePanelUI::ShowNow() {
  const auto* puzzle = OfOwnShip<PlayerEventPuzzleOnline>();
  if (!puzzle) return;
  progress_->text = FormatOrRaw(L("HALLOWEEN_PUZZLE_PIECES", "Parçalar: {0}/{1}"), puzzle->PieceTotal(),
                                puzzle->PieceCount);
  for (int i = 0; i < PlayerEventPuzzleOnline::PieceCount; ++i) {
    const Piece& piece = pieces_[static_cast<size_t>(i)];
    piece.picture->color = puzzle->HasPiece(i) ? Color() : kMissing;
    piece.missing->object().SetActive(!puzzle->HasPiece(i));
    bar_[static_cast<size_t>(i)]->color = i < puzzle->PieceTotal() ? kPumpkin : kUnlit;
  }
  claim_->isInteractable = puzzle->IsClaimable();
  claim_->object().GetBelow<UiLabel>()->text =
      puzzle->claimed ? L("HALLOWEEN_PUZZLE_CLAIMED_BUTTON", "Alındı") : L("HALLOWEEN_PUZZLE_CLAIM", "Al");
  timer_->text = HalloweenEventManager::Definition().showPumpkinTimer ? TimeToNextPumpkin() : "";
  for (const Ref<UiLabel>& ofPumpkins : {hint_, timer_}) ofPumpkins->object().SetActive(IsEventOn());
  ShowReward();
}

void EventPuzzlePanelUI::ShowReward() {
  const auto* event = HalloweenEventManager::Instance();
  const ShipSkinDefinition* skin =
      event ? PlayerShipSkinOnline::GetSkin(event->rewardSpecialSkinId) : nullptr;
  reward_->text = skin ? FormatOrRaw(L("HALLOWEEN_PUZZLE_REWARD", "Ödül: {0} gemi tasarımı"),
                                     ShipSkinNames::Localized(skin->skinName))
                       : L("HALLOWEEN_PUZZLE_REWARD_SOON", "Ödül: özel Cadılar Bayramı gemi tasarımı");
  const std::string& icon = !skin                       ? HalloweenEventManager::Definition().puzzleButtonIcon
                            : skin->previewIcon.empty() ? skin->buttonIcon
                                                        : skin->previewIcon;
  rewardIcon_->sprite = Sprites::Load(icon);
}

std::string EventPuzzlePanelUI::TimeToNextPumpkin() {
  const auto left = static_cast<int64_t>(HalloweenEventManager::Instance()->SecondsToNextPumpkin());
  return FormatOrRaw(L("HALLOWEEN_PUZZLE_NEXT", "Sonraki Pumpkin: {0}"), CooldownLabel::WithHours(left));
}
