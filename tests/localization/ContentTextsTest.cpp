#include <gtest/gtest.h>

#include "Translated.h"
#include "common/content/Catalogues.h"

TEST(ContentTexts, RanksAreNamedInThePlayersLanguage) {
  const Translated game(GameLanguage::German);
  EXPECT_EQ(Content().battleRanks.Find(1)->Name(), "Grünschnabel");
  EXPECT_EQ(Content().ranks.Find(12)->Name(), "Matrose");
}
