// Shows the pictures that administrators have put in the place of goods' own. What this client has not seen
// yet it fetches from the server, one after the other, and keeps in <data>/item_images_cache.
#pragma once

#include <map>
#include <set>

#include "engine/Routine.h"
#include "game/staff/ItemImage.h"
#include "render/Texture.h"

class ItemImageOverrides : public Component {
 public:
  static void AddTo(Scene& sea);
  // Turkish names of the goods that have such a name, or else such an id.
  static std::vector<std::string> GoodsOf(std::string_view key);

  // The goods get their own pictures back.
  void OnDestroy() override;

 private:
  void TakeManifest(const std::vector<ItemImage>& images);
  Routine FetchWhatIsMissing();
  bool IsWanted(const ItemImage& image) const;
  const ItemImage* NextMissing() const;
  void ShowPictures();

  std::vector<ItemImage> wanted_;
  std::set<std::string> tried_;               // hashes
  std::map<std::string, std::string> shown_;  // hashes, by the key in small letters
  ItemImagePieces pieces_;
  Routine fetching_;
};
