// The subjects of the world, one function for each, and what their recipes have in common.
#pragma once

#include <map>

#include "Art.h"

std::vector<std::function<void()>> ShipJobs(const ArtFolder& folder);
std::vector<std::function<void()>> ShipModelJobs(const ArtFolder& folder);
std::vector<std::function<void()>> SeaJobs(const ArtFolder& folder);
std::vector<std::function<void()>> SeaFloorJobs(const ArtFolder& folder);
std::vector<std::function<void()>> IslandJobs(const ArtFolder& folder);
std::vector<std::function<void()>> TowerJobs(const ArtFolder& folder);
std::vector<std::function<void()>> MonsterJobs(const ArtFolder& folder);
std::vector<std::function<void()>> ChestJobs(const ArtFolder& folder);
std::vector<std::function<void()>> EffectJobs(const ArtFolder& folder);
std::vector<std::function<void()>> ShellJobs(const ArtFolder& folder);
std::vector<std::function<void()>> ParticleJobs(const ArtFolder& folder);
std::vector<std::function<void()>> PostcardJobs(const ArtFolder& folder);

// A recipe that another one refers to by name. `place` says where, for the message when there is none.
template <class Record>
const Record& Named(const std::map<std::string, Record>& records, const std::string& name,
                    const std::string& place) {
  const auto found = records.find(name);
  if (found == records.end()) throw std::runtime_error(place + ": there is no \"" + name + '"');
  return found->second;
}
