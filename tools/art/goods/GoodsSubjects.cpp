#include "Art.h"
#include "Icon.h"

namespace {

Subject IconSheetSubject(const std::string& name) {
  const std::string file = "art/icons/" + name + ".json";
  return {name,
          {"content/art/palette.json", "content/art/icon-parts.json", "content/" + file,
           "tools/art/Drawing.cpp", "tools/art/Icon.cpp"},
          [file](const ArtFolder& folder) { return IconJobs(folder, file); }};
}

}  // namespace

std::vector<Subject> GoodsSubjects() {
  std::vector<Subject> subjects;
  for (const char* sheet : {"ammunition", "cannons", "harpoons", "sails", "crew", "decks", "items",
                            "castle-skills", "trophies", "services", "packs", "ranks"})
    subjects.push_back(IconSheetSubject(sheet));
  return subjects;
}
