// Paints models with OpenGL as the art builder paints its pictures: the same sun and sky, the same lines,
// foam and shade on the water. Needs the context to be the current one, like OpenGL, whose part it is.
#pragma once

#include <memory>
#include <span>
#include <unordered_map>

#include "render/ModelShot.h"

class ModelPainter {
 public:
  ModelPainter() = default;
  ~ModelPainter();
  ModelPainter(const ModelPainter&) = delete;

  struct Job {
    const ModelShot* shot;
    unsigned colours, canvas;  // names of textures
    int x = 0, y = 0;          // its place on the sheet
  };
  void Paint(std::vector<Job> jobs);

 private:
  struct Buffers {
    std::weak_ptr<const Model> owner;
    unsigned vertexArray = 0, corners = 0, indices = 0;
    int bodyIndices = 0, waterlineIndices = 0;
  };
  struct Program {
    unsigned name = 0;
    std::unordered_map<std::string, int> places;
    int At(const char* uniform);
  };

  void Prepare(int width, int height);
  static void MakeRoom(const ModelCanvas& canvas, unsigned name);
  // Gives as many jobs as fit places on the sheet.
  std::span<Job> Place(std::span<Job> jobs);
  Buffers& Find(const ModelPtr& model);
  void DrawShapes(std::span<const Job> jobs);
  void DrawOnWater(std::span<const Job> jobs);
  void Finish(std::span<const Job> jobs);
  void SetPlaces(Program& program, const Job& job, int finer);

  // A sheet for the bodies with their depth, twice as fine as the pictures, and one for what lies on the
  // water.
  int width_ = 0, height_ = 0;
  unsigned body_ = 0, depth_ = 0, water_ = 0, bodyFrame_ = 0, waterFrame_ = 0, canvasFrame_ = 0, nothing_ = 0;
  Program shape_, onWater_, finish_;
  std::unordered_map<const Model*, Buffers> buffers_;
};
