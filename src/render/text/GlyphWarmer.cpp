#include "render/text/GlyphWarmer.h"

#include "engine/Program.h"
#include "engine/Scene.h"
#include "render/Picture.h"
#include "render/text/Font.h"

void GlyphWarmer::Start(Program& program) {
  if (!program.showsInterface) return;
  program.scene.AddLasting<GlyphWarmer>("GlyphWarmer");
}

void GlyphWarmer::OnFrame() {
  static constexpr std::u32string_view kLetters =
      U"0123456789aeinrtslokdmuycbgzhvpfjwxqAEKSMBTDGHLPRCIONVUFZYJWXQ.,:;!?()+-−×/%·…\"'"
      U"ıİşŞğĞüÜöÖçÇäÄßéèêëàâáãåîïíìôóòõûùúñÉÈÀÂÎÔÁÍÓÚÑășțĂȘȚ€";
  if (!Picture::Current().IsSeen()) return;
  if (next_ == 3 * kLetters.size()) return SetEnabled(false);
  const char32_t letter = kLetters[next_ / 3];
  const FontPtr font = next_ % 3 == 2 ? Fonts::Load(Fonts::kTitles) : Fonts::Default();
  if (font) font->Find(letter, next_ % 3 == 1).Picture();
  ++next_;
}
