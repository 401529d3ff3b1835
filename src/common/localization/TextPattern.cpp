#include "common/localization/TextPattern.h"

#include "base/Numbers.h"
#include "base/Text.h"
#include "common/localization/TextPlaces.h"

namespace {

constexpr size_t kLeastLiteral = 4;
constexpr int kMostPlaces = 100;
// Splits tried for one text. Real texts need a few dozen; the bound keeps a hostile one from stopping the
// frame.
constexpr int kMostAttempts = 2000;

}  // namespace

std::optional<TextPattern> TextPattern::Make(std::string_view text) {
  TextPattern pattern;
  size_t position = 0;
  while (const auto place = NextPlace(text, position)) {
    const auto number = ParseInt(place->number);
    if (!number || *number >= kMostPlaces) return std::nullopt;
    pattern.AddLiteral(text.substr(position, place->start - position));
    pattern.pieces_.push_back({*number, {}});
    pattern.places_ = std::max(pattern.places_, *number + 1);
    position = place->end;
  }
  pattern.AddLiteral(text.substr(position));
  if (pattern.pieces_.empty() || pattern.literalLength_ < kLeastLiteral) return std::nullopt;
  return pattern;
}

void TextPattern::AddLiteral(std::string_view literal) {
  (pieces_.empty() ? start_ : pieces_.back().literal) = literal;
  const std::string_view trimmed = Trim(literal);
  const size_t length = Utf16Length(trimmed);
  literalLength_ += length;
  if (length > anchorLength_) {
    anchor_ = trimmed;
    anchorLength_ = length;
  }
}

struct TextPattern::Attempt {
  const std::vector<Piece>& pieces;
  std::string_view text;
  bool takesNameWithNumber;
  std::vector<std::optional<std::string_view>> found;
  int left = kMostAttempts;

  // "Admiral Gallowmere 3" is rather a name of two words and a number behind it.
  bool IsLikely(std::string_view argument) const {
    const bool endsWithDigit = argument.back() >= '0' && argument.back() <= '9';
    return takesNameWithNumber || !endsWithDigit || argument.find(' ') == argument.npos;
  }

  // Whether the pieces from `piece` on make up the text from `position` on.
  bool Matches(size_t piece, size_t position) {
    if (piece == pieces.size()) return position == text.size();
    const auto& [place, literal] = pieces[piece];
    if (const auto known = found[place]) {
      const size_t behind = position + known->size();
      return text.substr(position).starts_with(*known) && text.substr(behind).starts_with(literal) &&
             Matches(piece + 1, behind + literal.size());
    }
    const bool last = piece + 1 == pieces.size();
    size_t end = position;
    while (end < text.size() && left-- > 0) {
      NextCharacter(text, end);
      if (last) {
        // Only the split that ends with the text can match.
        if (text.size() < end + literal.size() || !text.ends_with(literal)) return false;
        end = text.size() - literal.size();
      } else if (end = text.find(literal, end); end == text.npos) {
        return false;
      }
      found[place] = text.substr(position, end - position);
      if (IsLikely(*found[place]) && Matches(piece + 1, end + literal.size())) return true;
      found[place].reset();
      if (last) return false;
    }
    return false;
  }
};

std::optional<std::vector<std::string>> TextPattern::Match(std::string_view text) const {
  if (!text.starts_with(start_)) return std::nullopt;
  for (const bool takesNameWithNumber : {false, true}) {
    Attempt attempt{pieces_, text, takesNameWithNumber,
                    std::vector<std::optional<std::string_view>>(places_)};
    if (!attempt.Matches(0, start_.size())) continue;
    std::vector<std::string> arguments(places_);
    for (int i = 0; i < places_; ++i) arguments[i] = attempt.found[i].value_or("");
    return arguments;
  }
  return std::nullopt;
}
