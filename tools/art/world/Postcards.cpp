// Views of the sea for the login screen, put together from the game's own pictures as the game shows them.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "Drawing.h"
#include "world/WorldSubjects.h"

namespace {

struct PostcardThing {
  std::string picture;  // "Ships/skin_4#3"
  Vec2 at;              // on the sea, in units from the middle of the view
  bool sails = false;   // leaves a wake; for cells named by their heading
};
JSON_RECORD(PostcardThing, picture, at, sails)

struct Postcard {
  std::string sea;
  float pixelsPerUnit = 24;
  std::vector<PostcardThing> islands;  // lie on the sea
  std::vector<PostcardThing> things;   // stand on it
};
JSON_RECORD(Postcard, sea, pixelsPerUnit, islands, things)

constexpr int kWidth = 800, kHeight = 450, kHeadings = 16;
// How flat the game's camera shows the ground.
constexpr double kFlatness = 0.6427876;

// One cell of a painted picture, for Cairo.
class Stamp {
 public:
  Stamp(const ArtFolder& folder, const std::string& name) {
    const size_t mark = name.find('#');
    const ArtFolder::Painted painted = folder.Load(name.substr(0, mark));
    data_ = painted.data;
    PictureCell cell{{}, 0, 0, painted.picture.width, painted.picture.height};
    if (mark != name.npos) {
      const auto found = std::ranges::find(data_.cells, name.substr(mark + 1), &PictureCell::name);
      if (found == data_.cells.end()) throw std::runtime_error("there is no picture " + name);
      cell = *found;
    }
    size_ = {static_cast<float>(cell.width), static_cast<float>(cell.height)};
    surface_ = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, cell.width, cell.height);
    uint8_t* pixels = cairo_image_surface_get_data(surface_);
    const int stride = cairo_image_surface_get_stride(surface_);
    for (int y = 0; y < cell.height; ++y) {
      auto* row = reinterpret_cast<uint32_t*>(pixels + static_cast<ptrdiff_t>(y) * stride);
      for (int x = 0; x < cell.width; ++x) {
        const uint8_t* from = painted.picture.At(cell.x + x, cell.y + y);
        const uint32_t alpha = from[3];
        const auto part = [alpha](uint32_t value) { return (value * alpha + 127) / 255; };
        row[x] = alpha << 24 | part(from[0]) << 16 | part(from[1]) << 8 | part(from[2]);
      }
    }
    cairo_surface_mark_dirty(surface_);
  }
  ~Stamp() { cairo_surface_destroy(surface_); }
  Stamp(const Stamp&) = delete;

  // With its pivot at the origin, one unit long there.
  void Paint(cairo_t* cairo, cairo_extend_t extend = CAIRO_EXTEND_NONE) const {
    cairo_save(cairo);
    cairo_scale(cairo, 1 / data_.pixelsPerUnit, 1 / data_.pixelsPerUnit);
    cairo_set_source_surface(cairo, surface_, -data_.pivot.x * size_.x, (data_.pivot.y - 1) * size_.y);
    cairo_pattern_set_extend(cairo_get_source(cairo), extend);
    cairo_paint(cairo);
    cairo_restore(cairo);
  }

 private:
  PictureData data_;
  Vec2 size_;
  cairo_surface_t* surface_;
};

void PaintWake(cairo_t* cairo, const ArtFolder& folder, const std::string& ship) {
  const double screenAngle = 2 * std::numbers::pi / kHeadings * std::stoi(ship.substr(ship.find('#') + 1));
  cairo_save(cairo);
  cairo_scale(cairo, 1, kFlatness);
  // Angles count against the clock, Cairo's with it.
  cairo_rotate(cairo, -std::atan2(std::sin(screenAngle) / kFlatness, std::cos(screenAngle)));
  Stamp(folder, "Effects/wake#0").Paint(cairo);
  cairo_restore(cairo);
}

Picture PaintPostcard(const Postcard& card, const ArtFolder& folder) {
  return Picture::Paint(kWidth, kHeight, [&](cairo_t* cairo) {
    cairo_translate(cairo, kWidth / 2.0, kHeight / 2.0);
    cairo_scale(cairo, card.pixelsPerUnit, card.pixelsPerUnit);
    const auto paintAt = [&](Vec2 place, double flatness, const auto& paint) {
      cairo_save(cairo);
      cairo_translate(cairo, place.x, -place.y * kFlatness);
      cairo_scale(cairo, 1, flatness);
      paint();
      cairo_restore(cairo);
    };
    paintAt({}, kFlatness, [&] { Stamp(folder, "Sea/" + card.sea).Paint(cairo, CAIRO_EXTEND_REPEAT); });
    for (const PostcardThing& thing : card.things) {
      if (thing.sails) paintAt(thing.at, 1, [&] { PaintWake(cairo, folder, thing.picture); });
    }
    for (const PostcardThing& island : card.islands) {
      paintAt(island.at, kFlatness, [&] { Stamp(folder, island.picture).Paint(cairo); });
    }
    // What is nearer covers what is farther away.
    auto things = card.things;
    std::ranges::stable_sort(things, std::greater(), [](const PostcardThing& thing) { return thing.at.y; });
    for (const PostcardThing& thing : things) {
      paintAt(thing.at, 1, [&] { Stamp(folder, thing.picture).Paint(cairo); });
    }
  });
}

}  // namespace

std::vector<std::function<void()>> PostcardJobs(const ArtFolder& folder) {
  const auto cards = folder.Recipe<std::vector<Postcard>>("art/postcards.json");
  std::vector<std::function<void()>> jobs;
  for (size_t i = 0; i < cards.size(); ++i) {
    jobs.push_back([=, &folder] {
      const std::string number = std::to_string(i);
      AtPlace("content/art/postcards.json[" + number + "]",
              [&] { folder.Save("Login/scene_" + number, PaintPostcard(cards[i], folder)); });
    });
  }
  return jobs;
}
