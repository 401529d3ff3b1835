// All ships: one sheet for each look, with 16 headings whole and damaged.
#include <atomic>
#include <memory>

#include "world/WorldSubjects.h"
#include "world/render/Render.h"
#include "world/ships/ShipModel.h"

namespace {

constexpr int kHeadings = 16, kFrame = 128, kColumns = 4;

// A country's ship: three bands on its sails, or `first` as an emblem on `middle`.
struct FlagColours {
  Color first, middle, last;
  Emblem pattern = Emblem::BandsAcross;
  std::optional<Color> hull;  // else `first`
};
JSON_RECORD(FlagColours, first, middle, last, pattern, hull)

struct ShipLook {
  int32_t number = 0;  // the skin's id, or the enemy's row in the table of names
  std::string name, hull, timber, cloth;
  Emblem emblem = Emblem::None;
  std::optional<Color> gilding;
  std::optional<FlagColours> flag;  // dresses the ship in place of timber, cloth and emblem
};
JSON_RECORD(ShipLook, number, name, hull, timber, cloth, emblem, gilding, flag)

struct ShipRecipes {
  std::map<std::string, Timber> timbers;
  std::map<std::string, Cloth> cloths;
  std::vector<ShipLook> skins, enemies;
};
JSON_RECORD(ShipRecipes, timbers, cloths, skins, enemies)

Dress FlagDress(const FlagColours& flag) {
  const auto dyed = [](Color colour) { return Mix(colour, Color::Hex(0xFBE9C6), 0.15f); };
  const Color planks = dyed(flag.hull.value_or(flag.first)), sail = dyed(flag.middle);
  return {.timber = {Color::Hex(0x3C2620), planks, Color::Hex(0xF0E6CC), planks},
          .cloth = {sail, Mix(sail, Color::Hex(0x4A5A80), 0.35f), dyed(flag.first), dyed(flag.last), {}},
          .emblem = flag.pattern,
          .gilding = {}};
}

struct Sheet {
  std::string path;
  Dress dress;
  Picture picture{kFrame * kColumns, kFrame * 2 * kHeadings / kColumns};
};

// The looks of one hull share the costly half of the work, so they are painted together, one job for each
// heading.
struct Fleet {
  Hull hull;
  std::vector<Sheet> sheets;
  std::atomic<int> framesLeft = 2 * kHeadings;
};

View ShipView() {
  View view;
  view.width = view.height = kFrame;
  view.origin = {63, 91};
  view.scale = 0.91f;
  return view;
}

PictureData SheetData() {
  PictureData data{.pixelsPerUnit = 32, .pivot = {63.0f / kFrame, 1 - 91.0f / kFrame}};
  for (int i = 0; i < 2 * kHeadings; ++i) {
    const std::string name = (i < kHeadings ? "" : "d") + std::to_string(i % kHeadings);
    data.cells.push_back({name, i % kColumns * kFrame, i / kColumns * kFrame, kFrame, kFrame});
  }
  return data;
}

void PaintFrame(Fleet& fleet, int frame, const ArtFolder& folder) {
  const float heading = Radians(360.0f / kHeadings * static_cast<float>(frame % kHeadings));
  std::optional<Exposure> exposure;
  for (Sheet& sheet : fleet.sheets) {
    Mesh ship = ShipModel(fleet.hull, sheet.dress, heading, frame >= kHeadings).Build();
    ship.TurnAboutZ(TurnOnGround(heading));
    if (!exposure) exposure.emplace(ship, ShipView());
    exposure->Develop(ship).CopyTo(sheet.picture, frame % kColumns * kFrame, frame / kColumns * kFrame);
  }
  if (--fleet.framesLeft > 0) return;
  for (const Sheet& sheet : fleet.sheets) folder.Save(sheet.path, sheet.picture, SheetData());
}

}  // namespace

std::vector<std::function<void()>> ShipJobs(const ArtFolder& folder) {
  const auto hulls = folder.Recipe<std::map<std::string, Hull>>("art/hulls.json");
  const auto recipes = folder.Recipe<ShipRecipes>("art/ships.json");

  std::map<std::string, std::shared_ptr<Fleet>> fleets;
  const auto add = [&](const std::string& list, const std::string& path, const std::vector<ShipLook>& looks) {
    for (size_t i = 0; i < looks.size(); ++i) {
      const ShipLook& look = looks[i];
      const std::string place = "content/art/ships.json: " + list + "[" + std::to_string(i) + "]";
      const Hull& hull = Named(hulls, look.hull, place + ".hull");
      Dress dress = look.flag ? FlagDress(*look.flag)
                              : Dress{Named(recipes.timbers, look.timber, place + ".timber"),
                                      Named(recipes.cloths, look.cloth, place + ".cloth"),
                                      look.emblem,
                                      {}};
      dress.gilding = look.gilding;
      auto& fleet = fleets[look.hull];
      if (!fleet) fleet = std::make_shared<Fleet>(hull);
      fleet->sheets.push_back({path + std::to_string(look.number), dress});
    }
  };
  add("skins", "Ships/skin_", recipes.skins);
  add("enemies", "Ships/npc_", recipes.enemies);

  // The largest fleets first, so that no core is left alone with one at the end.
  std::vector<std::shared_ptr<Fleet>> order;
  for (const auto& [name, fleet] : fleets) order.push_back(fleet);
  std::stable_sort(order.begin(), order.end(),
                   [](const auto& a, const auto& b) { return a->sheets.size() > b->sheets.size(); });
  std::vector<std::function<void()>> jobs;
  for (const auto& fleet : order) {
    for (int frame = 0; frame < 2 * kHeadings; ++frame) {
      jobs.push_back([=, &folder] { PaintFrame(*fleet, frame, folder); });
    }
  }
  return jobs;
}
