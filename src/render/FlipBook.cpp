/*
 * Picks a sprite by the time that has passed, and can build an object that removes itself after
 * the last one.
 */
#include "render/FlipBook.h"

#include "engine/Clock.h"
#include "engine/Object.h"
#include "engine/Scene.h"

SpriteRenderer& FlipBook::PlayOnce(Scene& scene, std::vector<SpritePtr> frames, Vec3 where, int sortingOrder,
                                   float framesPerSecond) {
  Object& object = scene.Build("FlipBook", [&](Object& made) {
    made.SetPosition(where);
    made.Add<SpriteRenderer>(frames.empty() ? nullptr : frames[0], sortingOrder);
    auto& book = made.Add<FlipBook>();
    book.frames = std::move(frames);
    book.framesPerSecond = framesPerSecond;
    book.repeats = false;
    book.atEnd = [&made] { made.Destroy(); };
  });
  return *object.Get<SpriteRenderer>();
}

void FlipBook::OnFrame() {
  auto* renderer = object().Get<SpriteRenderer>();
  if (!renderer || frames.empty()) return;
  // Taken before the time moves on, so the first picture is shown too. At 12 a second, 0.25
  // seconds give picture 3.
  const auto index = static_cast<size_t>(time_ * framesPerSecond);
  time_ += Clock::Current().FrameStep();
  if (index < frames.size() || repeats) {
    renderer->sprite = frames[index % frames.size()];
    return;
  }
  // The callback comes last because it may destroy this object.
  SetEnabled(false);
  if (atEnd) atEnd();
}
