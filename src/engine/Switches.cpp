#include "engine/Switches.h"

#include <algorithm>
#include <stdexcept>

#include "base/Log.h"
#include "base/Text.h"
#include "engine/Settings.h"

std::string Describe(std::span<const Switch> switches) {
  std::string lines;
  for (const Switch& each : switches)
    lines += fmt::format("  {:<30}{}\n", fmt::format("{} {}", each.name, each.value), each.meaning);
  return lines;
}

bool AsksForHelp(const CommandLine& commandLine) {
  return commandLine.Has("--help") || commandLine.Has("-help") || commandLine.Has("-h");
}

void AllowOnly(std::span<const Switch> switches, const CommandLine& commandLine) {
  const std::vector<std::string>& words = commandLine.words();
  for (size_t i = 0; i < words.size(); ++i) {
    const auto known = std::ranges::find_if(
        switches, [&](const Switch& each) { return EqualIgnoreCase(each.name, words[i]); });
    if (known == switches.end())
      throw std::runtime_error("there is no switch \"" + words[i] + "\" here; --help lists them");
    if (known->value.starts_with('[') && (i + 1 == words.size() || words[i + 1].starts_with('-'))) continue;
    if (!known->value.empty() && (++i == words.size() || words[i].empty()))
      throw std::runtime_error(fmt::format("{} needs its {} behind it", known->name, known->value));
  }
}

void WarnOfUnknown(std::span<const Switch> switches, const Settings& settings) {
  for (const auto& [name, value] : settings.values()) {
    if (std::ranges::find(switches, "-" + name, &Switch::name) == switches.end())
      LogWarning("[Settings] settings.cfg: there is no setting \"{}\" here; --help lists them", name);
  }
}
