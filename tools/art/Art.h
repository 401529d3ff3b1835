// The game's painters. Each subject (ships, window kit, flags, …) is one list of jobs that paint pictures
// from recipes under content/art and save them under the paths by which the game loads them. Jobs run side by
// side and must give the same bytes on every machine: no clock, no unseeded chance, no shared state.
#pragma once

#include <cairo.h>

#include <functional>
#include <string>
#include <vector>

#include "base/Files.h"
#include "engine/PictureData.h"

// Straight (not premultiplied) 8-bit RGBA, rows from the top.
struct Picture {
  int width = 0, height = 0;
  std::vector<uint8_t> rgba;

  Picture() = default;
  Picture(int width_, int height_)
      : width(width_), height(height_), rgba(static_cast<size_t>(width_) * height_ * 4) {}
  uint8_t* At(int x, int y) { return &rgba[(static_cast<size_t>(y) * width + x) * 4]; }
  const uint8_t* At(int x, int y) const { return const_cast<Picture*>(this)->At(x, y); }

  // Draws with Cairo on an empty surface of that size.
  static Picture Paint(int width, int height, const std::function<void(cairo_t*)>& draw);
};

class ArtFolder {
 public:
  ArtFolder(Path source, Path target) : source_(std::move(source)), target_(std::move(target)) {}

  // A recipe, for example Recipe<ShipRecipes>("art/ships.json"). Errors name the file and the place in it.
  template <class Record>
  Record Recipe(const std::string& file) const {
    const auto text = ReadFile(source_ / "content" / file);
    if (!text) throw std::runtime_error("content/" + file + ": missing");
    try {
      return FromJson<Record>(*text, JsonMembersAllowed::KnownOnly);
    } catch (const JsonError& error) {
      throw std::runtime_error("content/" + file + ": " + error.what());
    }
  }

  // "HudV2/Kit/btn" gives btn.png, and btn.json where the data says more than the defaults.
  void Save(const std::string& path, const Picture& picture, const PictureData& data = {}) const;
  void SaveBytes(const std::string& pathWithEnding, std::string_view bytes) const;
  // Removes all that was saved below the path.
  void Clear(const std::string& path) const { std::filesystem::remove_all(target_ / path); }

  // What another subject has saved, for subjects that come last.
  struct Painted {
    Picture picture;
    PictureData data;
  };
  Painted Load(const std::string& path) const;

 private:
  Path source_, target_;
};

// Does the work; errors in it then tell where to look: "content/art/hud.json: pieces.dock: unknown colour …".
template <class Work>
void AtPlace(const std::string& place, const Work& work) {
  try {
    work();
  } catch (const std::runtime_error& error) {
    throw std::runtime_error(place + ": " + error.what());
  }
}

struct Subject {
  std::string name;
  // What its pictures depend on, below the project's folder: files or folders. Unchanged inputs are not
  // painted again.
  std::vector<std::string> inputs;
  std::function<std::vector<std::function<void()>>(const ArtFolder&)> jobs;
  // Put together from the pictures of others.
  bool comesLast = false;
};

// One function for each family of subjects; main() lists them.
std::vector<Subject> WorldSubjects();
std::vector<Subject> InterfaceSubjects();
std::vector<Subject> GoodsSubjects();
std::vector<Subject> SoundSubjects();
