// The body of the ship. Heights of its texture are measured from the sheer line, so that planks, gun bands
// and ports follow it.
#include "world/render/Grain.h"
#include "world/ships/ShipModel.h"

namespace {

constexpr float kBelowWater = -6;                     // where the planking begins
constexpr float kFirstGun = 0.15f, kGunDeck = 0.70f;  // shares of the length

float GunSpacing(const Hull& hull) {
  // A hull with no guns in a row would otherwise divide by zero.
  return hull.length * kGunDeck / static_cast<float>(std::max(1, hull.guns.inRow));
}

// Black patches and a few embers, on damaged ships only.
Rgb Scorched(Rgb colour, float u, float v, bool damaged) {
  if (!damaged) return colour;
  static const Rgb kEmber = Light(0xFF7A28) * 1.4f, kSoot = Light(0x17110F);
  // Soot is at its full strength from 0.60 and embers need 0.645, so they glow only inside full
  // soot. Callers shift u and v, so that sides, stern and deck do not burn in the same pattern.
  const float burnt = RoughGrain(u * 0.06f + 3.7f, v * 0.09f + 1, 0, 3);
  if (burnt > 0.645f && RoughGrain(u * 0.3f + 1, v * 0.3f, 4, 2) > 0.64f) return kEmber;
  return Mix(colour, kSoot, SmoothStep(0.50f, 0.60f, burnt) * 0.93f);
}

}  // namespace

// The parts hand each other no positions. They meet because they take their points from the hull's
// own functions.
void ShipModel::AddHull() {
  AddSides();
  AddStern();
  AddDeck();
  AddRails();
  AddGuns();
  if (hull_.shell > 0) AddShell();
  AddFigurehead();
  AddLanterns();
}

void ShipModel::AddSides() {
  const Rgb bottom = ToLight(dress_.timber.bottom), side = ToLight(dress_.timber.side),
            band = ToLight(dress_.timber.gunBand), top = ToLight(dress_.timber.top), wale = Light(0x2A1C1A),
            port = Light(hull_.phantom ? 0x5FF0C4 : 0x140E12), iron = Light(0x5C6E80),
            edge = ToLight(dress_.gilding.value_or(hull_.fittings.gilding));
  const float spacing = GunSpacing(hull_), firstGun = hull_.length * kFirstGun;
  // Just above the wale of the highest row, which ends 2.2 over its guns: two rows from 5, spaced
  // 6.4, give 13.65.
  const float topBegins =
      hull_.guns.lowest + static_cast<float>(hull_.guns.rows - 1) * hull_.guns.spacing + 2.25f;

  // u runs along the ship, v up from the sheer line.
  const int planking = mesh_.Add({[=, &hull = hull_, damaged = damaged_](const Spot& at, Surface& surface) {
    // The painter refers to hull_ and holds no copy, so that hull must live until the painting is
    // done.
    const float u = at.u, v = at.v;
    Rgb colour = v < hull.guns.lowest - 2.6f ? bottom : side;
    // Ports repeat along u without end, so this stops them at both ends. The margin keeps the end
    // ports of odd rows whole, as these are centred on the limits.
    const bool besideGuns =
        u > firstGun - spacing * 0.4f && u < firstGun + hull.length * kGunDeck + spacing * 0.4f;
    for (int row = 0; row < hull.guns.rows; ++row) {
      const float height = v - hull.guns.lowest - static_cast<float>(row) * hull.guns.spacing;
      if (std::fabs(height) < 1.65f) {
        colour = band;
      } else if (std::fabs(height) < 2.2f) {
        colour = wale;
      }
      // Must agree with AddGuns: even rows start half a spacing later. For a length of 80 and six
      // guns the first port lies at 16.7 in row 0 and at 12 in row 1.
      const float shift = (row & 1) ? 0 : spacing / 2;
      if (!besideGuns || ToLine(u - firstGun + shift, spacing) > 1.3f) continue;
      if (std::fabs(height) < 1.3f) {
        colour = port;
        surface.glow = hull.phantom ? 1 : 0;
      } else if (height > 0 && height < 2.2f) {
        colour = band;  // its lid, folded up
      }
    }
    const float place = Clamp01(u / hull.length), rail = hull.RailAt(place) - hull.SheerAt(place);
    if (v > topBegins) colour = top;
    if (v > rail - 0.9f) colour = edge;
    const float plank = static_cast<float>(Floor(v / 1.7f));
    colour = colour * (0.86f + 0.14f * SmoothStep(0.05f, 0.35f, ToLine(v, 1.7f))) *
             (0.92f + 0.16f * Grain(u * 0.35f, plank * 7.1f));
    // Plates cover bands and ports painted before, but leave the edge of the rail; wetness and
    // soot still go on top.
    if (hull.icebreaker && place > 0.66f && v < rail - 0.9f) {  // plates of iron
      const bool seam = ToLine(u, 6) < 0.35f || ToLine(v, 5) < 0.35f;
      colour = iron * (seam ? 0.55f : 0.9f + 0.3f * Grain(u * 0.5f, v * 0.5f));
    }
    // Measured from the water and not by v, so the wet strip stays level while the planks rise
    // with the sheer.
    if (at.place.z < 1.4f) colour = colour * 0.62f;  // wet
    surface.colour = Scorched(colour, u, v, damaged);
    surface.shine = 0.05f;
    surface.polish = 18;
  }});
  for (const float board : {-1.0f, 1.0f}) {
    // The two sides are mirror images, so the order of the corners turns over and the outward face
    // changes with it.
    mesh_.Grid(96, 14, planking, board > 0 ? Facing::Back : Facing::Front, [&](float u, float v) {
      const float height = Mix(kBelowWater, hull_.RailAt(u), v);
      return GridPoint(hull_.SideAt(u, height, board), u * hull_.length, height - hull_.SheerAt(u));
    });
  }
}

