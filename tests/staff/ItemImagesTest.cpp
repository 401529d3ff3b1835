#include <gmock/gmock.h>

#include "StaffOrders.h"
#include "game/staff/ItemImageStore.h"
#include "render/Picture.h"
#include "render/Sprite.h"

using testing::HasSubstr;
using testing::StartsWith;

namespace {

struct ItemImages : StaffOrders {
  std::string Upload(const std::string& key, const std::string& picture) {
    answer.clear();
    In(deniz, [&] {
      for (int32_t i = 0; i < ItemImagePieces::CountOf(picture); ++i) {
        OfOwnShip<Staff>()->ToServer<&Staff::CmdAdminItemImageChunk>(
            ItemImagePieces::Cut({key, {}}, picture, i));
      }
    });
    world.Run(5s);
    return answer;
  }
  std::string Icon() {
    return In(ali, [] { return Content().ammunition.Find("iron")->icon; });
  }
  std::vector<ItemImage> Stored() {
    return In(world.server(), [] { return ItemImageStore::Instance()->Manifest(); });
  }

  // Noise, so that it travels in many pieces.
  static std::string Painted(int side) {
    std::vector<uint8_t> pixels(static_cast<size_t>(side * side * 4));
    for (uint8_t& each : pixels) each = static_cast<uint8_t>(Random::Current().Whole(0, 256));
    return EncodePng(Texture(side, side, std::move(pixels), {}));
  }
};

}  // namespace

TEST_F(ItemImages, AreSeenByAllUntilTheyAreTakenBack) {
  const std::string picture = Painted(100), other = Painted(20), own = Icon();
  ASSERT_GT(ItemImagePieces::CountOf(picture), 4);
  // One that was taken back before he could ask for it.
  In(ali, [] { Staff::Heard().images.Raise(std::vector<ItemImage>{{"gülle", std::string(16, 'a')}}); });
  world.Run(1s);
  EXPECT_EQ(Upload("gülle", picture), "");
  const std::string shown = Icon();
  EXPECT_THAT(shown, StartsWith("ItemImages/"));
  EXPECT_TRUE(In(ali, [&] { return Sprites::Exists(shown); }));

  EXPECT_EQ(Upload("Gülle", other), "") << "the same goods in other letters";
  EXPECT_NE(Icon(), shown);
  In(world.server(), [this] {
    world.server().files.FlushPendingWrites(10s);
    ItemImageStore::Instance()->object().Destroy();
    world.server().scene.Add("Store").Add<ItemImageStore>();  // as after a restart
  });
  world.Run(5s);
  ASSERT_EQ(Stored().size(), 1U);
  EXPECT_EQ(Stored()[0].key, "Gülle");
  EXPECT_EQ(Stored()[0].hash, ItemImage::Hash(other));

  EXPECT_THAT(Order<&Staff::CmdAdminItemImageReset>("GÜLLE"), HasSubstr("GÜLLE"));
  world.Run(5s);
  EXPECT_EQ(Icon(), own);
}

TEST_F(ItemImages, AreListedOnlyTwiceInASecond) {
  int lists = 0;
  world.Run(1s);
  In(ali, [&] {
    Staff::Heard().images.SubscribeForever([&lists](const auto&) { ++lists; });
    for (int i = 0; i < 30; ++i) OfOwnShip<Staff>()->ToServer<&Staff::CmdRequestItemImageManifest>();
  });
  world.Run(1s);
  EXPECT_EQ(lists, 2);
}

TEST_F(ItemImages, DoNoHarm) {
  std::string huge = Painted(2);
  huge[17] = 1;  // 65,538 pixels wide, as the file says
  // These two show a careless reader a small size, and whoever decodes them another one.
  std::string png = Painted(2), jpeg({'\xFF', '\xD8', '\xFF', '\xFF', '\xE0', '\0'});
  png.insert(8, std::string("\0\0\0\10abCd\0\0\0\1\0\0\0\1crc.", 20));
  jpeg.append(0xE000 - 2, ' ').append("\xFF\xC0\0\x11\x08\0\x10\0\x10", 9);
  const struct {
    std::string key, picture, refusal;
  } cases[] = {{"../iron", Painted(2), "bad name"},
               {"iron", "<svg/>", "not a PNG/JPG"},
               {"iron", huge, "not a PNG/JPG"},
               {"iron", png, "not a PNG/JPG"},
               {"iron", jpeg, "not a PNG/JPG"},
               {"iron", Painted(2) + std::string(ItemImage::MaxImageBytes, ' '), "bad chunk"}};
  for (const auto& [key, picture, refusal] : cases) EXPECT_THAT(Upload(key, picture), HasSubstr(refusal));
  EXPECT_TRUE(Stored().empty());
}
