#include "ChangingServer.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <sys/mman.h>
#include <unistd.h>

#include <stdexcept>

#include "base/Random.h"
#include "common/saving/PlayerSaveUtility.h"
#include "engine/Program.h"

namespace {

constexpr int kValues = 25;

std::string CategoryOf(int value) {
  return fmt::format("Value{}", value);
}

// Of many lengths, so that a file is not as long as the one before it.
std::string VersionText(int64_t version) {
  return std::to_string(version) + std::string(static_cast<size_t>(version * 37 % 300), '.');
}

void Change(int account, int64_t version) {
  for (int i = 0; i < kValues; ++i)
    PlayerSaveUtility::SaveString(account, CategoryOf(i), VersionText(version));
}

}  // namespace

Notes& OpenNotes(const Path& folder) {
  const int file = open((folder / "notes").c_str(), O_RDWR | O_CREAT, 0644);
  if (file < 0 || ftruncate(file, sizeof(Notes)) != 0) throw std::runtime_error("cannot keep notes");
  void* memory = mmap(nullptr, sizeof(Notes), PROT_READ | PROT_WRITE, MAP_SHARED, file, 0);
  close(file);
  if (memory == MAP_FAILED) throw std::runtime_error("cannot map the notes");
  return *static_cast<Notes*>(memory);
}

int64_t LoadVersion(int account) {
  const int64_t version = std::atoll(PlayerSaveUtility::LoadString(account, CategoryOf(0), "0").c_str());
  if (version == 0) return 0;
  for (int i = 0; i < kValues; ++i) {
    if (PlayerSaveUtility::LoadString(account, CategoryOf(i)) != VersionText(version)) {
      throw std::runtime_error(fmt::format("account {} is half of one state and half of another", account));
    }
  }
  return version;
}

void RunChangingServer(const Path& folder) {
  Notes& notes = OpenNotes(folder);
  Program program({.dataFolder = folder, .showsInterface = false});
  int64_t versions[kAccounts];
  for (int account = 0; account < kAccounts; ++account) versions[account] = LoadVersion(account);
  for (int frame = 1;; ++frame) {
    for (int changes = 0; changes < 4; ++changes) {
      const int account = program.random->Whole(0, kAccounts);
      notes.begun[account] = ++versions[account];
      Change(account, versions[account]);
      if (program.random->Chance(0.5f))
        PlayerSaveUtility::FlushNow(account);
      else
        PlayerSaveUtility::Flush(account);
      if (program.random->Chance(0.3f)) PlayerSaveUtility::ReleaseFromMemory(account);
    }
    program.RunFrame();
    if (frame % 3 != 0 || !PlayerSaveUtility::FlushAllAndWait(10s)) continue;
    for (int account = 0; account < kAccounts; ++account) notes.flushed[account] = versions[account];
    ++notes.flushes;
  }
}
