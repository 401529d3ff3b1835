/*
 * Turns the paint texts of the recipes into sources for cairo. Palette::Mix takes the direction
 * off the text, gets each colour from Find and has SpreadStops fill in the places left out. The
 * Paint that comes of it is laid over a box by Use; Fill and Stroke take that box from the current
 * path, so the path must be there before they are called.
 */
#include "Paint.h"

#include <charconv>
#include <cmath>
#include <stdexcept>

#include "base/Text.h"

namespace {

// Plain has no word here: Mix keeps it when the text starts with none of these.
constexpr std::pair<std::string_view, Gradient> gradientWords[] = {
    {"down", Gradient::Down},         {"right", Gradient::Right},   {"diagonal", Gradient::Diagonal},
    {"slanting", Gradient::Slanting}, {"rising", Gradient::Rising}, {"glow", Gradient::Glow},
    {"ball", Gradient::Ball}};

// The number must take up the whole text, so "40x" throws; `of` only serves the message.
double NumberIn(std::string_view text, std::string_view of) {
  double number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error != std::errc() || end != text.data() + text.size()) {
    throw std::runtime_error("\"" + std::string(of) + "\": expected a number, not \"" + std::string(text) +
                             '"');
  }
  return number;
}

// Stops without a place share the way between their neighbours evenly.
void SpreadStops(std::vector<ColorStop>& stops) {
  // NaN marks a stop without a place. There must be at least one stop; a single one gets 0.
  if (std::isnan(stops.front().at)) stops.front().at = 0;
  if (std::isnan(stops.back().at)) stops.back().at = 1;
  for (size_t known = 0, i = 1; i < stops.size(); ++i) {
    if (std::isnan(stops[i].at)) continue;
    // With places 0, 0.4, none and 1 the last step is (1 - 0.4) / 2 = 0.3, which puts the third
    // stop at 0.7.
    const double step = (stops[i].at - stops[known].at) / static_cast<double>(i - known);
    for (size_t between = known + 1; between < i; ++between) stops[between].at = stops[between - 1].at + step;
    known = i;
  }
}

Box Extents(cairo_t* cairo) {
  double left, top, right, bottom;
  // These are the bounds of the path itself; the width of a line drawn along it does not count.
  cairo_path_extents(cairo, &left, &top, &right, &bottom);
  return {left, top, right - left, bottom - top};
}

}  // namespace

void Paint::Use(cairo_t* cairo, Box over) const {
  // Takes shares of the box, so (0.5, 1) is the middle of its lower edge.
  const auto at = [&over](double right, double down) {
    return Vec2{static_cast<float>(over.x + right * over.width),
                static_cast<float>(over.y + down * over.height)};
  };
  const Vec2 middle = at(0.5, 0.5);
  const auto radius = static_cast<float>(std::max(over.width, over.height) / 2);
  switch (gradient) {
    case Gradient::Plain:
      return SetColor(cairo, stops.front().color);
    case Gradient::Down:
      return SetLinearGradient(cairo, at(0, 0), at(0, 1), stops);
    case Gradient::Right:
      return SetLinearGradient(cairo, at(0, 0), at(1, 0), stops);
    case Gradient::Diagonal:
      return SetLinearGradient(cairo, at(0, 0), at(1, 1), stops);
    case Gradient::Slanting:
      return SetLinearGradient(cairo, at(0, 0), at(0.5, 1), stops);
    case Gradient::Rising:
      return SetLinearGradient(cairo, at(0, 1), at(1, 0), stops);
    case Gradient::Glow:
      return SetRadialGradient(cairo, middle, middle, radius, stops);
    case Gradient::Ball:
      return SetRadialGradient(cairo, middle - Vec2{0.42f, 0.45f} * radius, middle, radius * 1.22, stops);
  }
}

void Paint::Fill(cairo_t* cairo) const {
  Use(cairo, Extents(cairo));
  cairo_fill(cairo);
}

void Paint::Stroke(cairo_t* cairo, double width) const {
  // Measured first, because cairo_stroke clears the path, as cairo_fill does above.
  Use(cairo, Extents(cairo));
  cairo_set_line_width(cairo, width);
  cairo_stroke(cairo);
}

Color Palette::Find(std::string_view text) const {
  const size_t at = text.find('@');
  const std::string name(text.substr(0, at));
  Color color;
  if (name.starts_with('#')) {
    color = FromJson<Color>(JsonString(name));
  } else if (const auto found = colors.find(name); found != colors.end()) {
    color = found->second;
  } else {
    throw std::runtime_error("unknown colour \"" + name + '"');
  }
  // The share multiplies the colour's own alpha: 0.5 in the palette and "@0.9" give 0.45.
  if (at != std::string_view::npos) color.a *= static_cast<float>(NumberIn(text.substr(at + 1), text));
  return color;
}

Paint Palette::Mix(std::string_view name) const {
  // Names are looked up once: inside a named paint the words go to Find, which knows colours but
  // no paints.
  const auto named = paints.find(std::string(name));
  const std::string_view text = named == paints.end() ? name : named->second;
  const auto fail = [text](const char* reason) {
    throw std::runtime_error('"' + std::string(text) + "\": " + reason);
  };

  Paint paint;
  std::string_view colorsAndPlaces = text;
  for (const auto& [word, gradient] : gradientWords) {
    // The space must follow, so that a colour whose name merely begins with such a word is not
    // taken for a direction.
    if (!text.starts_with(word) || text.substr(word.size(), 1) != " ") continue;
    paint.gradient = gradient;
    colorsAndPlaces = text.substr(word.size());
  }
  for (const std::string_view part : Split(colorsAndPlaces, ',')) {
    const auto words = Split(Trim(part), ' ');
    double place = NAN;
    if (words.size() > 1) {
      if (words.size() > 2 || !words[1].ends_with('%'))
        fail("expected a colour and its place, as in \"ink 40%\"");
      place = NumberIn(words[1].substr(0, words[1].size() - 1), text) / 100;
    }
    paint.stops.push_back({place, Find(words[0])});
  }
  // Without a direction there must be exactly one stop, so both "ink, red" and "down ink" fail.
  if ((paint.gradient == Gradient::Plain) != (paint.stops.size() == 1)) {
    fail("a gradient needs a direction and two colours or more");
  }
  SpreadStops(paint.stops);
  return paint;
}

void Fill(cairo_t* cairo, const PaintedOutline& outline, const Palette& palette) {
  AddOutline(cairo, outline.path);
  palette.Mix(outline.paint).Fill(cairo);
}
