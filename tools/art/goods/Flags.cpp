/*
 * Paints all flags into one atlas, sixteen to a row, and writes the list that goes with it.
 * PaintFlags works out the cells and gives each flag a FlagPainter, which reads every layer
 * through Words. Words is a cursor that only moves forward, so the order in which the drawing
 * methods take words is the format of a layer. An emblem leads back into Draw with a list of
 * layers of its own.
 */
#include "Flags.h"

#include <charconv>
#include <cmath>
#include <numbers>
#include <stdexcept>

#include "Drawing.h"
#include "game/accounts/FlagSheet.h"

namespace {

constexpr double fieldWidth = 60, fieldHeight = 40;
// A field of 60 by 40 becomes 120 by 80 pixels, and with the margin on every side a cell of 124 by
// 84.
constexpr int pixelsPerUnit = 2, margin = 2, columns = 16;

// A layer's words, taken one by one.
class Words {
 public:
  // The text and the colours are not copied, so both must outlive this object.
  Words(std::string_view text, const std::map<std::string, Color>& colors, Color paint)
      : text_(text), colors_(colors), paint_(paint) {}

  bool AtEnd() const { return text_.empty(); }
  std::string_view Rest() const { return text_; }

  std::string_view Next() {
    if (AtEnd()) throw std::runtime_error("a word is missing at the end");
    const std::string_view word = text_.substr(0, text_.find(' '));
    // Takes the space along with the word. The last word has none behind it, so the minimum keeps
    // the cut within the text.
    text_.remove_prefix(std::min(text_.size(), word.size() + 1));
    return word;
  }
  double Number() { return ToNumber(Next()); }
  Color Paint() { return ToColor(Next()); }

  // A colour and behind a star its share, usually 1.
  std::pair<Color, double> Stripe() {
    const std::string_view word = Next();
    const size_t star = word.find('*');
    if (star == std::string_view::npos) return {ToColor(word), 1};
    return {ToColor(word.substr(0, star)), ToNumber(word.substr(star + 1))};
  }

 private:
  static double ToNumber(std::string_view word) {
    double number = 0;
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
    if (error != std::errc() || end != word.data() + word.size()) {
      throw std::runtime_error('"' + std::string(word) + "\" is no number");
    }
    return number;
  }
  Color ToColor(std::string_view word) const {
    // Comes before the named colours, so a colour called "paint" in the recipes would never be
    // found.
    if (word == "paint") return paint_;
    if (const auto named = colors_.find(std::string(word)); named != colors_.end()) return named->second;
    uint32_t rgb = 0;
    const auto [end, error] = std::from_chars(word.data() + 1, word.data() + word.size(), rgb, 16);
    // Exactly six hexadecimal digits must follow the sign; a short form such as "#FFF" fails on
    // its length.
    if (word.size() != 7 || word[0] != '#' || error != std::errc() || end != word.data() + 7) {
      throw std::runtime_error('"' + std::string(word) + "\" is no colour");
    }
    return Color::Hex(rgb);
  }

  std::string_view text_;
  const std::map<std::string, Color>& colors_;
  Color paint_;
};

class FlagPainter {
 public:
  FlagPainter(cairo_t* cairo, const FlagRecipes& recipes) : cairo_(cairo), recipes_(recipes) {}

  // The layers of a flag itself get a default Color as their `paint`; an emblem passes the one
  // from its line.
  void Draw(const std::vector<std::string>& layers, Color paint = {}) {
    for (const std::string& layer : layers) {
      AtPlace('"' + layer + '"', [&] {
        Words words(layer, recipes_.colors, paint);
        Draw(words);
      });
    }
  }

 private:
  void Draw(Words& words) {
    const std::string_view kind = words.Next();
    // These kinds do not have one colour as their second word, so they must branch off before it
    // is taken below.
    if (kind == "rows" || kind == "columns") return Stripes(words, kind == "rows");
    if (kind == "emblem") return Emblem(words);
    SetColor(cairo_, words.Paint());
    if (kind == "fill")
      Fill(words);
    else if (kind == "twin")
      Twin(words);
    else if (kind == "line")
      Line(words);
    else if (kind == "stars")
      Stars(words);
    else if (kind == "star")
      TurnedStar(words);
    else if (kind == "wreath")
      Wreath(words);
    else if (kind == "crescent")
      Crescent(words);
    else
      throw std::runtime_error("unknown layer");
  }

