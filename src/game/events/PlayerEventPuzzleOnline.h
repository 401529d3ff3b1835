// The captain's puzzle of the event under way: four pieces, each from a sunken pumpkin. Whoever has them all
// asks for the event's ship, once. The next event has a puzzle of its own.
#pragma once

#include <string_view>

#include "common/saving/PlayerModule.h"

class PlayerEventPuzzleOnline : public PlayerModule {
 public:
  static constexpr int32_t PieceCount = 4;

  Synced<int32_t> pieceMask{this};  // a bit for each piece: upper left, upper right, lower left, lower right
  Synced<bool> claimed{this};

  bool HasPiece(int32_t piece) const { return (pieceMask >> piece & 1) != 0; }
  int32_t PieceTotal() const;
  bool IsComplete() const { return PieceTotal() == PieceCount; }
  bool IsClaimable() const { return IsComplete() && !claimed; }

  void CmdClaim() { ServerTryClaim(); }

  // ---- Server
  // One that is missing, by lot.
  void ServerGrantMissingPiece();
  // "ok", or why not.
  std::string_view ServerTryClaim();

  bool IsForOwnerOnly() const override { return true; }

 private:
  void Load(int32_t accountId) override;
  void Save(int32_t accountId) override;
};

template <>
inline constexpr CommandRule kCommandRule<&PlayerEventPuzzleOnline::CmdClaim> = {.perSecond = 2};
