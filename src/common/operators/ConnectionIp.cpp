/*
 * Settles which address an account plays from. Normalize brings what a connection reports to one
 * spelling, or to nothing for the machine's own addresses. Remember keeps that result by account,
 * and Of falls back on it when the connection yields none, so SameIp can also compare accounts
 * without a connection. Tag works apart from this, on the text it is given and a salt kept in a
 * file.
 */
#include "common/operators/ConnectionIp.h"

#include <algorithm>
#include <unordered_map>

#include "base/Crypto.h"
#include "base/Text.h"
#include "base/TextFile.h"
#include "engine/Program.h"
#include "net/Connection.h"

namespace {

constexpr size_t kSaltBytes = 24;
constexpr size_t kTagBytes = 5;

ProgramLocal<std::unordered_map<int, std::string>> lastIpByAccount;
ProgramLocal<std::string> tagSalt;

std::string ReadOrMakeSalt() {
  const Path file = Program::Current().dataFolder / "ip_tag_salt.txt";
  if (const auto text = ReadText(file); text && !IsBlank(*text)) return std::string(Trim(*text));
  const std::string salt = ToBase64(RandomBytes(kSaltBytes));
  std::filesystem::create_directories(file.parent_path());
  WriteFile(file, salt, WriteRights::OwnerOnly);
  return salt;
}

}  // namespace

std::optional<std::string> ConnectionIp::Normalize(std::string_view address) {
  address = Trim(address);
  constexpr std::string_view kMapped = "::ffff:";
  if (EqualIgnoreCase(address.substr(0, kMapped.size()), kMapped)) address.remove_prefix(kMapped.size());
  // "fe80::1%eth0" becomes "fe80::1". A '%' in first place is left alone, as cutting there would
  // leave nothing.
  if (const size_t zone = address.find('%'); zone != address.npos && zone > 0)
    address = address.substr(0, zone);
  constexpr std::string_view kOwn[] = {"", "localhost", "127.0.0.1", "::1", "0.0.0.0", "::"};
  if (std::ranges::find(kOwn, address) != std::end(kOwn)) return std::nullopt;
  return std::string(address);
}

void ConnectionIp::Remember(int accountId, const Connection* connection) {
  if (accountId < 1 || !connection) return;
  // An address that normalizes to nothing does not overwrite the one remembered before.
  if (auto address = Normalize(connection->address())) (*lastIpByAccount)[accountId] = std::move(*address);
}

std::optional<std::string> ConnectionIp::Of(int accountId, const Connection* connection) {
  if (*TestOverride) {
    if (std::string address = (*TestOverride)(accountId); !address.empty()) return address;
  }
  if (connection) {
    if (auto address = Normalize(connection->address())) return address;
  }
  const auto remembered = lastIpByAccount->find(accountId);
  return remembered == lastIpByAccount->end() ? std::nullopt : std::optional(remembered->second);
}

bool ConnectionIp::SameIp(int accountA, const Connection* a, int accountB, const Connection* b) {
  if (accountA >= 1 && accountA == accountB) return false;
  const auto address = Of(accountA, a);
  // The first test is needed because two unknown addresses, both empty optionals, would compare as
  // equal.
  return address && address == Of(accountB, b);
}

std::optional<std::string> ConnectionIp::Tag(std::string_view address) {
  if (address.empty()) return std::nullopt;
  try {
    // Once the salt is in memory, the file is not read again.
    if (tagSalt->empty()) *tagSalt = ReadOrMakeSalt();
    return ToHex(Sha256(*tagSalt + "|" + std::string(address)).substr(0, kTagBytes));
  } catch (const std::exception&) {
    return std::nullopt;
  }
}
