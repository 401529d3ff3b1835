#include "game/accounts/view/SceneLoader.h"

#include "base/Random.h"
#include "common/Captain.h"
#include "common/localization/LocalizationManager.h"
#include "common/windows/MobileControls.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/Routine.h"
#include "engine/Scene.h"
#include "net/Network.h"

void SceneLoader::Start(Program& program) {
  if (!program.showsInterface) return;
  auto& loader = program.scene.AddLasting<SceneLoader>("SceneLoader");
  loader.loadingDurationSeconds = 1.5;
  loader.loadingScreen = LoadingScreenUI::AddTo(program.scene);
}

SceneLoader* SceneLoader::Instance() {
  return Scene::Current().First<SceneLoader>();
}

std::string SceneLoader::PickTip() const {
  const std::vector<std::string>& keys = MobileControls::Enabled() ? tipKeysOfFingers : tipKeys;
  if (keys.empty()) return {};
  const int choice = Random::Current().Whole(0, static_cast<int>(keys.size()));
  return LocalizationManager::L(keys[static_cast<size_t>(choice)], "");
}

// Until then the ship lies on no map.
bool SceneLoader::HasSignedIn() {
  return Captain::Own().account > 0;
}

void SceneLoader::LoadGameScene() {
  StopAllRoutines();
  ShowUntilReady();
}

Routine SceneLoader::ShowUntilReady() {
  const Network& network = Network::Current();
  loadingScreen->SetText(PickTip(), LocalizationManager::L("LOADING_CONNECTING", "sunucuya bağlanılıyor..."));
  loadingScreen->Show(true);
  co_await RealSeconds{loadingDurationSeconds};
  const Clock& clock = Clock::Current();
  const double deadline = clock.RealTime() + MaxExtraWait;
  while (clock.RealTime() < deadline && network.IsClient() && !HasSignedIn()) co_await NextFrame{};
  if (network.localPlayer()) co_await RealSeconds{0.4};
  loadingScreen->SetBottomText(LocalizationManager::L("LOADING_SETTING_SAIL", "denize açılıyorsun..."));
  loadingScreen->Show(false);
}
