// Looks at other captains. A spy tells for pearls where one sails; a captain's profile is free.
#pragma once

#include "engine/Event.h"
#include "game/accounts/CaptainProfileData.h"
#include "game/economy/PlayerStealthOnline.h"
#include "net/NetworkComponent.h"

class PlayerSpyOnline : public NetworkComponent {
 public:
  int64_t spyPearlCost = 500;
  // How a map without a sea of its own is divided.
  int32_t minColumn = 1, maxColumn = 60;
  std::string minRow = "AA", maxRow = "CI";

  // Both take an account id or a name. An empty one asks for the own profile.
  void CmdSpyTarget(std::string searchText);
  void CmdRequestCaptainProfile(std::string searchText);

  // ---- Client: the answers, texts in the player's language
  Event<const std::string&> spyAnswered;
  Event<bool, const std::string&, const CaptainProfileData&> profileReceived;

  void TargetSpyResult(bool success, std::string message);
  void TargetSpyFound(std::string name, std::string mapCode, std::string place);
  void TargetCaptainProfile(bool ok, std::string error, CaptainProfileData data);

  // "12 BE"
  static std::string GetCoordinateFromBounds(Vec2 position, const Rect& bounds, int32_t minColumn,
                                             int32_t maxColumn, std::string_view minRow,
                                             std::string_view maxRow);

 private:
  using Sighting = PlayerStealthOnline::Sighting;
  std::string GetTargetMapCoordinate(const Sighting& target) const;
  void Tell(const std::string& answer);

  double nextSpyAllowed_ = 0;
};

template <>
inline constexpr CommandRule kCommandRule<&PlayerSpyOnline::CmdRequestCaptainProfile> = {.perSecond = 1};
