// Masts, sails, ropes and flags.
#include "world/ships/ShipModel.h"

namespace {

// Only the offset from the centre is turned, about the vertical, so the centre itself stays put
// and heights are kept.
Vec3 TurnedAround(Vec3 place, Vec3 centre, float angle) {
  return centre + TurnedAboutZ(place - centre, angle);
}

struct SailOfMast {
  float low, high, lowWidth, highWidth;
};

// From the lowest up: the share of the rig's height that each sail takes, and the widths between them.
std::vector<SailOfMast> Split(const SquareSails& sails) {
  // Row n - 1 serves a mast with n sails, and each row in use adds up to 1, so the sails together
  // fill the whole height.
  static constexpr float kHeights[3][3] = {{1}, {0.54f, 0.46f}, {0.41f, 0.35f, 0.24f}};
  static constexpr float kWidths[4] = {1, 0.90f, 0.70f, 0.50f};
  std::vector<SailOfMast> all;
  float low = sails.from;
  // A count above three is treated as three, since the tables end there. With a count of zero the
  // loop never runs and the result is empty.
  for (int i = 0; i < std::min(sails.count, 3); ++i) {
    const float height = sails.height * kHeights[std::min(sails.count, 3) - 1][i];
    // The cloth ends at 93% of its share, which leaves a gap for the next yard. With from 10,
    // height 100, width 40 and three sails, the lowest spans 10 to 48.13 and narrows from 40 to
    // 36.72; the next starts at 51.
    all.push_back(
        {low, low + height * 0.93f, sails.width * kWidths[i], sails.width * kWidths[i + 1] * 1.02f});
    low += height;
  }
  return all;
}

}  // namespace

void ShipModel::AddRigging() {
  if (hull_.bowsprit > 0) mesh_.Tube(Stem() + Vec3{-5, 0, -1}, BowspritEnd(), 1.15f, 0.5f, mast_, 6);
  for (size_t i = 0; i < hull_.masts.size(); ++i) AddMast(i);
  AddJibs();
  AddEnsign();
}

// Heights are measured from the foot at zero, not from the deck; only the visible pole starts at
// the deck. Sails go in through Swinging, which gives them a part of their own, while pole and
// shrouds stay in part 0 and never turn.
void ShipModel::AddMast(size_t number) {
  const Mast& mast = hull_.masts[number];
  const Vec3 foot{hull_.Along(mast.place), 0, 0}, top = foot + Vec3{mast.rake, 0, mast.height};
  const float deck = hull_.DeckAt(mast.place);
  // Damage breaks the second mast in the list, so a ship with a single mast keeps it whole.
  const bool broken = damaged_ && number == 1;
  const float standing = broken ? mast.height * 0.66f : mast.height;

  // Mixing between foot and top keeps the stump on the line of the rake: a mast of 90 ends at 59.4
  // when broken.
  mesh_.Tube(foot + Vec3{0, 0, deck}, Mix(foot, top, standing / mast.height), mast.thickness,
             mast.thickness * 0.5f, mast_, 7);
  Swinging({.pivot = foot, .byBrace = 1}, [&] { AddSquareSails(mast, standing, number); });
  if (mast.foreAndAft != ForeAndAftSail::None) {
    // These shares must equal those passed to swung in AddForeAndAftSail, or the recorded swing
    // would disagree with the angle the sail is built at.
    const float share = mast.foreAndAft == ForeAndAftSail::Gaff ? 1 : 0.8f;
    Swinging({.pivot = foot, .byBoom = share, .bellies = true}, [&] { AddForeAndAftSail(mast, number); });
  }

  const std::vector<SailOfMast> sails = Split(mast.square);
  const float shrouds = sails.size() > 1 ? sails[0].high + 1 : mast.height * 0.72f;
  for (const float board : {-1.0f, 1.0f}) {
    for (int i = 0; i < 3; ++i) {
      // Place runs from 0 at the stern to 1 at the bow, so the three shrouds on each side reach
      // the rail progressively further behind the mast.
      const float place = mast.place - 0.015f - static_cast<float>(i) * 0.028f;
      AddRope(hull_.SideAt(place, hull_.RailAt(place), board), foot + Vec3{0, board * 0.8f, shrouds});
    }
  }
  if (!broken) AddPennant(top, number);
}

