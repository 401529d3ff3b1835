#include "Lettering.h"

#include <cairo-ft.h>

#include <memory>
#include <stdexcept>

namespace {

using Font = std::unique_ptr<cairo_font_face_t, decltype(&cairo_font_face_destroy)>;

// Each thread has its own, because FreeType's faces are not to be shared.
cairo_font_face_t* TitleFont() {
  thread_local const Font font = [] {
    FT_Library library = nullptr;
    FT_Face face = nullptr;
    if (FT_Init_FreeType(&library) != 0 || FT_New_Face(library, TITLE_FONT, 0, &face) != 0) {
      throw std::runtime_error("cannot read the font " TITLE_FONT);
    }
    return Font(cairo_ft_font_face_create_for_ft_face(face, FT_LOAD_NO_HINTING), &cairo_font_face_destroy);
  }();
  return font.get();
}

}  // namespace

void AddLetters(cairo_t* cairo, const Lettering& lettering) {
  cairo_set_font_face(cairo, TitleFont());
  cairo_set_font_size(cairo, lettering.size);
  const std::string& text = lettering.text;
  std::vector<double> starts;
  double width = 0;
  for (size_t i = 0; i < text.size(); ++i) {
    starts.push_back(width);
    cairo_text_extents_t extents;
    cairo_text_extents(cairo, text.substr(i, 1).c_str(), &extents);
    width += extents.x_advance;
    if (i + 1 == text.size()) break;
    const auto pair = lettering.kerning.find(text.substr(i, 2));
    width += lettering.size * (lettering.spacing + (pair == lettering.kerning.end() ? 0 : pair->second));
  }
  for (size_t i = 0; i < text.size(); ++i) {
    cairo_move_to(cairo, lettering.middle.x - width / 2 + starts[i], lettering.middle.y);
    cairo_text_path(cairo, text.substr(i, 1).c_str());
  }
}
