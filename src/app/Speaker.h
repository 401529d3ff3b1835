// Plays the sounds that a program asks for, for as long as it lives. A machine without sound is no error.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/Program.h"

struct SoundRequest;

class Speaker : public Referable {
 public:
  explicit Speaker(Program& program);
  ~Speaker();

 private:
  struct Clip;
  struct Start {
    double at = -1;  // in real time
    float volume = 0;
    int voice = -1;
  };

  void Play(const SoundRequest& request);
  void PlayAmbience(const SoundRequest& request);
  // Null when there is no such sound.
  const Clip* Find(const std::string& path, int pitch);

  Program& program_;
  bool isOpen_ = false;
  std::string ambience_;                 // the clip that plays over and over
  std::map<std::string, Start> starts_;  // the last one of each clip
  // By path and pitch in steps of 1/32.
  std::map<std::pair<std::string, int>, std::unique_ptr<Clip>> clips_;
};
