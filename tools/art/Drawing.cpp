/*
 * Turns outline text and colour stops into Cairo paths and sources. AddOutline hands its text to
 * an OutlineReader, which eats it from the front and passes whole words to Figure and single
 * letters to Step. Both only add to the context's current path, so the caller clears that path
 * before and fills or strokes it after. Numbers take a second round, because AddNumber draws its
 * digits through AddOutline again. The colour functions replace the context's source and leave the
 * path alone.
 */
#include "Drawing.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <numbers>
#include <stdexcept>
#include <string>

namespace {

constexpr double pi = std::numbers::pi;

struct Point {
  double x = 0, y = 0;
};

void AddStops(cairo_pattern_t* pattern, const std::vector<ColorStop>& stops) {
  for (const auto& [at, color] : stops) {
    cairo_pattern_add_color_stop_rgba(pattern, at, color.r, color.g, color.b, color.a);
  }
}

// The context holds its own reference to the pattern, so ours is given up here. The caller must
// not touch the pattern afterwards.
void Use(cairo_t* cairo, cairo_pattern_t* pattern) {
  cairo_set_source(cairo, pattern);
  cairo_pattern_destroy(pattern);
}

// Path points are transformed as they are added, so restoring the matrix keeps the ellipse but
// lets a later stroke have an even width. The new sub-path prevents a line from the current point
// to the arc.
void AddEllipse(cairo_t* cairo, Point center, double radiusX, double radiusY) {
  cairo_save(cairo);
  cairo_translate(cairo, center.x, center.y);
  cairo_scale(cairo, radiusX, radiusY);
  cairo_new_sub_path(cairo);
  cairo_arc(cairo, 0, 0, 1, 0, 2 * pi);
  cairo_close_path(cairo);
  cairo_restore(cairo);
}

// Corners by turns at the outer and the inner radius, the first at the top.
void AddStar(cairo_t* cairo, Point center, double outer, double inner, int points) {
  cairo_new_sub_path(cairo);
  for (int i = 0; i < 2 * points; ++i) {
    const double angle = pi * i / points - pi / 2, radius = i % 2 == 0 ? outer : inner;
    cairo_line_to(cairo, center.x + radius * std::cos(angle), center.y + radius * std::sin(angle));
  }
  cairo_close_path(cairo);
}

// Each tooth takes one step of the circle, and its corners are given as fractions of that step.
// With 10 teeth a step is 36°: the first tooth stands at the right, its top from -8.28° to 8.28°
// and its foot from -12.6° to 12.6°. The next foot begins at 23.4°, and a straight line joins the
// two.
void AddGear(cairo_t* cairo, Point center, double outer, double inner, int teeth) {
  const double step = 2 * pi / teeth;
  const std::pair<double, double> tooth[] = {{-0.35, inner}, {-0.23, outer}, {0.23, outer}, {0.35, inner}};
  cairo_new_sub_path(cairo);
  for (int i = 0; i < teeth; ++i) {
    for (const auto& [turn, radius] : tooth) {
      const double angle = (i + turn) * step;
      cairo_line_to(cairo, center.x + radius * std::cos(angle), center.y + radius * std::sin(angle));
    }
  }
  cairo_close_path(cairo);
}

// Lines that point away from the middle, the first one to the right.
void AddRays(cairo_t* cairo, Point center, double inner, double outer, int count) {
  for (int i = 0; i < count; ++i) {
    const double x = std::cos(2 * pi * i / count), y = std::sin(2 * pi * i / count);
    // Each ray is an open sub-path of its own, so it shows only when stroked.
    cairo_move_to(cairo, center.x + inner * x, center.y + inner * y);
    cairo_line_to(cairo, center.x + outer * x, center.y + outer * y);
  }
}

// Digits for one pen stroke each, 4 wide and 6 high.
constexpr std::string_view digits[] = {
    "ellipse 2 3 2 3",
    "M0.8 1.1 L2.6 0 V6",
    "M0 1.7 C0 -0.5 4 -0.6 4 1.8 C4 3.4 0.6 4.2 0 6 H4.2",
    "M0 0 H4 L1.7 2.4 C4.8 2.4 4.7 6 2 6 C1 6 0.2 5.6 0 4.8",
    "M3.2 6 V0 L0 4.3 H4.4",
    "M3.9 0 H0.6 L0.3 2.7 C1.6 1.9 4.2 2.2 4.1 4.1 C4 6.4 1 6.5 0 5.1",
    "M3.2 0 C1 0.6 -0.1 2.4 0 4 C0.2 6.7 4 6.6 4 4.1 C4 1.8 0.4 1.8 0 4",
    "M0 0 H4 L1.4 6",
    "ellipse 2 1.4 1.5 1.4 ellipse 2 4.4 1.8 1.6",
    "M0.8 6 C3 5.4 4.1 3.6 4 2 C3.8 -0.7 0 -0.6 0 1.9 C0 4.2 3.6 4.2 4 2",
};

void AddNumber(cairo_t* cairo, Point center, double height, std::string_view number) {
  const double step = 6.1;
  cairo_save(cairo);
  cairo_translate(cairo, center.x, center.y);
  cairo_scale(cairo, height / 6, height / 6);
  // A digit is 4 wide and followed by a gap of 2.1, which the last one does not need. Two digits
  // are 2 * 6.1 - 2.1 = 10.1 wide, so the pen starts 5.05 left of the middle and 3 above it.
  cairo_translate(cairo, -(static_cast<double>(number.size()) * step - 2.1) / 2, -3);
  for (const char digit : number) {
    // The index is right only for the characters 0 to 9, which OutlineReader::Digits ensures. No
    // digit's outline contains a number, so the recursion ends here.
    AddOutline(cairo, digits[digit - '0']);
    cairo_translate(cairo, step, 0);
  }
  cairo_restore(cairo);
}

// From `from` to `to` on an ellipse, as SVG's A. In the ellipse's own space it is a part of the unit circle.
void AddArc(cairo_t* cairo, Point from, Point to, Point radius, double tilt, bool large, bool clockwise) {
  const auto inward = [&](Point p) {
    return Point{(p.x * std::cos(tilt) + p.y * std::sin(tilt)) / radius.x,
                 (p.y * std::cos(tilt) - p.x * std::sin(tilt)) / radius.y};
  };
  Point a = inward(from), b = inward(to);
  const double half = std::hypot(b.x - a.x, b.y - a.y) / 2;
  // Without a chord there is no direction to find the centre in, and the division by reach below
  // would be by zero.
  if (half == 0) return;
  const double grow = std::max(1.0, half);  // radii too small to reach are enlarged
  a = {a.x / grow, a.y / grow}, b = {b.x / grow, b.y / grow};
  const double reach = half / grow;
  // The centre lies on the line that halves the chord at right angles. For half a chord of 0.6 on
  // the unit circle it is sqrt(1 - 0.36) = 0.8 away, and the two flags choose the side. The
  // chord's full length, 2 * reach, is divided out because the next line multiplies by it.
  // Enlarged radii give reach 1, so the centre is the chord's middle.
  const double away =
      std::sqrt(std::max(0.0, 1 - reach * reach)) * (large == clockwise ? 1 : -1) / (2 * reach);
  const Point center = {(a.x + b.x) / 2 + away * (b.y - a.y), (a.y + b.y) / 2 - away * (b.x - a.x)};
  cairo_save(cairo);
  cairo_rotate(cairo, tilt);
  cairo_scale(cairo, radius.x * grow, radius.y * grow);
  // The angles need no sorting: Cairo adds or takes off full turns until the end lies in the
  // wanted direction from the start.
  const double start = std::atan2(a.y - center.y, a.x - center.x),
               end = std::atan2(b.y - center.y, b.x - center.x);
  (clockwise ? cairo_arc : cairo_arc_negative)(cairo, center.x, center.y, 1, start, end);
  cairo_restore(cairo);
}

// Reads one outline from front to back. text_ is always what is still unread and only a view, so
// the caller's text must outlive the reader. at_ is the pen's place, start_ the last move's
// target, and control_ the last control point, for the S step.
class OutlineReader {
 public:
  OutlineReader(cairo_t* cairo, std::string_view text) : cairo_(cairo), text_(text) {}

