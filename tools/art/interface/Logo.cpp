// The moving logo: a porthole behind which our ship rides the waves, and the game's name in brass.
#include <cmath>
#include <memory>
#include <numbers>

#include "InterfaceSubjects.h"
#include "Lettering.h"
#include "PaperSea.h"
#include "Piece.h"

namespace {

using std::numbers::pi;

constexpr int kFrames = 90, kColumns = 5, kRows = 5, kWidth = 400, kHeight = 345;

struct Logo {
  Piece medal;
  Vec2 medalAt;
  PaintedOutline sun;
  std::vector<WaveRow> farWaves;
  PlacedShip ship;
  std::vector<WaveRow> nearWaves;
  Lettering name;
  std::string face, side, outline;
  float depth = 0;  // of the letters
};
JSON_RECORD(Logo, medal, medalAt, sun, farWaves, ship, nearWaves, name, face, side, outline, depth)

class LogoPainter {
 public:
  explicit LogoPainter(const ArtFolder& folder)
      : palette_(folder.Recipe<Palette>("art/palette.json")),
        ship_(folder.Recipe<ShipProfile>("art/three-master.json")),
        logo_(folder.Recipe<Logo>("art/logo.json")) {}

  Picture Sheet(int number) const {
    return Picture::Paint(kColumns * kWidth, kRows * kHeight, [&](cairo_t* cairo) {
      for (int cell = 0; cell < kColumns * kRows; ++cell) {
        const int frame = number * kColumns * kRows + cell;
        if (frame >= kFrames) return;
        cairo_save(cairo);
        cairo_translate(cairo, cell % kColumns * kWidth, cell / kColumns * kHeight);
        cairo_rectangle(cairo, 0, 0, kWidth, kHeight);
        cairo_clip(cairo);
        DrawFrame(cairo, static_cast<double>(frame) / kFrames);
        cairo_restore(cairo);
      }
    });
  }

 private:
  // `time` runs from 0 to 1 while the picture comes back to where it began.
  void DrawFrame(cairo_t* cairo, double time) const {
    cairo_save(cairo);
    cairo_translate(cairo, logo_.medalAt.x, logo_.medalAt.y);
    PiecePainter(palette_).Draw(cairo, logo_.medal);
    cairo_restore(cairo);

    double glass = logo_.medal.radius;
    for (const Plate& plate : logo_.medal.plates) glass -= plate.width;
    const Vec2 middle = logo_.medalAt + logo_.medal.size / 2;
    cairo_save(cairo);
    cairo_arc(cairo, middle.x, middle.y, glass, 0, 2 * pi);
    cairo_clip(cairo);
    DrawView(cairo, {middle.x - glass, middle.y - glass, 2 * glass, 2 * glass}, time);
    cairo_restore(cairo);

    DrawName(cairo, time);
  }

  void DrawView(cairo_t* cairo, Box view, double time) const {
    Fill(cairo, logo_.sun, palette_);
    for (const WaveRow& row : logo_.farWaves) DrawWaves(cairo, row, view, palette_, time);
    DrawRidingShip(cairo, time);
    for (const WaveRow& row : logo_.nearWaves) DrawWaves(cairo, row, view, palette_, time);
  }

  // She pitches a little after each rise.
  void DrawRidingShip(cairo_t* cairo, double time) const {
    const double turn = 2 * pi * time;
    cairo_save(cairo);
    cairo_translate(cairo, logo_.ship.at.x, logo_.ship.at.y + 1.6 * std::sin(turn));
    cairo_scale(cairo, logo_.ship.scale, logo_.ship.scale);
    cairo_translate(cairo, 200, 340);
    cairo_rotate(cairo, 0.028 * std::sin(turn - 1));
    cairo_translate(cairo, -200, -340);
    DrawShip(cairo, ship_, logo_.ship.colors, palette_);
    cairo_restore(cairo);
  }

  void DrawName(cairo_t* cairo, double time) const {
    const float size = logo_.name.size;
    cairo_set_line_join(cairo, CAIRO_LINE_JOIN_ROUND);
    AddName(cairo, logo_.depth + 3);
    Paint{Gradient::Plain, {{0, palette_.Find("shade").WithAlpha(0.45f)}}}.Stroke(cairo, size * 0.20);
    AddName(cairo, 0);
    palette_.Mix(logo_.outline).Stroke(cairo, size * 0.16);
    for (float down = logo_.depth; down > 0; --down) {
      AddName(cairo, down);
      palette_.Mix(logo_.side).Fill(cairo);
    }
    AddName(cairo, 0);
    palette_.Mix(logo_.face).Fill(cairo);

    // Once in a round a beam of light runs over the letters.
    cairo_save(cairo);
    AddName(cairo, 0);
    cairo_clip(cairo);
    const auto beam = static_cast<float>(-200 + 900 * time);
    SetLinearGradient(cairo, {beam, 250}, {beam + 80, 275},
                      {{0, {1, 1, 1, 0}}, {0.5, {1, 1, 1, 0.6f}}, {1, {1, 1, 1, 0}}});
    cairo_paint(cairo);
    cairo_restore(cairo);
  }

  void AddName(cairo_t* cairo, float lower) const {
    Lettering name = logo_.name;
    name.middle.y += lower;
    cairo_new_path(cairo);
    AddLetters(cairo, name);
  }

  Palette palette_;
  ShipProfile ship_;
  Logo logo_;
};

}  // namespace

Subject LogoSubject() {
  return {"logo",
          {"content/art/palette.json", "content/art/logo.json", "content/art/three-master.json",
           "tools/art/Paint.cpp", "tools/art/Drawing.cpp", "tools/art/interface"},
          [](const ArtFolder& folder) {
            const auto painter = std::make_shared<const LogoPainter>(folder);
            std::vector<std::function<void()>> jobs;
            for (int sheet = 0; sheet * kColumns * kRows < kFrames; ++sheet) {
              jobs.push_back([&folder, painter, sheet] {
                AtPlace("content/art/logo.json", [&] {
                  folder.Save("LoginLogoAnim/logo_sheet_" + std::to_string(sheet), painter->Sheet(sheet));
                });
              });
            }
            return jobs;
          }};
}
