#include "game/loadtest/probes/TrophyRoom.h"

#include "common/content/Catalogues.h"
#include "game/loadtest/probes/Seen.h"
#include "game/progression/TrophyText.h"
#include "ui/UiControl.h"

namespace {

// Below the element, by its name.
Object* Find(const Object* element, std::string_view name, int number = 0) {
  for (const UiRect* rect : element ? element->GetAllBelow<UiRect>() : std::vector<UiRect*>()) {
    if (rect->object().name() == name && number-- == 0) return &rect->object();
  }
  return nullptr;
}

}  // namespace

Object* TrophyRoom::Shelf(std::string_view shelfId) {
  const auto& shelves = Content().trophyShelves;
  const auto place = std::ranges::find(shelves, shelfId, &TrophyShelfDefinition::shelfId) - shelves.begin();
  return Seen::Find("TrophyRoomPanelUI/Shelf", static_cast<size_t>(place));
}

Object* TrophyRoom::Slot(std::string_view shelfId, int slot) {
  return Find(Shelf(shelfId), "Slot", slot);
}

Object* TrophyRoom::Row(const std::string& trophyId) {
  const std::string name = TrophyText::Name(*Content().trophies.Find(trophyId));
  for (Object* row : Seen::All("TrophyRoomPanelUI/Trophies/Row")) {
    if (Seen::Read(row).starts_with(name)) return row;
  }
  return nullptr;
}

Object* TrophyRoom::RaiseButton(const Object* element) {
  return Find(element, "Raise");
}
