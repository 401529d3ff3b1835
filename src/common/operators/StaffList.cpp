/*
 * Answers who is staff, from a file of default administrators and a saved list of given roles.
 * Open reads the defaults first and the list after them; roles entered before the list is there
 * wait in `early` and are then entered again. The set of administrators is derived from both
 * sources, so FindAdministrators must run after a change to either.
 */
#include "common/operators/StaffList.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Text.h"
#include "base/TextFile.h"
#include "common/saving/SavedText.h"
#include "common/saving/WorldRecord.h"
#include "engine/InBackground.h"
#include "engine/ProgramLocal.h"
#include "net/Network.h"

namespace {

using Members = std::vector<StaffList::Member>;

constexpr int32_t kHostAccount = 1;

Members ReadMembers(const std::string& text) {
  Members members;
  // Three fields a line: "12|Ali|2" is account 12, named Ali, with the role of value 2, Admin.
  for (const auto& line : SavedText::Table(text, '|', 3))
    members.push_back({SavedText::Int(line[0]), std::string(line[1]), StaffRole(SavedText::Int(line[2]))});
  return members;
}

std::string WriteMembers(const Members& members) {
  std::string text;
  for (const auto& [account, name, role] : members)
    text += std::to_string(account) + "|" + name + "|" + std::to_string(static_cast<int>(role)) + "\n";
  return text;
}

struct Known {
  std::set<int32_t> defaults, administrators;
  bool hasDefaults = false;
  WorldRecord<Members> members{"staff_list.txt", {ReadMembers, WriteMembers}};
  Members early;  // entered before the list was read

  void FindAdministrators() {
    administrators = defaults;
    // Before the list is loaded, the defaults alone are administrators.
    if (!members.IsLoaded()) return;
    for (const StaffList::Member& member : *members) {
      if (member.role == StaffRole::Admin) administrators.insert(member.account);
    }
  }
};
const ProgramLocal<Known> known;

// Nothing without a file that names somebody.
std::set<int32_t> ReadDefaults(const Path& file) {
  std::set<int32_t> accounts;
  const std::string text = ReadText(file).value_or("");
  for (const std::string_view line : Split(text, '\n')) {
    // Text that is no number becomes 0 and is dropped together with ids below 1.
    if (const int32_t account = ParseInt(WithoutComment(line)).value_or(0); account > 0)
      accounts.insert(account);
  }
  return accounts;
}

}  // namespace

Routine StaffList::Open(Component& server) {
  const Path& folder = Program::Current().dataFolder;
  const Path file = folder / "default_admin_ids.txt";
  try {
    const auto reading = InBackground([file] { return ReadDefaults(file); });
    known->defaults = co_await reading;
    // When the file is missing or names nobody, one with the host's account is written, so
    // operators find something to edit. A file whose reading throws is not overwritten.
    if (known->defaults.empty() && !folder.empty())
      Program::Current().files.WriteAtomicAsync(file, std::to_string(kHostAccount) + "\n");
  } catch (const std::exception& error) {
    LogError("[StaffList] {} cannot be read: {}", file.string(), error.what());
  }
  // Also covers a failed reading: there is at least one default administrator from here on.
  if (known->defaults.empty()) known->defaults = {kHostAccount};
  known->hasDefaults = true;
  known->FindAdministrators();

  co_await known->members.Load(server);
  // The exchange empties `early` before the loop, so Enter cannot lengthen the vector being
  // walked. Entries with the Player role are kept there too, since they may have to take somebody
  // off the loaded list.
  for (const Member& early : std::exchange(known->early, {})) Enter(early.account, early.name, early.role);
  known->FindAdministrators();
}

bool StaffList::KnowsDefaultAdmins() {
  return known->hasDefaults;
}

bool StaffList::IsDefaultAdmin(int32_t account) {
  // The host's account counts while this program is the host, even if the file names others or has
  // not been read yet.
  const bool isHost = account == kHostAccount && Network::Current().IsHost();
  return isHost || known->defaults.contains(account);
}

const std::set<int32_t>& StaffList::Administrators() {
  return known->administrators;
}

const std::vector<StaffList::Member>& StaffList::Members() {
  return known->members.IsLoaded() ? *known->members : known->early;
}

void StaffList::Enter(int32_t account, std::string_view name, StaffRole role) {
  // '|' and line breaks separate fields and entries in the saved text, so a name must not contain
  // them: "Ali|Can" is stored as "Ali Can".
  Member member{account, std::string(Trim(ReplaceAll(OneLine(name), "|", " "))), role};
  if (!known->members.IsLoaded()) return known->early.push_back(std::move(member));
  const auto before = std::ranges::find(*known->members, account, &Member::account);
  const bool isListed = before != known->members->end();
  // Taking a role from somebody who has none changes nothing, so the record is not touched.
  if (!isListed && role == StaffRole::Player) return;
  if (isListed && member.name.empty()) member.name = before->name;
  known->members.Change([&member](std::vector<Member>& members) {
    // Removing and then appending keeps one entry an account, and moves a member who is entered
    // again to the end.
    std::erase_if(members, [&member](const Member& each) { return each.account == member.account; });
    if (member.role != StaffRole::Player) members.push_back(std::move(member));
  });
  known->FindAdministrators();
}
