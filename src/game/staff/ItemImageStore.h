// The server's pictures that administrators have put in the place of goods' own: a file for each in
// <data>/item_images_server. All of them are in memory, because after a restart everybody asks at once.
#pragma once

#include <map>
#include <memory>

#include "engine/Routine.h"
#include "game/staff/ItemImage.h"

class ItemImageStore : public Component {
 public:
  struct Stored : ItemImage {
    std::string picture;
  };

  // Null where there is no sea.
  static ItemImageStore* Instance();

  std::vector<ItemImage> Manifest() const;
  // By the key, whatever its case. Who holds it may send it even after it has been replaced.
  std::shared_ptr<const Stored> Find(std::string_view key) const;
  // Gives why it is refused, or nothing.
  std::string Store(std::string key, std::string picture);
  // False when there is none.
  bool Remove(std::string_view key);

  void OnStart() override;

 private:
  Routine Load();
  Routine DeleteFile(std::string key);
  // Several pictures may come or go at once: clients hear of them together.
  void TellClients();

  std::map<std::string, std::shared_ptr<const Stored>, std::less<>> images_;  // by the key in small letters
  bool isToldSoon_ = false;
};
