#include "InterfaceSubjects.h"

namespace {

struct FontFile {
  const char* installed;
  const char* shipped;
};

// Inter for texts, Bonum for titles, Symbola for signs that these lack. Licence texts go with their fonts.
constexpr FontFile files[] = {
    {TEXT_FONTS "/Inter-Medium.otf", "HudV2/Fonts/HudFont SDF.otf"},
    {TEXT_FONTS "/Inter-Bold.otf", "HudV2/Fonts/HudFont SDF Bold.otf"},
    {"/usr/share/doc/fonts-inter/copyright", "HudV2/Fonts/HudFont licence.txt"},
    {TITLE_FONT, "HudV2/Fonts/TitleFont SDF.otf"},
    {"/usr/share/doc/fonts-texgyre/copyright", "HudV2/Fonts/TitleFont licence.txt"},
    {SIGN_FONT, "HudV2/Fonts/Signs.otf"},
    {"/usr/share/doc/fonts-symbola/copyright", "HudV2/Fonts/Signs licence.txt"},
};

void ShipFonts(const ArtFolder& folder) {
  for (const auto& [installed, shipped] : files) {
    const auto bytes = ReadFile(installed);
    if (!bytes) throw std::runtime_error(std::string(installed) + ": missing; install the fonts anew");
    folder.SaveBytes(shipped, *bytes);
  }
}

}  // namespace

Subject FontsSubject() {
  return {"fonts", {"tools/art/interface/Fonts.cpp"}, [](const ArtFolder& folder) {
            return std::vector<std::function<void()>>{[&folder] { ShipFonts(folder); }};
          }};
}
