// Names may hold blanks, and two captains may share one.
#include <algorithm>

#include "base/Format.h"
#include "base/Text.h"
#include "common/Captain.h"
#include "common/localization/LocalizationManager.h"
#include "engine/Scene.h"
#include "game/social/ChatHistory.h"
#include "game/social/FriendManager.h"
#include "game/social/GroupManager.h"
#include "game/social/PlayerChatOnline.h"
#include "game/social/PlayerGuildOnline.h"
#include "net/NetworkIdentity.h"
#include "render/text/TextLayout.h"

void PlayerChatOnline::Whisper(std::string_view nameAndMessage) {
  std::string_view name;  // the longest that somebody online has
  std::vector<PlayerChatOnline*> called;
  for (auto* captain : Scene::Current().All<PlayerChatOnline>()) {
    if (!captain->HearsChat()) continue;
    const std::string_view found = WordsAtStart(nameAndMessage, Captain::Of(captain->object()).name);
    if (found.size() > name.size()) {
      name = found;
      called.clear();
    }
    if (!found.empty() && found.size() == name.size()) called.push_back(captain);
  }
  if (called.empty()) name = nameAndMessage.substr(0, nameAndMessage.find(' '));
  const std::string message(Trim(nameAndMessage.substr(name.size())));
  if (name.empty() || message.empty())
    return ServerSystemMessageToMe("<color=#FFAA00>Kullanım: /w OyuncuAdı mesaj</color>");
  PlayerChatOnline* partner = WhomIsMeant(called);
  if (!partner) {
    ToOwner<&PlayerChatOnline::TargetWhisperFoundNobody>(std::string(name));
    return ReturnLine("/w " + std::string(nameAndMessage));
  }
  partner->whisperer_ = Captain::Of(object()).account;
  partner->ToOwner<&PlayerChatOnline::TargetReceiveWhisper>(Sender().AsSeenBy(partner->IsStaff()), message);
  ToOwner<&PlayerChatOnline::TargetWhisperSent>(Captain::Of(partner->object()).name, message);
}

PlayerChatOnline* PlayerChatOnline::WhomIsMeant(const std::vector<PlayerChatOnline*>& called) const {
  if (called.size() < 2) return called.empty() ? nullptr : called.front();
  const int32_t account = Captain::Of(object()).account;
  const auto theOnly = [&](auto isClose) -> PlayerChatOnline* {
    PlayerChatOnline* only = nullptr;
    for (auto* captain : called) {
      if (captain == this || !isClose(Captain::Of(captain->object()))) continue;
      if (std::exchange(only, captain)) return nullptr;
    }
    return only;
  };
  auto* friendly =
      theOnly([&](const Captain& other) { return FriendManager::IsFriend(account, other.account); });
  if (friendly) return friendly;
  auto* mate = theOnly([&](const Captain& other) {
    return GroupManager::SameGroup(account, other.account) ||
           PlayerGuildOnline::AreFleetMates(object(), other.ship->object());
  });
  if (mate) return mate;
  const auto closeness = [this](const PlayerChatOnline* captain) {
    if (captain == this) return std::pair(false, -1.0);
    return std::pair(Captain::Of(captain->object()).account == whisperer_, captain->saidAt_);
  };
  return *std::ranges::max_element(called, {}, closeness);
}

// ---- On the clients

void PlayerChatOnline::TargetReceiveWhisper(ChatSender sender, std::string message) {
  ChatHistory::Current().AddWhisperMessage(ChatHistory::Line::WhisperReceived, std::move(sender),
                                           std::move(message));
}

void PlayerChatOnline::TargetWhisperSent(std::string playerName, std::string message) {
  ChatHistory::Current().AddWhisperMessage(ChatHistory::Line::WhisperSent, {.name = std::move(playerName)},
                                           std::move(message));
}

void PlayerChatOnline::TargetWhisperFoundNobody(std::string playerName) {
  const std::string text = LocalizationManager::L("CHAT_WHISPER_TARGET_NOT_FOUND",
                                                  "{0} adlı oyuncu online değil veya bulunamadı.");
  ChatHistory::Current().AddSystemMessage(FormatOrRaw(text, WithoutTags(playerName)), "#FF5555");
}
