// What operators change in the markets while the server runs. The file <data>/live/market.json says it, for
// offers and packs that differ from the designers' values:
//
//   {"items": [{"market": "normal", "id": "powder", "price": 90}],
//    "packs": [{"id": "starter_pack_1", "gold": 200000}]}
//
// The server looks for a change every 3 s. A file with a fault changes nothing, also at the next start, and
// the log and the trail say what is wrong. An empty one is faulty as well, because somebody may be writing it
// just now: who wants the designers' values deletes it. Clients get the same text and apply it to their own
// copy.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "base/Files.h"
#include "engine/Component.h"
#include "engine/Event.h"

class LiveMarket : public Component {
 public:
  // On either side. Begins with the designers' values each time, and an empty text leaves it at them. Throws,
  // with one line for the operator, before anything has changed.
  static void Apply(std::string_view json);
  // After each Apply: windows show other prices now.
  static Event<>& Changed();
  // ---- Server, for the operator's website
  // Also becomes the file. Throws like Apply.
  void ServerWriteAndApply(const std::string& json);
  static int32_t Version();  // of what was applied, as its text says; 0 for the designers' values
  // All offers and packs, with the designers' values beside those of today.
  static std::string CatalogJson();

  void OnCreate() override;
  void OnStart() override;

 private:
  static Path File();
  void TakeFile(const std::optional<std::string>& text);
  void RefuseFile(const std::string& fault, bool isOldKept);
  void Take(std::string json);

  std::string applied_, packed_;  // the text, and as each client gets it
  bool hasStarted_ = false;
};
