#include "common/operators/StaffList.h"

#include "base/Numbers.h"
#include "base/Text.h"
#include "base/TextFile.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"

namespace {

constexpr double kLookInterval = 30;

struct Known {
  double nextLook = 0;
  std::set<int32_t> administrators;
};
const ProgramLocal<Known> known;

std::set<int32_t> Read(const Path& data) {
  constexpr int32_t kAdministrator = 2;
  std::set<int32_t> accounts;
  const std::string always = ReadText(data / "default_admin_ids.txt").value_or("");
  for (const std::string_view line : Split(always, '\n')) {
    if (const int32_t account = ParseInt(Trim(line)).value_or(0); account > 0) accounts.insert(account);
  }
  const std::string listed = ReadText(data / "staff_list.txt").value_or("");
  for (const std::string_view line : Split(listed, '\n')) {
    const auto fields = Split(line, '|');
    if (fields.size() < 3 || ParseInt(Trim(fields[2])) != kAdministrator) continue;
    if (const int32_t account = ParseInt(Trim(fields[0])).value_or(0); account > 0) accounts.insert(account);
  }
  return accounts;
}

}  // namespace

const std::set<int32_t>& StaffList::Administrators() {
  const Path& data = Program::Current().dataFolder;
  const double now = Clock::Current().RealTime();
  if (data.empty() || now < known->nextLook) return known->administrators;
  known->nextLook = now + kLookInterval;
  known->administrators = Read(data);
  return known->administrators;
}