void ShipModel::AddStern() {
  const Rgb bottom = ToLight(dress_.timber.bottom), side = ToLight(dress_.timber.side),
            window = Light(0xFFC766), edge = ToLight(dress_.gilding.value_or(hull_.fittings.gilding));
  const float rail = hull_.RailAt(0), halfWidth = hull_.beam * 0.5f * hull_.sternWidth;
  const int rowsOfWindows = !hull_.sternWindows ? 0 : rail > 18 ? 2 : 1;

  const int wall = mesh_.Add({[=, &hull = hull_, damaged = damaged_](const Spot& at, Surface& surface) {
    const float across = at.u, height = at.v;
    Rgb colour = side;
    for (int row = 0; row < rowsOfWindows; ++row) {
      const float off = height - (rail - 5.2f - static_cast<float>(row) * 6.2f);
      if (std::fabs(off) < 2.6f) {
        colour = edge * 0.8f;
        // The shift of half a spacing puts a post on the middle line and windows at 2.1, 6.3 and
        // so on to either side.
        if (ToLine(across + 2.1f, 4.2f) < 1.45f && std::fabs(off) < 1.75f &&
            std::fabs(across) < halfWidth - 2.5f) {
          colour = window;
          surface.glow = damaged ? 0.14f : 0.7f;
        }
      }
      if (std::fabs(off - 3.1f) < 0.5f) colour = edge;
    }
    // These come after the windows, so that bottom, rail and corners cover whatever reaches into
    // them.
    if (height < hull.guns.lowest - 2.2f) colour = bottom;
    if (height > rail - 1.5f) colour = edge;
    if (std::fabs(across) > halfWidth * 0.93f) colour = edge * 0.85f;
    surface.colour = Scorched(colour, across + 60, height, damaged);
  }});
  mesh_.Grid(12, 12, wall, Facing::Back, [&](float u, float v) {
    const float height = Mix(kBelowWater, rail, v);
    // The wall spans from one stern end of the planking to the other, so it follows their rake and
    // narrowing.
    const Vec3 corner = hull_.SideAt(0, height, 1);
    const float across = Mix(-corner.y, corner.y, u);
    return GridPoint({corner.x, across, height}, across, height);
  });
}

void ShipModel::AddDeck() {
  const Rgb planks = ToLight(hull_.fittings.deck), step = ToLight(hull_.fittings.inside),
            hatch = Light(0x3A2A22);
  const int deck = mesh_.Add({[=, &hull = hull_, damaged = damaged_](const Spot& at, Surface& surface) {
    const float place = at.u / hull.length, plank = static_cast<float>(Floor(at.v / 2));
    Rgb colour = step;
    // Parts that face upwards are planked; steeper ones, as where a raised deck begins, keep the
    // colour of the step.
    if (at.normal.z > 0.6f) {
      colour = planks * (0.8f + 0.2f * SmoothStep(0.05f, 0.4f, ToLine(at.v, 2))) *
               (0.9f + 0.2f * Grain(at.u * 0.2f, plank * 3));
      const bool ahead = place > 0.55f && place<0.60f, amidships = place> 0.39f && place < 0.46f;
      if (std::fabs(at.v) < hull.beam * 0.13f && (amidships || ahead)) colour = hatch;
    }
    surface.colour = Scorched(colour, at.u + 31, at.v + 9, damaged);
  }});
  mesh_.Grid(110, 8, deck, [&](float u, float v) {
    const float place = Mix(0.006f, 0.985f, u), height = hull_.DeckAt(place), across = 2 * v - 1;
    // Kept 0.7 inside the planking so the deck does not show through it; near the bow, where less
    // is left, it narrows to a line and does not cross over.
    const Vec3 edge = hull_.SideAt(place, height, 1);
    return GridPoint({edge.x, across * std::max(0.0f, edge.y - 0.7f), height}, u * hull_.length,
                     across * hull_.beam * 0.5f);
  });
}

