// Captains in company: a fight's two, and whoever else comes. What each of them was told last stands here.
#pragma once

#include "combat/Fight.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/economy/PlayerWalletOnline.h"
#include "game/progression/PlayerLevelOnline.h"
#include "game/social/DuelManager.h"
#include "game/social/FriendManager.h"
#include "game/social/GroupManager.h"
#include "game/social/SocialNet.h"

struct Company : Fight {
  std::map<Program*, std::vector<GroupNoticeMsg>> told;

  explicit Company(Path serverData = {}, const CaptainWorld::Tables& more = CaptainWorld::NothingElse)
      : Fight(std::move(serverData), more) {
    for (Program* client : {ali, veli}) ListenTo(*client);
    world.Run(100ms);
  }

  // A third captain, beside the others.
  Program& Come(int32_t account, const std::string& name) {
    Program& client = world.Arrive(account, name);
    ListenTo(client);
    world.Run(3s);
    Place(account, 3, kMiddle + Vec2(2, static_cast<float>(account)));
    world.Run(100ms);
    return client;
  }

  // The keys of all notices that came since the last look, joined by blanks.
  std::string News(Program& client) {
    world.Run(600ms);  // whoever asks again too soon is refused
    std::string keys;
    for (const GroupNoticeMsg& notice : std::exchange(told[&client], {}))
      keys += (keys.empty() ? "" : " ") + notice.key;
    return keys;
  }
  // What a captain is told after that.
  std::string Answer(Program& client, const std::function<void()>& ask) {
    News(client);
    In(client, ask);
    return News(client);
  }
  std::string Answer(Program& client, GroupOp op, const std::string& arg = {}) {
    return Answer(client, [&] { SocialNet::Send(op, arg); });
  }
  std::string Answer(Program& client, FriendOp op, const std::string& arg = {}) {
    return Answer(client, [&] { SocialNet::SendFriend(op, arg); });
  }
  std::string Answer(Program& client, DuelOp op, const std::string& arg = {},
                     std::optional<int64_t> stake = {}) {
    return Answer(client, [&] { SocialNet::SendDuel(op, arg, stake.has_value(), stake.value_or(0)); });
  }

 private:
  void ListenTo(Program& client) {
    In(client, [&] {
      SocialNet::Now().Notice.SubscribeForever(
          [this, &client](const GroupNoticeMsg& notice) { told[&client].push_back(notice); });
    });
  }
};
