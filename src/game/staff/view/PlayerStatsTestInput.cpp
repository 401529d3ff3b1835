#include "game/staff/view/PlayerStatsTestInput.h"

#include "common/windows/InputBlocker.h"
#include "engine/Input.h"
#include "engine/Scene.h"
#include "game/combat/PlayerStatsOnline.h"
#include "game/sea/PhotoMode.h"
#include "game/staff/AdminSystem.h"

void PlayerStatsTestInput::CmdTestDamage() {
  Sibling<PlayerStatsOnline>()->ServerTakeDamage(100);
}

void PlayerStatsTestInput::CmdTestXp() {
  Sibling<PlayerStatsOnline>()->ServerAddXp(100);
}

void PlayerStatsTestInput::OnFrame() {
  if (!IsOwner() || !Sibling<AdminSystem>()->IsAdmin() || InputBlocker::IsTyping()) return;
  if (const auto* photos = scene().First<PhotoMode>(); photos && photos->IsActive()) return;  // H is taken
  const Input& input = Input::Current();
  if (input.WentDown("H")) ToServer<&PlayerStatsTestInput::CmdTestDamage>();
  if (input.WentDown("J")) ToServer<&PlayerStatsTestInput::CmdTestXp>();
}
