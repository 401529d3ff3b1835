#include "Art.h"
#include "Icon.h"

std::vector<Subject> GoodsSubjects() {
  return {{"ammunition",
           {"content/art/palette.json", "content/art/icon-parts.json", "content/art/icons/ammunition.json",
            "tools/art"},
           [](const ArtFolder& folder) { return IconJobs(folder, "art/icons/ammunition.json"); }}};
}
