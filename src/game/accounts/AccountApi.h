// The account interface of the game's website: JSON over HTTP. A session is the website's cookie "session",
// 64 lower-case hexadecimal digits; whoever has it is the player, so it is never logged or shown.
//
//   POST /api/app-open   AppOpenRequest               only the status counts
//   POST /api/register   RegisterRequest              AuthResponse, the session in `token`
//   POST /api/login      LoginRequest                 AuthResponse, the session in the header Set-Cookie
//   GET  /api/me         Cookie: session=<session>    MeWrapper
//   POST /api/logout     Cookie: session=<session>    nothing; a website without it lets sessions run out
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "base/Json.h"

struct AppOpenRequest {
  std::string platform;
};
JSON_RECORD(AppOpenRequest, platform)

struct RegisterRequest {
  std::string email, username, password;
};
JSON_RECORD(RegisterRequest, email, username, password)

struct LoginRequest {
  std::string identity;  // user name or e-mail address
  std::string password;
};
JSON_RECORD(LoginRequest, identity, password)

struct UserDto {
  int32_t id = 0;  // the account id, from 1
  std::string email, username, role;
  bool banned = false;
};
JSON_RECORD(UserDto, id, email, username, role, banned)

struct AuthResponse {
  std::string token;
  std::optional<UserDto> user;
  std::string error;  // for the player
  std::string code;   // for the program, for example "OTP_REQUIRED"
};
JSON_RECORD(AuthResponse, token, user, error, code)

struct MeWrapper {
  std::optional<UserDto> user;
  std::string error;
};
JSON_RECORD(MeWrapper, user, error)

// Whether an answer names an account.
inline bool IsRealUser(const std::optional<UserDto>& user) {
  return user && user->id >= 1;
}

// Where the website is: the setting "website", without "/" at the end. Unset, it is the one of src/home,
// which may listen on a single address of this machine.
std::string WebsiteAddress();
// The same as players say it: "corvane.example".
std::string WebsiteHost();
