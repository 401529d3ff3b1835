// What captains order in the evening. A new feature adds its orders to the lists in Orders.cpp, and what it
// sells for money to those in Purchases.cpp.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "base/Random.h"
#include "engine/Program.h"

// In which somebody makes up an order. The server's program is the current one.
struct Occasion {
  Random& dice;
  int32_t captain;   // who gives it
  int32_t captains;  // all accounts from 1 on

  template <class List>
  const auto& AnyOf(const List& list) {
    return *(std::begin(list) + dice.Whole(0, static_cast<int32_t>(std::end(list) - std::begin(list))));
  }
  template <class T>
  T AnyOf(std::initializer_list<T> list) {
    return list.begin()[dice.Whole(0, static_cast<int32_t>(list.size()))];
  }
};

// With its arguments, so that he can give it once more.
struct Order {
  std::string text;
  std::function<void()> give;  // on his client
};
using MakeOrder = std::function<Order(Occasion&)>;

const std::vector<MakeOrder>& AllOrders();
// Whether a command is among them: "PlayerGuildOnline::CmdDonate".
bool IsGiven(std::string_view command);
