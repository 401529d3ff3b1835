// Many things of one kind that the world keeps, each in a file of its own: guilds, the captains' places in
// the rankings. All are in memory. What WorldRecord says of its file holds for each.
//
//   WorldRecords<Guild> guilds_{"guilds/guild_", ".json"};   // guilds/guild_7.json
//
//   guilds_.Change(7, [](Guild& guild) { guild.gold += 500; });
//
// A record that has to know its number has a SetNumber. A single file that the disk does not give keeps its
// number out: Find has nothing, and Change leaves it alone.
#pragma once

#include <memory>
#include <set>

#include "base/Numbers.h"
#include "base/OrderedMap.h"
#include "common/saving/WorldRecord.h"

// How a number stands in the name of a file; 0 is none.
struct RecordNumber {
  int32_t (*read)(std::string_view text) = [](std::string_view text) { return ParseInt(text).value_or(0); };
  std::string (*write)(int32_t number) = [](int32_t number) { return std::to_string(number); };
};

template <class T>
class WorldRecords {
  using All = OrderedMap<int32_t, T>;

 public:
  // The files are called `start`, number, `ending`, below the data folder.
  WorldRecords(std::string start, std::string ending, RecordFormat<T> format = RecordFormat<T>::Json(),
               RecordNumber number = {})
      : start_(std::move(start)), ending_(std::move(ending)), format_(format), number_(number) {}

  Routine Load(Component& owner) {
    const auto read = [&files = Program::Current().files, folder = LocalNetworkQa::WorldDirectory(),
                       start = start_, ending = ending_, format = format_, number = number_] {
      auto found = std::make_shared<Found>();
      if (!folder.empty()) ReadAll(files, folder / start, ending, format, number, *found);
      return found;
    };
    return LoadFromDisk(owner, start_ + "…" + ending_, read, [this](const std::shared_ptr<Found>& found) {
      if (std::exchange(isLoaded_, true)) return;
      found_ = std::move(*found);
    });
  }
  bool IsLoaded() const { return isLoaded_; }

  // In no order that means anything. Entries have `key` and `value`.
  const All& operator*() const { return found_.records; }
  const T* Find(int32_t number) const { return found_.records.Find(number); }

  // A number that is not there yet gets a record.
  template <class Edit>
  void Change(int32_t number, Edit edit) {
    if (ChangeUnsaved(number, edit)) format_.Write(NameOf(number), *Find(number));
  }
  // Reaches the disk with the record's next Change. False for one that is left alone.
  template <class Edit>
  bool ChangeUnsaved(int32_t number, Edit edit) {
    MustBeLoaded();
    if (found_.unreadable.contains(number)) return false;
    T& record = found_.records[number];
    Tell(record, number);
    edit(record);
    return true;
  }
  // Saved like a change; the next start deletes the file.
  void Remove(int32_t number) {
    MustBeLoaded();
    if (!found_.records.Remove(number)) return;
    RecordFormat<T>{nullptr, [](const T&) { return std::string(kRemoved); }}.Write(NameOf(number), {});
  }

 private:
  static constexpr std::string_view kRemoved = "removed\n";
  struct Found {
    All records;
    std::set<int32_t> unreadable;
  };

  void MustBeLoaded() const {
    if (!isLoaded_) throw std::logic_error(start_ + " is used before its Load has ended");
  }
  static void Tell(T& record, int32_t number) {
    if constexpr (requires { record.SetNumber(number); }) record.SetNumber(number);
  }
  Path NameOf(int32_t number) const { return start_ + number_.write(number) + ending_; }

  // On a worker.
  static void ReadAll(const AtomicFileUtility& files, const Path& start, const std::string& ending,
                      const RecordFormat<T>& format, const RecordNumber& number, Found& found) {
    const std::string first = start.filename().string();
    for (const Path& file : files.FilesIn(start.parent_path())) {
      const std::string name = file.filename().string();
      if (!name.starts_with(first) || !name.ends_with(ending)) continue;
      const std::string_view middle = std::string_view(name).substr(first.size());
      const int32_t id = number.read(middle.substr(0, middle.size() - ending.size()));
      if (id < 1) continue;
      bool isRemoved = false;
      const auto take = [&](const std::string& text) {
        isRemoved = text == kRemoved;
        if (isRemoved) return;
        T record = format.read(text);
        Tell(record, id);
        found.records.Set(id, std::move(record));
      };
      try {
        std::ignore = files.ReadWhole(file, take);
        // While the writer is at it, the old file may just become the back-up: then the next start deletes
        // both.
        if (!isRemoved || files.IsPending(file)) continue;
        std::filesystem::remove(AtomicFileUtility::BackupPathFor(file));  // first, or it would step in
        std::filesystem::remove(file);
      } catch (const std::exception& error) {
        found.unreadable.insert(id);
        LogError("[WorldRecords] {} cannot be read, and rests until the next start: {}", file.string(),
                 error.what());
      }
    }
  }

  const std::string start_, ending_;
  const RecordFormat<T> format_;
  const RecordNumber number_;
  Found found_;
  bool isLoaded_ = false;
};
