#include "game/accounts/CorvaneApiClient.h"

#include "base/Format.h"
#include "base/Text.h"
#include "engine/HttpClient.h"
#include "engine/Preferences.h"
#include "engine/Program.h"
#include "engine/Routine.h"
#include "game/accounts/SavedAccountStore.h"

namespace {

constexpr auto kTimeout = 20s;
constexpr std::string_view kNoSession = "Oturum anahtarı alınamadı";

template <class Reply>
std::optional<Reply> Parse(const std::string& body) {
  try {
    return FromJson<Reply>(body);
  } catch (const JsonError&) {
    return std::nullopt;
  }
}

std::string LoginFailure(bool answeredWell, const std::optional<AuthResponse>& reply) {
  if (reply && reply->code == "OTP_REQUIRED") {
    return "Hesabında iki aşamalı doğrulama açık; oyundan giriş için " + WebsiteHost() + "'da kapat.";
  }
  if (reply && !reply->error.empty()) return reply->error;
  return answeredWell ? std::string(kNoSession) : "Login failed";
}

// The word by which the website counts installations; empty where it counts none.
std::string_view PlatformWord() {
#if defined(__ANDROID__)
  return "android";
#elif defined(_WIN32)
  return "windows";
#else
  return "";
#endif
}

}  // namespace

bool CorvaneApiClient::IsValidSessionToken(std::string_view text) {
  return text.size() == 64 && text.find_first_not_of("0123456789abcdef") == text.npos;
}

std::optional<std::string> CorvaneApiClient::ExtractSessionToken(std::string_view header) {
  constexpr std::string_view kName = "session=";
  for (size_t at = header.find(kName); at != header.npos; at = header.find(kName, at + 1)) {
    const bool isWholeName = at == 0 || std::string_view(";, \t\r\n\f\v").find(header[at - 1]) != header.npos;
    const std::string_view rest = header.substr(at + kName.size());
    const std::string_view token = rest.substr(0, 64);
    const bool endsHere = rest.size() <= 64 || rest[64] == ';' || rest[64] == ',';
    if (isWholeName && endsHere && IsValidSessionToken(token)) return std::string(token);
  }
  return std::nullopt;
}

template <class Request>
Later<HttpAnswer> CorvaneApiClient::PostJson(std::string_view path, const Request& request) const {
  return Program::Current().http->Post(baseUrl + std::string(path), ToJson(request),
                                       "Content-Type: application/json\nAccept: application/json", kTimeout);
}

Later<HttpAnswer> CorvaneApiClient::AskMe(const std::string& token) const {
  return Program::Current().http->Get(baseUrl + "/api/me",
                                      "Cookie: session=" + token + "\nAccept: application/json", kTimeout);
}

Routine CorvaneApiClient::Login(std::string identity, std::string password, AuthDone done) {
  const LoginRequest request{std::move(identity), std::move(password)};
  const HttpAnswer answer = co_await PostJson("/api/login", request);
  auto reply = Parse<AuthResponse>(answer.body);
  const auto token = ExtractSessionToken(answer.Header("Set-Cookie"));
  if (!answer.IsGood() || !reply || !IsRealUser(reply->user) || !token) {
    std::string message = LoginFailure(answer.IsGood(), reply);
    done(false, std::move(message), std::move(reply));
    co_return;
  }
  reply->token = *token;
  SaveToken(*token);
  done(true, "Login success", std::move(reply));
}

Routine CorvaneApiClient::Register(std::string email, std::string username, std::string password,
                                   AuthDone done) {
  const RegisterRequest request{std::move(email), std::move(username), std::move(password)};
  const HttpAnswer answer = co_await PostJson("/api/register", request);
  auto reply = Parse<AuthResponse>(answer.body);
  if (!answer.IsGood() || !reply || reply->token.empty()) {
    std::string message = reply && !reply->error.empty() ? reply->error : "Register failed";
    done(false, std::move(message), std::move(reply));
    co_return;
  }
  SaveToken(reply->token);
  done(true, "Register success", std::move(reply));
}

Routine CorvaneApiClient::CheckSession(std::string token, CheckDone done) {
  if (!IsValidSessionToken(token)) {
    done(MeResult::SessionInvalid, std::nullopt);
    co_return;
  }
  const HttpAnswer answer = co_await AskMe(token);
  // Too many requests, or a website in trouble, says nothing about the session.
  if (answer.status == 0 || answer.status == 429 || answer.status > 499) {
    done(MeResult::Unreachable, std::nullopt);
    co_return;
  }
  auto reply = Parse<MeWrapper>(answer.body);
  if (!answer.IsGood() || !reply || !IsRealUser(reply->user) || reply->user->banned) {
    done(MeResult::SessionInvalid, std::nullopt);
    co_return;
  }
  SaveToken(token);
  done(MeResult::Ok, std::move(reply->user));
}

Routine CorvaneApiClient::GetMe(UserDone done) {
  const std::string token = GetSavedToken();
  if (!IsValidSessionToken(token)) {
    done(false, IsBlank(token) ? "No token" : "Invalid token", std::nullopt);
    co_return;
  }
  const HttpAnswer answer = co_await AskMe(token);
  if (!answer.IsGood()) {
    done(false, Format("GetMe failed ({0})", answer.status), std::nullopt);
    co_return;
  }
  auto reply = Parse<MeWrapper>(answer.body);
  if (reply && IsRealUser(reply->user))
    done(true, "OK", std::move(reply->user));
  else
    done(false, "Session expired", std::nullopt);
}

void CorvaneApiClient::EndSession(const std::string& token) const {
  Program::Current().http->Post(baseUrl + "/api/logout", "", "Cookie: session=" + token, kTimeout);
}

Routine CorvaneApiClient::SendFirstOpen(std::string platform) {
  if (Program::Current().preferences.GetInt(FirstOpenKey) == 1) co_return;
  const AppOpenRequest request{std::move(platform)};
  const HttpAnswer answer = co_await PostJson("/api/app-open", request);
  if (answer.IsGood()) Program::Current().preferences.SetInt(FirstOpenKey, 1);
}

void CorvaneApiClient::OnStart() {
  if (Program::Current().showsInterface && !PlatformWord().empty()) {
    SendFirstOpen(std::string(PlatformWord()));
  }
}

void CorvaneApiClient::SaveToken(std::string_view token) {
  Program::Current().preferences.SetText(TokenKey, SavedAccountStore::Protect(token));
}

std::string CorvaneApiClient::GetSavedToken() {
  std::string saved = Program::Current().preferences.GetText(TokenKey);
  return IsValidSessionToken(saved) ? saved : SavedAccountStore::Unprotect(saved).value_or("");
}

bool CorvaneApiClient::HasToken() {
  return !IsBlank(GetSavedToken());
}

void CorvaneApiClient::Logout() {
  Program::Current().preferences.Delete(TokenKey);
}
