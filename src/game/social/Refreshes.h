// Answers what windows ask for by themselves: once a second for each captain. Whoever asks more often has the
// answer at the end of that second, so that what he sees last is what is so.
#pragma once

#include <cstdint>
#include <functional>
#include <set>

#include "engine/Component.h"
#include "game/social/Pauses.h"

class Refreshes {
 public:
  void Answer(Component& owner, int32_t accountId, std::function<void()> answer) {
    if (waiting_.contains(accountId)) return;
    if (const double left = answered_.Left(accountId); left > 0) {
      waiting_.insert(accountId);
      owner.After(left, [this, accountId, answer = std::move(answer)] {
        waiting_.erase(accountId);
        Give(accountId, answer);
      });
      return;
    }
    Give(accountId, answer);
  }

 private:
  void Give(int32_t accountId, const std::function<void()>& answer) {
    answered_.Begin(accountId, 1);
    answer();
  }

  Pauses<int32_t> answered_;
  std::set<int32_t> waiting_;
};
