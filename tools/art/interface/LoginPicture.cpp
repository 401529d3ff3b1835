#include <cmath>
#include <numbers>

#include "Art.h"
#include "InterfaceSubjects.h"
#include "PaperSea.h"
#include "base/Random.h"

namespace {

using std::numbers::pi;

struct Sun {
  Vec2 at;
  float radius = 0;
  std::string paint;
  float halo = 0;  // how far its light reaches
  std::string haloPaint;
};
JSON_RECORD(Sun, at, radius, paint, halo, haloPaint)

struct Cloud {
  Vec2 at, size;
  std::string color;
};
JSON_RECORD(Cloud, at, size, color)

struct Glitter {
  int32_t count = 0;
  std::string color;
};
JSON_RECORD(Glitter, count, color)

// content/art/login.json, from back to front.
struct LoginScene {
  Vec2 size;
  float horizon = 0;
  std::string sky;
  Sun sun;
  int32_t stars = 0;
  std::vector<Cloud> clouds;
  std::vector<PaintedOutline> shores;
  std::string birds;  // only their lines
  std::string sea;
  Glitter glitter;  // the sun's path on the water
  std::vector<WaveRow> farWaves;
  PlacedShip ship;
  std::vector<WaveRow> nearWaves;
  std::string veil;  // darkens the side where the sign-in panel stands
};
JSON_RECORD(LoginScene, size, horizon, sky, sun, stars, clouds, shores, birds, sea, glitter, farWaves, ship,
            nearWaves, veil)

class LoginPainter {
 public:
  LoginPainter(cairo_t* cairo, const LoginScene& scene, const Palette& palette)
      : cairo_(cairo), scene_(scene), palette_(palette) {}

  void Draw(const ShipProfile& ship) {
    const Box all = {0, 0, scene_.size.x, scene_.size.y};
    const Box sea = {0, scene_.horizon, all.width, all.height - scene_.horizon};
    Cover({0, 0, all.width, scene_.horizon + 26}, scene_.sky);
    const Sun& sun = scene_.sun;
    Cover({sun.at.x - sun.halo, sun.at.y - sun.halo, 2 * sun.halo, 2 * sun.halo}, sun.haloPaint);
    Stars();
    cairo_arc(cairo_, sun.at.x, sun.at.y, sun.radius, 0, 2 * pi);
    palette_.Mix(sun.paint).Fill(cairo_);
    for (const Cloud& cloud : scene_.clouds) DrawCloud(cloud);
    for (const PaintedOutline& shore : scene_.shores) Fill(cairo_, shore, palette_);
    AddOutline(cairo_, scene_.birds);
    palette_.Mix(scene_.ship.colors.spars).Stroke(cairo_, 2.2);
    Cover(sea, scene_.sea);
    Waves(scene_.farWaves, sea);
    cairo_save(cairo_);
    cairo_translate(cairo_, scene_.ship.at.x, scene_.ship.at.y);
    cairo_scale(cairo_, scene_.ship.scale, scene_.ship.scale);
    DrawShip(cairo_, ship, scene_.ship.colors, palette_);
    cairo_restore(cairo_);
    Waves(scene_.nearWaves, sea);
    Cover(all, scene_.veil);
  }

 private:
  void Cover(Box box, const std::string& paint) {
    cairo_rectangle(cairo_, box.x, box.y, box.width, box.height);
    palette_.Mix(paint).Fill(cairo_);
  }

  // Fewer and paler towards the horizon.
  void Stars() {
    Random chance(12);
    const float lowest = scene_.horizon / 2;
    for (int i = 0; i < scene_.stars; ++i) {
      const float x = chance.Range(0, scene_.size.x), y = chance.Range(0, lowest);
      SetColor(cairo_, Color::Hex(0xFFF7E0, chance.Range(0.1f, 0.75f) * (1 - y / lowest)));
      cairo_arc(cairo_, x, y, chance.Range(0.6f, 1.5f), 0, 2 * pi);
      cairo_fill(cairo_);
    }
  }

  // One long lens with a flat belly.
  void DrawCloud(const Cloud& cloud) {
    const Color color = palette_.Find(cloud.color);
    cairo_save(cairo_);
    cairo_translate(cairo_, cloud.at.x, cloud.at.y);
    cairo_scale(cairo_, cloud.size.x, cloud.size.y);
    AddOutline(cairo_,
               "M-.5 0 C-.3 -.25 -.26 -.9 -.08 -.8 C.02 -1.5 .16 -1.1 .2 -.6 C.32 -.7 .34 -.15 .5 0"
               "C.2 .22 -.2 .22 -.5 0Z");
    Paint{Gradient::Down, {{0, color.WithAlpha(color.a * 0.35f)}, {0.8, color}}}.Fill(cairo_);
    cairo_restore(cairo_);
  }

  void Waves(const std::vector<WaveRow>& rows, Box sea) {
    for (const WaveRow& row : rows) {
      DrawWaves(cairo_, row, sea, palette_);
      SunPath(row.y + 1.4f * row.height + row.lip);
    }
  }

  // Flecks of light under the sun, from that height down to the viewer. The next row hides what it covers.
  void SunPath(float from) {
    Random chance(5);
    const Color color = palette_.Find(scene_.glitter.color);
    const int count = scene_.glitter.count;
    for (int i = 0; i < count; ++i) {
      const float near = static_cast<float>(i) / static_cast<float>(count);
      const float width = (50 + 130 * near) * chance.Range(0.3f, 1);
      const float x = scene_.sun.at.x + chance.Range(-1, 1) * (60 + 190 * near) - width / 2;
      const float y = scene_.horizon + 8 + std::pow(near, 1.6f) * (scene_.size.y - scene_.horizon);
      if (y < from) continue;
      AddRoundedBox(cairo_, x, y, width, 2 + 3 * near, 2);
      SetColor(cairo_, color.WithAlpha(color.a * (1 - near)));
      cairo_fill(cairo_);
    }
  }

  cairo_t* cairo_;
  const LoginScene& scene_;
  const Palette& palette_;
};

void PaintLogin(const ArtFolder& folder) {
  const auto palette = folder.Recipe<Palette>("art/palette.json");
  const auto ship = folder.Recipe<ShipProfile>("art/three-master.json");
  const auto scene = folder.Recipe<LoginScene>("art/login.json");
  const auto width = static_cast<int>(scene.size.x), height = static_cast<int>(scene.size.y);
  AtPlace("content/art/login.json", [&] {
    folder.Save("Login/background", Picture::Paint(width, height, [&](cairo_t* cairo) {
                  LoginPainter(cairo, scene, palette).Draw(ship);
                }));
  });
}

}  // namespace

Subject LoginPictureSubject() {
  return {"login",
          {"content/art/palette.json", "content/art/login.json", "content/art/three-master.json",
           "tools/art/Paint.cpp", "tools/art/Drawing.cpp", "tools/art/interface/PaperSea.cpp",
           "tools/art/interface/LoginPicture.cpp"},
          [](const ArtFolder& folder) -> std::vector<std::function<void()>> {
            return {[&folder] { PaintLogin(folder); }};
          }};
}
