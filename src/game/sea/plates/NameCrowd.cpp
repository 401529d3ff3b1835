#include "game/sea/plates/NameCrowd.h"

#include <algorithm>
#include <vector>

#include "common/maps/OwnShip.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "game/combat/Combatant.h"
#include "game/combat/view/PlayerTargeting.h"
#include "game/sea/SeaCameraController.h"
#include "game/sea/plates/Nameplate.h"
#include "game/sea/plates/NameplateStyle.h"
#include "game/sea/ships/ShipDistanceFade.h"
#include "render/Camera.h"
#include "render/Drawable.h"
#include "render/WorldText.h"

namespace {

enum class Rank { Target, Wanted, Other };

struct NamePlace {
  Nameplate* plate;
  std::pair<Rank, float> order;  // with the distance from the own ship
  Rect area;                     // in pixels
};

// Of all that the plate shows, but the line of the bounty: it reaches far over the plates beside it.
Rect AreaOf(const Nameplate& plate, const Drawable* wantedLine, const Camera& camera) {
  Rect area = {{INFINITY, INFINITY}, {-INFINITY, -INFINITY}};
  for (const Drawable* part : plate.object().GetAllBelow<Drawable>()) {
    if (part == wantedLine) continue;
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
  std::vector<NamePlace> places;
  for (Nameplate* plate : scene().All<Nameplate>()) {
    const Object& fighter = *plate->object().parent();
    if (ShipDistanceFade::OpacityOf(fighter) == 0) continue;
    const auto* style = plate->Sibling<NameplateStyle>();
    const WorldText* wantedLine = style ? style->WantedLine() : nullptr;
    const Rect area = AreaOf(*plate, wantedLine, *camera);
    if (!area.Overlaps(camera->PixelView())) continue;
    const bool isTarget =
        (target && &target->object() == &fighter) || SeaCameraController::SpectateTarget() == &fighter;
    const Rank rank = isTarget ? Rank::Target : wantedLine ? Rank::Wanted : Rank::Other;
    places.push_back(
        {plate, {rank, Distance(own->object().position().Flat(), fighter.position().Flat())}, area});
  }
  std::ranges::sort(places, {}, &NamePlace::order);
  // Hundreds of faint names would lie on the ships like a cloud.
  constexpr size_t kCrowd = 40;
  const float faint = places.size() > kCrowd ? 0 : 0.3f;
  for (auto place = places.begin(); place != places.end(); ++place) {
    const bool givesWay = std::any_of(places.begin(), place, [&](const NamePlace& nearer) {
      return nearer.plate->brightness == 1 && nearer.area.Overlaps(place->area);
    });
    place->plate->brightness = givesWay ? faint : 1;
  }
}
