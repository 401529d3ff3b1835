/*
 * Gathers the subjects for goods into one list: an icon sheet for each name, then the flags, the
 * sparks and the autumn harbour, which bring jobs of their own.
 */
#include "Art.h"
#include "Icon.h"
#include "goods/AutumnHarbour.h"
#include "goods/Flags.h"
#include "goods/Sparks.h"

std::vector<Subject> GoodsSubjects() {
  std::vector<Subject> subjects;
  for (const char* sheet :
       {"ammunition", "cannons", "harpoons", "sails", "crew", "decks", "items", "castle-skills", "trophies",
        "services", "packs", "ranks", "quests", "ice", "glitter", "chests"})
    subjects.push_back(IconSheetSubject(sheet));
  subjects.push_back({"flags",
                      {"content/art/flags.json", "tools/art/Drawing.cpp", "tools/art/goods/Flags.cpp"},
                      [](const ArtFolder& folder) {
                        // The job refers to the folder without owning it, so the folder must still
                        // exist when it runs.
                        return std::vector<std::function<void()>>{[&folder] { PaintFlags(folder); }};
                      }});
  subjects.push_back(
      {"sparks",
       {"content/art/sparks.json", "content/art/icons/glitter.json", "content/art/icon-parts.json",
        "content/art/palette.json", "tools/art/goods/Sparks.cpp"},
       SparkJobs});
  subjects.push_back(AutumnHarbourSubject());
  return subjects;
}
