// Signs players in on the game's website. Each request is a routine of this component that hands its result
// to `done` on the game thread; many may run at once. A password is sent and forgotten, a session stays on
// the device.
#pragma once

#include <functional>

#include "engine/HttpClient.h"
#include "game/accounts/AccountApi.h"

// Unreachable: the saved session may still be good. SessionInvalid: it is not.
enum class MeResult { Ok, SessionInvalid, Unreachable };

class CorvaneApiClient : public Component {
 public:
  using AuthDone = std::function<void(bool ok, std::string message, std::optional<AuthResponse> reply)>;
  using UserDone = std::function<void(bool ok, std::string message, std::optional<UserDto> user)>;
  using CheckDone = std::function<void(MeResult result, std::optional<UserDto> user)>;

  static constexpr std::string_view TokenKey = "crv_session";
  static constexpr std::string_view FirstOpenKey = "crv_first_open_sent";

  std::string baseUrl = WebsiteAddress();

  // The message is for the player: the website's own where it gave one.
  Routine Login(std::string identity, std::string password, AuthDone done);
  Routine Register(std::string email, std::string username, std::string password, AuthDone done);
  // Whether a saved session still serves; keeps it as the latest if so.
  Routine CheckSession(std::string token, CheckDone done);
  // The user of the latest session.
  Routine GetMe(UserDone done);
  // For one that this device keeps no longer. Nobody waits for the answer.
  void EndSession(const std::string& token) const;
  // Tells the website once that the game was installed on a "windows", "android" or "ios" device.
  Routine SendFirstOpen(std::string platform);

  static bool IsValidSessionToken(std::string_view text);
  // The session of a Set-Cookie header, which may carry other cookies too.
  static std::optional<std::string> ExtractSessionToken(std::string_view header);

  // ---- The latest session, kept on the device
  static void SaveToken(std::string_view token);
  static std::string GetSavedToken();
  static bool HasToken();
  static void Logout();

  void OnStart() override;

 private:
  template <class Request>
  Later<HttpAnswer> PostJson(std::string_view path, const Request& request) const;
  Later<HttpAnswer> AskMe(const std::string& token) const;
};
