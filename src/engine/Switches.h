// What a program's main() says about its command line.
#pragma once

#include <span>

#include "engine/CommandLine.h"

class Settings;

// In the words of the help: {"-port", "<number>", "where players come in"}. One without a value has none; in
// "[number]" it may be missing, and is read by CommandLine::Choice.
struct Switch {
  std::string_view name, value, meaning;
};

std::string Describe(std::span<const Switch> switches);
bool AsksForHelp(const CommandLine& commandLine);
// Throws std::runtime_error for a word that is neither a switch of these nor the value of one, and for a
// switch without its value: "-data $FOLDER" must not start another world when FOLDER is empty.
void AllowOnly(std::span<const Switch> switches, const CommandLine& commandLine);
// Logs the lines of the settings file that nobody reads: a typing error must not pass for a setting.
void WarnOfUnknown(std::span<const Switch> switches, const Settings& settings);
