#include "Art.h"
#include "Icon.h"

std::vector<Subject> GoodsSubjects() {
  std::vector<Subject> subjects;
  for (const char* sheet : {"ammunition", "cannons", "harpoons", "sails", "crew", "decks", "items",
                            "castle-skills", "trophies", "services", "packs", "ranks"})
    subjects.push_back(IconSheetSubject(sheet));
  return subjects;
}
