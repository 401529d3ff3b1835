// What interface elements are drawn on. The topmost canvas of a tree covers the screen, scaled so that the
// elements keep their proportions at every resolution, or it is a thing in the world. Canvases below it only
// change the order. What is on a canvas that is switched off is neither seen nor touched.
//
//   UiCanvas& canvas = UiCanvas::AddOverScreen(scene, "Hud");
#pragma once

#include "ui/UiRect.h"

class UiCanvas : public Component {
 public:
  enum class Kind { OverScreen, InWorld };
  enum class Scaling {
    Constant,  // `factor` pixels for each unit
    Match,     // the geometric mean of width and height against the reference, if nearly all of that fits
    Expand,    // the reference always fits; what is over goes to the longer side
  };

  // With a hit-tester, for the reference of 1920 × 1080.
  static UiCanvas& AddOverScreen(Scene& scene, std::string name, int order = 0);
  // Gives an element, and all below it, an order of its own among the canvases.
  static void PutAbove(Object& element, int order);

  Kind kind = Kind::OverScreen;
  Scaling scaling = Scaling::Match;
  Vec2 reference = {1920, 1080};
  float factor = 1;
  // The player's own scale enlarges the canvas only as far as so many units still fit.
  Vec2 least = {1540, 800};
  bool followsPlayer = true;  // or has no part in that scale
  // Higher ones are on top; of equal ones the later in the tree. A canvas below another has its own order
  // only when it says so, and then masks above no longer cut it.
  int order = 0;
  bool hasOwnOrder = false;
  // Without it the pointer does not see the elements whose nearest canvas this is.
  bool takesPointer = false;

  bool IsRoot() const;
  UiCanvas& Root() const;
  UiRect& rect() const { return *object().Get<UiRect>(); }
  // Pixels for each unit, of the root.
  float ScaleFactor() const;
  // How much an element must grow to have the player's scale all the same. 1 where the canvas has it.
  float MissingScale() const;
  // From the world's coordinates to pixels. For a canvas over the screen they are the same.
  Placement FromWorld() const;
  // Gives a root over the screen its place. Every question about places does it by itself.
  void FitToScreen() const;

  void OnCreate() override;
  std::string Describe() const override;

 private:
  // As designed, for this screen.
  float OwnScale() const;
};

// Fades, blocks or lets through a whole branch of the tree.
class UiFade : public Component {
 public:
  float alpha = 1;  // multiplies downwards; at 0 components still run, and elements still catch the pointer
  bool acceptsInput = true;
  bool blocksPointer = true;

  std::string Describe() const override;
};

// Shows its children only inside its rectangle; the pointer finds them only there, too.
class UiMask : public Component {
 public:
  // The image that gives the mask its shape is itself not seen.
  bool hidesImage = false;
  float margin = 0;  // above 0: the children may reach that far outside
};
