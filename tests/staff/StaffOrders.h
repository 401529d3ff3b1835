// Two captains at sea: an administrator, who reads English, and one whom he works on.
#pragma once

#include "common/localization/ServerTextTranslator.h"
#include "common/maps/OwnShip.h"
#include "common/windows/ServerNotice.h"
#include "economy/Harbour.h"
#include "game/social/ChatHistory.h"
#include "game/staff/AdminSystem.h"
#include "localization/Translated.h"

using Staff = AdminSystem;

struct StaffOrders : Harbour {
  static constexpr int32_t kDeniz = 1;  // an administrator

  StaffOrders()
      : Harbour([](Catalogues& content) {
          content.npcs.Add({.templateName = "Admiral", .npcName = "Admiral", .npcType = 1, .maxHp = 1000});
          content.npcs.Add({.templateName = "Admiral Bone", .npcName = "Bone", .npcType = 1, .maxHp = 1000});
        }),
        deniz(world.Arrive(kDeniz, "Deniz")),
        ali(world.Arrive(kAli, "Ali")) {
    In(deniz, [this] {
      const auto read = [this](const std::string& text) {
        answer = In(english.program, [&] { return ServerTextTranslator::Translate(text); });
      };
      Network::Current().OnMessageFromServer<ServerNotice>(
          [read](const ServerNotice& notice) { read(notice.text); });
      ChatHistory::Current().lineAdded.SubscribeForever(
          [read](const auto& line, int32_t) { read(line.message); });
    });
  }

  // What the administrator reads.
  template <auto Command, class... Arguments>
  std::string Order(const Arguments&... arguments) {
    answer.clear();
    In(deniz, [&] { OfOwnShip<Staff>()->ToServer<Command>(arguments...); });
    world.Run(200ms);
    return answer;
  }
  template <class Part>
  Part& Own() {
    return *world.ShipOf(kDeniz)->object().Get<Part>();
  }

  Translated english{GameLanguage::English};
  Program& deniz;
  Program& ali;
  std::string answer;
};
