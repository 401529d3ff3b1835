#include "game/staff/view/ItemImageOverrides.h"

#include "base/Log.h"
#include "base/Text.h"
#include "common/content/Catalogues.h"
#include "common/windows/KitWindow.h"
#include "engine/InBackground.h"
#include "engine/ProgramLocal.h"
#include "engine/Scene.h"
#include "game/economy/LiveMarket.h"
#include "game/staff/view/StaffDesk.h"
#include "render/Sprite.h"

namespace {

constexpr std::string_view kPath = "ItemImages/";

// What an icon was before, by its goods: the file of their catalogue, and their id.
const ProgramLocal<std::map<std::string, std::string>> ownIcons;

struct PicturedGoods {
  std::string name, id, place;
  std::string& icon;
};

template <class Do>
void ForAllGoods(Do act) {
  const auto each = [&act](auto&... catalogues) {
    const auto all = [&act](auto& catalogue) {
      for (size_t i = 0; i < catalogue.Size(); ++i) {
        auto& record = catalogue[i];
        const std::string id = fmt::format("{}", catalogue.IdOf(record));
        std::string name;
        if constexpr (requires { record.displayName; })
          name = record.displayName;
        else
          name = record.rankName;
        act(PicturedGoods{std::move(name), id, catalogue.File() + "/" + id, record.icon});
      }
    };
    (all(catalogues), ...);
  };
  Catalogues& all = Content();
  each(all.items, all.ammunition, all.cannons, all.sails, all.pirates, all.harpoons, all.market,
       all.blackMarket, all.vipMarket, all.decks, all.auction, all.ranks, all.battleRanks, all.quests,
       all.trophies, all.coinPackages, all.premiums, all.starterPacks);
}

// Null when it is not there, or is damaged: then it is fetched.
TexturePtr ReadCached(const Path& file, const std::string& hash) {
  try {
    const auto picture = ReadFile(file);
    return picture && ItemImage::Hash(*picture) == hash ? Texture::Decode(*picture) : nullptr;
  } catch (const std::exception&) {
    return nullptr;
  }
}

// What has just come is no more to be trusted than any other file from elsewhere.
TexturePtr Keep(const Path& file, const std::string& hash, const std::string& picture) {
  if (!ItemImage::LooksLikeImage(picture) || ItemImage::Hash(picture) != hash) return nullptr;
  try {
    std::filesystem::create_directories(file.parent_path());
    WriteFile(file, picture);
  } catch (const std::exception& error) {
    LogWarning("[ItemImages] {}", error.what());  // it is fetched again next time
  }
  return Texture::Decode(picture);
}

}  // namespace

void ItemImageOverrides::AddTo(Scene& sea) {
  auto& images = sea.Add("ItemImages").Add<ItemImageOverrides>();
  AdminSystem::Answers& heard = AdminSystem::Heard();
  heard.images.Subscribe(images, [&images](const auto& manifest) { images.TakeManifest(manifest); });
  heard.imagePiece.Subscribe(images, [&images](const auto& piece) { images.pieces_.Add(piece); });
  LiveMarket::Changed().Subscribe(images, [&images] {  // it has put back the market's own pictures
    if (!images.shown_.empty()) images.ShowPictures();
  });
}

void ItemImageOverrides::OnDestroy() {
  if (!std::exchange(shown_, {}).empty()) ShowPictures();
}

void ItemImageOverrides::TakeManifest(const std::vector<ItemImage>& images) {
  wanted_.clear();
  std::set<std::string> names;
  for (const ItemImage& image : images) {
    if (!ItemImage::CleanKey(image.key) || !ItemImage::IsHash(image.hash)) continue;
    wanted_.push_back(image);
    names.insert(ToLower(image.key));
  }
  if (std::erase_if(shown_, [&names](const auto& each) { return !names.contains(each.first); }) > 0)
    ShowPictures();
  if (!fetching_.IsRunning()) fetching_ = FetchWhatIsMissing();
}

bool ItemImageOverrides::IsWanted(const ItemImage& image) const {
  return std::ranges::count(wanted_, image.hash, &ItemImage::hash) > 0;
}

const ItemImage* ItemImageOverrides::NextMissing() const {
  for (const ItemImage& image : wanted_) {
    const auto shown = shown_.find(ToLower(image.key));
    if ((shown == shown_.end() || shown->second != image.hash) && !tried_.contains(image.hash)) return &image;
  }
  return nullptr;
}

Routine ItemImageOverrides::FetchWhatIsMissing() {
  while (const ItemImage* next = NextMissing()) {
    const ItemImage image = *next;
    const Path file = Program::Current().dataFolder / "item_images_cache" / (image.hash + ".img");
    const auto reading = InBackground([file, hash = image.hash] { return ReadCached(file, hash); });
    TexturePtr texture = co_await reading;
    if (!texture) {
      pieces_ = {};
      OrderStaff<&AdminSystem::CmdRequestItemImage>(image.key);
      co_await Until{[this, &image] { return pieces_.IsWhole() || !IsWanted(image); }};
      const auto keeping = InBackground(
          [file, hash = image.hash, picture = pieces_.Take()] { return Keep(file, hash, picture); });
      texture = co_await keeping;
    }
    if (!IsWanted(image)) continue;  // administrators have taken it back meanwhile
    if (!texture) {
      tried_.insert(image.hash);
      continue;
    }
    Sprites::Put(std::string(kPath) + image.hash, texture);
    shown_[ToLower(image.key)] = image.hash;
    ShowPictures();
  }
}

void ItemImageOverrides::ShowPictures() {
  std::set<std::string> named;  // keys that are the name of goods: no id counts then
  ForAllGoods([&](const PicturedGoods& goods) {
    if (const auto own = ownIcons->find(goods.place); own != ownIcons->end() && goods.icon.starts_with(kPath))
      goods.icon = own->second;
    if (const std::string name = ToLower(goods.name); shown_.contains(name)) named.insert(name);
  });
  ForAllGoods([&](const PicturedGoods& goods) {
    const std::string id = ToLower(goods.id);
    auto found = shown_.find(ToLower(goods.name));
    if (found == shown_.end() && !named.contains(id)) found = shown_.find(id);
    if (found == shown_.end()) return;
    ownIcons->insert_or_assign(goods.place, goods.icon);
    goods.icon = std::string(kPath) + found->second;
  });
  KitWindow::BuildAnew();
}

std::vector<std::string> ItemImageOverrides::GoodsOf(std::string_view key) {
  std::vector<std::string> named, numbered;
  ForAllGoods([&](const PicturedGoods& goods) {
    if (EqualIgnoreCase(goods.name, key)) named.push_back(goods.name);
    if (EqualIgnoreCase(goods.id, key)) numbered.push_back(goods.name);
  });
  return named.empty() ? numbered : named;
}
