// What the world keeps in a file of its own: bids, counters, the day's quests. Whatever happens to the server
// or its disk, the file, or at least its back-up, is there when it starts again. For one file each of many,
// such as guilds, there is WorldRecords.
//
//   WorldRecord<Bids> bids_{"auction.json"};                  // Bids has a JSON_RECORD
//
//   Routine AuctionManager::Open() {
//     co_await bids_.Load(*this);                             // read by a worker
//     …                                                       // only now is anybody answered
//   bids_.Change([&](Bids& bids) { bids.endUnix = next; });   // on its way to the disk
//
// A change inside PlayerSaveUtility::SaveTogether reaches the disk with all that belongs to it, or not at
// all.
//
// Damaged files are kept beside the new one, and the log names them. When the back-up is no better, the
// record begins anew. While the disk does not give a file that is there, Load goes on trying, and nothing
// replaces it.
#pragma once

#include <optional>
#include <stdexcept>
#include <string>
#include <utility>

#include "base/AtomicFileUtility.h"
#include "base/Json.h"
#include "base/Log.h"
#include "common/saving/LocalNetworkQa.h"
#include "engine/InBackground.h"
#include "engine/Routine.h"

// How a record stands in its file. `read` throws at a text that `write` never made: files may be cut
// anywhere. SavedText helps those that are no JSON.
template <class T>
struct RecordFormat {
  T (*read)(const std::string& text);
  std::string (*write)(const T& record);

  static RecordFormat Json() {
    return {[](const std::string& text) { return FromJson<T>(text); },
            [](const T& record) { return ToJson(record); }};
  }
  // By the writer's thread. An empty file is a damaged one.
  void Write(const Path& name, const T& record) const {
    const Path folder = LocalNetworkQa::WorldDirectory();
    if (folder.empty()) return;
    // Captured as it is, it would be const, and copied once more when the writer takes it.
    Program::Current().files.WriteAtomicAsync(folder / name, [record = record, write = write] {
      std::string text = write(record);
      return text.empty() ? "\n" : text;
    });
  }
};

// Gives `take` what `work` has found on a worker's thread. For as long as the disk refuses, it tries again.
template <class Work, class Take>
Routine LoadFromDisk(Component&, std::string what, Work work, Take take) {
  constexpr double kNextTry = 5;
  while (true) {
    const auto reading = InBackground(work);
    try {
      take(co_await reading);
      co_return;
    } catch (const std::exception& error) {
      LogError("[WorldRecord] {} cannot be read, and what needs it rests until it can: {}", what,
               error.what());
    }
    co_await RealSeconds{kNextTry};
  }
}

template <class T>
class WorldRecord {
 public:
  // The file's place below the data folder.
  explicit WorldRecord(Path name, RecordFormat<T> format = RecordFormat<T>::Json())
      : name_(std::move(name)), format_(format) {}

  // For the component that keeps the record. In a test it is there at once.
  Routine Load(Component& owner) {
    const auto read = [&files = Program::Current().files, folder = LocalNetworkQa::WorldDirectory(),
                       name = name_, format = format_] {
      std::optional<T> found;
      if (!folder.empty())
        std::ignore =
            files.ReadWhole(folder / name, [&](const std::string& text) { found = format.read(text); });
      return found;
    };
    return LoadFromDisk(owner, name_.string(), read, [this](std::optional<T> found) {
      if (std::exchange(isLoaded_, true)) return;
      isNew_ = !found;
      if (found) record_ = std::move(*found);
    });
  }
  bool IsLoaded() const { return isLoaded_; }
  // There was no file: what the world kept elsewhere before can be taken over.
  bool IsNew() const { return isNew_; }

  const T& operator*() const {
    MustBeLoaded();
    return record_;
  }
  const T* operator->() const { return &**this; }

  template <class Edit>
  void Change(Edit edit) {
    MustBeLoaded();
    edit(record_);
    Save();
  }
  // What changes with every hit waits for Save, or for the next Change.
  template <class Edit>
  void ChangeUnsaved(Edit edit) {
    MustBeLoaded();
    edit(record_);
  }
  void Save() const { format_.Write(name_, record_); }

 private:
  void MustBeLoaded() const {
    if (!isLoaded_) throw std::logic_error(name_.string() + " is used before its Load has ended");
  }

  const Path name_;
  const RecordFormat<T> format_;
  T record_{};
  bool isLoaded_ = false, isNew_ = false;
};
