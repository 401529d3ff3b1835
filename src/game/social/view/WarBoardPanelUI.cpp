#include "game/social/view/WarBoardPanelUI.h"

#include <cmath>

#include "base/Format.h"
#include "common/localization/LocalizationManager.h"
#include "common/windows/KitWindow.h"
#include "common/windows/UIAudioManager.h"
#include "common/windows/UiKit.h"
#include "common/windows/WindowDrag.h"
#include "engine/Clock.h"
#include "game/hud/TopBarDrawers.h"
#include "game/social/SocialNet.h"

namespace {

constexpr Vec2 kBoardSize = {400, 262};
constexpr float kKillLine = 26, kBelowTitle = 44;

double Age(const KillLine& kill) {
  return Clock::Current().UnscaledTime() - kill.time;
}

// Readable on any water.
UiLabel& AddText(std::string name, UiRect& parent, float size, Color color, TextAlign align = {}) {
  UiLabel& label = UiKit::Txt(std::move(name), parent, "", size, color, align);
  label.outlineWidth = 1.8f;
  label.outline = Color::Hex(0x050A16);
  return label;
}

}  // namespace

WarBoardPanelUI& WarBoardPanelUI::AddTo(UiRect& hud) {
  auto& board = UiRect::Add(hud, "WarBoard").Stretch().object().Add<WarBoardPanelUI>();
  board.Build(*board.Sibling<UiRect>());
  if (UiButton* entry = TopBarDrawers::Offer("WarBoardButton", {board, [&board] { board.Toggle(); }})) {
    if (const Object* icon = entry->object().Find("Icon")) board.entryIcon_ = *icon->Get<UiImage>();
  }
  TopBarDrawers::Explain("WarBoardButton", L("WARBOARD_TITLE", "Savaş Tahtası"),
                         L("WARBOARD_TIP", "Sunucuda kim kimi batırdı — canlı."));
  return board;
}

void WarBoardPanelUI::Build(UiRect& hud) {
  UiImage& box = UiKit::Img("Box", hud, "win_bg", true);
  UiRect& rect = box.rect().Put({0.5f, 0.5f}, {0.5f, 0.5f}, {-404, 90}, kBoardSize);
  box.object().Add<DraggablePanelLite>();
  title_ = AddText("Title", rect, 17, UiKit::Title);
  title_->style.font = Fonts::Load(Fonts::kTitles);
  title_->rect().Put({0, 1}, {0, 1}, {16, -10}, {270, 26});
  UiButton& close = UiKit::Btn("Close", rect, "", UiKit::Variant::Normal, {*this, [this] { Toggle(); }});
  UiKit::Set(close.object().Get<UiImage>(), "close", false);
  close.rect().Put({1, 1}, {1, 1}, {-10, -10}, {26, 26});
  close.target->pointerMargins = {-3, -8, -8, -8};  // for fingers, as of its neighbour
  for (size_t i = 0; i < lines_.size(); ++i) {
    UiLabel& line = AddText("Line", rect, 15, UiKit::Text);
    line.rect().Put({0, 1}, {0, 1}, {16, -kBelowTitle - kKillLine * static_cast<float>(i)},
                    {kBoardSize.x - 32, kKillLine});
    lines_[i] = line;
  }
  nothing_ = AddText("Nothing", rect, 15, UiKit::Text, {TextSide::Center, TextHeight::Middle});
  nothing_->rect().Stretch(16, 16, 16, kBelowTitle);
  ScreenPin::Attach(rect, "warboard", {-42, -10});
  box.object().Add<KeepFullyOnScreen>();
  box_ = box;
  box.object().SetActive(false);
}

void WarBoardPanelUI::Toggle() {
  const bool wasCovered = KitWindow::CloseAt(box_->rect().ScreenArea().Center());
  const bool opens = wasCovered || !box_->object().IsActiveSelf();
  opens ? UIAudioManager::PlayOpen() : UIAudioManager::PlayClose();
  box_->object().SetActive(opens);
  if (opens) Refresh();
}

void WarBoardPanelUI::OnFrame() {
  const auto& kills = SocialNet::Now().Kills;
  const bool isOpen = box_->object().IsActiveSelf();
  if (entryIcon_) {
    const bool hasNews = !isOpen && !kills.empty() && Age(kills.back()) < SocialNet::KillLineSeconds;
    const double wave = std::sin(std::fmod(Clock::Current().UnscaledTime(), 1000) * 10);
    const float pulse = hasNews ? 0.75f + 0.25f * static_cast<float>(wave) : 1;
    entryIcon_->color = {1, pulse, pulse, 1};
  }
  if (isOpen) Refresh();
}

void WarBoardPanelUI::Refresh() {
  const auto& kills = SocialNet::Now().Kills;
  title_->text = L("WARBOARD_TITLE", "Savaş Tahtası");
  nothing_->text = L("WARBOARD_EMPTY", "Şu an savaş yok.");
  size_t shown = 0;
  for (auto kill = kills.rbegin(); kill != kills.rend() && shown < lines_.size(); ++kill) {
    if (Age(*kill) > SocialNet::KillLineSeconds) break;
    lines_[shown++]->text = Format("<b>{0}</b>  <color=#FF6B5A>{1}</color>  {2}", WithoutTags(kill->killer),
                                   L("WARBOARD_KILL", "kill"), WithoutTags(kill->victim));
  }
  for (size_t i = 0; i < lines_.size(); ++i) lines_[i]->object().SetActive(i < shown);
  nothing_->object().SetActive(shown == 0);
  ShowPinned();
}

void WarBoardPanelUI::ShowPinned() const {
  const bool isPinned = ScreenPin::IsLocked(&box_->object());
  box_->color.a = isPinned ? 0 : 0.55f;
  box_->isPointerTarget = !isPinned;
  title_->color.a = isPinned ? 0.7f : 1;
  nothing_->color.a = isPinned ? 0.6f : 1;
}