  void Stripes(Words& words, bool rows) {
    std::vector<std::pair<Color, double>> stripes;
    double sum = 0, from = 0;
    while (!words.AtEnd()) sum += stripes.emplace_back(words.Stripe()).second;
    // The sum must be complete before the first stripe is placed. RED WHITE*2 RED adds up to 4, so
    // on a height of 40 the stripes begin at 0, 10 and 30.
    for (const auto& [color, share] : stripes) {
      // Each reaches to the far edge, where the next one covers it: no seams.
      SetColor(cairo_, color);
      if (rows)
        cairo_rectangle(cairo_, 0, from, fieldWidth, fieldHeight - from);
      else
        cairo_rectangle(cairo_, from, 0, fieldWidth - from, fieldHeight);
      cairo_fill(cairo_);
      from += share / sum * (rows ? fieldHeight : fieldWidth);
    }
  }
  void Emblem(Words& words) {
    const auto emblem = recipes_.emblems.find(std::string(words.Next()));
    if (emblem == recipes_.emblems.end()) throw std::runtime_error("unknown emblem");
    // The variables of one declaration are set from left to right, which keeps the words in order.
    // As arguments of a single call they would have no such order.
    const double x = words.Number(), y = words.Number(), scale = words.Number();
    // Within an emblem this colour may itself be `paint`, which hands the outer colour on to an
    // inner emblem.
    const Color paint = words.AtEnd() ? Color() : words.Paint();
    cairo_save(cairo_);
    cairo_translate(cairo_, x, y);
    cairo_scale(cairo_, scale, scale);
    Draw(emblem->second, paint);
    cairo_restore(cairo_);
  }
  void Fill(Words& words) {
    AddOutline(cairo_, words.Rest());
    cairo_fill(cairo_);
  }
  void Twin(Words& words) {
    // Fill reads the outline through Rest, which takes no words away, so the second call finds the
    // same outline.
    Fill(words);
    cairo_save(cairo_);
    // Mirrors across the current origin, which in an emblem is the point where it was placed: x =
    // 5 lands on -5.
    cairo_scale(cairo_, -1, 1);
    Fill(words);
    cairo_restore(cairo_);
  }
  void Line(Words& words) {
    // The width counts in current units, so an emblem drawn at scale 2 doubles it.
    cairo_set_line_width(cairo_, words.Number());
    AddOutline(cairo_, words.Rest());
    cairo_stroke(cairo_);
  }
  // Ten corners 36 degrees apart lie by turns on the outer and the inner radius; with a radius of
  // 10 the inner ones are at 3.82. The -90 puts the first corner at the top, since y grows
  // downwards. The first cairo_line_to only sets the starting point, because each fill leaves an
  // empty path.
  void Star(double x, double y, double radius, double degrees = 0) {
    for (int i = 0; i < 10; ++i) {
      const double angle = (degrees + 36 * i - 90) * std::numbers::pi / 180;
      const double reach = i % 2 == 0 ? radius : radius * 0.381966;
      cairo_line_to(cairo_, x + reach * std::cos(angle), y + reach * std::sin(angle));
    }
    cairo_fill(cairo_);
  }
  void Stars(Words& words) {
    const double radius = words.Number();
    // The numbers after the radius must come in pairs; a lone x makes Next throw.
    while (!words.AtEnd()) {
      const double x = words.Number(), y = words.Number();
      Star(x, y, radius);
    }
  }
  void TurnedStar(Words& words) {
    const double x = words.Number(), y = words.Number(), radius = words.Number();
    Star(x, y, radius, words.Number());
  }
  void Wreath(Words& words) {
    const double x = words.Number(), y = words.Number(), radius = words.Number(), count = words.Number();
    const double size = words.Number();
    for (int i = 0; i < count; ++i) {
      // Starts at the top and goes clockwise, 30 degrees at a time for a count of 12. The stars
      // themselves all stay upright.
      const double angle = 2 * std::numbers::pi * i / count;
      Star(x + radius * std::sin(angle), y - radius * std::cos(angle), size);
    }
  }
  void Crescent(Words& words) {
    double disc[6];
    for (double& number : disc) number = words.Number();
    const auto add = [&](const double* of) {
      // Keeps cairo_arc from joining the circle to the path that is already there.
      cairo_new_sub_path(cairo_);
      cairo_arc(cairo_, of[0], of[1], of[2], 0, 2 * std::numbers::pi);
    };
    cairo_save(cairo_);
    cairo_set_fill_rule(cairo_, CAIRO_FILL_RULE_EVEN_ODD);
    // Under the even-odd rule the second disc becomes a hole in this large rectangle. Clipping to
    // that and filling the first disc leaves the crescent. The new clip only narrows the one
    // around the flag, and the restore takes back both clip and rule.
    cairo_rectangle(cairo_, -1000, -1000, 2000, 2000);
    add(disc + 3);
    cairo_clip(cairo_);
    add(disc);
    cairo_fill(cairo_);
    cairo_restore(cairo_);
  }

  cairo_t* cairo_;
  const FlagRecipes& recipes_;
};

}  // namespace

void PaintFlags(const ArtFolder& folder) {
  const std::string file = "art/flags.json";
  const auto recipes = folder.Recipe<FlagRecipes>(file);
  FlagSheet list{.flagW = static_cast<int>(fieldWidth) * pixelsPerUnit,
                 .flagH = static_cast<int>(fieldHeight) * pixelsPerUnit,
                 .pad = margin,
                 .cols = columns};
  list.cellW = list.flagW + 2 * margin, list.cellH = list.flagH + 2 * margin;
  // Rounds up, so that 17 flags get two rows.
  const int rows = (static_cast<int>(recipes.flags.size()) + columns - 1) / columns;
  list.atlasW = columns * list.cellW, list.atlasH = rows * list.cellH;

  const Picture atlas = Picture::Paint(list.atlasW, list.atlasH, [&](cairo_t* cairo) {
    for (const FlagRecipe& flag : recipes.flags) {
      // Taken before the flag is added, so the place in the list is also the number of the cell.
      // Number 17 has column 1 and row 1, and its field starts at pixel (126, 86).
      const int index = static_cast<int>(list.flags.size());
      list.flags.push_back({flag.code, flag.tr, flag.en});
      cairo_save(cairo);
      cairo_translate(cairo, list.pad + index % columns * list.cellW,
                      list.pad + index / columns * list.cellH);
      cairo_scale(cairo, pixelsPerUnit, pixelsPerUnit);
      // Layers may reach beyond the field; the clip keeps them out of the margin and the
      // neighbouring cells.
      cairo_rectangle(cairo, 0, 0, fieldWidth, fieldHeight);
      cairo_clip(cairo);
      AtPlace("content/" + file + ": flag " + flag.code,
              [&] { FlagPainter(cairo, recipes).Draw(flag.layers); });
      cairo_restore(cairo);
    }
  });
  folder.Save("Flags/flag_atlas", atlas);
  // Must come after the painting, which fills list.flags.
  folder.SaveBytes("Flags/flags.json", ToJson(list));
}