  void Read() {
    std::string_view command;
    while (SkipGaps(), !text_.empty()) {
      if (std::isalpha(static_cast<unsigned char>(text_[0]))) {
        // A run of letters is one word, so two steps without numbers between them need a gap: "Z
        // M", not "ZM".
        const auto end =
            std::find_if_not(text_.begin(), text_.end(), [](unsigned char c) { return std::isalpha(c); });
        command = text_.substr(0, static_cast<size_t>(end - text_.begin()));
        text_.remove_prefix(command.size());
      } else if (command.size() != 1 || command == "Z" || command == "z") {
        Fail();
      }
      if (command.size() > 1)
        Figure(command);
      else
        Step(command);
      // More points behind a move are lines.
      if (command == "M") command = "L";
      if (command == "m") command = "l";
    }
  }

 private:
  [[noreturn]] void Fail() const {
    throw std::runtime_error("cannot read the outline at \"" + std::string(text_.substr(0, 24)) + '"');
  }
  void SkipGaps() {
    while (!text_.empty() && (text_[0] == ' ' || text_[0] == ',')) text_.remove_prefix(1);
  }
  // Reads as far as the characters form a number, so "10-5" is 10 and then -5. from_chars ignores
  // the machine's locale, which keeps the decimal point a point everywhere.
  double Number() {
    SkipGaps();
    double value = 0;
    const auto [end, error] = std::from_chars(text_.data(), text_.data() + text_.size(), value);
    if (error != std::errc()) Fail();
    text_.remove_prefix(static_cast<size_t>(end - text_.data()));
    return value;
  }
  // The limits keep AddStar, AddGear and AddRays from dividing by zero or looping for very long.
  // Fractions are cut off: 5.9 counts as 5.
  int Count() {
    const double value = Number();
    if (value < 2 || value > 360) Fail();
    return static_cast<int>(value);
  }
  // Taken as text and not as a value, so leading zeros are drawn too: "007" gives three digits.
  std::string_view Digits() {
    SkipGaps();
    // min turns npos, found when the digits reach the end of the text, into the text's length.
    const size_t length = std::min(text_.find_first_not_of("0123456789"), text_.size());
    if (length == 0) Fail();
    const std::string_view found = text_.substr(0, length);
    text_.remove_prefix(length);
    return found;
  }
  // at_ changes only when a step is finished, so all points of a relative curve count from where
  // the curve began.
  Point To(bool relative) {
    const double x = Number(), y = Number();
    return relative ? Point{at_.x + x, at_.y + y} : Point{x, y};
  }

