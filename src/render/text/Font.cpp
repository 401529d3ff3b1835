#include "render/text/Font.h"

#include <ft2build.h>
#include <hb-ot.h>
#include <hb.h>

#include <algorithm>
#include <map>
#include <unordered_map>
#include <vector>

#include "base/Log.h"
#include "engine/Program.h"
#include "engine/ProgramLocal.h"
#include "engine/Resources.h"
#include FT_FREETYPE_H
#include FT_BBOX_H
#include FT_MODULE_H

namespace {

constexpr int kTexelsPerEm = 48, kReachTexels = 6;
constexpr int kPageSize = 1024;

// Textures full of glyph pictures, in rows from the bottom.
class GlyphPages {
 public:
  GlyphPicture Add(int width, int height, std::span<const uint8_t> texels, Vec2 place) {
    if (x_ + width > kPageSize) {
      x_ = 0;
      y_ += rowHeight_;
      rowHeight_ = 0;
    }
    if (!page_ || y_ + height > kPageSize) {
      page_ = std::make_shared<Texture>(kPageSize, kPageSize, Texture::Look{.kind = Texture::Kind::Distance});
      x_ = y_ = rowHeight_ = 0;
    }
    page_->Write({x_, y_, width, height}, texels);
    const Vec2 corner = {static_cast<float>(x_), static_cast<float>(y_)};
    const Vec2 size = {static_cast<float>(width), static_cast<float>(height)};
    x_ += width;
    rowHeight_ = std::max(rowHeight_, height);
    return {page_, Rect{corner / kPageSize, (corner + size) / kPageSize},
            Rect::FromSize(place, size / kTexelsPerEm)};
  }

 private:
  std::shared_ptr<Texture> page_;
  int x_ = 0, y_ = 0, rowHeight_ = 0;
};

}  // namespace

// One font file. Without one, every character is a box.
class FontFace {
 public:
  FontFace(FT_Library library, GlyphPages& pages, const Path& file) : pages_(pages) {
    if (file.empty() || FT_New_Face(library, file.c_str(), 0, &face_) != 0) return;
    FT_Set_Pixel_Sizes(face_, 0, kTexelsPerEm);
    hb_blob_t* blob = hb_blob_create_from_file(file.c_str());
    hb_face_t* shapes = hb_face_create(blob, 0);
    shaper_ = hb_font_create(shapes);
    hb_face_destroy(shapes);
    hb_blob_destroy(blob);
    ascent = InEm(face_->ascender);
    descent = -InEm(face_->descender);
  }
  ~FontFace() {
    if (shaper_) hb_font_destroy(shaper_);
    if (face_) FT_Done_Face(face_);
  }
  FontFace(const FontFace&) = delete;

  float ascent = 0.97f, descent = 0.24f;

  bool Has(char32_t character) const { return face_ && FT_Get_Char_Index(face_, character) != 0; }

  const Glyph& Find(char32_t character) {
    const auto [entry, isNew] = glyphs_.try_emplace(character);
    if (isNew) Measure(character, entry->second);
    return entry->second;
  }

  float Kerning(char32_t left, char32_t right) {
    const auto [entry, isNew] = kerning_.try_emplace(static_cast<uint64_t>(left) << 32 | right);
    if (isNew && shaper_) entry->second = AdvanceOf({left, right}) - AdvanceOf({left}) - AdvanceOf({right});
    return entry->second;
  }

  GlyphPicture Paint(const Glyph& glyph) {
    if (!face_) return PaintBox(glyph);
    FT_Load_Char(face_, glyph.character, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP);
    FT_GlyphSlot slot = face_->glyph;
    if (FT_Render_Glyph(slot, FT_RENDER_MODE_SDF) != 0) return PaintBox(glyph);
    const FT_Bitmap& bitmap = slot->bitmap;
    const auto width = static_cast<size_t>(bitmap.width), height = static_cast<size_t>(bitmap.rows);
    std::vector<uint8_t> texels(width * height);
    for (size_t row = 0; row < height; ++row) {
      const uint8_t* from = bitmap.buffer + static_cast<ptrdiff_t>(height - 1 - row) * bitmap.pitch;
      std::copy_n(from, width, texels.begin() + static_cast<ptrdiff_t>(row * width));
    }
    const Vec2 corner = {static_cast<float>(slot->bitmap_left),
                         static_cast<float>(slot->bitmap_top) - static_cast<float>(height)};
    return pages_.Add(static_cast<int>(width), static_cast<int>(height), texels, corner / kTexelsPerEm);
  }

 private:
  float InEm(FT_Long units) const {
    return static_cast<float>(units) / static_cast<float>(face_->units_per_EM);
  }

  void Measure(char32_t character, Glyph& glyph) {
    glyph.character = character;
    glyph.face = this;
    if (!face_) {
      const bool blank = character <= U' ' || character == U'\u00A0';
      glyph.advance = blank ? 0.3f : 0.6f;
      if (!blank) glyph.ink = {{0.08f, 0}, {0.52f, 0.7f}};
      return;
    }
    if (FT_Load_Char(face_, character, FT_LOAD_NO_SCALE) != 0) return;
    glyph.advance = InEm(face_->glyph->metrics.horiAdvance);
    FT_BBox box;
    FT_Outline_Get_BBox(&face_->glyph->outline, &box);
    if (face_->glyph->outline.n_points > 0)
      glyph.ink = {{InEm(box.xMin), InEm(box.yMin)}, {InEm(box.xMax), InEm(box.yMax)}};
  }

