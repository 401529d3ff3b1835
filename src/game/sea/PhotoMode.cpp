#include "game/sea/PhotoMode.h"

#include <cstdlib>

#include "base/Files.h"
#include "base/Format.h"
#include "base/Log.h"
#include "base/Text.h"
#include "common/localization/HudUi.h"
#include "common/maps/OwnShip.h"
#include "common/windows/HudElements.h"
#include "common/windows/KitWindow.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "engine/Workers.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/hud/CannonReloadIconUI.h"
#include "game/islands/view/IslandOwnerWorldUI.h"
#include "game/sea/ScreenFrameManager.h"
#include "game/sea/plates/WorldHpBarFX.h"
#include "game/sea/ships/ScoutRangeRings.h"
#include "game/sea/ships/SelectionRingFX.h"
#include "net/Network.h"
#include "render/Picture.h"
#include "ui/UiLabel.h"

namespace {

// As the desktop has it, else ~/Pictures.
Path PicturesFolder() {
  const char* value = std::getenv("HOME");
  if (!value || !*value) throw std::runtime_error("no HOME is set");
  const Path home = value;
  const std::string desktop = ReadFile(home / ".config" / "user-dirs.dirs").value_or("");
  constexpr std::string_view kLine = "XDG_PICTURES_DIR=\"";
  const size_t start = desktop.find(kLine);
  if (start == std::string::npos) return home / "Pictures";
  const size_t from = start + kLine.size();
  return home / ReplaceAll(desktop.substr(from, desktop.find('"', from) - from), "$HOME", value);
}

// The file's name.
std::string KeepPhoto(const Texture& photo, UtcTime time) {
  const Path folder = PicturesFolder() / "Corvane";
  std::filesystem::create_directories(folder);
  const std::string name = "Corvane_" + FormatTime(time, "yyyyMMdd_HHmmss", TimeZone::Machine()) + ".png";
  WriteFile(folder / name, EncodePng(photo));
  return name;
}

UiLabel& AddLine(UiRect& canvas, const char* name, float size, Color color, float edge, float y, Vec2 area) {
  UiLabel& label = HudUi::Txt(name, canvas, "", size, color);
  label.rect().Put({0.5f, edge}, {0.5f, edge}, {0, y}, area);
  label.style.align.side = TextSide::Center;
  label.outline = {0, 0, 0, 0.78f};
  label.outlineWidth = size * 0.1f;
  return label;
}

}  // namespace

void PhotoMode::Start(Program& program) {
  if (!program.showsInterface) return;
  program.scene.AddLasting<PhotoMode>("[PhotoMode]");
}

void PhotoMode::OnFrame() {
  const Input& input = Input::Current();
  const auto* ship = OfOwnShip<PlayerStatsOnline>();
  if (!ship || ship->isDead) return Switch(false);
  if (input.isTyping) return;
  if (input.WentDown("F2")) {
    Switch(!isActive_);
  } else if (isActive_ && input.WentDown("F3")) {
    photo_ = TakePhoto();
  } else if (isActive_ && input.WentDown("H")) {
    HideNames(!namesHidden_);
  }
  if (toast_ && Clock::Current().UnscaledTime() > toastUntil_) toast_->text.clear();
}

// Before anybody sees those that have come in this frame.
void PhotoMode::OnAfterFrame() {
  if (namesHidden_) HideNewNames();
}

void PhotoMode::Switch(bool on) {
  if (isActive_ == on) return;
  isActive_ = on;
  if (auto* frame = scene().First<ScreenFrameManager>())
    frame->Show(on ? ScreenFrameManager::kNone : ScreenFrameManager::Chosen());
  if (!on) {
    for (const Ref<UiCanvas>& canvas : hiddenCanvases_)
      if (canvas) canvas->SetEnabled(true);
    HideNames(false);
    return hintCanvas_->object().SetActive(false);
  }
  hiddenCanvases_.clear();
  for (UiCanvas* canvas : scene().All<UiCanvas>()) {
    if (!canvas->IsRoot() || canvas->kind == UiCanvas::Kind::InWorld || canvas == hintCanvas_.Get()) continue;
    canvas->SetEnabled(false);
    hiddenCanvases_.emplace_back(*canvas);
  }
  if (!hintCanvas_) BuildHint();
  hintCanvas_->object().SetActive(true);
  toast_->text.clear();
  ShowHint();
}

