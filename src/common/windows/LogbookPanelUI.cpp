#include "common/windows/LogbookPanelUI.h"

#include "base/Json.h"
#include "base/Log.h"
#include "base/Text.h"
#include "common/Captain.h"
#include "common/localization/ServerTextTranslator.h"
#include "engine/Clock.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/Scene.h"
#include "net/Network.h"

namespace {

// As the device stores it. The ticks tell the machine's own time of day.
struct PersistedEntry {
  int64_t ticks = 0;
  std::string message;
};
JSON_RECORD(PersistedEntry, ticks, message)

struct PersistedLog {
  std::vector<PersistedEntry> items;
};
JSON_RECORD(PersistedLog, items)

}  // namespace

void LogbookPanelUI::Write(std::string_view message) {
  if (auto* logbook = Scene::Current().First<LogbookPanelUI>()) logbook->AddLog(message);
}

std::string LogbookPanelUI::PrefsKey(int32_t accountId) {
  return "Logbook_" + std::to_string(accountId);
}

UtcTime LogbookPanelUI::LocalNow() {
  const Clock& clock = Clock::Current();
  return clock.UtcNow() + clock.localZone.Offset(clock.UtcNow());
}

void LogbookPanelUI::AddLog(std::string_view message) {
  std::string text = ServerTextTranslator::Translate(message);
  if (IsBlank(text)) return;
  EnsureLoadedForCurrentAccount();
  const bool isSigningIn = Network::Current().localPlayer() && Captain::Own().account < 1;
  std::vector<LogEntry>& log = isSigningIn ? early_ : entries_;
  log.push_back({LocalNow(), std::move(text)});
  CleanupOldLogs();
  SaveToPrefs();
  changed.Raise();
}

std::vector<LogbookPanelUI::LogEntry> LogbookPanelUI::GetEntriesNewestFirst() {
  EnsureLoadedForCurrentAccount();
  CleanupOldLogs();
  return {entries_.rbegin(), entries_.rend()};
}

// Without a ship, what comes in still belongs to the captain who was there last.
void LogbookPanelUI::EnsureLoadedForCurrentAccount() {
  const int32_t account = Captain::Own().account;
  if (account < 1) return;
  if (account != loadedAccountId_) Load(account);
  if (early_.empty()) return;
  std::ranges::move(std::exchange(early_, {}), std::back_inserter(entries_));
  CleanupOldLogs();
  SaveToPrefs();
  changed.Raise();
}

void LogbookPanelUI::Load(int32_t account) {
  loadedAccountId_ = account;
  entries_.clear();
  const std::string text = Program::Current().preferences.GetText(PrefsKey(account));
  if (IsBlank(text)) return;
  try {
    for (PersistedEntry& item : FromJson<PersistedLog>(text).items)
      entries_.push_back({FromTicks(item.ticks), std::move(item.message)});
  } catch (const JsonError& error) {
    LogWarning("[Logbook] The entries of account {} cannot be read: {}", account, error.what());
  }
}

void LogbookPanelUI::CleanupOldLogs() {
  if (entries_.size() <= maxPersistedEntries) return;
  entries_.erase(entries_.begin(), entries_.end() - static_cast<std::ptrdiff_t>(maxPersistedEntries));
}

void LogbookPanelUI::SaveToPrefs() const {
  if (loadedAccountId_ < 1) return;
  PersistedLog log;
  for (const LogEntry& entry : entries_) log.items.push_back({ToTicks(entry.time), entry.message});
  Program::Current().preferences.SetText(PrefsKey(loadedAccountId_), ToJson(log));
}