  float AdvanceOf(std::initializer_list<char32_t> characters) const {
    hb_buffer_t* buffer = hb_buffer_create();
    for (const char32_t character : characters) hb_buffer_add(buffer, character, 0);
    hb_buffer_set_content_type(buffer, HB_BUFFER_CONTENT_TYPE_UNICODE);
    hb_buffer_set_direction(buffer, HB_DIRECTION_LTR);
    hb_buffer_set_script(buffer, HB_SCRIPT_LATIN);
    // Only the distances: glyphs are drawn one by one, so none may turn into another.
    constexpr hb_feature_t kOff[] = {{HB_TAG('l', 'i', 'g', 'a'), 0, 0, static_cast<unsigned>(-1)},
                                     {HB_TAG('c', 'l', 'i', 'g'), 0, 0, static_cast<unsigned>(-1)},
                                     {HB_TAG('c', 'a', 'l', 't'), 0, 0, static_cast<unsigned>(-1)},
                                     {HB_TAG('c', 'c', 'm', 'p'), 0, 0, static_cast<unsigned>(-1)}};
    hb_shape(shaper_, buffer, kOff, std::size(kOff));
    unsigned count = 0;
    const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);
    FT_Long sum = 0;
    for (unsigned i = 0; i < count; ++i) sum += places[i].x_advance;
    hb_buffer_destroy(buffer);
    return InEm(sum);
  }

  GlyphPicture PaintBox(const Glyph& glyph) {
    constexpr float kTexel = 1.0f / kTexelsPerEm, kStroke = 0.03f;
    const Rect area = glyph.ink.Grown(kReachTexels * kTexel);
    const int width = static_cast<int>(area.Width() * kTexelsPerEm),
              height = static_cast<int>(area.Height() * kTexelsPerEm);
    std::vector<uint8_t> texels;
    for (int y = 0; y < height; ++y) {
      for (int x = 0; x < width; ++x) {
        const Vec2 at = area.min + Vec2{static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f} * kTexel;
        const Vec2 middle = at - glyph.ink.Center(), half = glyph.ink.Size() * 0.5f;
        const float edge = std::max(std::abs(middle.x) - half.x, std::abs(middle.y) - half.y);
        const float distance = kStroke - std::abs(edge + kStroke);
        texels.push_back(static_cast<uint8_t>(std::clamp(128 + distance / Font::kReach * 127, 0.0f, 255.0f)));
      }
    }
    return pages_.Add(width, height, texels, area.min);
  }

  GlyphPages& pages_;
  FT_Face face_ = nullptr;
  hb_font_t* shaper_ = nullptr;
  std::unordered_map<char32_t, Glyph> glyphs_;
  std::unordered_map<uint64_t, float> kerning_;
};

namespace {

struct LoadedFonts {
  LoadedFonts() {
    FT_Init_FreeType(&library);
    const FT_Int reach = kReachTexels;
    FT_Property_Set(library, "sdf", "spread", &reach);
  }
  ~LoadedFonts() {
    faces.clear();
    FT_Done_FreeType(library);
  }

  FontFace& AddFace(const Path& file) {
    return *faces.emplace_back(std::make_unique<FontFace>(library, pages, file));
  }

  FT_Library library = nullptr;
  GlyphPages pages;
  std::vector<std::unique_ptr<FontFace>> faces;
  std::map<std::string, FontPtr, std::less<>> byPath;
  FontPtr standard;
};

ProgramLocal<LoadedFonts> fonts;

}  // namespace

const GlyphPicture& Glyph::Picture() const {
  if (!picture_) picture_ = face->Paint(*this);
  return *picture_;
}

const Glyph& Font::Find(char32_t character, bool bold) const {
  FontFace& face = bold ? bold_ : regular_;
  if (face.Has(character)) return face.Find(character);
  for (const FontPtr& font : {Fonts::Default(), Fonts::Load(Fonts::kSigns)}) {
    if (font && font->Has(character, bold)) return (bold ? font->bold_ : font->regular_).Find(character);
  }
  // What no font has looks the same, and takes room once: a stranger may write a million of them.
  return face.Find(character > U'\u00A0' ? U'\uFFFF' : character);
}

bool Font::Has(char32_t character, bool bold) const {
  return (bold ? bold_ : regular_).Has(character);
}

float Font::Kerning(const Glyph& left, const Glyph& right) {
  return left.face == right.face ? left.face->Kerning(left.character, right.character) : 0;
}

float Font::Ascent() const {
  return regular_.ascent;
}
float Font::Descent() const {
  return regular_.descent;
}

FontPtr Fonts::Load(std::string_view path) {
  if (const auto found = fonts->byPath.find(path); found != fonts->byPath.end()) return found->second;
  FontPtr& font = fonts->byPath[std::string(path)];
  const Resources& resources = Program::Current().resources;
  const auto file = resources.Find(std::string(path) + ".otf");
  if (!file) return nullptr;
  FontFace& regular = fonts->AddFace(*file);
  const auto boldFile = resources.Find(std::string(path) + " Bold.otf");
  FontFace& bold = boldFile ? fonts->AddFace(*boldFile) : regular;
  return font = std::make_shared<Font>(regular, bold);
}

const FontPtr& Fonts::Default() {
  if (fonts->standard) return fonts->standard;
  fonts->standard = Load(kText);
  if (!fonts->standard) {
    LogError("[Fonts] {}.otf is missing; texts are shown as boxes", kText);
    FontFace& boxes = fonts->AddFace({});
    fonts->standard = std::make_shared<Font>(boxes, boxes);
  }
  return fonts->standard;
}
