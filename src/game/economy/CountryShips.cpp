/*
 * Keeps the country ships in a fixed table and tells the flag code of a skin and whether a market
 * item is such a skin.
 */
#include "game/economy/CountryShips.h"

#include "common/content/Goods.h"

namespace {
constexpr CountryShip kCountryShips[] = {
    {300, "tr", "Türkiye"},    {301, "br", "Brezilya"},       {302, "ro", "Romanya"},
    {303, "it", "İtalya"},     {304, "fr", "Fransa"},         {305, "ar", "Arjantin"},
    {306, "es", "İspanya"},    {307, "co", "Kolombiya"},      {308, "pe", "Peru"},
    {309, "ec", "Ekvador"},    {310, "ua", "Ukrayna"},        {311, "sv", "El Salvador"},
    {312, "pt", "Portekiz"},   {313, "mx", "Meksika"},        {314, "ma", "Fas"},
    {315, "gr", "Yunanistan"}, {316, "eu", "Avrupa Birliği"}, {317, "de", "Almanya"},
    {318, "cz", "Çekya"},      {319, "be", "Belçika"},
};
}  // namespace

std::span<const CountryShip> CountryShips::All() {
  return kCountryShips;
}

std::string_view CountryShips::CodeOf(int32_t skinId) {
  for (const CountryShip& ship : kCountryShips) {
    if (ship.skinId == skinId) return ship.code;
  }
  return {};
}

bool CountryShips::IsCountryItem(std::string_view marketItemId) {
  const auto goods = Goods::ByForm(marketItemId);
  // Goes by the range of skins and not by the table: skin 330 counts, though CodeOf is empty for
  // it. An id that ByForm makes no goods of is no country item.
  return goods && IsCountrySkin(goods->SkinId());
}
