// The program's own small store of named values: a player's settings, and on the server some state of the
// world. A change is queued for the disk at once; only the sixteenth of the store that holds it is written
// again.
#pragma once

#include <array>
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "base/AtomicFileUtility.h"

class Preferences {
 public:
  // Without a folder nothing is kept.
  Preferences(AtomicFileUtility& files, Path folder) : files_(files), folder_(std::move(folder)) {}

  bool Has(std::string_view key) const;
  int GetInt(std::string_view key, int otherwise = 0) const;
  float GetFloat(std::string_view key, float otherwise = 0) const;
  std::string GetText(std::string_view key, std::string_view otherwise = {}) const;
  void SetInt(std::string_view key, int value);
  void SetFloat(std::string_view key, float value);
  void SetText(std::string_view key, std::string_view value);
  void Delete(std::string_view key);
  // Hands every change since the last call to the writer. The frame does it by itself.
  void Save();

 private:
  struct Part {
    // A text never changes, it is replaced: the writer reads it meanwhile.
    std::map<std::string, std::shared_ptr<const std::string>, std::less<>> values;
    bool loaded = false, changed = false;
  };
  Part& PartOf(std::string_view key) const;
  Path FileOf(size_t part) const;

  AtomicFileUtility& files_;
  Path folder_;
  mutable std::array<Part, 16> parts_;
  bool changed_ = false;
};