void ShipModel::AddRails() {
  for (const float board : {-1.0f, 1.0f}) {
    mesh_.Grid(96, 2, inside_, board < 0 ? Facing::Back : Facing::Front, [&](float u, float v) {
      const float rail = hull_.RailAt(u);
      Vec3 at = hull_.SideAt(u, Mix(rail - hull_.bulwark - 0.4f, rail, v), board);
      // Sets the inner face 0.9 inwards, giving the bulwark its thickness, but never past the
      // middle line, where the boards meet at the bow.
      at.y -= board * std::min(std::fabs(at.y), 0.9f);
      return at;
    });
    const int pieces = mesh_.Detailed(60);
    Vec3 last;
    for (int i = 0; i <= pieces; ++i) {
      const float place = static_cast<float>(i) / static_cast<float>(pieces);
      Vec3 next = hull_.SideAt(place, hull_.RailAt(place), board);
      next.y -= board * 0.4f;
      if (i > 0) mesh_.Tube(last, next, 0.72f, 0.72f, rail_, 5, Mesh::Ends::Open);
      last = next;
    }
  }
  const Vec3 port = hull_.SideAt(0, hull_.RailAt(0), 1), starboard = hull_.SideAt(0, hull_.RailAt(0), -1);
  const Vec3 deck = hull_.SideAt(0, hull_.DeckAt(0), 1);
  mesh_.Tube(port, starboard, 1, 1, rail_, 6);
  // The inside of the stern, 0.8 ahead of the planking, from the deck up to the rail.
  mesh_.Grid(2, 2, inside_, [&](float u, float v) {
    return Vec3{Mix(deck.x, port.x, v) + 0.8f, Mix(-port.y, port.y, u), Mix(deck.z, port.z, v)};
  });
}

void ShipModel::AddGuns() {
  const int iron = mesh_.Plain(0x24222C, 0.5f);
  const float spacing = GunSpacing(hull_), first = hull_.length * kFirstGun;
  for (int row = 0; row < hull_.guns.rows; ++row) {
    // Odd rows have one gun more, as they also stand on both ends of the gun deck: for a length of
    // 80 and six guns, at 12 and 68.
    for (int i = 0; i < hull_.guns.inRow + (row & 1); ++i) {
      const float along = first + (static_cast<float>(i) + ((row & 1) ? 0 : 0.5f)) * spacing,
                  place = along / hull_.length;
      const float height =
          hull_.guns.lowest + static_cast<float>(row) * hull_.guns.spacing + hull_.SheerAt(place);
      for (const float board : {-1.0f, 1.0f}) {
        const Vec3 muzzle = hull_.SideAt(place, height, board);
        mesh_.Tube(muzzle, muzzle + Vec3{0, board * 1.5f, 0.2f}, 0.8f, 0.7f, iron, 6);
      }
    }
  }
}

// Iron plates over the whole deck, with spikes against boarders.
void ShipModel::AddShell() {
  const Rgb plate = ToLight(dress_.timber.top), rivet = ToLight(dress_.timber.gunBand);
  const int plates = mesh_.Add({[=](const Spot& at, Surface& surface) {
    const float row = static_cast<float>(Floor(at.v / 5)), shift = (Floor(at.v / 5) & 1) ? 0.5f : 0;
    // The distance is at most 0.5, in the middle of a plate, so above 0.40 lies its rivet.
    const float toSeam = std::min(ToLine(at.u / 6 + shift, 1), ToLine(at.v / 5 - row, 1));
    surface.colour = toSeam > 0.40f ? rivet : Mix(plate * 0.45f, plate, SmoothStep(0.04f, 0.16f, toSeam));
    surface.shine = 0.2f;
  }});
  mesh_.Grid(60, 16, plates, [&](float u, float v) {
    const float place = Mix(0.06f, 0.93f, u), across = 2 * v - 1;
    const Vec3 edge = hull_.SideAt(place, hull_.RailAt(place), 1);
    // A half circle across, let down to the rail at both ends.
    const float arch = std::sqrt(std::max(0.0f, 1 - across * across)) * SmoothStep(0, 0.07f, u) *
                       SmoothStep(0, 0.08f, 1 - u);
    return GridPoint({edge.x, across * (edge.y + 0.8f), edge.z + hull_.shell * arch}, u * hull_.length,
                     across * hull_.beam * 0.5f);
  });
  // Spikes stand from 0.13 to 0.85, where the arch has its full height, so the roots can leave out
  // its tapering. They are sunk by 0.5 into the plates.
  for (int i = 0; i < 9; ++i) {
    const float place = 0.13f + static_cast<float>(i) * 0.09f;
    const Vec3 edge = hull_.SideAt(place, hull_.RailAt(place), 1);
    for (const float across : {-0.55f, 0.0f, 0.55f}) {
      const Vec3 root{edge.x, across * edge.y, edge.z + hull_.shell * std::sqrt(1 - across * across) - 0.5f};
      mesh_.Tube(root, root + Vec3{0, across * 2.2f, 3.6f}, 0.9f, 0.05f, gilding_, 5, Mesh::Ends::Open);
    }
  }
}

