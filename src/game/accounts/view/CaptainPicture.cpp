#include "game/accounts/view/CaptainPicture.h"

#include "base/Crypto.h"
#include "base/Format.h"
#include "base/Log.h"
#include "common/localization/HudUi.h"
#include "common/maps/OwnShip.h"
#include "common/windows/RewardMessageUI.h"
#include "engine/InBackground.h"
#include "engine/Preferences.h"
#include "engine/Scene.h"
#include "game/accounts/PlayerShipProfileOnline.h"
#include "game/accounts/view/PiratePortraits.h"
#include "game/accounts/view/RuntimePathInputUI.h"

namespace {

std::string KeyFor(const char* what) {
  const auto* profile = OfOwnShip<PlayerShipProfileOnline>();
  return what + std::to_string(profile ? profile->accountId.Get() : 0);
}
std::string FaceKey() {
  return KeyFor("ProfilePortrait_");
}
std::string PhotoKey() {
  return KeyFor("ProfileImage_");
}
int32_t ChosenFace() {
  return Program::Current().preferences.GetInt(FaceKey(), -1);
}

constexpr size_t kMostBytes = 500 << 10;

// Null for what is no picture, or too large.
TexturePtr Decode(std::string_view picture) {
  constexpr int kMostPixels = 512;
  const auto size = picture.size() <= kMostBytes ? Texture::SizeOf(picture) : std::nullopt;
  return size && size->x <= kMostPixels && size->y <= kMostPixels ? Texture::Decode(picture) : nullptr;
}

struct Photo {
  bool isThere = false;
  std::string text;  // as the preferences keep it
  TexturePtr texture;
};

Photo Open(const Path& file) {
  std::error_code refusal;
  Photo photo{.isThere = std::filesystem::is_regular_file(file, refusal)};
  if (!photo.isThere || std::filesystem::file_size(file, refusal) > kMostBytes) return photo;
  try {
    const std::string picture = ReadFile(file).value_or("");
    photo.text = ToBase64(picture);
    photo.texture = Decode(picture);
  } catch (const std::exception& error) {
    LogWarning("[CaptainPicture] {}", error.what());
  }
  return photo;
}

}  // namespace

CaptainPicture& CaptainPicture::AddTo(UiRect& frame) {
  UiImage& image = UiKit::Img("Face", frame);
  image.keepsAspect = true;
  image.rect().Stretch(5, 5, 5, 5);
  return image.object().Add<CaptainPicture>();
}

void CaptainPicture::Refresh() {
  auto& image = *Sibling<UiImage>();
  if (const int32_t face = ChosenFace(); face >= 0) {
    image.sprite = PiratePortraits::Get(face);
  } else if (!Program::Current().preferences.Has(PhotoKey())) {
    image.sprite = PiratePortraits::Unknown();
  } else if (photo_) {
    image.sprite = photo_;
  } else if (!reading_.IsRunning()) {
    reading_ = ReadPhoto();
  }
}

Routine CaptainPicture::ReadPhoto() {
  const auto reading = InBackground([text = Program::Current().preferences.GetText(PhotoKey())] {
    const auto picture = FromBase64(text);
    return picture ? Decode(*picture) : nullptr;
  });
  const TexturePtr texture = co_await reading;
  if (!texture) LogError("[CaptainPicture] The photo of this account is damaged: choose another one");
  if (!photo_) photo_ = texture ? Sprite::Whole(texture) : PiratePortraits::Unknown();
}

void CaptainPicture::Choose() {
  PortraitPickerWindow::OpenWindow(ChosenFace(), [self = Ref(*this)](int32_t face) {
    if (self) self->Take(face);
  });
}

void CaptainPicture::Take(int32_t face) {
  if (face != PortraitPickerWindow::OwnPhoto) {
    Program::Current().preferences.SetInt(FaceKey(), face);
    Program::Current().preferences.Delete(PhotoKey());
    photo_ = nullptr;
    return;
  }
  scene().First<RuntimePathInputUI>()->Show([self = Ref(*this)](const std::string& path) {
    if (self && !path.empty()) self->TakePhoto(path);
  });
}

Routine CaptainPicture::TakePhoto(Path file) {
  const auto opening = InBackground([file] { return Open(file); });
  const Photo photo = co_await opening;
  if (!photo.isThere) {
    RewardMessageUI::Notify(
        Format(HudUi::L("Böyle bir dosya yok: {0}", "There is no such file: {0}"), file.string()));
  } else if (!photo.texture) {
    RewardMessageUI::Notify(
        HudUi::L("Bu dosya olmadı: en fazla 500 KB ve 512 × 512 piksel bir JPG ya da PNG seç.",
                 "This file won't do: choose a JPG or PNG of at most 500 KB and 512 × 512 pixels."));
  } else {
    photo_ = Sprite::Whole(photo.texture);
    Program::Current().preferences.SetText(PhotoKey(), photo.text);
    Program::Current().preferences.Delete(FaceKey());
  }
}
