#include <gmock/gmock.h>

#include "render/Model.h"
#include "world/models/LiveModel.h"

namespace {

// A hull with a flag on a pole, which turns a quarter and is mirrored at the end of a second. Its tip has a
// lamp; a nod tilts the pole.
void SaveBuoy(const ArtFolder& folder) {
  Mesh buoy;
  buoy.Box({0, 0, 2}, {4, 0, 0}, {0, 2, 0}, {0, 0, 2}, buoy.Plain(0xFF0000));
  const int cloth = buoy.Add({[](const Spot&, Surface& surface) { surface.colour = {1, 1, 1}; }, true});
  buoy.part = 2;
  buoy.Grid(1, 1, cloth, [](float u, float v) { return Vec3{1 + 2 * u, 0, 5 + v}; });
  const std::vector<LightAllRound> light(buoy.points.size());
  const Pose tilted = {{0, 1, 0}, kPi / 2};
  const Rig rig = {
      {{{0, 0, 0}}, {{1, 0, 0}, 1}},
      {{"Wave", {0, 1}, {{}, {{}, {{0, 0, 1}, kPi / 2, -1}}}}, {"Nod", {0, 1}, {{tilted, tilted}, {}}}},
      {{"Lamp", {3, 0, 5}, 2}}};
  LiveModel{buoy, buoy, light, rig, {{-4, -2}, {4, -2}, {4, 2}, {-4, 2}}, 10}.Save(folder, "buoy");
}

TEST(Models, ReachTheGameAsTheyWereBuilt) {
  const TemporaryFolder folder;
  SaveBuoy(ArtFolder(folder.path(), folder.path()));
  const auto model = Model::Read(folder.path() / "buoy.glb");
  // y up, z ahead, x to port, ten times as large.
  EXPECT_EQ(model->bounds.max.y, 60);
  EXPECT_LT(model->bounds.min.y, -20) << "a nod dips the flag";
  EXPECT_LT(model->solidIndices, model->indices.size()) << "cloth has two sides";

  const Vec3 tip = {0, 50, 30};
  EXPECT_EQ(model->Pose("", 0).at(2)(tip), tip);
  EXPECT_EQ(model->Pose("Wave", 2)[2](tip), tip) << "a motion starts over";
  const Vec3 turned = model->Pose("Wave", 0.9999f)[2](tip);
  EXPECT_LT((turned - Vec3{20, 50, 10}).Length(), 0.1f) << turned.x << ' ' << turned.y << ' ' << turned.z;

  const auto nodding = model->Pose("Wave", 0.9999f, {.motion = "Nod", .share = 1});
  const Vec3 lamp = model->Socket("Lamp", nodding).value();
  EXPECT_LT((lamp - Vec3{20, -10, 50}).Length(), 0.1f) << lamp.x << ' ' << lamp.y << ' ' << lamp.z;
  EXPECT_FALSE(model->Socket("Anchor", nodding));
}

TEST(Models, OfDamagedFilesAreRefused) {
  const TemporaryFolder folder;
  SaveBuoy(ArtFolder(folder.path(), folder.path()));
  const std::string whole = ReadFile(folder.path() / "buoy.glb").value();
  const auto readWith = [&](std::string_view text, std::string_view wrong) {
    std::string damaged = whole;
    damaged.replace(damaged.find(text), text.size(), wrong);
    WriteFile(folder.path() / "damaged.glb", damaged);
    return Model::Read(folder.path() / "damaged.glb");
  };
  EXPECT_THROW(readWith("glTF", "text"), std::runtime_error);
  // The places of the corners would be read from the few bytes of the triangles.
  EXPECT_THROW(readWith("\"bufferView\":0", "\"bufferView\":9"), std::runtime_error);
  WriteFile(folder.path() / "damaged.glb", whole.substr(0, whole.size() / 2));
  EXPECT_THROW(Model::Read(folder.path() / "damaged.glb"), std::runtime_error);
}

}  // namespace
