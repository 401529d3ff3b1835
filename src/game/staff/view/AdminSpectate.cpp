#include "game/staff/view/AdminSpectate.h"

#include <algorithm>

#include "common/Captain.h"
#include "common/localization/HudUi.h"
#include "common/maps/MapLocationOnline.h"
#include "common/maps/OwnShip.h"
#include "common/windows/KitWindow.h"
#include "common/windows/MobileControls.h"
#include "common/windows/ScreenOrder.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/sea/SeaCameraController.h"
#include "render/Drawable.h"
#include "render/text/TextLayout.h"
#include "ui/UiCanvas.h"

namespace {

// Null while it has not come into this client's view.
Object* FindShip(int32_t accountId) {
  for (const auto& [netId, thing] : Network::Current().spawned()) {
    if (Captain::Of(thing->object()).account == accountId) return &thing->object();
  }
  return nullptr;
}

}  // namespace

void AdminSpectate::AddTo(UiRect& hud) {
  UiRect& frame = UiRect::Add(hud, "Spectate");
  frame.Stretch();
  UiCanvas::PutAbove(frame.object(), ScreenOrder::Spectate);
  auto& view = frame.object().Add<AdminSpectate>();
  AdminSystem::Answers& heard = AdminSystem::Heard();
  heard.watching.Subscribe(
      view, [&view](int32_t accountId, const std::string& name) { view.SetTarget(accountId, name); });
  heard.online.Subscribe(view, [&view](const std::vector<AdminSystem::OnlineCaptain>& captains) {
    view.online_.clear();
    for (const auto& captain : captains) view.online_.push_back(captain.accountId);
  });
}

void AdminSpectate::SetTarget(int32_t accountId, const std::string& name) {
  target_ = accountId;
  name_ = name;
  nextLook_ = 0;
  SeaCameraController::SetSpectateTarget(nullptr);
  if (IsActive()) return OrderStaff<&AdminSystem::CmdAdminListOnline>();
  PutOwnShip(Place::AsEver);
  if (auto* camera = SeaCameraController::Instance()) camera->ReturnToLocalPlayerNow();
  if (bar_) bar_->object().SetActive(false);
}

void AdminSpectate::Stop() {
  OrderStaff<&AdminSystem::CmdAdminStopSpectate>();
}

void AdminSpectate::Cycle(int32_t step) {
  std::vector<int32_t> others = online_;
  std::erase(others, Captain::Own().account);
  if (others.empty()) return;
  const auto count = static_cast<int32_t>(others.size());
  const auto now = static_cast<int32_t>(std::ranges::find(others, target_) - others.begin());
  const int32_t next = others[static_cast<size_t>(now == count ? 0 : (now + step + count) % count)];
  if (next != target_) Request(next);
}

void AdminSpectate::OnFrame() {
  if (!IsActive()) return;
  const double now = Clock::Current().UnscaledTime();
  if (!SeaCameraController::SpectateTarget() && now >= nextLook_) {
    nextLook_ = now + 0.25;
    SeaCameraController::SetSpectateTarget(FindShip(target_));
  }
  PutOwnShip(Place::Beneath);
  Refresh();
}

// The server keeps it where the watched one is.
void AdminSpectate::PutOwnShip(Place place) {
  constexpr int kBeneath = -1000;
  const auto* own = OfOwnShip<PlayerStatsOnline>();
  if (!own) return;
  for (Drawable* part : own->object().GetAllBelow<Drawable>(Object::Which::All)) {
    const Place now = part->queue <= kBeneath / 2 ? Place::Beneath : Place::AsEver;
    if (now != place) part->queue += place == Place::Beneath ? kBeneath : -kBeneath;
  }
}

void AdminSpectate::OnDestroy() {
  SeaCameraController::SetSpectateTarget(nullptr);
}

// ---- The bar

void AdminSpectate::Build() {
  const bool isLarge = MobileControls::Enabled();
  const Vec2 size = isLarge ? Vec2{1040, 120} : Vec2{820, 84},
             button = isLarge ? Vec2{120, 84} : Vec2{96, 52};
  const float buttons = isLarge ? 400 : 330;
  UiRect& bar = UiKit::Img("SpectateBar", *Sibling<UiRect>(), "win_bg", true).rect();
  bar.Put({0.5f, 1}, {0.5f, 1}, {0, isLarge ? -120.0f : -96.0f}, size);
  bar_ = bar;
  escape_ = bar.object().AddChild("Escape");
  escape_->Add<TakesEscape>().onEscape.Subscribe(*this, [this] { Stop(); });
  UiLabel& title = UiKit::Txt("Title", bar, "", isLarge ? 26 : 20, UiKit::Title);
  title.rect().Stretch(18, size.y * 0.45f, buttons, 6);
  title_ = title;
  UiLabel& info = UiKit::Txt("Info", bar, "", isLarge ? 18 : 14, UiKit::Sub);
  info.rect().Stretch(18, 8, buttons, size.y * 0.55f);
  info_ = info;
  const auto add = [&](int slot, std::string text, UiKit::Variant variant, std::function<void()> act) {
    UiKit::Btn("B" + std::to_string(slot), bar, std::move(text), variant, {*this, std::move(act)},
               isLarge ? 22 : 16)
        .rect()
        .Put({1, 0.5f}, {1, 0.5f}, {-14 - (button.x + 8) * static_cast<float>(slot), 0}, button);
  };
  add(0, HudUi::L("Çık", "Exit"), UiKit::Variant::Danger, [this] { Stop(); });
  add(1, HudUi::L("Sonraki >", "Next >"), UiKit::Variant::Normal, [this] { Cycle(1); });
  add(2, HudUi::L("< Önceki", "< Prev"), UiKit::Variant::Normal, [this] { Cycle(-1); });
}

void AdminSpectate::Refresh() {
  if (!UiKit::Ready()) return;
  if (!bar_) Build();
  bar_->object().SetActive(true);
  escape_->SetActive(KitWindow::OpenCount() == 0);  // windows close first
  title_->text = HudUi::L("İZLENİYOR: ", "SPECTATING: ") +
                 Format("<color=#F2DB99>{0}</color> <size=70%>(#{1})</size>", WithoutTags(name_), target_);
  const Object* ship = SeaCameraController::SpectateTarget();
  if (!ship) {
    info_->text = HudUi::L("Oyuncunun haritasına geçiliyor...", "Moving to the player's map...");
    return;
  }
  const auto* location = ship->Get<MapLocationOnline>();
  const auto* stats = ship->Get<PlayerStatsOnline>();
  info_->text = HudUi::L("Harita ", "Map ") + location->MapCode() +
                Format("  ·  HP {0}/{1}", Grouped(stats->currentHp), Grouped(stats->maxHp)) +
                HudUi::L("  ·  sen görünmezsin", "  ·  you're hidden");
}
