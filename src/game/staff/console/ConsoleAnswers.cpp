#include "game/staff/console/ConsoleAnswers.h"

#include "base/Json.h"

HttpAnswer ConsoleAnswer(int status, std::string_view type, std::string body) {
  return {status,
          std::move(body),
          {{"Content-Type", std::string(type)},
           {"Cache-Control", "no-store"},
           {"X-Content-Type-Options", "nosniff"},
           {"X-Frame-Options", "DENY"},
           {"Referrer-Policy", "no-referrer"},
           {"Content-Security-Policy",
            "default-src 'none'; style-src 'unsafe-inline'; script-src 'unsafe-inline'; connect-src 'self'; "
            "img-src data:"}}};
}

HttpAnswer PlainAnswer(int status, std::string_view words) {
  return ConsoleAnswer(status, "text/plain", std::string(words));
}

HttpAnswer JsonAnswer(std::string json, int status) {
  return ConsoleAnswer(status, "application/json; charset=utf-8", std::move(json));
}

HttpAnswer ErrorAnswer(int status, std::string_view turkish, std::string_view english) {
  return JsonAnswer(
      R"({"ok":false,"error":)" + JsonString(turkish) + R"(,"errorEn":)" + JsonString(english) + "}", status);
}
