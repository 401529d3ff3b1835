#include "game/events/PlayerEventPuzzleOnline.h"

#include <bit>

#include "base/Format.h"
#include "base/Random.h"
#include "base/Text.h"
#include "common/Captain.h"
#include "common/content/EventDefinitions.h"
#include "common/saving/ActivityLog.h"
#include "common/saving/PlayerSaveUtility.h"
#include "common/windows/ServerNotice.h"
#include "engine/Object.h"
#include "game/combat/PlayerShipSkinOnline.h"
#include "game/events/HalloweenEventManager.h"

namespace {

constexpr uint32_t kAllPieces = 15;

const std::string& EventId() {
  return HalloweenEventManager::Definition().eventId;
}

}  // namespace

int32_t PlayerEventPuzzleOnline::PieceTotal() const {
  return std::popcount(static_cast<uint32_t>(pieceMask.Get()) & kAllPieces);
}

void PlayerEventPuzzleOnline::ServerGrantMissingPiece() {
  if (!IsLoaded()) return;
  if (IsComplete()) return ServerNotice::ToOwner(identity(), "Yapbozun zaten tamamlandı!");
  int32_t skipped = Random::Current().Whole(0, PieceCount - PieceTotal()), piece = 0;
  while (HasPiece(piece) || skipped-- > 0) ++piece;
  pieceMask = pieceMask | 1 << piece;
  ServerSave();
  ActivityLog::Event(
      this, "event.puzzle_piece",
      Format("Yapboz parçası {0} ({1}/{2}) · {3}", piece + 1, PieceTotal(), PieceCount, EventId()));
  ServerNotice::ToOwner(identity(), Format("Yapboz parçası kazandın! ({0}/{1})", PieceTotal(), PieceCount));
}

std::string_view PlayerEventPuzzleOnline::ServerTryClaim() {
  if (claimed) return "already_claimed";
  if (!IsComplete()) return "incomplete";
  const auto* event = HalloweenEventManager::Instance();
  const int32_t skinId = event ? event->rewardSpecialSkinId : 0;
  const ShipSkinDefinition* skin = PlayerShipSkinOnline::GetSkin(skinId);
  if (skinId < 1 || !skin) {
    LogWarning(
        "[Halloween] Yapboz ödülü ayarlı değil (rewardSpecialSkinId={}) — 'Al' reddedildi, parçalar "
        "duruyor.",
        skinId);
    ServerNotice::ToOwner(identity(), "Ödül henüz hazır değil, daha sonra tekrar dene.");
    return "no_reward_configured";
  }
  PlayerSaveUtility::SaveTogether([&] {
    claimed = true;
    ServerSave();
    Sibling<PlayerShipSkinOnline>()->ServerUnlockSpecialSkin(skinId);
  });
  ActivityLog::Event(this, "event.puzzle_claim",
                     Format("Yapboz ödülü alındı: skin {0} · {1}", skinId, EventId()), AuditSeverity::Notice);
  ServerNotice::ToOwner(identity(), Format("Yapbozu tamamladın — {0} tasarımını kazandın!", skin->skinName));
  const std::string name = Captain::Of(object()).name;
  if (HalloweenEventManager::Definition().announceClaim)
    ServerNotice::ToAll(Format("{0} Cadılar Bayramı yapbozunu tamamladı!", IsBlank(name) ? "?" : name));
  return "ok";
}

// ---- With the account

void PlayerEventPuzzleOnline::Load(int32_t accountId) {
  const auto load = [&](std::string_view what) {
    return PlayerSaveUtility::LoadInt(accountId, Format("EventPuzzle_{0}_{1}", EventId(), what));
  };
  pieceMask = load("Pieces") & static_cast<int32_t>(kAllPieces);
  claimed = load("Claimed") == 1;
}

void PlayerEventPuzzleOnline::Save(int32_t accountId) {
  const auto save = [&](std::string_view what, int32_t value) {
    const std::string name = Format("EventPuzzle_{0}_{1}", EventId(), what);
    // Who wins no piece keeps nothing of the puzzle, or every account would grow each year.
    if (value != PlayerSaveUtility::LoadInt(accountId, name))
      PlayerSaveUtility::SaveInt(accountId, name, value);
  };
  save("Pieces", pieceMask);
  save("Claimed", claimed ? 1 : 0);
}
