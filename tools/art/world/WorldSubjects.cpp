#include "world/WorldSubjects.h"

// A subject is painted again when its recipes change, or the code that reads them.
std::vector<Subject> WorldSubjects() {
  const std::string code = "tools/art/world/", renderer = code + "render";
  return {
      {"ships", {"content/art/hulls.json", "content/art/ships.json", renderer, code + "ships"}, ShipJobs},
      {"sea", {"content/art/sea.json", renderer, code + "sea"}, SeaJobs},
  };
}