void ShipModel::AddSquareSails(const Mast& mast, float standing, size_t number) {
  const std::vector<SailOfMast> sails = Split(mast.square);
  const Vec3 foot{hull_.Along(mast.place), 0, 0};
  const Emblem emblem = dress_.emblem;
  // This comparison depends on the order of the enumerators: whatever stands at or after Border is
  // painted on every sail.
  const bool onEverySail = emblem == Emblem::Stripes || emblem >= Emblem::Border;
  for (size_t i = 0; i < sails.size(); ++i) {
    const SailOfMast& sail = sails[i];
    if (sail.high > standing) continue;  // went overboard with the top
    // Other emblems go on one sail, the middle one of three, otherwise the lowest. If that sail is
    // gone, the emblem does not move to another.
    const bool carries = onEverySail || i == (sails.size() > 2 ? 1u : 0u);
    // The foot is shifted by the rake at the sail's top: with rake -4, height 80 and a top at 40
    // it moves by -2. Three numbers are set aside for each mast, so no two sails share one.
    AddSquareSail(foot + Vec3{mast.rake * sail.high / mast.height, 0, 0}, sail.low, sail.high, sail.lowWidth,
                  sail.highWidth, static_cast<int>(number * 3 + i), carries ? emblem : Emblem::None);
  }
  if (sails.size() > 1) {
    const Vec3 crowsNest = foot + Vec3{-0.2f, 0, sails[0].high + 1.6f};
    mesh_.Tube(crowsNest, crowsNest + Vec3{0, 0, 1.1f}, 2.9f, 3.3f, yard_, 8);
  }
}

void ShipModel::AddSquareSail(Vec3 foot, float low, float high, float lowWidth, float highWidth, int number,
                              Emblem emblem) {
  const float height = high - low, width = (lowWidth + highWidth) / 2, belly = width * 0.26f + height * 0.20f;
  const float emblemSize = emblem == Emblem::Stripes ? 1 : 1.12f * height / width;
  const int cloth =
      mesh_.Add(SailCloth(dress_.cloth, {width, height, 31 + number, emblem, emblemSize}, wear()));
  // Yards are braced slightly unevenly, by up to 15% more than the trim. Sails 0, 1 and 2 turn by
  // 1, 1.05 and 1.10 times the brace.
  const float turn = trim_.brace * (1 + 0.05f * static_cast<float>(number % 4));

  // Here u runs from one side edge to the other and v from the yard down to the foot. The points
  // are computed unturned and only then turned about the foot.
  mesh_.Grid(14, 12, cloth, [&](float u, float v) {
    const float across = 2 * u - 1;
    const float halfWidth = Mix(highWidth, lowWidth, v) * 0.5f * (1 - 0.07f * Sin(v * kPi));
    // Fullest below the middle, flat at the edges; the foot is arched up.
    const float full = Power(Sin(kPi * Power(v, 0.82f) * 0.94f + 0.05f), 0.9f) *
                       Power(1 - Power(std::fabs(across), 2.6f), 0.8f);
    // The fourth power keeps the arch near the foot: the middle rises by 13% of the height at the
    // bottom but by under 1% halfway up.
    const float up = Mix(high, low, v) + (1 - across * across) * height * 0.13f * v * v * v * v;
    return GridPoint(TurnedAround(foot + Vec3{1.7f + belly * full, across * halfWidth, up}, foot, turn),
                     across, v);
  });
  // The yard reaches 54% of the sail's top width to each side, so it sticks out past the cloth,
  // and it takes the same turn as the sail.
  const auto yardEnd = [&](float side) {
    return TurnedAround(foot + Vec3{1.5f, side * highWidth * 0.54f, high + 0.3f}, foot, turn);
  };
  const Vec3 middle = (yardEnd(-1) + yardEnd(1)) * 0.5f;
  for (const float side : {-1.0f, 1.0f}) mesh_.Tube(yardEnd(side), middle, 0.5f, 0.95f, yard_, 6);
}

