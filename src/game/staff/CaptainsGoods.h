// What staff give to captains at sea and take from them, by the words that they type. The panel in the game
// and the console share it.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

#include "base/Caller.h"
#include "common/content/Goods.h"
#include "game/staff/InventoryIdResolver.h"

class Object;
class PlayerTimedBuffOnline;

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

  // ---- Crews and blessings, for some days or for good
  struct Buff {
    std::string_view words, turkish, english;              // the first word is its id
    void (PlayerTimedBuffOnline::*addDays)(int32_t days);  // null for one that stays

    std::string_view Id() const { return words.substr(0, words.find(' ')); }
  };
  static std::span<const Buff> Buffs();
  static constexpr int32_t MostBuffDays = 3650;
  // What was meant; null for a word that means none.
  static const Buff* AddBuff(Object& ship, std::string_view typed, int32_t days);
};
