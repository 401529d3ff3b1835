// Builds a ship of wood, iron and cloth from a hull and a dress.
#pragma once

#include "world/ships/Cloth.h"
#include "world/ships/Hull.h"

// The colours of the planking, from the keel up.
struct Timber {
  Color bottom, side, gunBand, top;
};
JSON_RECORD(Timber, bottom, side, gunBand, top)

struct Dress {
  Timber timber;
  Cloth cloth;
  Emblem emblem = Emblem::None;
  std::optional<Color> gilding;  // in place of the hull's own rail and gilding
};

// How the sails stand. At rest yards lie square and booms amidships.
struct Trim {
  float brace = 0;  // turn of the yards
  float boom = 0;   // swing of the fore-and-aft sails
  float lee = 1;    // the side they belly to

  // For an angle on the screen, counter-clockwise from the right: the sails always show their faces.
  static Trim For(float heading);
};

// A part that turns with the trim, about an axis through a point.
struct Swing {
  Vec3 pivot, axis = {0, 0, 1};
  float byBrace = 0, byBoom = 0;
  bool bellies = false;

  float AngleAt(Trim trim) const { return byBrace * trim.brace + byBoom * trim.boom; }
};

class ShipModel {
 public:
  // The hull must outlive the mesh, whose planking asks it for its lines.
  ShipModel(const Hull& hull, const Dress& dress, Trim trim, bool damaged, float detail = 1);

  Mesh Build();
  // Part n of the mesh turns by swings()[n - 1].
  const std::vector<Swing>& swings() const { return swings_; }

 private:
  // Hull: Planking.cpp
  void AddHull();
  void AddSides();
  void AddStern();
  void AddDeck();
  void AddRails();
  void AddGuns();
  void AddShell();
  void AddIronBow();
  void AddFigurehead();
  void AddLanterns();

  // Masts and sails: Rigging.cpp
  void AddRigging();
  void AddMast(size_t number);
  void AddSquareSails(const Mast& mast, float standing, size_t number);
  void AddSquareSail(Vec3 foot, float low, float high, float lowWidth, float highWidth, int number,
                     Emblem emblem);
  void AddForeAndAftSail(const Mast& mast, size_t number);
  void AddFourCornered(Vec3 throat, Vec3 peak, Vec3 clew, Vec3 tack, float belly, int seed, Emblem emblem,
                       bool battened);
  void AddJibs();
  void AddRope(Vec3 from, Vec3 to, float thickness = 0.2f);
  void AddEnsign();
  void AddPennant(Vec3 top, size_t number);
  int FlagCloth(Rgb field, Rgb stripe);
  // What `add` adds turns so.
  template <class Add>
  void Swinging(Swing swing, const Add& add) {
    swings_.push_back(swing);
    mesh_.part = static_cast<int>(swings_.size());
    add();
    mesh_.part = 0;
  }

  void AddSnowOrGlow();

  Vec3 Stem() const;  // where the rail ends at the bow
  Vec3 BowspritEnd() const { return Stem() + Vec3{hull_.bowsprit, 0, hull_.bowspritRise}; }
  Wear wear() const { return damaged_ ? Wear::ShotThrough : hull_.phantom ? Wear::Ghostly : Wear::Whole; }

  const Hull& hull_;
  const Dress& dress_;
  bool damaged_;
  Trim trim_;
  Mesh mesh_;
  std::vector<Swing> swings_;
  int rope_ = 0, mast_ = 0, yard_ = 0, gilding_ = 0, rail_ = 0, inside_ = 0;
};
