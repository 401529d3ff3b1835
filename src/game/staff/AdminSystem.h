// The staff's component, which every captain's ship carries: who is a moderator or an administrator, and what
// they can do. A command obeys administrators alone unless its CommandRule says otherwise, and its kDeed is
// what the audit log keeps of it; both stand in AdminCommands.h. StaffGate looks at them before the body
// runs. The answer is a notice on the screen of whoever acted.
//
//   staff.Obey<&AdminSystem::CmdAdminMute>(account, 60, "spam");   // from the chat: same rights, no record
//
// Each group of commands has a source file of its own, AdminSystem.Moves.cpp and so on.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "base/Format.h"
#include "common/operators/StaffList.h"
#include "engine/Event.h"
#include "engine/Routine.h"
#include "game/economy/PlayerStealthOnline.h"
#include "game/staff/ItemImage.h"
#include "game/staff/Punishments.h"
#include "net/NetworkComponent.h"

class AdminSystem : public NetworkComponent {
 public:
  Synced<StaffRole> role{this, &AdminSystem::OnRoleChanged};

  bool IsModerator() const { return role.Get() != StaffRole::Player; }  // or an administrator
  bool IsAdmin() const { return role.Get() == StaffRole::Admin; }
  bool HasRight(CommandRule::Right right) const { return static_cast<int32_t>(role.Get()) >= right; }
  std::string GetAdminDisplayName() const;
  // Null for a captain who is ashore. His ship may be waiting for him.
  static AdminSystem* OfAccount(int32_t accountId);
  // Whether somebody sails under this number. What is meant for a mistyped one would otherwise await whoever
  // signs up and gets it.
  static bool IsTaken(int32_t accountId);

  template <auto Command, class... Arguments>
  void Obey(Arguments&&... arguments) {
    if (HasRight(kCommandRule<Command>.right)) (this->*Command)(std::forward<Arguments>(arguments)...);
  }

  // ---- Roles
  // At the sign-in.
  Routine ServerCheckAdmin();
  // For good, and at once for a captain at sea. Default administrators keep theirs.
  static void ServerSetStaffRole(int32_t accountId, StaffRole newRole);
  // Also of a captain ashore.
  static StaffRole RoleOf(int32_t accountId);
  // Until the next sign-in. The account keeps its own.
  void SetRole(StaffRole newRole);

  // ---- Who is who
  void CmdAdminSearchPlayer(int32_t targetAccountId);
  void CmdAdminListOnline();
  void CmdRequestOnlineCount();
  void CmdAdminListStaff();
  void CmdAdminSetStaffRole(int32_t targetAccountId, int32_t newRole);

  // ---- Punishments
  void CmdAdminKick(int32_t targetAccountId, std::string reason);
  void CmdAdminMute(int32_t targetAccountId, int32_t minutes, std::string reason);
  void CmdAdminUnmute(int32_t targetAccountId);
  // 0 minutes are for good.
  void CmdAdminBan(int32_t targetAccountId, int32_t minutes, std::string reason);
  void CmdAdminUnban(int32_t targetAccountId);
  // On all screens; of the account's last lines in the chat.
  void CmdAdminDeleteRecentMessages(int32_t targetAccountId, int32_t count);

  // ---- Money and goods of captains who are online
  void CmdAdminGiveCurrency(int32_t targetAccountId, std::string currency, int64_t amount);
  void CmdAdminTakeCurrency(int32_t targetAccountId, std::string currency, int64_t amount);
  void CmdAdminGiveInventory(int32_t targetAccountId, std::string itemId, int32_t amount);
  void CmdAdminTakeInventory(int32_t targetAccountId, std::string itemId, int32_t amount);

  // ---- What a captain is and has reached
  void CmdAdminHealFull(int32_t targetAccountId);
  void CmdAdminRespawn(int32_t targetAccountId);
  void CmdAdminRenamePlayer(int32_t targetAccountId, std::string newName);
  void CmdAdminApplyBuff(int32_t targetAccountId, std::string buffId, int32_t days);
  void CmdAdminClearBuffs(int32_t targetAccountId);
  void CmdAdminMaxLevel(int32_t targetAccountId);
  void CmdAdminCompleteAllQuests(int32_t targetAccountId);
  void CmdAdminCompleteAllTrophies(int32_t targetAccountId);
  void CmdAdminSetBonusMapDailyLimit(int32_t limit);

  // ---- Where ships are, and what is special about them
  void CmdAdminTeleportToPlayer(int32_t targetAccountId);
  void CmdAdminBringPlayer(int32_t targetAccountId);
  void CmdAdminTeleportSelfToMap(int32_t mapNumber, int32_t mapLayer);
  void CmdAdminSendPlayerToMap(int32_t targetAccountId, int32_t mapNumber, int32_t mapLayer);
  void CmdAdminTeleportSelfToPoint(Vec2 point);
  // The own ship without an account.
  void CmdAdminSendToHarbor(int32_t targetAccountId);
  void CmdAdminSetInvisible(int32_t targetAccountId, bool state);
  void CmdAdminSetSelfGod(bool state);
  void CmdAdminSetSelfSpeed(float multiplier);

