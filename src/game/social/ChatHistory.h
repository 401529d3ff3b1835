// What this client has heard in the chat: the last lines of each tab. The window shows them. Whoever has
// something to tell the player there says it here, with or without a window:
//
//   ChatHistory::Current().AddSystemMessage("Sunucudan çıkarıldın.");
#pragma once

#include <array>
#include <deque>
#include <string>
#include <vector>

#include "engine/Event.h"
#include "game/social/ChatSender.h"

class ChatHistory {
 public:
  static constexpr size_t MaxMessages = 50;  // in each tab

  struct Line {
    enum Kind { Said, WhisperReceived, WhisperSent, System } kind = Said;
    ChatSender sender;    // of a sent whisper, who gets it
    std::string message;  // of a player as he wrote it; of the game with tags
    int64_t id = 0;       // for staff who take it back; 0 for none
    std::string_view color = {};  // of a whole line of the game, "#FF5555"
  };
  using Lines = std::deque<Line>;

  static ChatHistory& Current();

  const Lines& Of(int32_t channel) const { return tabs_[static_cast<size_t>(channel)]; }

  void AddMessage(ChatSender sender, std::string message, int32_t channel, int64_t id = 0);
  // In the language of the server or of the player.
  void AddSystemMessage(std::string text, std::string_view color = {});
  void AddWhisperMessage(Line::Kind kind, ChatSender partner, std::string message);
  void RemoveMessages(const std::vector<int64_t>& ids);

  // Nothing but this is heard from now on.
  void ShowBanLockScreen(std::string text);
  bool IsLocked() const { return isLocked_; }

  // Another captain on this machine reads nothing of what the last one was told.
  void BeginSession(int32_t accountId);

  // The tab that the player reads. Whispers stay in it.
  int32_t currentChannel = ChatChannel::General;

  Event<const Line&, int32_t> lineAdded;  // and its tab
  Event<> changed;                        // in any other way

 private:
  void Add(int32_t channel, Line line);

  std::array<Lines, ChatChannel::Count> tabs_;
  int32_t accountId_ = 0;
  bool isLocked_ = false;
};
