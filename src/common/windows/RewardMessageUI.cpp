#include "common/windows/RewardMessageUI.h"

#include <algorithm>
#include <functional>
#include <ranges>

#include "base/Format.h"
#include "base/Text.h"
#include "common/localization/LocalizationManager.h"
#include "common/localization/ServerTextTranslator.h"
#include "common/windows/HudBanner.h"
#include "common/windows/HudElements.h"
#include "common/windows/KitWindow.h"
#include "common/windows/LogbookPanelUI.h"
#include "common/windows/ScreenOrder.h"
#include "common/windows/WindowDrag.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "ui/UiLabel.h"

namespace {
constexpr float kDown = 172, kSpacing = 4, kGap = 6;
constexpr Color kWarmWhite = {1, 0.96f, 0.88f, 1};

// A long list of rewards stands side by side: as a column it would be too small to read above a window.
std::string InFewLines(std::string text) {
  constexpr ptrdiff_t kLongList = 4;
  const size_t first = text.find("\n+");
  if (std::ranges::count(text, '\n') < kLongList || first == text.npos) return text;
  return text.substr(0, first + 2) + ReplaceAll(text.substr(first + 2), "\n+", "  ·  +");
}

// How far the notices there give way to the button that closes a window: to the left, when below 0.
float Aside(const UiRect& hud, const Rect& notices) {
  for (const WindowDrag* bar : Scene::Current().All<WindowDrag>()) {
    const Object* close = bar->object().Find("Close");
    if (!close) continue;
    const Rect pixels = close->Get<UiRect>()->ScreenArea();
    const Rect button = Rect{hud.FromScreen(pixels.min), hud.FromScreen(pixels.max)}.Grown(kGap);
    if (!button.Overlaps(notices)) continue;
    const float right = button.max.x - notices.min.x, left = notices.max.x - button.min.x;
    const float room = (hud.Area().Width() - notices.Width()) / 2;
    return std::clamp(right < left ? right : -left, -room, room);
  }
  return 0;
}

}  // namespace

RewardMessageUI& RewardMessageUI::AddTo(UiRect& hud) {
  UiRect& rect = UiRect::Add(hud, "RewardMessages").Put({0.5f, 1}, {0.5f, 1}, {0, -kDown}, {900, 0});
  UiCanvas::PutAbove(rect.object(), ScreenOrder::Notices);
  UiGroup& group = rect.object().Add<UiGroup>();
  group.spacing = kSpacing;
  group.stretchesHeight = false;
  rect.object().Add<UiFitContent>().height = true;
  return rect.object().Add<RewardMessageUI>();
}

void RewardMessageUI::Notify(std::string_view message, std::string_view forLogbook) {
  if (auto* notices = Scene::Current().First<RewardMessageUI>(Object::Which::All))
    notices->ShowSimple(message, forLogbook);
}

void RewardMessageUI::ShowSimple(std::string_view message, std::string_view forLogbook) {
  if (IsBlank(message)) return;  // some refusals need no words
  const std::string text = InFewLines(ServerTextTranslator::Translate(message));
  LogbookPanelUI::Write(forLogbook.empty() ? message : forLogbook);
  int times = 1;
  if (!lines_.empty() && lines_.back().text == text) {
    times += lines_.back().times;
    lines_.back().rect->object().Destroy();
    lines_.pop_back();
  }
  const std::string counted = times > 1 ? Format("{0}  ×{1}", text, times) : text;
  UiLabel& label = HudUi::Txt("Message", *Sibling<UiRect>(), counted, 21, kWarmWhite);
  label.style.readsTags = false;
  // Long ones stay until they are read.
  constexpr float kUnitsPerSecond = 20;
  const float reading = static_cast<float>(Utf16Length(text)) / kUnitsPerSecond;
  Add(label, text.starts_with('+') ? HudBanner::GoldAccent : kWarmWhite, std::max(showSeconds, reading),
      false);
  lines_.back().text = text;
  lines_.back().times = times;
}

void RewardMessageUI::Celebrate(std::string_view deed, std::string_view rewards) {
  LogbookPanelUI::Write(deed);
  if (!rewards.empty()) LogbookPanelUI::Write(rewards);
  auto* notices = Scene::Current().First<RewardMessageUI>(Object::Which::All);
  if (!notices) return;
  std::string text = Format("<size=165%>{0}</size>", deed);
  if (!rewards.empty()) text += Format("\n{0}", rewards);
  UiLabel& label = HudUi::Txt("Deed", *notices->Sibling<UiRect>(), std::move(text), 21, kWarmWhite);
  label.lowerColor = Color{0.95f, 0.7f, 0.28f, 1};
  notices->Add(label, kWarmWhite, 2 * notices->showSeconds, true);
}

void RewardMessageUI::Add(UiLabel& label, Color textColor, double seconds, bool isDeed) {
  if (!lines_.empty() && static_cast<int>(lines_.size()) >= maxMessages) {
    auto least = std::ranges::find(lines_, false, &Line::isDeed);
    if (least == lines_.end()) least = lines_.begin();
    least->rect->object().Destroy();
    lines_.erase(least);
  }
  lines_.push_back({HudBanner::WrapLine(&label, textColor, HudBanner::GoldAccent), seconds, isDeed});
  Place();
}

