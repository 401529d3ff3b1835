#include "game/social/ChatHistory.h"

#include "engine/ProgramLocal.h"

ChatHistory& ChatHistory::Current() {
  static const ProgramLocal<ChatHistory> history;
  return *history;
}

void ChatHistory::Add(int32_t channel, Line line) {
  if (isLocked_) return;
  Lines& lines = tabs_[static_cast<size_t>(channel)];
  lines.push_back(std::move(line));
  if (lines.size() > MaxMessages) lines.pop_front();
  lineAdded.Raise(lines.back(), channel);
}

void ChatHistory::AddMessage(ChatSender sender, std::string message, int32_t channel, int64_t id) {
  const bool hasTab = channel >= 0 && channel < ChatChannel::Count;
  Add(hasTab ? channel : ChatChannel::Guild, {Line::Said, std::move(sender), std::move(message), id});
}

void ChatHistory::AddSystemMessage(std::string text, std::string_view color) {
  Add(ChatChannel::General, {.kind = Line::System, .message = std::move(text), .color = color});
}

void ChatHistory::AddWhisperMessage(Line::Kind kind, ChatSender partner, std::string message) {
  Add(currentChannel, {kind, std::move(partner), std::move(message)});
}

void ChatHistory::RemoveMessages(const std::vector<int64_t>& ids) {
  size_t removed = 0;
  for (Lines& lines : tabs_)
    removed += std::erase_if(lines, [&](const Line& line) { return std::ranges::count(ids, line.id) > 0; });
  if (removed > 0) changed.Raise();
}

void ChatHistory::ShowBanLockScreen(std::string text) {
  isLocked_ = true;
  tabs_ = {};
  tabs_[static_cast<size_t>(currentChannel)].push_back({Line::System, {}, std::move(text)});
  changed.Raise();
}

void ChatHistory::BeginSession(int32_t accountId) {
  isLocked_ = false;
  if (std::exchange(accountId_, accountId) != accountId) tabs_ = {};
  // The server may have started anew, and counts from 1 again.
  for (Lines& lines : tabs_) {
    for (Line& line : lines) line.id = 0;
  }
  changed.Raise();
}
