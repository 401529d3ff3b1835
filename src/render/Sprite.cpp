#include "render/Sprite.h"

#include <map>
#include <set>

#include "base/Log.h"
#include "engine/PictureData.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "engine/Resources.h"

namespace {

// A picture file with the sprites in it: one under the empty name, or one for each cell.
struct Sheet {
  std::vector<SpritePtr> cells;
  std::map<std::string, SpritePtr, std::less<>> byName;
};

struct Store {
  std::map<std::string, Sheet, std::less<>> sheets;
  std::set<std::string, std::less<>> missed;
  SpritePtr standIn;
};
const ProgramLocal<Store> stores;

std::shared_ptr<const Sprite> MakeSprite(std::string name, const TexturePtr& texture, const PictureData& data,
                                         Rect area) {
  Sprite sprite{std::move(name), texture, area, data.pivot, data.pixelsPerUnit, {}};
  if (data.border.size() == 4)
    sprite.border = {data.border[0], data.border[1], data.border[2], data.border[3]};
  return std::make_shared<const Sprite>(std::move(sprite));
}

PictureData ReadData(std::string_view path) {
  const auto text = Program::Current().resources.Read(fmt::format("{}.json", path));
  const auto data = text ? FromJson<PictureData>(*text) : PictureData();
  if (data.pixelsPerUnit <= 0) throw std::runtime_error("pixelsPerUnit must be above 0");
  return data;
}

std::optional<Path> FindPicture(std::string_view path) {
  const Resources& resources = Program::Current().resources;
  for (const char* ending : {".png", ".jpg"}) {
    if (auto file = resources.Find(std::string(path) + ending)) return file;
  }
  return {};
}

const Sheet* LoadSheet(std::string_view path) {
  Store& store = *stores;
  if (const auto found = store.sheets.find(path); found != store.sheets.end()) return &found->second;
  const auto file = FindPicture(path);
  const TexturePtr texture = file ? Texture::Open(*file) : nullptr;
  if (!texture) return nullptr;
  PictureData data;
  try {
    data = ReadData(path);
  } catch (const std::exception& error) {
    LogWarning("[Sprites] {}.json: {}", path, error.what());
  }
  Sheet sheet;
  const float height = static_cast<float>(texture->height());
  for (const PictureCell& cell : data.cells) {
    const Vec2 corner = {static_cast<float>(cell.x), height - static_cast<float>(cell.y + cell.height)};
    const Rect area =
        Rect::FromSize(corner, {static_cast<float>(cell.width), static_cast<float>(cell.height)});
    sheet.cells.push_back(MakeSprite(fmt::format("{}#{}", path, cell.name), texture, data, area));
    sheet.byName.emplace(cell.name, sheet.cells.back());
  }
  const Rect all = {{}, {static_cast<float>(texture->width()), height}};
  sheet.byName.emplace("", MakeSprite(std::string(path), texture, data, all));
  if (sheet.cells.empty()) sheet.cells.push_back(sheet.byName.at(""));
  return &store.sheets.emplace(path, std::move(sheet)).first->second;
}

SpritePtr Find(std::string_view path) {
  const size_t hash = path.find('#');
  const Sheet* sheet = LoadSheet(path.substr(0, hash));
  if (!sheet) return nullptr;
  const auto found = sheet->byName.find(hash == path.npos ? std::string_view() : path.substr(hash + 1));
  return found == sheet->byName.end() ? nullptr : found->second;
}

void LogOnce(std::string_view path) {
  // All cells of a missing sheet miss the same file.
  if (const auto sheet = path.substr(0, path.find('#')); !LoadSheet(sheet)) path = sheet;
  if (stores->missed.emplace(path).second) LogWarning("[Sprites] there is no picture {}", path);
}

}  // namespace

std::shared_ptr<const Sprite> Sprite::Whole(TexturePtr texture, float pixelsPerUnit, Vec2 pivot) {
  const Rect area = {{}, {static_cast<float>(texture->width()), static_cast<float>(texture->height())}};
  return std::make_shared<const Sprite>(Sprite{{}, std::move(texture), area, pivot, pixelsPerUnit, {}});
}

SpritePtr Sprites::Load(std::string_view path) {
  SpritePtr sprite = Find(path);
  if (!sprite) LogOnce(path);
  return sprite;
}

SpritePtr Sprites::LoadOrStandIn(std::string_view path) {
  if (SpritePtr sprite = Load(path)) return sprite;
  SpritePtr& standIn = stores->standIn;
  if (!standIn)
    standIn = Sprite::Whole(std::make_shared<Texture>(64, 64, std::vector<uint8_t>(64 * 64 * 4, 0x80)));
  return standIn;
}

bool Sprites::Exists(std::string_view path) {
  return Find(path) != nullptr;
}

void Sprites::Put(std::string_view path, TexturePtr texture) {
  const SpritePtr sprite = Sprite::Whole(std::move(texture));
  stores->sheets.insert_or_assign(std::string(path), Sheet{{sprite}, {{"", sprite}}});
}

std::vector<SpritePtr> Sprites::LoadCells(std::string_view path) {
  if (const Sheet* sheet = LoadSheet(path)) return sheet->cells;
  LogOnce(path);
  return {};
}
