#include <memory>

#include "Art.h"
#include "InterfaceSubjects.h"
#include "Piece.h"

namespace {

struct PieceSet {
  std::map<std::string, Piece> pieces;
  std::map<std::string, std::string> copies;  // the same picture under another path
};
JSON_RECORD(PieceSet, pieces, copies)

void PaintPiece(const ArtFolder& folder, const PiecePainter& painter, const std::string& path,
                const Piece& piece) {
  const float scale = piece.pixelsPerUnit;
  PictureData data{.pixelsPerUnit = 100 * scale};
  for (const float side : piece.border) data.border.push_back(side * scale);
  const auto pixels = [scale](float units) { return static_cast<int>(std::lround(units * scale)); };
  const Picture picture = Picture::Paint(pixels(piece.size.x), pixels(piece.size.y), [&](cairo_t* cairo) {
    cairo_scale(cairo, scale, scale);
    painter.Draw(cairo, piece);
  });
  folder.Save(path, picture, data);
}

std::vector<std::function<void()>> PieceJobs(const ArtFolder& folder, const std::string& file) {
  const auto painter = std::make_shared<const PiecePainter>(folder.Recipe<Palette>("art/palette.json"));
  const auto set = std::make_shared<const PieceSet>(folder.Recipe<PieceSet>(file));
  std::vector<std::function<void()>> jobs;
  const auto add = [&](const std::string& path, const std::string& name) {
    jobs.push_back([&folder, file, painter, set, path, name] {
      AtPlace("content/" + file + ": pieces." + name, [&] {
        const auto piece = set->pieces.find(name);
        if (piece == set->pieces.end()) throw std::runtime_error("missing, but copied as " + path);
        PaintPiece(folder, *painter, path, piece->second);
      });
    });
  };
  for (const auto& [path, piece] : set->pieces) add(path, path);
  for (const auto& [path, original] : set->copies) add(path, original);
  return jobs;
}

Subject PieceSubject(const std::string& name) {
  const std::string file = "art/" + name + ".json";
  return {name,
          {"content/art/palette.json", "content/" + file, "tools/art/Drawing.cpp", "tools/art/Paint.cpp",
           "tools/art/Icon.cpp", "tools/art/interface/Piece.cpp"},
          [file](const ArtFolder& folder) { return PieceJobs(folder, file); }};
}

}  // namespace

std::vector<Subject> InterfaceSubjects() {
  return {PieceSubject("windows"),
          PieceSubject("hud"),
          IconSheetSubject("menu"),
          IconSheetSubject("actions"),
          IconSheetSubject("bar-buttons"),
          IconSheetSubject("currencies"),
          IconSheetSubject("emblems"),
          IconSheetSubject("sea-floor"),
          IconSheetSubject("eagle"),
          IconSheetSubject("loading"),
          FontsSubject(),
          LoginPictureSubject(),
          LogoSubject()};
}
