// Draws pictures with OpenGL 3.1. One for each context; every call needs that context to be the current one.
#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <unordered_map>

#include "engine/Routine.h"
#include "render/DrawBatches.h"
#include "render/ModelPainter.h"

class OpenGL {
 public:
  // Throws std::runtime_error when the machine offers less.
  OpenGL();
  ~OpenGL();
  OpenGL(const OpenGL&) = delete;

  // Pictures are read in the background. One that takes long stays out at first, or the call waits for it, as
  // it always does for water.
  enum class Missing { StaysOut, IsWaitedFor };
  // Into the window or whatever else is bound.
  void Draw(const DrawList& list, int width, int height, Missing missing = Missing::StaysOut);
  // What was drawn and not yet shown, without transparency.
  static std::shared_ptr<Texture> Read(int width, int height);
  // The same without waiting for the device: HandOver gives it away in a later frame.
  void ReadLater(int width, int height, std::function<void(TexturePtr)> take);
  void HandOver();

  // Calls that the latest picture took; neighbours of one kind share one.
  int drawCalls() const { return static_cast<int>(batches_.batches().size()); }

 private:
  struct Shader {
    unsigned program;
    int screen, glow, waterShift, lightShift, phase, relief, glints, weight, outlineWidth, outline,
        shadowOffset, shadowSoftness, shadow;
  };
  struct Stored {
    std::weak_ptr<const Texture> owner;
    unsigned name;
    int64_t lastPicture;  // that showed it
    std::optional<Later<std::vector<uint8_t>>> reading;
  };

  struct Reading {
    unsigned buffer;
    void* fence;
    int width, height;
    std::function<void(TexturePtr)> take;
  };

  static Shader MakeShader(const char* fragmentSource);
  void Use(const DrawList::Item& item);
  Stored& Find(const TexturePtr& texture);
  void PaintModels(Missing missing);
  void ReadPictures(Missing missing);
  void Bind(const TexturePtr& texture);
  void ForgetUnused();

  Shader pictures_, texts_, waters_, mists_, surfs_;
  const Shader* shader_ = nullptr;
  Vec2 screen_;
  double time_ = 0;
  unsigned vertexArray_ = 0, vertexBuffer_ = 0, indexBuffer_ = 0;
  TexturePtr white_, clear_;
  std::unordered_map<const Texture*, Stored> textures_;
  std::deque<Reading> readings_;
  DrawBatches batches_;
  ModelPainter models_;
  int64_t pictureNumber_ = 0;
};
