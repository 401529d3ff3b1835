#include "game/staff/view/AdminPanelUI.h"
#include "base/Text.h"
#include "common/localization/HudUi.h"
#include "common/windows/RewardMessageUI.h"
#include "engine/InBackground.h"
#include "engine/Process.h"
#include "game/staff/view/ItemImageOverrides.h"

namespace {

struct ItemPicture {
  std::string file, key, bytes;  // without bytes when it cannot be read, or is too large
};

Path AdminSourceFolder() {
  return Program::Current().dataFolder / "item_images";
}

std::vector<ItemPicture> ReadFolder(const Path& folder) {
  std::filesystem::create_directories(folder);
  std::vector<ItemPicture> pictures;
  for (const Path& file : ListFiles(folder)) {
    const std::string ending = ToLower(file.extension().string());
    if (ending != ".png" && ending != ".jpg" && ending != ".jpeg") continue;
    ItemPicture picture{file.filename().string(), file.stem().string(), {}};
    std::error_code refusal;
    if (std::filesystem::file_size(file, refusal) <= ItemImage::MaxImageBytes && !refusal)
      picture.bytes = ReadFile(file).value_or("");
    pictures.push_back(std::move(picture));
  }
  return pictures;
}

}  // namespace

void AdminPanelUI::BuildImages(UiRect& page) {
  Section(page, "Item görselleri", "Item pictures", 12, 146, 400);
  UiLabel& hint = Label("ItemImageLabel", page,
                        Format(HudUi::L("Her görselin adı item adı ya da ID olsun (PNG/JPG, en fazla 512 KB "
                                        "ve 1024 × 1024 piksel). Klasör: {0}",
                                        "Name each picture after the item or its ID (PNG/JPG, at most 512 KB "
                                        "and 1024 × 1024 pixels). Folder: {0}"),
                               AdminSourceFolder().string()),
                        13, UiKit::Sub, {TextSide::Left, TextHeight::Top});
  hint.style.wraps = true;
  hint.style.minSize = 10;
  Box(hint.rect(), 12, 168, -12, 40);
  Button(page, "ItemImageUploadButton", HudUi::L("Görselleri Yükle", "Upload pictures"),
         UiKit::Variant::Primary, {12, 214}, 328, [this] {
           if (!uploading_.IsRunning()) uploading_ = UploadItemImages();
         });
  Button(page, "ItemImageFolderButton", HudUi::L("Klasörü Aç", "Open folder"), UiKit::Variant::Normal,
         {348, 214}, 160, [] {
           std::filesystem::create_directories(AdminSourceFolder());
           OpenFolder(AdminSourceFolder());
         });
  UiTextField& key =
      Field(page, "ItemImageKeyInput", HudUi::L("item adı / ID", "item name / ID"), {12, 260}, 328);
  key.limit = 64;
  Button(page, "ItemImageResetButton", HudUi::L("Orijinale Dön", "Restore"), UiKit::Variant::Normal,
         {348, 260}, 160, [field = Ref(key)] {
           const auto wanted = ItemImage::CleanKey(field->text());
           if (!wanted) return;
           OrderStaff<&AdminSystem::CmdAdminItemImageReset>(*wanted);
           field->Set("");
         });
}

Routine AdminPanelUI::UploadItemImages() {
  const Path folder = AdminSourceFolder();
  const auto reading = InBackground([folder] { return ReadFolder(folder); });
  std::vector<ItemPicture> pictures = co_await reading;
  if (pictures.empty()) {
    RewardMessageUI::Notify(
        Format(HudUi::L("Klasörde PNG/JPG yok: {0}", "No PNG/JPG in the folder: {0}"), folder.string()));
    co_return;
  }
  std::string skipped;
  std::erase_if(pictures, [&skipped](const ItemPicture& picture) {
    const bool isImage = ItemImage::CleanKey(picture.key) && ItemImage::LooksLikeImage(picture.bytes);
    const bool isMeant = isImage && !ItemImageOverrides::GoodsOf(picture.key).empty();
    const char* why = isImage ? " (?)" : " (PNG/JPG ≤512 KB, ≤1024 × 1024)";
    if (!isMeant) skipped += (skipped.empty() ? "" : ", ") + picture.file + why;
    return !isMeant;
  });
  if (!skipped.empty())
    RewardMessageUI::Notify(
        Format(HudUi::L("Eşleşmeyen/geçersiz: {0}", "No match or not valid: {0}"), skipped));
  if (pictures.empty()) co_return;
  RewardMessageUI::Notify(
      Format(HudUi::L("{0} görsel gönderiliyor...", "Sending {0} pictures..."), pictures.size()));

  int stored = 0;
  for (const ItemPicture& picture : pictures) {
    isUploaded_.reset();
    for (int32_t i = 0; i < ItemImagePieces::CountOf(picture.bytes); ++i)
      OrderStaff<&AdminSystem::CmdAdminItemImageChunk>(
          ItemImagePieces::Cut({picture.key, {}}, picture.bytes, i));
    co_await Until{[this] { return isUploaded_.has_value(); }};  // the server takes one after the other
    stored += *isUploaded_;
  }
  if (stored > 0) {
    RewardMessageUI::Notify(Format(HudUi::L("{0} görsel yüklendi — tüm oyunculara gönderildi.",
                                            "{0} pictures uploaded and sent to all players."),
                                   stored));
  }
}
