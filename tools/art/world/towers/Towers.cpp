// The guard towers of islands that can be conquered: three tiers, whole and as a wreck.
#include "world/WorldSubjects.h"
#include "world/masonry/Mason.h"
#include "world/render/Render.h"

namespace {

constexpr int kFrame = 128;

void PaintTower(int tier, const Stonework& colours, const ArtFolder& folder) {
  View view;
  view.origin = {64, 100};
  view.scale = 1.26f;
  view.ink = 0.5f;
  view.inkStep = 4;
  view.foam = view.foamHeight = 0;  // it stands on land
  view.clipAtWater = false;

  Picture sheet(2 * kFrame, kFrame);
  // Both conditions go side by side into one sheet of 256 by 128, the whole tower on the left.
  for (const Condition condition : {Condition::Whole, Condition::Ruined}) {
    const bool ruined = condition == Condition::Ruined;
    Mesh tower;
    Mason(tower, colours, condition, 3 + tier).Tower({}, tier);
    Exposure(tower, view).Develop(tower).CopyTo(sheet, ruined ? kFrame : 0, 0);
  }
  // Scale and pivot are derived from the view, so they follow when it changes: 24 * 1.26 gives
  // 30.24 pixels per unit, and the origin at 100 of 128 gives a pivot height of 0.21875.
  folder.Save("Towers/tower_" + std::to_string(tier), sheet,
              {.pixelsPerUnit = 24 * view.scale,
               .pivot = {0.5f, 1 - view.origin.y / kFrame},
               .cells = {{"whole", 0, 0, kFrame, kFrame}, {"wreck", kFrame, 0, kFrame, kFrame}}});
}

}  // namespace

std::vector<std::function<void()>> TowerJobs(const ArtFolder& folder) {
  std::vector<std::function<void()>> jobs;
  for (int tier = 0; tier < 3; ++tier) {
    // The recipe is read here, while the list is built, and each job owns its copy. The folder is
    // only referenced and must outlive the jobs.
    jobs.push_back([=, &folder, colours = folder.Recipe<Stonework>("art/towers.json")] {
      PaintTower(tier, colours, folder);
    });
  }
  return jobs;
}
