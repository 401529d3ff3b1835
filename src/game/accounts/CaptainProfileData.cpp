#include "game/accounts/CaptainProfileData.h"

EquipmentList ListEquipment(const OrderedMap<std::string, int32_t>& equipment) {
  constexpr size_t kMost = 64;
  EquipmentList list;
  for (const auto& [id, count] : equipment) {
    if (list.ids.size() == kMost) break;
    if (count < 1 || id.empty()) continue;
    list.ids.push_back(id);
    list.counts.push_back(count);
  }
  return list;
}