// A ram, ribs that hold it, and the ice that has frozen to the waterline.
void ShipModel::AddIronBow() {
  const int iron = mesh_.Plain(0x56667A, 0.7f), ice = mesh_.Plain(0x9FE4FF, 0.5f, 0.1f);
  for (int i = 0; i < 4; ++i) {
    const float place = 0.97f - static_cast<float>(i) * 0.07f;
    for (const float board : {-1.0f, 1.0f}) {
      mesh_.Tube(hull_.SideAt(place, 1, board), hull_.SideAt(place, hull_.RailAt(place) - 1, board), 1.6f,
                 1.3f, iron, 6);
    }
  }
  // At place 1 the hull has no width, so the nose lies on the middle line whatever the side.
  const Vec3 nose = hull_.SideAt(1, 4, 1), tip = nose + Vec3{20, 0, 5};
  mesh_.Tube(nose + Vec3{-9, 0, 2}, tip, 8, 0.6f, iron, 12);
  for (int i = 0; i < 4; ++i) {  // a saw on top
    // Each tooth is rooted 1 lower against the line from nose to tip than the one before, as the
    // ram tapers.
    const Vec3 root =
        Mix(nose, tip, 0.05f + 0.22f * static_cast<float>(i)) + Vec3{0, 0, 4 - static_cast<float>(i)};
    mesh_.Tube(root, root + Vec3{3, 0, 8}, 2.4f, 0.1f, iron, 5, Mesh::Ends::Open);
  }
  constexpr int kShards = 15;
  for (int i = 0; i < kShards; ++i) {
    const float place = 0.06f + 0.9f * static_cast<float>(i) / kShards;
    for (const float board : {-1.0f, 1.0f}) {
      // Different keys for the two sides, so the ice is not mirrored.
      const float size = 0.8f + 0.9f * Chance(i, board > 0 ? 1 : 2);
      const Vec3 root = hull_.SideAt(place, 0, board);
      // Larger shards lean further aft: size 0.8 shifts the tip by -0.2, size 1.7 by -3.8.
      mesh_.Tube(root, root + Vec3{3 - 4 * size, board * 4 * size, 7 * size}, 3 * size, 0.1f, ice, 5,
                 Mesh::Ends::Open);
    }
  }
}

void ShipModel::AddFigurehead() {
  const Vec3 stem = Stem();
  mesh_.Tube(stem + Vec3{-2, 0, -4}, stem + Vec3{4.5f, 0, -0.5f}, 1.6f, 0.9f, gilding_, 7);
  // The hull's figurehead value scales this ball only; the bracket beneath keeps its size.
  mesh_.Ball(stem + Vec3{5.2f, 0, 0.6f}, Vec3{1.7f, 1.3f, 1.9f} * hull_.figurehead, gilding_, 6);
}

void ShipModel::AddLanterns() {
  const int light = mesh_.Plain(hull_.phantom ? 0x8FFBD8 : 0xFFD98A, 0, 1.1f);
  for (int i = 0; i < hull_.lanterns; ++i) {
    // A single lantern stands in the middle, as the spread would divide by zero; three stand at
    // -1, 0 and 1.
    const float across =
        hull_.lanterns == 1 ? 0 : 2 * static_cast<float>(i) / static_cast<float>(hull_.lanterns - 1) - 1;
    Vec3 foot = hull_.SideAt(0, hull_.RailAt(0), 1);
    foot = {foot.x - 1.2f, across * hull_.beam * 0.24f, foot.z};
    mesh_.Tube(foot, foot + Vec3{-0.8f, 0, 2.4f}, 0.4f, 0.4f, gilding_, 5);
    mesh_.Ball(foot + Vec3{-1, 0, 3.8f}, {1.35f, 1.35f, 1.8f}, light, 6);
    mesh_.Ball(foot + Vec3{-1, 0, 5.7f}, {0.9f, 0.9f, 0.6f}, gilding_, 5);
  }
}
