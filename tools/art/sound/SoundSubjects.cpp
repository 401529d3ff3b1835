#include <map>
#include <memory>

#include "Art.h"
#include "sound/Synthesis.h"

namespace {

std::vector<std::function<void()>> SoundJobs(const ArtFolder& folder) {
  const std::string file = "art/sounds.json";
  using Sounds = std::map<std::string, Sound>;
  const auto sounds = std::make_shared<const Sounds>(folder.Recipe<Sounds>(file));
  std::vector<std::function<void()>> jobs;
  for (const auto& entry : *sounds) {
    jobs.push_back([&folder, file, sounds, &path = entry.first, &sound = entry.second] {
      AtPlace("content/" + file + ": " + path,
              [&] { folder.SaveBytes(path + ".wav", ToWave(Synthesize(sound))); });
    });
  }
  return jobs;
}

}  // namespace

std::vector<Subject> SoundSubjects() {
  return {{"sounds", {"content/art/sounds.json", "tools/art/sound"}, SoundJobs}};
}