  // Where two numbers are still to be read, the first goes into a variable, because C++ leaves the
  // order of function arguments open; inside braces it is left to right. Figures do not change
  // at_, start_ or control_, so steps that follow one should open with a move.
  void Figure(std::string_view name) {
    const Point center = {Number(), Number()};
    const double size = Number();
    if (name == "circle")
      AddEllipse(cairo_, center, size, size);
    else if (name == "number")
      AddNumber(cairo_, center, size, Digits());
    else if (name == "ellipse")
      AddEllipse(cairo_, center, size, Number());
    else if (name == "box") {
      const double height = Number();
      AddRoundedBox(cairo_, center.x, center.y, size, height, Number());
    } else if (name == "star") {
      const double inner = Number();
      AddStar(cairo_, center, size, inner, Count());
    } else if (name == "polygon") {
      const int corners = Count();
      // This inner radius puts every second corner on the middle of a side, which keeps the sides
      // straight: a hexagon of radius 10 has them at 8.66.
      AddStar(cairo_, center, size, size * std::cos(pi / corners), corners);
    } else if (name == "gear") {
      const double inner = Number();
      AddGear(cairo_, center, size, inner, Count());
    } else if (name == "rays") {
      const double outer = Number();
      AddRays(cairo_, center, size, outer, Count());
    } else {
      throw std::runtime_error("unknown figure \"" + std::string(name) + '"');
    }
  }

