#include "common/localization/TextMemory.h"

#include <gtest/gtest.h>

using testing::Test;

namespace {

using Arguments = std::optional<std::vector<std::string>>;

Arguments Match(std::string_view format, std::string_view text) {
  const auto pattern = TextPattern::Make(format);
  return pattern ? pattern->Match(text) : std::nullopt;
}

}  // namespace

TEST(TextPattern, GivesBackTheArgumentsOfAFinishedText) {
  const struct {
    std::string_view format, text;
    Arguments arguments;
  } cases[] = {
      {"{0} battı: +{1:N0} altın", "Gül battı: +1.000 altın", {{"Gül", "1.000"}}},
      {"Harita {1} - {0}", "Harita 3 - BE 26", {{"BE 26", "3"}}},
      {"En çok {2}!", "En çok 5!", {{"", "", "5"}}},
      {"{0} ile {1} ile savaş", "a ile b ile c ile savaş", {{"a", "b ile c"}}},  // earlier places take less
      {"{0} {1}/{2} haritasında", "Deniz Kurdu 3/1 haritasında", {{"Deniz Kurdu", "3", "1"}}},
      {"{0}{1} kazandın", "çok kazandın", {{"ç", "ok"}}},
      {"{0} yendi, {0} kazandı", "Ali yendi, Ali kazandı", {{"Ali"}}},
      {"{0} yendi, {0} kazandı", "Ali yendi, Veli kazandı", {}},
      {"{0} kazandı", "iki\nsatır kazandı", {{"iki\nsatır"}}},
      {"{0} kazandı", " kazandı", {}},
      {"{0} kazandı", "Ali kazandı!", {}},
      {"{0}: b", "a: b", {}},                // three characters tell nothing
      {"Sayı {99999999999}", "Sayı 1", {}},  // no such argument can exist
      {"{0}{1}{2}{3}{4}{5}{6}{7} son",
       std::string_view("aaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaa"),
       {}},
  };
  for (const auto& [format, text, arguments] : cases) EXPECT_EQ(Match(format, text), arguments) << format;
}
