#include "game/staff/InventoryIdResolver.h"

#include <gtest/gtest.h>

#include "common/content/Catalogues.h"
#include "engine/Program.h"

TEST(InventoryIdResolver, FindsWhatStaffMean) {
  Program program({});
  const Program::Use use(program);
  EXPECT_FALSE(InventoryIdResolver::Resolve("gulle2")) << "there is nothing yet";
  Catalogues& content = Content();
  content.cannons.Add({.cannonId = "long_12", .displayName = "Uzun 12"});
  content.cannons.Add({.cannonId = "flare", .displayName = ""});
  content.ammunition.Add({.ammoId = "shot_2", .displayName = "Gülle 2"});
  content.ammunition.Add({.ammoId = "gulle2", .displayName = "Eski gülle"});
  content.sails.Add({.sailId = "white_sail", .displayName = "Beyaz Yelken"});
  content.sails.Add({.sailId = "white_sald", .displayName = ""});
  content.items.Add({.itemId = "flare", .displayName = "İşaret Fişeği"});

  const std::pair<const char*, const char*> cases[] = {
      {" gulle2 ", "2 gulle2"},         // exactly so, although another's name comes first
      {"GULLE-2", "2 shot_2"},          // but for case, accents and signs
      {"ISARET FISEGI", "5 flare"},     // by its Turkish name
      {"flare", "1 flare"},             // a cannon goes before an item
      {"flarr", "1 flare"},             // one slip; the same id elsewhere is no rival
      {"uzn12", "1 long_12"},           //
      {"beyaz yelkn", "3 white_sail"},  //
      {"beyz yelkn", "3 white_sail"},   // a long name forgives two
      {"white sal", "none"},            // as near to another
      {"be yelkn", "none"},             //
      {"flar", "none"},                 // too short to guess
      {" -?! ", "none"},
  };
  for (const auto& [typed, expected] : cases) {
    const auto found = InventoryIdResolver::Resolve(typed);
    EXPECT_EQ(found ? std::to_string(static_cast<int>(found->kind)) + " " + std::string(found->id) : "none",
              expected)
        << typed;
  }
}
