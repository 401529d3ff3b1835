/*
 * Computes sparks of light pixel by pixel, as still stars and as a glint on moving goods.
 * SparkJobs reads the recipes once and makes a job for each star and each glitter icon. Both kinds
 * end in PaintSpark, which adds up core, rays and ring for a pixel and lays the result over the
 * picture with Cover.
 */
#include "goods/Sparks.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <numbers>

#include "Icon.h"

namespace {

constexpr double pi = std::numbers::pi;
constexpr int starSize = 256, glitterSize = 96, glitterFrames = 8;

// Is 1 at distance 0 and about 0.37 at `width`; the square makes the sign of the distance
// irrelevant.
double Bell(double distance, double width) {
  return std::exp(-distance * distance / (width * width));
}

// Light of a fan of rays at a point given by its distance from the middle and its angle to the first ray.
double Fan(double distance, double angle, int rays, double length, double sharpness) {
  if (distance >= length) return 0;
  const double step = 2 * pi / rays;
  // Measures from the nearest ray: with four rays, an angle of 100 degrees counts as 10 beside the
  // second one. The sine turns that into a distance from the ray's line.
  const double beside = distance * std::sin(angle - step * std::round(angle / step));
  const double left = 1 - distance / length;
  // `left` falls to 0 at the tip, so a ray grows both fainter and thinner outwards.
  return left * Bell(beside, (0.012 + 0.035 * left) / sharpness);
}

// What a picture is lit by, and how far its middle is from the upper left corner, in pixels.
struct Light {
  double x, y, radius;
  double swell = 1;  // makes the rays longer or shorter
  double turn = 0;   // in radians
};

void Cover(uint8_t* pixel, Color color) {
  const float below = static_cast<float>(pixel[3]) / 255 * (1 - color.a), all = color.a + below;
  // Both are clear here, and the division below would be by zero.
  if (all == 0) return;
  const float parts[] = {color.r, color.g, color.b};
  for (int i = 0; i < 3; ++i) {
    // Colours are stored without their alpha multiplied in, hence the division. White at 0.5 over
    // opaque black gives 128.
    pixel[i] = static_cast<uint8_t>(
        std::lround((parts[i] * 255 * color.a + static_cast<float>(pixel[i]) * below) / all));
  }
  pixel[3] = static_cast<uint8_t>(std::lround(all * 255));
}

void PaintSpark(Picture& picture, const Spark& spark, const Light& at) {
  // Half a step, which puts the short rays midway between the long ones.
  const double between = pi / spark.rays;
  for (int y = 0; y < picture.height; ++y) {
    for (int x = 0; x < picture.width; ++x) {
      const double across = (x + 0.5 - at.x) / at.radius, down = (y + 0.5 - at.y) / at.radius;
      // The quarter turn puts the first ray at the top.
      const double distance = std::hypot(across, down), angle = std::atan2(down, across) + pi / 2 - at.turn;
      double light = 1.1 * Bell(distance, spark.core * at.swell) + 0.30 * Bell(distance, spark.core * 2.6);
      light += Fan(distance, angle, spark.rays, 0.98 * at.swell, spark.sharpness);
      light += 0.8 *
               Fan(distance, angle - between, spark.rays, 0.98 * at.swell * spark.shortRays, spark.sharpness);
      if (spark.ring > 0) light += 0.55 * Bell(distance - spark.ring * at.swell, 0.035);
      // Full up to 0.88 of the radius, half at 0.94 and nothing from 1 on.
      light *= std::clamp((1 - distance) / 0.12, 0.0, 1.0);  // nothing is cut off at its rim
      const float away = static_cast<float>(std::clamp((distance - spark.core) * 1.6, 0.0, 1.0));
      Cover(picture.At(x, y), Mix({}, spark.tail, away).WithAlpha(static_cast<float>(std::min(1.0, light))));
    }
  }
}

// The goods bob on the swell while the spark on them grows and fades once.
void PaintGlitter(const ArtFolder& folder, const std::string& name, const IconPainter& painter,
                  const Icon& goods, const Spark& spark) {
  Picture sheet(glitterSize * glitterFrames, glitterSize);
  PictureData data{.pixelsPerUnit = 60};
  for (int frame = 0; frame < glitterFrames; ++frame) {
    const double phase = 2 * pi * frame / glitterFrames, bob = 1.5 * std::sin(phase);
    Picture cell = Picture::Paint(glitterSize, glitterSize, [&](cairo_t* cairo) {
      // Moved before scaling, so the bob counts in pixels, as it does for the spark below.
      cairo_translate(cairo, 0, bob);
      cairo_scale(cairo, glitterSize / 48.0, glitterSize / 48.0);
      painter.Draw(cairo, goods);
    });
    // The swell goes from 0.1 in frame 0 to 1 in frame 4 and back.
    PaintSpark(
        cell, spark,
        {.x = 64, .y = 32 + bob, .radius = 31, .swell = 0.55 - 0.45 * std::cos(phase), .turn = phase / 8});
    for (int y = 0; y < glitterSize; ++y) {
      std::copy_n(cell.At(0, y), glitterSize * 4, sheet.At(frame * glitterSize, y));
    }
    data.cells.push_back({std::to_string(frame), frame * glitterSize, 0, glitterSize, glitterSize});
  }
  folder.Save("Glitter/" + name, sheet, data);
}

}  // namespace

std::vector<std::function<void()>> SparkJobs(const ArtFolder& folder) {
  const auto recipes = std::make_shared<const SparkRecipes>(folder.Recipe<SparkRecipes>("art/sparks.json"));
  const auto goods = std::make_shared<const IconSheet>(folder.Recipe<IconSheet>("art/icons/glitter.json"));
  const auto painter = std::make_shared<const IconPainter>(folder.Recipe<Palette>("art/palette.json"),
                                                           folder.Recipe<IconParts>("art/icon-parts.json"));
  std::vector<std::function<void()>> jobs;
  for (const auto& entry : recipes->stars) {
    // `entry` refers into the recipes, so the job also holds their shared pointer, which keeps
    // them alive after this function returns. The folder is only referred to and must outlive the
    // jobs.
    jobs.push_back([&folder, recipes, &entry] {
      Picture picture(starSize, starSize);
      PaintSpark(picture, entry.second, {.x = starSize / 2.0, .y = starSize / 2.0, .radius = starSize / 2.0});
      folder.Save("Combat/Fireworks/" + entry.first, picture);
    });
  }
  for (const auto& entry : goods->icons) {
    jobs.push_back([&folder, recipes, goods, painter, &entry] {
      PaintGlitter(folder, entry.first, *painter, entry.second, recipes->glitter);
    });
  }
  return jobs;
}
