// What operators switch: Halloween, the events of roaming ships, and the ship that Halloween's puzzle brings.
// "events.txt" in the data folder has a line for each; the switches of the command line go before it:
//
//   halloween = on                     # or off
//   freedom = off                      # by the event's saveKey
//   halloween_puzzle_skin_id = 117
#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>

struct ServerEventSwitches {
  static constexpr std::string_view FileName = "events.txt";

  // When the program starts, before anything of the sea reads the designers' settings: it changes these.
  static void Boot();
  // Halloween, while the server runs, and from then on: `onNotSaved` hears why the next start will undo it.
  static void ServerSetHalloweenRuntime(bool on, std::function<void(const std::string& why)> onNotSaved);

  // ---- The file's text
  // By key, in small letters.
  static std::map<std::string, std::string> Read(const std::string& text);
  // With another value; the rest stays as the operator wrote it.
  static std::string WithSetting(const std::string& text, std::string_view key, std::string_view value);
};