bool RewardMessageUI::Line::IsShown() const {
  return rect->object().IsActiveSelf();
}

// What has been seen and then covered by newer ones would come back as if it had just happened. What nobody
// has seen waits for room: a deed as long as it takes, the rest while it is still news.
bool RewardMessageUI::Line::IsOver() const {
  constexpr double kGlimpse = 0.5, kRead = 2, kPatience = 3;
  if (IsShown()) return shown >= seconds;
  return isDeed ? shown >= kRead : shown >= kGlimpse || hidden >= kPatience;
}

void RewardMessageUI::OnFrame() {
  for (Line& line : lines_) {
    (line.IsShown() ? line.shown : line.hidden) += Clock::Current().FrameStep();
    if (line.IsOver()) line.rect->object().Destroy();
  }
  std::erase_if(lines_, [](const Line& line) { return !line.rect; });
  Place();
}

float RewardMessageUI::DownTo(float pixel) const {
  const UiRect& hud = *Sibling<UiRect>()->Parent();
  return hud.Area().max.y - hud.FromScreen({0, pixel}).y;
}

float RewardMessageUI::Floor(float width) const {
  const UiRect& hud = *Sibling<UiRect>()->Parent();
  const Rect screen = hud.ScreenArea();
  const float half = width / 2 * screen.Width() / hud.Size().x;
  float floor = KitWindow::UpperEdge(screen.Center().x - half, screen.Center().x + half);
  for (const NoticesAbove* kept : scene().All<NoticesAbove>())
    floor = std::max(floor, kept->Sibling<UiRect>()->ScreenArea().max.y);
  return DownTo(floor) - kGap;
}

RewardMessageUI::Room RewardMessageUI::RoomForTitle(float width) const {
  return {end_ + kGap, Floor(width)};
}

void RewardMessageUI::Place() {
  constexpr float kTopBar = 62, kSmallest = 0.7f;
  UiRect& place = *Sibling<UiRect>();
  float top = kTopBar;
  for (const NoticesBelow* taken : scene().All<NoticesBelow>()) {
    const Rect area = taken->Sibling<UiRect>()->ScreenArea();
    if (area.Height() > 0) top = std::max(top, DownTo(area.min.y) + kGap);
  }
  const float bottom = Floor(place.Size().x);
  // What has just come may answer a click; then come deeds.
  std::vector<const Line*> byWeight;
  for (const Line& line : std::views::reverse(lines_)) byWeight.push_back(&line);
  const bool isNews = !lines_.empty() && lines_.back().hidden == 0;
  std::stable_partition(byWeight.begin() + isNews, byWeight.end(), std::mem_fn(&Line::isDeed));
  constexpr float kFaded = 100;  // of a band, at its ends
  float height = 0, width = 0;
  bool hasRoom = true;
  for (const Line* line : byWeight) {
    const float together = height + line->rect->Sibling<UiLayoutItem>()->preferred.y;
    hasRoom = hasRoom && (height == 0 || top + together * kSmallest <= bottom);
    line->rect->object().SetActive(hasRoom);
    if (!hasRoom) continue;
    height = together + kSpacing;
    width = std::max(width, line->rect->object().Find("Band")->Get<UiRect>()->sizeDelta.x - kFaded);
  }
  end_ = top;
  if (height == 0) return;
  const float scale = std::clamp((bottom - top) / height, kSmallest, 1.0f);
  const float down = std::max(top, std::min(kDown, bottom - height * scale));
  end_ = down + height * scale;
  const UiRect& hud = *place.Parent();
  const Vec2 middle = {hud.Area().Center().x, hud.Area().max.y - (down + end_) / 2};
  place.anchoredPosition = {Aside(hud, Rect::FromCenter(middle, {width * scale, end_ - down})), -down};
  place.object().SetLocalScale({scale, scale});
}

void RewardMessageUI::ShowNpcReward(std::string_view npcName, bool isRenowned, int64_t gold, int64_t pearl,
                                    int32_t xp) {
  const auto say = [](std::string_view key, std::string_view turkish, std::string_view value) {
    return FormatOrRaw(LocalizationManager::L(key, turkish), value);
  };
  const std::string deed = say("MSG_SANK_NPC", "{0} batırdın!", npcName);
  std::string rewards;
  if (gold > 0) rewards += say("MSG_GOLD_REWARD", "+{0} Altın ", Grouped(gold));
  if (pearl > 0) rewards += say("MSG_PEARL_REWARD", "+{0} İnci ", Grouped(pearl));
  if (xp > 0) rewards += say("MSG_EXP_REWARD", "+{0} EXP", Grouped(xp));
  if (isRenowned) return Celebrate(deed, Trim(rewards));
  ShowSimple(deed);
  if (!IsBlank(rewards)) ShowSimple(Trim(rewards));
}

void RewardMessageUI::ShowKillReward(std::string_view victimName, int64_t awardedBp) {
  ShowSimple(FormatOrRaw(LocalizationManager::L("MSG_SANK_PLAYER", "{0} oyuncusunu batırdın."), victimName));
  ShowSimple(FormatOrRaw(LocalizationManager::L("MSG_BP_EARNED", "{0} BP kazandın."), awardedBp));
}
