#include "game/hud/NetStatsHud.h"

#include "base/Numbers.h"
#include "common/windows/HudElements.h"
#include "engine/Clock.h"
#include "game/hud/HudLayout.h"
#include "net/Network.h"

namespace {

constexpr double kInterval = 0.5;
constexpr int kGoodPing = 60, kOkPing = 120;
constexpr Color kLabel = {0.92f, 0.82f, 0.56f, 1}, kGood = {0.45f, 0.95f, 0.45f, 1},
                kOk = {1, 0.82f, 0.3f, 1}, kBad = {1, 0.38f, 0.32f, 1}, kMuted = {0.65f, 0.72f, 0.82f, 1};

UiLabel& AddText(UiRect& chip, std::string name, std::string text, Color color, float size, float x,
                 float width) {
  UiLabel& label = HudUi::Txt(std::move(name), chip, std::move(text), size, color);
  label.rect().Put({0, 0.5f}, {0, 0.5f}, {x, 0}, {width, 26});
  label.style.bold = label.style.evenDigits = true;
  label.style.characterSpacing = 1.5f;
  return label;
}

}  // namespace

NetStatsHud& NetStatsHud::AddTo(UiRect& hud) {
  UiRect& chip = HudUi::Img("NetStatsHud", hud, "chip", {}, true).rect();
  chip.Put({1, 1}, {1, 1}, {-12, -60}, {138, 30});
  chip.object().Add<MovablePanel>("ping", "Ping", "Ping");
  auto& stats = chip.object().Add<NetStatsHud>();
  AddText(chip, "PingLabel", "PING", kLabel, 13, 14, 46);
  UiImage& dot = HudUi::Img("Dot", chip, "Combat/soft_circle", kGood);
  dot.rect().Put({0, 0.5f}, {0.5f, 0.5f}, {63, 0}, {10, 10});
  stats.pingDot_ = dot;
  stats.pingValue_ = AddText(chip, "PingValue", "--", kGood, 17, 71, 62);
  return stats;
}

void NetStatsHud::OnFrame() {
  const double now = Clock::Current().UnscaledTime();
  if (now < nextRefresh_) return;
  nextRefresh_ = now + kInterval;
  Refresh();
}

void NetStatsHud::Refresh() {
  const Network& network = Network::Current();
  if (!network.IsConnected() || network.IsHost()) {
    smoothedPing_ = -1;
    return network.IsConnected() ? Show("HOST", kMuted, kGood) : Show("--", kMuted, kMuted);
  }
  const auto sample = static_cast<float>(network.roundTripTime() * 1000);
  smoothedPing_ = smoothedPing_ < 0 ? sample : Lerp(smoothedPing_, sample, 0.25f);
  const int ping = RoundHalfEven<int>(smoothedPing_);
  const Color color = ping <= kGoodPing ? kGood : ping <= kOkPing ? kOk : kBad;
  Show(std::to_string(ping) + "<size=70%> ms</size>", color, color);
}

void NetStatsHud::Show(std::string text, Color color, Color dot) {
  pingValue_->text = std::move(text);
  pingValue_->color = color;
  pingDot_->color = dot;
}