void PhotoMode::HideNames(bool hidden) {
  if (namesHidden_ == hidden) return;
  namesHidden_ = hidden;
  if (!hidden) {
    for (const Ref<Object>& plate : hiddenNames_)
      if (plate) plate->SetActive(true);
    hiddenNames_.clear();
  }
  ShowHint();
}

// Those of ships that have just come, too, and what others have shown again.
void PhotoMode::HideNewNames() {
  const auto hide = [this](Object* mark) {
    if (!mark) return;
    mark->SetActive(false);
    hiddenNames_.emplace(mark);
  };
  for (WorldHpBarFX* bar : scene().All<WorldHpBarFX>()) hide(bar->object().parent());  // names hang beside it
  for (IslandOwnerWorldUI* owner : scene().All<IslandOwnerWorldUI>()) hide(&owner->object());
  for (SelectionRingFX* ring : scene().All<SelectionRingFX>()) hide(&ring->object());
  for (ScoutRangeRings* ranges : scene().All<ScoutRangeRings>()) hide(&ranges->object());
  for (CannonReloadIconUI* badge : scene().All<CannonReloadIconUI>()) hide(&badge->object());
  hide(scene().FindByName("HarborAnchor"));
}

void PhotoMode::BuildHint() {
  hintCanvas_ = UiCanvas::AddOverScreen(scene(), "PhotoModeHint", 32000);
  scene().KeepAcrossScenes(hintCanvas_->object());
  hintCanvas_->object().Add<TakesEscape>().onEscape.Subscribe(*this, [this] { Switch(false); });
  UiRect& canvas = hintCanvas_->rect();
  hint_ = AddLine(canvas, "Hint", 22, {1, 1, 1, 0.85f}, 0, 24, {1400, 40});
  toast_ = AddLine(canvas, "Toast", 24, HudUi::Gold, 1, -30, {1400, 44});
}

void PhotoMode::ShowHint() {
  if (!hint_) return;
  hint_->text = namesHidden_
                    ? HudUi::L("FOTOĞRAF MODU   ·   F3: fotoğraf çek   ·   H: isimleri göster   ·   F2: çık",
                               "PHOTO MODE   ·   F3: take photo   ·   H: show names   ·   F2: exit")
                    : HudUi::L("FOTOĞRAF MODU   ·   F3: fotoğraf çek   ·   H: isimleri gizle   ·   F2: çık",
                               "PHOTO MODE   ·   F3: take photo   ·   H: hide names   ·   F2: exit");
}

void PhotoMode::Say(std::string message) {
  constexpr double kSeconds = 3.5;
  toast_->text = std::move(message);
  toastUntil_ = Clock::Current().UnscaledTime() + kSeconds;
}

Routine PhotoMode::TakePhoto() {
  hintCanvas_->SetEnabled(false);
  co_await NextFrame{};
  co_await EndOfFrame{};
  const TexturePtr photo = Picture::Current().Capture();
  hintCanvas_->SetEnabled(true);
  std::string name, mistake;
  try {
    if (!photo) throw std::runtime_error("there is no screen");
    const auto keep = [photo, time = Clock::Current().UtcNow()] { return KeepPhoto(*photo, time); };
    name = co_await Program::Current().workers.Run(keep);
  } catch (const std::exception& error) {
    mistake = error.what();
  }
  if (mistake.empty()) {
    Say(Format(HudUi::L("Fotoğraf kaydedildi: Resimler/Corvane/{0}", "Photo saved: Pictures/Corvane/{0}"),
               name));
  } else {
    LogWarning("[PhotoMode] fotoğraf kaydedilemedi: {}", mistake);
    Say(HudUi::L("Fotoğraf kaydedilemedi", "Could not save the photo"));
  }
}
