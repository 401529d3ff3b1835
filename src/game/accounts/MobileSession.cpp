#include "game/accounts/MobileSession.h"

#include <utility>

#include "common/windows/MobileControls.h"
#include "engine/Clock.h"
#include "engine/Input.h"
#include "engine/ProgramLocal.h"
#include "game/accounts/ClientLoginData.h"
#include "game/server/VersionGate.h"

namespace {

constexpr double kSecondsAfterSleep = 30;
constexpr int kMostReconnects = 3;

struct State {
  bool isPending = false;
  int reconnects = 0;
};
const ProgramLocal<State> state;

}  // namespace

void MobileSession::OnClientDisconnected() {
  const bool hasSlept = Clock::Current().RealTime() - Input::Current().wokenAt < kSecondsAfterSleep;
  if (!MobileControls::IsSupported() || !hasSlept || VersionGate::UpdateRequired()) return;
  if (ClientLoginData::Instance->token.empty() || state->reconnects == kMostReconnects) return;
  ++state->reconnects;
  state->isPending = true;
}

bool MobileSession::ConsumePendingReconnect() {
  return std::exchange(state->isPending, false);
}
