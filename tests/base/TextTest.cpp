#include "base/Text.h"

#include <gtest/gtest.h>

#include "base/Crypto.h"
#include "base/OrderedMap.h"

TEST(Text, CountsUtf16Units) {
  EXPECT_EQ(Utf16Length("Gül"), 3u);
  EXPECT_EQ(Utf16Length("a⚓😀"), 4u);
  EXPECT_EQ(Utf16Prefix("Gülcan", 3), "Gül");
  EXPECT_EQ(Utf16Prefix("ab😀c", 3), "ab") << "half a pair is dropped whole";
  EXPECT_EQ(Utf16Prefix("ab😀c", 4), "ab😀");
  EXPECT_EQ(Utf16Length("\xFF\xC3"), 2u) << "malformed bytes count one each and end somewhere";
}

TEST(Text, MapsCaseWithoutALanguage) {
  EXPECT_EQ(ToUpper("iışğ ß"), "IIŞĞ ß");
  EXPECT_EQ(ToLower("Iİ ŞĞ"), "ii şğ");
  EXPECT_EQ(ToTurkishLower("Iİ ILIK"), "ıi ılık");
  EXPECT_TRUE(EqualIgnoreCase("ŞiMşek", "şImŞEK"));
  EXPECT_FALSE(EqualIgnoreCase("ı", "I"));
  EXPECT_FALSE(EqualIgnoreCase("İ", "i"));
  EXPECT_TRUE(EqualIgnoreCase("ışık", "ıŞık"));
  EXPECT_FALSE(EqualIgnoreCase("ab", "abc"));
}

TEST(Text, KnowsLettersAndBlanks) {
  for (const char32_t letter : std::u32string_view(U"aŞ9ж中٣")) {
    EXPECT_TRUE(IsLetterOrDigit(letter)) << static_cast<uint32_t>(letter);
  }
  for (const char32_t other : std::u32string_view(U" -_!²😀")) {
    EXPECT_FALSE(IsLetterOrDigit(other)) << static_cast<uint32_t>(other);
  }
  EXPECT_TRUE(IsBlank(" \t\u00A0\u3000\n"));
  EXPECT_EQ(Trim("\u00A0 Kara Martı \n"), "Kara Martı");
  EXPECT_EQ(OneLine("a\r\nb\x1B[2J"), "a  b [2J");
}

TEST(OrderedMap, KeepsTheOrderOfItsKeys) {
  OrderedMap<std::string, int> map;
  map.Set("gold", 1);
  map.Set("pearl", 2);
  map.Set("coin", 3);
  map.Set("gold", 4);
  EXPECT_TRUE(map.Rename("pearl", "mojo"));
  EXPECT_FALSE(map.Rename("mojo", "coin"));
  EXPECT_TRUE(map.Remove("gold"));
  map.Set("gold", 5);
  std::string walked;
  for (const auto& [key, value] : map) walked += key + std::to_string(value) + ' ';
  EXPECT_EQ(walked, "mojo2 coin3 gold5 ");
  EXPECT_EQ(*map.Find("coin"), 3);
  EXPECT_EQ(map.Find("pearl"), nullptr);
}

TEST(Crypto, MatchesPublishedVectors) {
  EXPECT_EQ(ToHex(Sha1("abc")), "a9993e364706816aba3e25717850c26c9cd0d89d");
  EXPECT_EQ(ToHex(Sha256("abc")), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
  for (const std::string data : {"", "f", "fo", "foo", "\xFB\xFF\xFE"}) {
    EXPECT_EQ(FromBase64(ToBase64(data)), data);
    EXPECT_EQ(FromHex(ToHex(data)), data);
  }
  EXPECT_EQ(ToBase64Url("\xFB\xFF\xFE"), "-__-");
  for (const char* bad : {"A", "A===", "AB?D", "===="}) EXPECT_FALSE(FromBase64(bad)) << bad;
}
