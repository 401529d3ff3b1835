/*
 * Splits a setting's text at commas and collects the entries that parse as numbers; others are
 * skipped, and repeats merge in the set.
 */
#include "common/operators/AccountsNamed.h"

#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/Program.h"
#include "engine/Settings.h"

std::set<int32_t> AccountsNamed(std::string_view setting) {
  std::set<int32_t> accounts;
  const std::string text = Program::Current().settings.Text(setting);
  for (const std::string_view each : Split(text, ',')) {
    if (const auto account = ParseInt(Trim(each))) accounts.insert(*account);
  }
  return accounts;
}