void ShipModel::AddForeAndAftSail(const Mast& mast, size_t number) {
  const Vec3 foot{hull_.Along(mast.place), 0, 0};
  const float deck = hull_.DeckAt(mast.place);
  const bool alone = hull_.masts.size() == 1;
  // Gives a corner relative to the mast's foot, already swung by the given share of the boom
  // angle. Corners that must stay at the mast are built without it.
  const auto swung = [&](float x, float y, float z, float share) {
    return TurnedAround(foot + Vec3{x, y, z}, foot, trim_.boom * share);
  };

  switch (mast.foreAndAft) {
    case ForeAndAftSail::None:
      return;
    case ForeAndAftSail::Gaff: {
      const float reach = hull_.length * (alone ? 0.46f : 0.24f),
                  jaws = mast.height * (alone ? 0.66f : 0.60f);
      // Throat and tack lie close to the mast and do not swing; only peak and clew do. For a lone
      // mast on a hull of length 100 the reach is 46 and the clew lies 49.3 behind the foot.
      const Vec3 throat = foot + Vec3{-1, 0, jaws}, tack = foot + Vec3{-1, 0, deck + 6};
      const Vec3 peak = swung(-1 - reach * 0.80f, 0, jaws + mast.height * 0.27f, 1);
      const Vec3 clew = swung(-1 - reach * 1.05f, 0, deck + 7.5f, 1);
      AddFourCornered(throat, peak, clew, tack, 3.5f, 78, alone ? dress_.emblem : Emblem::None, false);
      mesh_.Tube(throat, peak, 0.75f, 0.45f, yard_, 6);
      mesh_.Tube(tack, clew, 0.85f, 0.5f, yard_, 6);
      return;
    }
    case ForeAndAftSail::Lateen: {
      const float reach = mast.height * 0.62f;
      const Vec3 low = swung(reach * 0.62f, 0.8f, deck + 7, 0.8f),
                 high = swung(-reach * 0.62f, 0.8f, mast.height * 1.02f, 0.8f);
      const Vec3 clew = swung(-reach * 0.85f, 0.8f, deck + 6, 0.8f), middle = (low + high) * 0.5f;
      // The tack is set almost on the yard's low end, so the four-cornered grid closes to a nearly
      // three-cornered sail.
      AddFourCornered(low, high, clew, low + Vec3{-0.5f, 0, -0.5f}, 4, 56, Emblem::None, false);
      mesh_.Tube(low, middle, 0.5f, 0.9f, yard_, 6);
      mesh_.Tube(middle, high, 0.9f, 0.4f, yard_, 6);
      return;
    }
    case ForeAndAftSail::Battened: {  // a fifth of it stands before the mast
      // With a mast of 50 the reach is 28, and the foot runs from 7.28 before the mast to 27.44
      // behind it.
      const float reach = mast.height * 0.56f, boom = deck + 6;
      const Vec3 throat = swung(reach * 0.24f, 0.9f, mast.height * 0.80f, 0.8f);
      const Vec3 peak = swung(-reach * 0.52f, 0.9f, mast.height * 1.02f, 0.8f);
      const Vec3 clew = swung(-reach * 0.98f, 0.9f, boom + 3, 0.8f),
                 tack = swung(reach * 0.26f, 0.9f, boom, 0.8f);
      AddFourCornered(throat, peak, clew, tack, 3, 42 + static_cast<int>(number), Emblem::None, true);
      mesh_.Tube(throat, peak, 0.8f, 0.6f, yard_, 6);
      mesh_.Tube(tack, clew, 0.8f, 0.6f, yard_, 6);
      return;
    }
  }
}

void ShipModel::AddFourCornered(Vec3 throat, Vec3 peak, Vec3 clew, Vec3 tack, float belly, int seed,
                                Emblem emblem, bool battened) {
  // The width is the length of the averaged top and foot edges: parallel edges of 20 and 30 give
  // 25, plus 2. The height is taken along the throat-tack edge alone.
  const float width = (peak - throat + clew - tack).Length() * 0.5f + 2,
              height = (tack - throat).Length() + 2;
  const int cloth = mesh_.Add(SailCloth(dress_.cloth, {width, height, seed, emblem, 0.5f, battened}, wear()));
  mesh_.Grid(12, 12, cloth, [&](float u, float v) {
    Vec3 at = Mix(Mix(throat, peak, u), Mix(tack, clew, u), v);
    // The bulge is zero along the throat-tack and peak-clew edges and greatest about 42% of the
    // way between them. The top and foot keep about a third of it. The sign of lee picks the side.
    at.y += trim_.lee * belly * Sin(kPi * Power(u, 0.8f)) * Sin(kPi * (0.1f + 0.8f * v));
    return GridPoint(at, 2 * u - 1, v);
  });
}

