#include "game/staff/ItemImageStore.h"

#include "base/AtomicFileUtility.h"
#include "base/Format.h"
#include "base/Log.h"
#include "base/Text.h"
#include "engine/InBackground.h"
#include "engine/Scene.h"
#include "game/staff/AdminSystem.h"
#include "net/Network.h"

namespace {

constexpr std::string_view kEnding = ".img";

Path Folder() {
  return Program::Current().dataFolder / "item_images_server";
}

Path FileOf(std::string_view key) {
  return Folder() / (std::string(key) + std::string(kEnding));
}

using Stored = ItemImageStore::Stored;

std::shared_ptr<const Stored> Make(std::string key, std::string picture) {
  const std::string hash = ItemImage::Hash(picture);
  return std::make_shared<const Stored>(Stored{{std::move(key), hash}, std::move(picture)});
}

void Write(const std::shared_ptr<const Stored>& image) {
  Program::Current().files.WriteAtomicAsync(FileOf(image->key), [image] { return image->picture; });
}

}  // namespace

ItemImageStore* ItemImageStore::Instance() {
  return Scene::Current().First<ItemImageStore>();
}

void ItemImageStore::OnStart() {
  if (Network::Current().IsServer() && !Program::Current().dataFolder.empty()) Load();
}

Routine ItemImageStore::Load() {
  const auto reading = InBackground([&files = Program::Current().files, folder = Folder()] {
    std::vector<std::shared_ptr<const Stored>> found;
    for (const Path& file : files.FilesIn(folder)) {
      const auto picture = file.extension() == kEnding ? files.ReadAllTextOrBackup(file) : std::nullopt;
      const auto key = ItemImage::CleanKey(file.stem().string());
      if (picture && key && ItemImage::LooksLikeImage(*picture)) found.push_back(Make(*key, *picture));
    }
    return found;
  });
  try {
    for (auto& image : co_await reading) {
      const std::string name = ToLower(image->key);
      images_.try_emplace(name, std::move(image));  // what has come meanwhile is newer
    }
  } catch (const std::exception& error) {
    LogWarning("[ItemImages] sunucu klasörü okunamadı: {}", error.what());
  }
  if (!images_.empty()) TellClients();
}

std::vector<ItemImage> ItemImageStore::Manifest() const {
  std::vector<ItemImage> manifest;
  for (const auto& [name, image] : images_) manifest.push_back(*image);
  return manifest;
}

std::shared_ptr<const Stored> ItemImageStore::Find(std::string_view key) const {
  const auto found = images_.find(ToLower(key));
  return found == images_.end() ? nullptr : found->second;
}

std::string ItemImageStore::Store(std::string key, std::string picture) {
  const auto before = Find(key);
  if (!ItemImage::LooksLikeImage(picture)) {
    return Format("not a PNG/JPG of at most {0} KB and {1} × {1} pixels", ItemImage::MaxImageBytes >> 10,
                  ItemImage::MaxSide);
  }
  if (!before && images_.size() >= ItemImage::MaxOverrides)
    return Format("too many images ({0})", ItemImage::MaxOverrides);
  const auto image = Make(std::move(key), std::move(picture));
  images_[ToLower(image->key)] = image;
  Write(image);
  if (before && before->key != image->key) DeleteFile(before->key);  // the same key in other letters
  TellClients();
  return {};
}

bool ItemImageStore::Remove(std::string_view key) {
  const auto image = Find(key);
  if (!image) return false;
  images_.erase(ToLower(key));
  DeleteFile(image->key);
  TellClients();
  return true;
}

Routine ItemImageStore::DeleteFile(std::string key) {
  const auto deleting = InBackground([&files = Program::Current().files, file = FileOf(key)] {
    // First comes what takes its place.
    if (files.FlushPendingWrites(std::chrono::seconds(30))) files.DeleteWithBackup(file);
  });
  co_await deleting;
  if (const auto image = Find(key); image && image->key == key) Write(image);  // it has come back meanwhile
}

void ItemImageStore::TellClients() {
  constexpr double kSeconds = 2;
  if (std::exchange(isToldSoon_, true)) return;
  After(kSeconds, [this] {
    isToldSoon_ = false;
    for (const auto& connection : Network::Current().connections()) {
      auto* ship = connection->player();
      if (auto* captain = ship ? ship->object().Get<AdminSystem>() : nullptr)
        captain->ToOwner<&AdminSystem::TargetItemImageManifest>(Manifest());
    }
  });
}