  void Step(std::string_view command) {
    const bool relative = std::islower(static_cast<unsigned char>(command[0]));
    Point control = at_;
    switch (std::toupper(static_cast<unsigned char>(command[0]))) {
      case 'M':
        at_ = start_ = To(relative);
        cairo_move_to(cairo_, at_.x, at_.y);
        break;
      case 'L':
        Line(To(relative));
        break;
      case 'H':
        Line({Number() + (relative ? at_.x : 0), at_.y});
        break;
      case 'V':
        Line({at_.x, Number() + (relative ? at_.y : 0)});
        break;
      case 'C': {
        const Point first = To(relative);
        control = To(relative);
        Curve(first, control, To(relative));
        break;
      }
      case 'S': {
        // The last control point mirrored at the pen: control (2, 0) and pen (4, 1) give (6, 2).
        // After a step that was no cubic curve, control_ equals at_ and so does this point.
        const Point first = {2 * at_.x - control_.x, 2 * at_.y - control_.y};
        control = To(relative);
        Curve(first, control, To(relative));
        break;
      }
      case 'Q': {
        const Point middle = To(relative), end = To(relative);
        // Cairo has only cubic curves. The same curve results when both control points lie two
        // thirds of the way from an end to the middle point.
        const auto towards = [&](Point p) {
          return Point{p.x + (middle.x - p.x) * 2 / 3, p.y + (middle.y - p.y) * 2 / 3};
        };
        Curve(towards(at_), towards(end), end);
        break;
      }
      case 'A': {
        const Point radius = {Number(), Number()};
        const double tilt = Number() * pi / 180;
        // Each flag is read as an ordinary number, so flags must stand apart: "0 1", not "01".
        const bool large = Number() != 0, clockwise = Number() != 0;
        const Point end = To(relative);
        AddArc(cairo_, at_, end, radius, tilt, large, clockwise);
        at_ = end;
        break;
      }
      case 'Z':
        cairo_close_path(cairo_);
        // A relative step after Z counts from the start of the closed outline.
        at_ = start_;
        break;
      default:
        throw std::runtime_error("unknown step \"" + std::string(command) + "\" in an outline");
    }
    const bool curved = std::string_view("CcSs").find(command[0]) != std::string_view::npos;
    control_ = curved ? control : at_;
  }
  void Line(Point to) {
    cairo_line_to(cairo_, to.x, to.y);
    at_ = to;
  }
  void Curve(Point first, Point second, Point end) {
    cairo_curve_to(cairo_, first.x, first.y, second.x, second.y, end.x, end.y);
    at_ = end;
  }

  cairo_t* cairo_;
  std::string_view text_;
  Point at_, start_, control_;
};

}  // namespace

void SetColor(cairo_t* cairo, Color color) {
  cairo_set_source_rgba(cairo, color.r, color.g, color.b, color.a);
}

void SetLinearGradient(cairo_t* cairo, Vec2 from, Vec2 to, const std::vector<ColorStop>& stops) {
  cairo_pattern_t* pattern = cairo_pattern_create_linear(from.x, from.y, to.x, to.y);
  AddStops(pattern, stops);
  Use(cairo, pattern);
}

// The first stop is at the focus and the last on the circle around the centre. Beyond the circle
// the last colour goes on, which is Cairo's default for gradients.
void SetRadialGradient(cairo_t* cairo, Vec2 focus, Vec2 center, double radius,
                       const std::vector<ColorStop>& stops) {
  cairo_pattern_t* pattern = cairo_pattern_create_radial(focus.x, focus.y, 0, center.x, center.y, radius);
  AddStops(pattern, stops);
  Use(cairo, pattern);
}

void AddRoundedBox(cairo_t* cairo, double x, double y, double width, double height, double radius) {
  AddRoundedBox(cairo, x, y, width, height, radius, radius);
}

void AddRoundedBox(cairo_t* cairo, double x, double y, double width, double height, double upperRadius,
                   double lowerRadius) {
  // Radii are cut to half the shorter side: a box of 10 by 4 with radius 3 gets 2, and so round
  // ends. The lower limit of 0 keeps clamp's bounds in order for a negative size.
  const double largest = std::max(0.0, std::min(width, height) / 2), right = x + width, bottom = y + height;
  const double upper = std::clamp(upperRadius, 0.0, largest), lower = std::clamp(lowerRadius, 0.0, largest);
  cairo_new_sub_path(cairo);
  // Clockwise from the upper right; Cairo joins each arc to the one before with a straight line,
  // which makes the sides.
  cairo_arc(cairo, right - upper, y + upper, upper, -pi / 2, 0);
  cairo_arc(cairo, right - lower, bottom - lower, lower, 0, pi / 2);
  cairo_arc(cairo, x + lower, bottom - lower, lower, pi / 2, pi);
  cairo_arc(cairo, x + upper, y + upper, upper, pi, 1.5 * pi);
  cairo_close_path(cairo);
}

void AddOutline(cairo_t* cairo, std::string_view outline) {
  OutlineReader(cairo, outline).Read();
}
