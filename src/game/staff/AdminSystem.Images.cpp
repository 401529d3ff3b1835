#include "game/staff/AdminSystem.h"
#include "base/Random.h"
#include "engine/Program.h"
#include "game/staff/ItemImageStore.h"
#include "game/staff/StaffGate.h"

// ---- From an administrator

void AdminSystem::CmdAdminItemImageChunk(ItemImagePieces::Piece piece) {
  const auto key = ItemImage::CleanKey(piece.key);
  if (!key || !upload_.Add(piece)) return FinishUpload(piece.key, key ? "bad chunk" : "bad name");
  if (!upload_.IsWhole()) return;
  FinishUpload(*key, ItemImageStore::Instance()->Store(*key, upload_.Take()));
}

void AdminSystem::FinishUpload(const std::string& key, const std::string& refusal) {
  const Deed deed{"item_image", 0, refusal.empty() ? key : key + " ERROR " + refusal};
  StaffGate::Run(*this, CommandRule::Administrators, deed, [&] {
    if (!refusal.empty()) Answer(Format("{0}: yüklenemedi ({1}).", key, refusal));
    ToOwner<&AdminSystem::TargetItemImageUploaded>(refusal.empty());
  });
}

void AdminSystem::CmdAdminItemImageReset(std::string key) {
  Answer(Format(ItemImageStore::Instance()->Remove(key) ? "{0}: orijinal görsele dönüldü."
                                                        : "{0}: değiştirilmiş bir görsel yok.",
                key));
}

// ---- To every captain. What a slow line cannot take would end it, so a client asks for one after the other,
// and each comes piece by piece

void AdminSystem::OnOwnerStart() {
  if (Program::Current().showsInterface) ToServer<&AdminSystem::CmdRequestItemImageManifest>();
}

void AdminSystem::CmdRequestItemImageManifest() {
  if (const auto* store = ItemImageStore::Instance())
    ToOwner<&AdminSystem::TargetItemImageManifest>(store->Manifest());
}

void AdminSystem::CmdRequestItemImage(std::string key) {
  constexpr float kBetweenPieces = 0.125f;  // 64 KiB a second
  const auto* store = ItemImageStore::Instance();
  const auto image = store ? store->Find(key) : nullptr;
  CancelTimer(sending_);
  if (!image) return;
  // All ask at once when there is a new one, and shall not be served in the same frames.
  const double start = Random::Current().Range(0, kBetweenPieces);
  sending_ = Every(start, kBetweenPieces, [this, image, index = 0]() mutable {
    ToOwner<&AdminSystem::TargetItemImageChunk>(ItemImagePieces::Cut(*image, image->picture, index++));
    if (index == ItemImagePieces::CountOf(image->picture)) CancelTimer(sending_);
  });
}
