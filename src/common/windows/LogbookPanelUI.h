// The logbook: the notices that a captain was shown on this device, as they were read. The preferences keep
// the newest ones of each account.
//
//   LogbookPanelUI::Write(text);   every notice does it by itself
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Time.h"
#include "engine/Component.h"
#include "engine/Event.h"

class LogbookPanelUI : public Component {
 public:
  struct LogEntry {
    UtcTime time;  // as the clocks of this machine showed it
    std::string message;
  };

  // AddLog in the logbook of the scene; nothing where there is none.
  static void Write(std::string_view message);
  static std::string PrefsKey(int32_t accountId);
  static UtcTime LocalNow();

  size_t maxPersistedEntries = 50;
  Event<> changed;

  // In whatever language the server sent it.
  void AddLog(std::string_view message);
  std::vector<LogEntry> GetEntriesNewestFirst();

  void OnFrame() override {
    if (!early_.empty()) EnsureLoadedForCurrentAccount();
  }

 private:
  void EnsureLoadedForCurrentAccount();
  void Load(int32_t account);
  void CleanupOldLogs();
  void SaveToPrefs() const;

  std::vector<LogEntry> entries_;  // the oldest first
  std::vector<LogEntry> early_;    // came while their captain was signing in
  int32_t loadedAccountId_ = 0;
};
