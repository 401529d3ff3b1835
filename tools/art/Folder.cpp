/*
 * Stores pictures as PNG files with optional JSON data beside them, and reads them back. Save
 * encodes in memory and leaves the writing to SaveBytes; Load undoes both steps. libpng reports
 * failures by return value, which become exceptions with the picture's path.
 */
#include <png.h>

#include "Art.h"

void ArtFolder::Save(const std::string& path, const Picture& picture, const PictureData& data) const {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = static_cast<png_uint_32>(picture.width);
  image.height = static_cast<png_uint_32>(picture.height);
  image.format = PNG_FORMAT_RGBA;
  // An upper bound for the buffer; the write call replaces it with the true size, to which the
  // bytes are then cut.
  png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
  std::string bytes(size, '\0');
  if (!png_image_write_to_memory(&image, bytes.data(), &size, 0, picture.rgba.data(), 0, nullptr)) {
    throw std::runtime_error(path + ": " + image.message);
  }
  bytes.resize(size);
  SaveBytes(path + ".png", bytes);

  const std::string record = ToJson(data);
  if (record != ToJson(PictureData{})) SaveBytes(path + ".json", record);
}

void ArtFolder::SaveBytes(const std::string& pathWithEnding, std::string_view bytes) const {
  const Path file = target_ / pathWithEnding;
  std::filesystem::create_directories(file.parent_path());
  // Not through WriteFile, which waits for the storage device: thousands of pictures would wait for minutes.
  std::filesystem::remove(file);
  // Appending needs the removal above, or the new bytes would follow the old ones.
  AppendToFile(file, bytes);
}

ArtFolder::Painted ArtFolder::Load(const std::string& path) const {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  if (!png_image_begin_read_from_file(&image, (target_ / (path + ".png")).c_str())) {
    throw std::runtime_error(path + ": " + image.message);
  }
  // Set only now because the call above fills in the file's own format; this asks for conversion
  // to RGBA.
  image.format = PNG_FORMAT_RGBA;
  Painted painted{Picture(static_cast<int>(image.width), static_cast<int>(image.height)), {}};
  if (!png_image_finish_read(&image, nullptr, painted.picture.rgba.data(), 0, nullptr)) {
    throw std::runtime_error(path + ": " + image.message);
  }
  if (const auto record = ReadFile(target_ / (path + ".json"))) painted.data = FromJson<PictureData>(*record);
  return painted;
}
