#include "render/text/TextLayout.h"

#include <algorithm>
#include <cmath>

#include "base/Text.h"
#include "render/text/TagReader.h"

namespace {

constexpr float kEndless = 1e9f;
constexpr char32_t kEllipsis = U'…';
// What rounding may lose when a text is laid out in the very width it was measured to have.
constexpr float kTolerance = 0.01f;

// Breaks the pieces into lines and puts everything into its place.
class Setter {
 public:
  Setter(std::string_view text, const TextStyle& style, Vec2 box, float size)
      : style_(style),
        box_(box),
        font_(style.font ? *style.font : *Fonts::Default()),
        reader_(text, style, size) {
    layout_.textSize = size;
    pieces_ = reader_.Read();
    Break();
  }

  bool Fits() const {
    return Width() <= box_.x + kTolerance && Height() <= box_.y + kTolerance && !brokeWord_;
  }
  float Width() const {
    float width = 0;
    for (const Range& line : lines_) width = std::max(width, line.width);
    return width;
  }
  float Height() const {
    float height = 0;
    for (const Range& line : lines_) height += line.ascent + line.descent;
    return height + Gap() * static_cast<float>(std::max<size_t>(lines_.size(), 1) - 1);
  }

  TextLayout Finish() {
    layout_.size = {Width(), Height()};
    if (style_.overflow != TextOverflow::Shown) Shorten();
    Place();
    return std::move(layout_);
  }

 private:
  struct Range {
    size_t first, end;
    float width, ascent, descent;
  };

  float Gap() const { return style_.lineSpacing / 100 * layout_.textSize; }

  void Break() {
    const float width = style_.wraps ? box_.x + kTolerance : kEndless;
    size_t first = 0;
    while (first < pieces_.size()) {
      float pen = 0;
      size_t end = first, lastBreak = 0;
      for (; end < pieces_.size(); ++end) {
        const TextPiece& piece = pieces_[end];
        if (piece.endsLine) break;
        if (piece.place) pen = InLine(*piece.place, piece.character.size);
        const float visible = piece.character.advance - style_.characterSpacing / 100 * piece.character.size;
        if (!piece.IsSpace() && pen + visible > width && end > first) break;
        pen += piece.character.advance;
        if (piece.staysInLine) continue;
        if (piece.IsSpace() || (piece.character.code == U'-' && end > first && !pieces_[end - 1].IsSpace()))
          lastBreak = end + 1;
      }
      const bool isOver = end < pieces_.size() && !pieces_[end].endsLine;
      if (isOver && lastBreak > first)
        end = lastBreak;
      else if (isOver)
        brokeWord_ = true;
      AddLine(first, end);
      first = end < pieces_.size() && pieces_[end].endsLine ? end + 1 : end;
      // A break at the very end opens an empty line.
      if (first == pieces_.size() && end < first) AddLine(first, first);
    }
    if (lines_.empty()) AddLine(0, 0);
  }

  float InLine(TagLength place, float size) const {
    if (place.unit == TagLength::Percent) return place.value / 100 * (box_.x < kEndless ? box_.x : 0);
    return place.unit == TagLength::Em ? place.value * size : place.value;
  }

  void AddLine(size_t first, size_t end) {
    Range line{first, end, 0, 0, 0};
    Measure(line);
    lines_.push_back(line);
  }

  void Measure(Range& line) const {
    float pen = 0, largest = 0;
    line.width = 0;
    for (size_t i = line.first; i < line.end; ++i) {
      const TextPiece& piece = pieces_[i];
      if (piece.place) pen = InLine(*piece.place, piece.character.size);
      pen += piece.character.advance;
      largest = std::max(largest, piece.character.size);
      if (!piece.IsSpace()) line.width = pen - style_.characterSpacing / 100 * piece.character.size;
    }
    if (largest == 0)
      largest = line.first < pieces_.size() ? pieces_[line.first].character.size : layout_.textSize;
    line.ascent = font_.Ascent() * largest;
    line.descent = font_.Descent() * largest;
  }

  // Leaves out what does not fit.
  void Shorten() {
    float height = -Gap();
    size_t fitting = 0;
    for (; fitting < lines_.size(); ++fitting) {
      height += Gap() + lines_[fitting].ascent + lines_[fitting].descent;
      if (height > box_.y + kTolerance) break;
    }
    // One line is always shown, however flat the box is.
    fitting = std::max<size_t>(fitting, 1);
    const bool isTooHigh = fitting < lines_.size();
    if (isTooHigh) lines_.resize(fitting);
    for (Range& line : lines_) {
      const bool isLast = isTooHigh && &line == &lines_.back();
      if (line.width <= box_.x + kTolerance && !isLast) continue;
      layout_.isShortened = true;
      CutLine(line);
    }
    layout_.size = {Width(), Height()};
  }