  // ---- Watching a captain: the own ship follows his, hidden and unharmed
  void CmdAdminSpectate(int32_t targetAccountId);
  void CmdAdminStopSpectate();

  // ---- The whole sea
  void CmdAdminSpawnNpc(std::string templateName, int32_t count);
  void CmdAdminClearNpcsOnMyMap();
  void CmdAdminAnnounce(std::string message);
  void CmdAdminRestartServer(int32_t seconds);
  void CmdAdminCancelRestart();
  void CmdAdminSetHalloween(bool on);
  // From the chat: what follows "/boss" and "/kraken".
  void ServerAdminBossCommand(std::string_view arguments);
  void ServerAdminKrakenCommand(std::string_view arguments);

  // ---- Pictures in the place of goods' own
  void CmdAdminItemImageChunk(ItemImagePieces::Piece piece);
  void CmdAdminItemImageReset(std::string key);
  // From every captain.
  void CmdRequestItemImageManifest();
  void CmdRequestItemImage(std::string key);

  // ---- The answers that the staff's windows show
  struct FoundCaptain {
    bool found = false;
    int32_t accountId = 0;
    std::string playerName, guildTag;
    int32_t level = 0, eliteLevel = 0;
    std::string mapText;  // "3/1"
  };
  struct OnlineCaptain {
    int32_t accountId = 0;
    std::string name, map;
    int32_t level = 0;
    StaffRole role = StaffRole::Player;
  };
  struct Answers {
    Event<const FoundCaptain&> found;
    Event<const std::vector<OnlineCaptain>&> online;  // by name
    Event<int32_t> onlineCount;
    Event<const std::vector<StaffList::Member>&> staff;
    Event<int32_t, const std::string&> watching;  // whom; nobody with 0
    Event<> roleChanged;
    Event<const std::vector<ItemImage>&> images;
    Event<const ItemImagePieces::Piece&> imagePiece;
    Event<bool> imageUploaded;
  };
  // On the client.
  static Answers& Heard();
  void TargetAdminSearchResult(FoundCaptain captain) { Heard().found.Raise(captain); }
  void TargetAdminOnlineList(std::vector<OnlineCaptain> captains);
  void TargetOnlineCount(int32_t count) { Heard().onlineCount.Raise(count); }
  void TargetAdminStaffList(std::vector<StaffList::Member> staff) { Heard().staff.Raise(staff); }
  void TargetAdminSpectate(int32_t accountId, std::string name) { Heard().watching.Raise(accountId, name); }

  void TargetItemImageManifest(std::vector<ItemImage> images) { Heard().images.Raise(images); }
  void TargetItemImageChunk(ItemImagePieces::Piece piece) { Heard().imagePiece.Raise(piece); }
  void TargetItemImageUploaded(bool isStored) { Heard().imageUploaded.Raise(isStored); }

  // ---- To the punished captain
  void TargetKickNotice(Punishment kick);
  void TargetMuteNotice(Punishment mute);
  void TargetBanNotice(Punishment ban);
  // Time to read the notice.
  void ServerDisconnectAfterDelay();

  void OnServerStart() override;
  void OnOwnerStart() override;
  bool IsForOwnerOnly() const override { return true; }

 private:
  // ---- What all commands need
  void Answer(std::string text);
  // Answers what `act` says; or that the captain is not online with all that he owns.
  using Act = std::function<std::string(Object& ship, const std::string& name)>;
  void DoTo(int32_t accountId, const Act& act);
  // For accounts that may be ashore: reads the account first, without holding up the frame.
  Routine ChangeAccount(int32_t accountId, std::function<std::string()> change);
  // The same, for what only a captain may get.
  Routine ChangeCaptain(int32_t accountId, std::function<std::string()> change);

  void OnRoleChanged(StaffRole, StaffRole) { Heard().roleChanged.Raise(); }
  // What nobody but an administrator may be.
  void EndPrivileges();

  // ---- Pictures
  void FinishUpload(const std::string& key, const std::string& refusal);
  ItemImagePieces upload_;
  uint64_t sending_ = 0;

  // ---- Moves and watching
  static constexpr double kHiddenSeconds = 86'400;
  // From a special map the ship gets back to where it was.
  static void ServerPlaceShip(Object& ship, int32_t mapNumber, int32_t mapLayer, Vec2 place);
  // False for a map that staff send nobody to.
  static bool ServerSendShipToMap(Object& ship, int32_t mapNumber, int32_t mapLayer);
  void ServerSpectateFollow();
  void ServerEndSpectate();
  struct Watch {
    int32_t target = 0;
    uint64_t timer = 0;
    // Of the own ship before.
    double hiddenUntil = 0;  // network time; 0 when it was not hidden
    PlayerStealthOnline::By hiddenBy = {};
    bool wasGod = false;
  };
  std::optional<Watch> watch_;
};

#include "game/staff/AdminCommands.h"