// Between the foremast and the bowsprit.
void ShipModel::AddJibs() {
  // The last mast in the list is the foremost. The list must not be empty, even for a ship without
  // jibs.
  const Mast& mast = hull_.masts.back();
  const Vec3 foot{hull_.Along(mast.place), 0, 0}, end = BowspritEnd();
  for (int i = 0; i < hull_.jibs; ++i) {
    // The outermost jib comes first: out is 1, then 0.58, then 0.16, which moves each further jib
    // inward along the bowsprit.
    const float number = static_cast<float>(i), out = 1 - number * 0.42f;
    const Vec3 tack = Mix(Stem() + Vec3{1, 0, 1}, end, out * 0.95f) + Vec3{0, 0, 0.8f};
    const Vec3 head =
        foot + Vec3{1.5f + (end.x - foot.x) * 0.14f * out, 0, mast.height * (0.86f - number * 0.2f)};
    const Vec3 sheet =
        foot + Vec3{4.5f + (hull_.jibs > 1 ? 5 * out : 0), 0, hull_.RailAt(mast.place) + 4 + number};
    // The sheet swings about the tack; the sail as a whole then turns about its stay.
    const Vec3 stay = Normalized(head - tack);
    // The cross product with the unit stay gives the sheet's distance from it. A sheet 20 from the
    // tack but 10 from the stay gives 2, so the smaller radius is made up for by twice the angle.
    const float reach = (sheet - tack).Length() / Cross(sheet - tack, stay).Length();
    Swinging({.pivot = tack, .axis = stay, .byBoom = 0.45f * reach, .bellies = true}, [&] {
      AddFourCornered(head, head + Vec3{0.2f, 0, 0}, TurnedAround(sheet, tack, trim_.boom * 0.45f), tack,
                      3.2f, 91 + i, Emblem::None, false);
    });
    AddRope(head, tack, 0.22f);
    AddRope(foot + Vec3{0, 0, mast.height * (0.92f - number * 0.2f)}, head, 0.22f);
  }
}

void ShipModel::AddRope(Vec3 from, Vec3 to, float thickness) {
  mesh_.Tube(from, to, thickness, thickness, rope_, 3, Mesh::Ends::Open);
}

// The colours are captured by value because the paint runs long after this call. The stripe covers
// the middle 34%; equal colours give a plain flag.
int ShipModel::FlagCloth(Rgb field, Rgb stripe) {
  return mesh_.Add({[=](const Spot& at, Surface& surface) {
                      surface.colour = std::fabs(at.v - 0.5f) < 0.17f ? stripe : field;
                      surface.sheer = 0.3f;
                    },
                    true});
}

void ShipModel::AddEnsign() {
  const Vec3 foot{hull_.SideAt(0, hull_.RailAt(0), 1).x, 0, hull_.RailAt(0)}, top = foot + Vec3{-3.5f, 0, 13};
  mesh_.Tube(foot, top, 0.5f, 0.35f, mast_, 5);
  const int flag = FlagCloth(ToLight(dress_.cloth.lit), ToLight(dress_.cloth.emblem));
  Swinging({.pivot = top, .byBrace = 0.8f}, [&] {
    mesh_.Grid(10, 4, flag, [&](float u, float v) {
      // The wave is multiplied by u, so the edge at the staff stays fixed while the free end
      // flutters and sags.
      return top +
             TurnedAboutZ({-u * 11, 1.5f * Sin(u * 5.5f) * u, -v * 7.5f - u * 1.8f}, trim_.brace * 0.8f);
    });
  });
}

void ShipModel::AddPennant(Vec3 top, size_t number) {
  // Half the count, rounded down, picks the main mast: index 1 of two or three, index 0 of one.
  const bool main = number == hull_.masts.size() / 2;
  const bool isLong = hull_.streamers;
  const Rgb colour = ToLight(main && !isLong ? dress_.cloth.lit : dress_.cloth.emblem);
  // Streamers triple the length, from 10 to 30 on the main mast and from 6 to 18 on the others.
  const float length = (main ? 10.0f : 6.0f) * (isLong ? 3 : 1), breadth = isLong ? 5 : 3.4f,
              waves = isLong ? 12 : 6;
  Swinging({.pivot = top, .byBrace = 0.6f}, [&] {
    mesh_.Grid(isLong ? 20 : 8, 2, FlagCloth(colour, colour), [&](float u, float v) {
      const float width = breadth * (1 - u * 0.85f), sway = isLong ? 2.2f * Sin(u * 9) * u : 0;
      return top + TurnedAboutZ(
                       {-u * length, 1.3f * Sin(u * waves) * u, (v - 0.5f) * width - 1.2f - u * 0.8f + sway},
                       trim_.brace * 0.6f);
    });
  });
}
