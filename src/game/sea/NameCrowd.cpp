#include "game/sea/NameCrowd.h"

#include <algorithm>
#include <vector>

#include "common/maps/OwnShip.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/combat/Combatant.h"
#include "game/combat/view/PlayerTargeting.h"
#include "game/sea/Nameplate.h"
#include "game/sea/ShipDistanceFade.h"
#include "render/Camera.h"
#include "render/Drawable.h"

namespace {

struct Place {
  Nameplate* plate;
  float distance;  // from the captain
  Rect area;       // in pixels
};

// Of all that the plate shows.
Rect AreaOf(const Nameplate& plate, const Camera& camera) {
  Rect area = {{INFINITY, INFINITY}, {-INFINITY, -INFINITY}};
  for (const Drawable* part : plate.object().GetAllBelow<Drawable>()) {
    const Rect bounds = part->Bounds();
    if (bounds.Width() > 0) area = area.Including(bounds.min).Including(bounds.max);
  }
  return camera.UprightPlacement(plate.object().parent()->position().Flat()).Around(area);
}

}  // namespace

void NameCrowd::OnAfterFrame() {
  constexpr double kInterval = 0.15;
  const double now = Clock::Current().GameTime();
  const auto* own = OfOwnShip<PlayerTargeting>();
  const Camera* camera = Camera::Main();
  if (now < nextLook_ || !own || !camera) return;
  nextLook_ = now + kInterval;

  const Combatant* target = own->CurrentTarget();
  std::vector<Place> places;
  for (Nameplate* plate : scene().All<Nameplate>()) {
    const Object& fighter = *plate->object().parent();
    if (ShipDistanceFade::OpacityOf(fighter) == 0) continue;
    const Rect area = AreaOf(*plate, *camera);
    if (!area.Overlaps(camera->PixelView())) continue;
    const bool isTarget = target && &target->object() == &fighter;
    const float distance = Distance(own->object().position().Flat(), fighter.position().Flat());
    places.push_back({plate, isTarget ? -1 : distance, area});
  }
  std::ranges::sort(places, {}, &Place::distance);
  // Hundreds of faint names would lie on the ships like a cloud.
  constexpr size_t kCrowd = 40;
  const float faint = places.size() > kCrowd ? 0 : 0.3f;
  for (auto place = places.begin(); place != places.end(); ++place) {
    const bool givesWay = std::any_of(places.begin(), place, [&](const Place& nearer) {
      return nearer.plate->brightness == 1 && nearer.area.Overlaps(place->area);
    });
    place->plate->brightness = givesWay ? faint : 1;
  }
}
