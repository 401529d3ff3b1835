#include "game/sea/IsoViewDriver.h"

#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "game/sea/IsoView.h"
#include "game/sea/water/SeaWaterStyle.h"

namespace {
constexpr double kSecondsBetweenScans = 2;
}

void IsoViewDriver::Start(Program& program) {
  if (!program.showsInterface) return;
  program.scene.AddLasting<IsoViewDriver>("[IsoView]");
}

void IsoViewDriver::OnCreate() {
  scene().sceneLoaded.Subscribe(*this, [this](const std::string&) { nextGroundScan_ = 0; });
}

void IsoViewDriver::OnAfterFrame() {
  Camera* main = Camera::Main();
  if (!main || !SeaWaterStyle::HasSea()) return Deactivate();
  if (main != camera_.Get()) {
    Deactivate();
    camera_ = main;
  }
  const double now = Clock::Current().UnscaledTime();
  if (now >= nextGroundScan_) {
    nextGroundScan_ = now + kSecondsBetweenScans;
    MarkMapGround();
  }
  main->groundHeight = IsoView::K;
  IsoView::SetActive(true);
}

void IsoViewDriver::Deactivate() {
  if (camera_) camera_->groundHeight = 1;
  camera_ = nullptr;
  nextGroundScan_ = 0;
  IsoView::SetActive(false);
}

void IsoViewDriver::MarkMapGround() {
  for (const auto& root : scene().roots()) {
    if (root->name() == "MapsRoot") IsoView::MarkGround(root.get(), true);
  }
}
