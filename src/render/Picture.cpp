#include "render/Picture.h"

#include <png.h>

#include "base/Log.h"
#include "engine/Clock.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "engine/Scene.h"
#include "render/Camera.h"
#include "render/Drawable.h"
#include "render/ModelShot.h"

namespace {
const ProgramLocal<Picture> pictures;
}

Picture::Picture() {
  Program::Current().draw.SubscribeForever([this] {
    isDue_ = true;
    if (IsSeen()) list();
  });
}

Picture& Picture::Current() {
  return *pictures;
}

const DrawList& Picture::list() {
  if (std::exchange(isDue_, false)) Compose();
  return list_;
}

void Picture::Compose() {
  list_.Clear();
  ModelShots::Current().clear();
  list_.time = Clock::Current().GameTime();
  if (const Camera* camera = Camera::Main()) {
    list_.background = camera->background;
    WorldPainter painter(list_, *camera);
    for (const Drawable* drawable : Scene::Current().All<Drawable>()) {
      if (!drawable->IsRunning() || drawable->opacity <= 0) continue;
      const size_t firstVertex = list_.vertices().size();
      painter.TurnTo(*drawable);
      drawable->Draw(painter);
      if (drawable->opacity < 1) list_.Fade(firstVertex, drawable->opacity);
    }
    if (camera->view != Rect{{0, 0}, {1, 1}}) list_.Clip(painter.view);
  }
  drawInterface.Raise(list_);
  list_.Sort();
  ready.Raise(list_);
}

std::string EncodePng(const Texture& texture) {
  png_image image = {};
  image.version = PNG_IMAGE_VERSION;
  image.width = static_cast<png_uint_32>(texture.width());
  image.height = static_cast<png_uint_32>(texture.height());
  image.format = texture.look().kind == Texture::Kind::Color ? PNG_FORMAT_RGBA : PNG_FORMAT_GRAY;
  std::string file(PNG_IMAGE_PNG_SIZE_MAX(image), '\0');
  png_alloc_size_t size = file.size();
  // Rows come from the bottom, which a negative step tells.
  const int step = -texture.width() * texture.BytesPerPixel();
  if (!png_image_write_to_memory(&image, file.data(), &size, 0, texture.Pixels().data(), step, nullptr)) {
    throw std::runtime_error(fmt::format("no PNG could be made: {}", image.message));
  }
  file.resize(size);
  return file;
}
