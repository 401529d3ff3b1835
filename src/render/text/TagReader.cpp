#include "render/text/TagReader.h"

#include <algorithm>

#include "base/Json.h"
#include "base/Numbers.h"
#include "base/Text.h"

namespace {

std::optional<Color> ReadColor(std::string_view text) {
  constexpr std::pair<std::string_view, uint32_t> kNames[] = {
      {"black", 0x000000}, {"blue", 0x0000FF},   {"green", 0x008000},
      {"grey", 0x808080},  {"orange", 0xFF8000}, {"purple", 0xA020F0},
      {"red", 0xFF0000},   {"white", 0xFFFFFF},  {"yellow", 0xFFEB04}};
  for (const auto& [name, value] : kNames) {
    if (EqualIgnoreCase(name, text)) return Color::Hex(value);
  }
  if (!text.starts_with('#')) return std::nullopt;
  try {
    return FromJson<Color>(JsonString(text));
  } catch (const JsonError&) {
    return std::nullopt;
  }
}

std::optional<TagLength> ReadLength(std::string_view text) {
  TagLength::Unit unit = TagLength::Units;
  if (text.ends_with('%')) {
    unit = TagLength::Percent;
    text.remove_suffix(1);
  } else if (text.ends_with("em")) {
    unit = TagLength::Em;
    text.remove_suffix(2);
  }
  const auto value = ParseFloat(text);
  return value ? std::optional(TagLength{*value, unit}) : std::nullopt;
}

}  // namespace

TagReader::TagReader(std::string_view text, const TextStyle& style, float size)
    : text_(text), style_(style), font_(style.font ? *style.font : *Fonts::Default()), sizes_{size} {}

std::vector<TextPiece> TagReader::Read() {
  while (at_ < text_.size()) {
    if (text_[at_] == '<' && style_.readsTags && ReadTag()) continue;
    const auto source = static_cast<uint32_t>(at_);
    Add(NextCharacter(text_, at_), source);
  }
  return std::move(pieces_);
}

TextPiece TagReader::Make(char32_t code, uint32_t source) const {
  TextPiece piece;
  TextLayout::Character& character = piece.character;
  const bool bold = style_.bold || bold_ > 0;
  character.code = code;
  character.source = source;
  character.size = sizes_.back();
  if (!colors_.empty()) character.color = colors_.back();
  piece.staysInLine = unbroken_ > 0;
  piece.isStruck = struck_ > 0;
  if (!marks_.empty()) piece.mark = marks_.back();
  if (!openLinks_.empty()) piece.link = openLinks_.back();
  char32_t shown = code == U'\t' ? U' ' : code;
  // The text font keeps its digits of equal width there.
  if (style_.evenDigits && code >= U'0' && code <= U'9' && font_.Has(0xE071 + (code - U'0'), bold)) {
    shown = 0xE071 + (code - U'0');
  }
  character.glyph = &font_.Find(shown, bold);
  character.advance = code == kZeroWidthSpace ? 0 : character.glyph->advance * character.size;
  if (!widths_.empty()) {
    const float width = InUnits(widths_.back(), character.size);
    piece.inset = (width - character.advance) / 2;
    character.advance = width;
  }
  character.advance += style_.characterSpacing / 100 * character.size;
  return piece;
}

float TagReader::InUnits(TagLength length, float size) {
  return length.unit == TagLength::Units
             ? length.value
             : length.value * size / (length.unit == TagLength::Percent ? 100 : 1);
}

void TagReader::Add(char32_t code, uint32_t source) {
  if (code == U'\r') return;
  TextPiece piece = Make(code, source);
  if (code == U'\n') {
    piece.endsLine = true;
    piece.character.advance = 0;
  } else if (!pieces_.empty() && !pieces_.back().endsLine && widths_.empty()) {
    // A space at the text's end keeps its width, so a caret behind it moves.
    const TextLayout::Character& before = pieces_.back().character;
    if (before.size == piece.character.size) {
      pieces_.back().character.advance += Font::Kerning(*before.glyph, *piece.character.glyph) * before.size;
    }
  }
  piece.place = std::exchange(place_, std::nullopt);
  pieces_.push_back(std::move(piece));
}

bool TagReader::ReadTag() {
  const std::string_view rest = text_.substr(at_);
  if (inert_) {
    constexpr std::string_view kEnd = "</noparse>";
    if (!EqualIgnoreCase(rest.substr(0, kEnd.size()), kEnd)) return false;
    inert_ = false;
    at_ += kEnd.size();
    return true;
  }
  const size_t quote = rest.find("=\"");
  size_t end = rest.find('>');
  if (end == rest.npos) return false;
  if (quote < end) {
    end = rest.find("\">", quote + 2);
    if (end == rest.npos) return false;
    ++end;
  }
  std::string_view name = rest.substr(1, end - 1), value;
  const bool closes = name.starts_with('/');
  if (closes) name.remove_prefix(1);
  if (const size_t equals = name.find('='); equals != name.npos) {
    value = name.substr(equals + 1);
    name = name.substr(0, equals);
    if (value.size() >= 2 && value.front() == '"') value = value.substr(1, value.size() - 2);
  }
  if (!(closes ? Close(name) : Open(name, value))) return false;
  at_ += end + 1;
  return true;
}

bool TagReader::Open(std::string_view name, std::string_view value) {
  const auto is = [name](std::string_view tag) { return EqualIgnoreCase(name, tag); };
  if (value.empty()) {
    if (is("b"))
      ++bold_;
    else if (is("s"))
      ++struck_;
    else if (is("nobr"))
      ++unbroken_;
    else if (is("noparse"))
      inert_ = true;
    else
      return false;
    return true;
  }
  if (is("link")) {
    openLinks_.push_back(static_cast<int>(links.size()));
    links.emplace_back(value);
    return true;
  }
  if (is("color") || is("mark")) {
    const auto color = ReadColor(value);
    if (color) (is("color") ? colors_ : marks_).push_back(*color);
    return color.has_value();
  }
  const auto length = ReadLength(value);
  if (!length) return false;
  // A percentage is of the text's own size, however deep the tags are.
  if (is("size"))
    sizes_.push_back(std::max(1.0f, InUnits(*length, sizes_.front())));
  else if (is("mspace"))
    widths_.push_back(*length);
  else if (is("pos"))
    place_ = length;
  else
    return false;
  return true;
}

bool TagReader::Close(std::string_view name) {
  const auto is = [name](std::string_view tag) { return EqualIgnoreCase(name, tag); };
  const auto drop = [](auto& open, size_t least = 0) {
    if (open.size() > least) open.pop_back();
  };
  if (is("b"))
    bold_ = std::max(0, bold_ - 1);
  else if (is("s"))
    struck_ = std::max(0, struck_ - 1);
  else if (is("nobr"))
    unbroken_ = std::max(0, unbroken_ - 1);
  else if (is("link"))
    drop(openLinks_);
  else if (is("color"))
    drop(colors_);
  else if (is("mark"))
    drop(marks_);
  else if (is("size"))
    drop(sizes_, 1);
  else if (is("mspace"))
    drop(widths_);
  else
    return is("noparse") || is("pos");
  return true;
}

std::string WithoutTags(std::string_view text) {
  if (text.empty()) return {};
  // Only its own end tag could end the part, so none is left whole.
  return "<noparse>" + ReplaceAll(text, "</", "<</noparse><noparse>/") + "</noparse>";
}
