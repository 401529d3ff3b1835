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

class ShipModel {
 public:
  // The hull must outlive the mesh, whose planking asks it for its lines.
  // `heading` is the angle on the screen, counter-clockwise from the right. The sails depend on it: yards are
  // braced so that they always show their faces.
  ShipModel(const Hull& hull, const Dress& dress, float heading, bool damaged);

  Mesh Build();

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

  void AddSnowOrGlow();

  Vec3 Stem() const;  // where the rail ends at the bow
  Vec3 BowspritEnd() const { return Stem() + Vec3{hull_.bowsprit, 0, hull_.bowspritRise}; }
  Wear wear() const { return damaged_ ? Wear::ShotThrough : hull_.phantom ? Wear::Ghostly : Wear::Whole; }

  const Hull& hull_;
  const Dress& dress_;
  bool damaged_;
  float brace_;  // turn of the yards
  float boom_;   // swing of the fore-and-aft sails
  float lee_;    // the side they belly to
  Mesh mesh_;
  int rope_ = 0, mast_ = 0, yard_ = 0, gilding_ = 0, rail_ = 0, inside_ = 0;
};
