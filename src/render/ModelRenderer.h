// Shows a model upright at its object's place, with its shade on the sea. All models share one canvas; each
// is painted anew when it looks different from its picture there, the moving ones first.
#pragma once

#include <string>

#include "render/Drawable.h"
#include "render/Model.h"

class ModelRenderer : public Drawable {
 public:
  ModelPtr model;
  std::string motion;
  float moment = 0;  // of the motion, in seconds
  Model::Gesture gesture;
  float scale = 1;  // units for a length of 1 in the model
  // How it lies on the sea, from its own axes to x right, y away from the viewer, z up.
  Transform turn;
  float lift = 0;  // in units, above the sea
  Color color;
  Color depth = {0, 0, 0, 0};  // of the sea, for what shows through it; none hides it

  // Its model can be seen: something else may stand in for it until then.
  bool IsReady() const;

  void OnAfterFrame() override;
  void OnDisable() override;
  Rect Bounds() const override;
  void Draw(WorldPainter& painter) const override;
  std::string Describe() const override;

 private:
  struct Look {
    ModelPtr model;
    Transform turn;
    float moment = 0, scale = 0, lift = 0, pixelsPerUnit = 0;
    Model::Gesture gesture{};
  };
  // How far apart the two look, in pixels.
  static float Difference(const Look& a, const Look& b);
  // Around its foot, in units, with the shade.
  Rect Frame() const;

  Look painted_;
  Rect frame_;  // of the picture, in units
  Texture::Area area_;
  std::shared_ptr<class ModelCell> cell_;
  std::shared_ptr<bool> isPainted_;
  bool isDue_ = false;
  double paintedAt_ = -1e9;
};