  void CutLine(Range& line) {
    std::optional<TextPiece> dots;
    if (style_.overflow == TextOverflow::Ellipsis) {
      dots = reader_.Make(kEllipsis, line.end > line.first ? pieces_[line.end - 1].character.source : 0);
      if (line.end > line.first) {
        const TextLayout::Character& before = pieces_[line.end - 1].character;
        dots->character.color = before.color;
        dots->character.size = before.size;
        dots->character.advance = dots->character.glyph->advance * before.size;
      }
    }
    const float room = box_.x + kTolerance - (dots ? dots->character.advance : 0);
    while (line.end > line.first + (dots ? 0 : 1) &&
           (line.width > room || (dots && pieces_[line.end - 1].IsSpace()))) {
      --line.end;
      Measure(line);
    }
    if (!dots) return;
    // The pieces behind it belong to lines that are gone, or begin the next one.
    const auto at = pieces_.begin() + static_cast<ptrdiff_t>(line.end);
    dots->character.source = at == pieces_.end() ? dots->character.source : at->character.source;
    pieces_.insert(at, *dots);
    for (Range* next = &line + 1; next < lines_.data() + lines_.size(); ++next) {
      ++next->first;
      ++next->end;
    }
    ++line.end;
    Measure(line);
  }

  void Place() {
    const float height = Height();
    float top = box_.y;
    if (style_.align.height == TextHeight::Bottom) top = height;
    if (style_.align.height == TextHeight::Middle || style_.align.height == TextHeight::Glyphs)
      top = (box_.y + height) / 2;
    for (const Range& line : lines_) {
      PlaceLine(line, top);
      top -= line.ascent + line.descent + Gap();
    }
    if (style_.align.height == TextHeight::Glyphs) {
      const float shift = box_.y / 2 - MiddleOfGlyphs();
      for (auto& character : layout_.characters) character.pen.y += shift;
      for (auto& bar : layout_.bars)
        bar.area = {bar.area.min + Vec2{0, shift}, bar.area.max + Vec2{0, shift}};
      for (auto& line : layout_.lines) line.top += shift, line.bottom += shift;
    }
  }

  // Letters count as capitals: names in a list would stand higher and lower by their tails and accents.
  float MiddleOfGlyphs() const {
    const float capital = font_.Find(U'H', style_.bold).ink.max.y;
    float low = kEndless, high = -kEndless;
    for (const TextLayout::Character& character : layout_.characters) {
      if (!IsLetterOrDigit(character.code)) continue;
      low = std::min(low, character.pen.y);
      high = std::max(high, character.pen.y + capital * character.size);
    }
    return low < high ? (low + high) / 2 : layout_.Ink().Center().y;
  }

  void PlaceLine(const Range& range, float top) {
    const float left = style_.align.side == TextSide::Left     ? 0
                       : style_.align.side == TextSide::Center ? (box_.x - range.width) / 2
                                                               : box_.x - range.width;
    const float bottom = top - range.ascent - range.descent;
    const auto lineNumber = static_cast<uint32_t>(layout_.lines.size());
    const auto first = static_cast<uint32_t>(layout_.characters.size());
    Vec2 pen = {left, top - range.ascent};
    for (size_t i = range.first; i < range.end; ++i) {
      TextPiece& piece = pieces_[i];
      TextLayout::Character& character = piece.character;
      if (piece.place) pen.x = left + InLine(*piece.place, character.size);
      character.pen = pen + Vec2{piece.inset, 0};
      character.line = lineNumber;
      const float right = pen.x + character.advance;
      if (piece.mark) AddBar({{pen.x, bottom}, {right, top}}, *piece.mark, true, false);
      if (piece.isStruck) {
        const float middle = pen.y + 0.26f * character.size, half = 0.035f * character.size;
        AddBar({{pen.x, middle - half}, {right, middle + half}}, character.color.value_or(Color{}), false,
               !character.color);
      }
      AddToLink(piece.link);
      layout_.characters.push_back(character);
      pen.x = right;
    }
    const auto count = static_cast<uint32_t>(layout_.characters.size()) - first;
    layout_.lines.push_back({first, count, top, bottom, left, left + range.width});
  }

