#include "Art.h"
#include "Icon.h"
#include "goods/Flags.h"

std::vector<Subject> GoodsSubjects() {
  std::vector<Subject> subjects;
  for (const char* sheet : {"ammunition", "cannons", "harpoons", "sails", "crew", "decks", "items",
                            "castle-skills", "trophies", "services", "packs", "ranks"})
    subjects.push_back(IconSheetSubject(sheet));
  subjects.push_back({"flags",
                      {"content/art/flags.json", "tools/art/Drawing.cpp", "tools/art/goods/Flags.cpp"},
                      [](const ArtFolder& folder) {
                        return std::vector<std::function<void()>>{[&folder] { PaintFlags(folder); }};
                      }});
  return subjects;
}
