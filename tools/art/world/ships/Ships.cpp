// All ships: one sheet for each look, with 16 headings whole and damaged.
#include <atomic>
#include <memory>

#include "world/WorldSubjects.h"
#include "world/render/Render.h"
#include "world/ships/Fleet.h"

namespace {

// Both conditions of 16 headings in four columns make eight rows, so a sheet measures 512 by 1024.
constexpr int kHeadings = 16, kFrame = 128, kColumns = 4;

struct Sheet {
  std::string path;
  Dress dress;
  Picture picture{kFrame * kColumns, kFrame * 2 * kHeadings / kColumns};
};

// The looks of one hull share the costly half of the work, so they are painted together, one job for each
// heading.
struct Sheets {
  Hull hull;
  std::vector<Sheet> sheets;
  std::atomic<int> framesLeft = 2 * kHeadings;
};

View ShipView() {
  View view;
  view.width = view.height = kFrame;
  // SheetData derives its pivot from the same 63 and 91; change both together.
  view.origin = {63, 91};
  view.scale = 0.91f;
  return view;
}

PictureData SheetData() {
  PictureData data{.pixelsPerUnit = 32, .pivot = {63.0f / kFrame, 1 - 91.0f / kFrame}};
  for (int i = 0; i < 2 * kHeadings; ++i) {
    // Frame 18 is named d2 and lies in column 2 of row 4, at 256, 512. PaintFrame must use the
    // same layout.
    const std::string name = (i < kHeadings ? "" : "d") + std::to_string(i % kHeadings);
    data.cells.push_back({name, i % kColumns * kFrame, i / kColumns * kFrame, kFrame, kFrame});
  }
  return data;
}

void PaintFrame(Sheets& fleet, int frame, const ArtFolder& folder) {
  const float heading = Radians(360.0f / kHeadings * static_cast<float>(frame % kHeadings));
  std::optional<Exposure> exposure;
  for (Sheet& sheet : fleet.sheets) {
    Mesh ship = ShipModel(fleet.hull, sheet.dress, Trim::For(heading), frame >= kHeadings).Build();
    ship.TurnAboutZ(TurnOnGround(heading));
    // The exposure is made from the first look and reused for the others, which share its hull,
    // heading and damage.
    if (!exposure) exposure.emplace(ship, ShipView());
    exposure->Develop(ship).CopyTo(sheet.picture, frame % kColumns * kFrame, frame / kColumns * kFrame);
  }
  // Jobs may end in any order. The atomic countdown reaches zero in just one of them, and that one
  // saves all sheets once every cell is filled.
  if (--fleet.framesLeft > 0) return;
  for (const Sheet& sheet : fleet.sheets) folder.Save(sheet.path, sheet.picture, SheetData());
}

}  // namespace

std::vector<std::function<void()>> ShipJobs(const ArtFolder& folder) {
  std::vector<std::function<void()>> jobs;
  for (const Fleet& fleet : ReadFleets(folder)) {
    auto sheets = std::make_shared<Sheets>(fleet.hull);
    for (const DressedShip& ship : fleet.ships) sheets->sheets.push_back({"Ships/" + ship.name, ship.dress});
    for (int frame = 0; frame < 2 * kHeadings; ++frame) {
      // Each job holds a share of the sheets, which keeps the hull and pictures alive until the
      // last is done. The folder is held by reference and must outlive the jobs.
      jobs.push_back([=, &folder] { PaintFrame(*sheets, frame, folder); });
    }
  }
  return jobs;
}
