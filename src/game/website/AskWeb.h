// Requests to the services that stand behind the game's server: the web store and the operator's website.
//
//   const auto asking = AskWeb("GET", address, {}, key);
//   const HttpAnswer answer = co_await asking;
//   const auto reading = ReadAnswer<Commands>(answer);
//   if (const auto commands = co_await reading) …
#pragma once

#include "base/Json.h"
#include "engine/HttpClient.h"
#include "engine/InBackground.h"

// JSON both ways. The key says who asks. It goes nowhere else, and neither it nor a body into any log.
Later<HttpAnswer> AskWeb(std::string method, std::string address, std::string json = {},
                         std::string_view key = {}, std::chrono::milliseconds patience = 15s);

// Where the operator's website speaks with this server: the setting "siteApi", else "/api/game" of the
// website that knows the players.
std::string SiteApi(std::string_view path);
// By which the website knows this server, from the file that the setting names. Empty when there is none, and
// when it would travel to another machine for all to read: then nothing asks the website and tells it
// nothing.
Later<std::string> ReadSiteKey(std::string_view setting = "siteKeyFile",
                               Path otherwise = "/etc/corvane/site_live_key.txt");

// Reads one entry of a list, so that a bad one holds up no other: then only its number is known, and why is
// returned. Throws JsonError at one without a number.
template <class Record>
std::string ReadEntry(const JsonValue& from, std::string_view name, int64_t Record::*number, Record& to) {
  try {
    to = FromJsonValue<Record>(from);
    return {};
  } catch (const JsonError& error) {
    to = {};
    const JsonValue* value = from.Find(name);
    if (!value) throw;
    to.*number = FromJsonValue<int64_t>(*value);
    return error.what();
  }
}

// Nothing for a bad answer, and for one that is no such record. By a worker: answers may be long.
template <class Record>
Later<std::optional<Record>> ReadAnswer(const HttpAnswer& answer) {
  return InBackground([isGood = answer.IsGood(), body = answer.body]() -> std::optional<Record> {
    try {
      return isGood ? std::optional(FromJson<Record>(body)) : std::nullopt;
    } catch (const JsonError&) {
      return std::nullopt;
    }
  });
}
