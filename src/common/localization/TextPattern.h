// A text with numbered places, read backwards: it recognises what was made from it and gives the arguments
// back.
//
//   TextPattern::Make("{0} battı: +{1} altın")->Match("Ali battı: +50 altın")   gives  {"Ali", "50"}
//
// The whole text must match. Where it can be split in several ways, a number stands alone rather than behind
// a word, and earlier places take as little as possible, but at least one character. A number of a place that
// comes twice stands for the same text both times.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

class TextPattern {
 public:
  // Nothing for a text that cannot be recognised: one without places, with less than four characters around
  // them, or with a place whose number nobody could mean.
  static std::optional<TextPattern> Make(std::string_view text);

  // By the number of their places; a number that the text skips is empty.
  std::optional<std::vector<std::string>> Match(std::string_view text) const;

  // The longest fixed piece: a text without it cannot match.
  const std::string& anchor() const { return anchor_; }
  // All fixed pieces together. More of it is the better match.
  size_t literalLength() const { return literalLength_; }

 private:
  // A place and the fixed text behind it.
  struct Piece {
    int place;
    std::string literal;
  };
  struct Attempt;

  void AddLiteral(std::string_view literal);

  std::string start_;  // fixed text before the first place
  std::vector<Piece> pieces_;
  int places_ = 0;  // one more than the largest number
  std::string anchor_;
  size_t anchorLength_ = 0, literalLength_ = 0;
};
