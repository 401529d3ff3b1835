// What an operator or a scene can set: intervals, rates, addresses. A value comes from the command line
// ("-port 7777"), else from the settings file (a line "port = 7777"), else from the code that asks.
#pragma once

#include <map>
#include <string>
#include <string_view>

#include "base/Files.h"
#include "engine/CommandLine.h"

class Settings {
 public:
  // Logs a line that is no setting, and leaves it out: no server stays down for it. A missing file is an
  // empty one.
  void Load(const Path& file);
  void UseCommandLine(const CommandLine& commandLine) { commandLine_ = commandLine; }
  const std::map<std::string, std::string, std::less<>>& values() const { return values_; }  // of the file
  void Set(std::string name, std::string value) { values_[std::move(name)] = std::move(value); }

  std::string Text(std::string_view name, std::string_view otherwise = {}) const;
  int Whole(std::string_view name, int otherwise) const;
  float Number(std::string_view name, float otherwise) const;
  bool Flag(std::string_view name, bool otherwise) const;

 private:
  std::optional<std::string> Find(std::string_view name) const;

  CommandLine commandLine_;
  std::map<std::string, std::string, std::less<>> values_;
};