  // Bars that touch become one, or their edges would show.
  void AddBar(const Rect& area, Color color, bool isBehind, bool hasTextColor) {
    for (TextLayout::Bar& bar : layout_.bars) {
      if (bar.isBehind != isBehind || bar.color != color ||
          std::abs(bar.area.max.x - area.min.x) > kTolerance)
        continue;
      if (std::abs(bar.area.min.y - area.min.y) > kTolerance) continue;
      bar.area.max.x = area.max.x;
      return;
    }
    layout_.bars.push_back({area, color, isBehind, hasTextColor});
  }

  void AddToLink(int number) {
    if (number < 0) return;
    const auto at = static_cast<uint32_t>(layout_.characters.size());
    if (number != lastLink_) layout_.links.push_back({reader_.links[static_cast<size_t>(number)], at, 0});
    lastLink_ = number;
    layout_.links.back().count = at + 1 - layout_.links.back().first;
  }

  const TextStyle& style_;
  const Vec2 box_;
  const Font& font_;
  TagReader reader_;
  std::vector<TextPiece> pieces_;
  std::vector<Range> lines_;
  TextLayout layout_;
  int lastLink_ = -1;
  bool brokeWord_ = false;
};

}  // namespace

TextLayout LayOutText(std::string_view text, const TextStyle& style, Vec2 box) {
  Setter setter(text, style, box, style.size);
  if (style.minSize <= 0 || style.minSize >= style.size || setter.Fits()) return setter.Finish();
  // In steps that the eye does not see: few texts need more than six tries.
  constexpr float kStep = 0.25f;
  int least = 0, most = static_cast<int>(std::ceil((style.size - style.minSize) / kStep));
  while (most - least > 1) {
    const int middle = (least + most) / 2;
    const bool fits = Setter(text, style, box, style.minSize + kStep * static_cast<float>(middle)).Fits();
    (fits ? least : most) = middle;
  }
  return Setter(text, style, box, style.minSize + kStep * static_cast<float>(least)).Finish();
}

Vec2 MeasureText(std::string_view text, const TextStyle& style, std::optional<float> width) {
  TextStyle free = style;
  free.wraps = width.has_value();
  const Setter setter(text, free, {width.value_or(kEndless), kEndless}, style.size);
  return {setter.Width(), setter.Height()};
}

// ---- Questions

Rect TextLayout::Ink() const {
  std::optional<Rect> ink;
  for (const Character& character : characters) {
    if (character.glyph->IsBlank()) continue;
    const Rect at = {character.pen + character.glyph->ink.min * character.size,
                     character.pen + character.glyph->ink.max * character.size};
    ink = ink ? Rect{{std::min(ink->min.x, at.min.x), std::min(ink->min.y, at.min.y)},
                     {std::max(ink->max.x, at.max.x), std::max(ink->max.y, at.max.y)}}
              : at;
  }
  return ink.value_or(Rect{});
}

const std::string* TextLayout::LinkAt(Vec2 point) const {
  for (const Link& link : links) {
    for (uint32_t i = link.first; i < link.first + link.count; ++i) {
      const Character& character = characters[i];
      const Line& line = lines[character.line];
      const Rect area = {{character.pen.x, line.bottom}, {character.pen.x + character.advance, line.top}};
      if (area.Contains(point)) return &link.id;
    }
  }
  return nullptr;
}

namespace {

const TextLayout::Line& LineNear(const TextLayout& layout, float height) {
  for (const TextLayout::Line& line : layout.lines) {
    if (height >= line.bottom) return line;
  }
  return layout.lines.back();
}

}  // namespace

int TextLayout::CharacterNear(Vec2 point) const {
  if (characters.empty()) return -1;
  const Line& line = LineNear(*this, point.y);
  for (uint32_t i = line.first; i < line.first + line.count; ++i) {
    if (point.x < characters[i].pen.x + characters[i].advance) return static_cast<int>(i);
  }
  return static_cast<int>(line.first + std::max(line.count, 1u)) - 1;
}

int TextLayout::CaretNear(Vec2 point) const {
  if (lines.empty()) return 0;
  const Line& line = LineNear(*this, point.y);
  uint32_t caret = line.first;
  while (caret < line.first + line.count && point.x > characters[caret].pen.x + characters[caret].advance / 2)
    ++caret;
  return static_cast<int>(caret);
}

Rect TextLayout::CaretPlace(int index) const {
  if (lines.empty()) return {};
  const bool isBehind = index >= static_cast<int>(characters.size());
  const Line& line = isBehind ? lines.back() : lines[characters[static_cast<size_t>(index)].line];
  float x = line.left;
  if (!isBehind)
    x = characters[static_cast<size_t>(index)].pen.x;
  else if (line.count > 0)
    x = characters.back().pen.x + characters.back().advance;
  return {{x, line.bottom}, {x, line.top}};
}
