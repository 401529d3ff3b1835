// What staff give to captains at sea and take from them, by the words that they type. The panel in the game
// and the console share it.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "base/Caller.h"
#include "game/economy/Goods.h"
#include "game/staff/InventoryIdResolver.h"

class Object;

struct CaptainsGoods {
  // ---- Money and experience
  // gold, pearl, coin, xp, questxp, elite or bp. Nothing for a word that means none of them.
  static std::optional<std::string_view> CurrencyOf(std::string_view typed);
  static bool IsMoney(std::string_view currency);
  // Takes when `by` is below 0: money whole or not at all, of the others what is there. Gives the change.
  static int64_t Change(Object& ship, std::string_view currency, int64_t by, Caller caller = Caller::Here());

  // ---- Goods
  static Goods Of(const InventoryIdResolver::Entry& entry, int64_t amount);
  // In the depot or the hold. Cannons and sails on the ship stay there.
  static int32_t CountOf(Object& ship, const Goods& goods);
  static void Take(Object& ship, const Goods& goods);

  // ---- Crews and blessings, by the day. Nothing for a word that means none
  static constexpr int32_t MostBuffDays = 3650;
  enum Buff { ForSomeDays, ForGood };
  static std::optional<Buff> AddBuff(Object& ship, std::string_view typed, int32_t days);
};
