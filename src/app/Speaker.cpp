#include "app/Speaker.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_mixer.h>

#include <algorithm>
#include <cmath>
#include <span>

#include "engine/Clock.h"
#include "engine/Resources.h"
#include "engine/Sounds.h"

namespace {

constexpr int kRate = 44100, kVoices = 48;
constexpr int kAmbienceVoice = 0, kAmbienceFade = 1500;  // in milliseconds
constexpr float kPitchSteps = 32;

struct Frame {
  int16_t left, right;
};

int MixVolume(float volume) {
  return static_cast<int>(std::clamp(volume, 0.0f, 1.0f) * MIX_MAX_VOLUME);
}

// Read faster or slower: higher or lower.
std::vector<Frame> Resample(std::span<const Frame> from, float pitch) {
  std::vector<Frame> to(static_cast<size_t>(static_cast<float>(from.size()) / pitch));
  for (size_t i = 0; i < to.size(); ++i) {
    const double at = static_cast<double>(i) * pitch;
    const auto first = std::min(static_cast<size_t>(at), from.size() - 1),
               second = std::min(first + 1, from.size() - 1);
    const auto mix = [share = at - static_cast<double>(first)](int16_t a, int16_t b) {
      return static_cast<int16_t>(a + (b - a) * share);
    };
    to[i] = {mix(from[first].left, from[second].left), mix(from[first].right, from[second].right)};
  }
  return to;
}

}  // namespace

struct Speaker::Clip {
  std::vector<Frame> frames;
  Mix_Chunk chunk{};
};

Speaker::Speaker(Program& program) : program_(program) {
  const Program::Use use(program);
  if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0 || Mix_OpenAudio(kRate, AUDIO_S16SYS, 2, 1024) != 0) {
    LogInfo("[Speaker] this machine plays no sound: {}", SDL_GetError());
    return;
  }
  isOpen_ = true;
  Mix_AllocateChannels(kVoices);
  Mix_ReserveChannels(kAmbienceVoice + 1);
  Sounds::Current().asked.Subscribe(*this, [this](const SoundRequest& request) { Play(request); });
  Sounds::Current().ambienceChanged.Subscribe(*this,
                                              [this](const SoundRequest& request) { PlayAmbience(request); });
}

Speaker::~Speaker() {
  if (isOpen_) Mix_CloseAudio();
  SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void Speaker::Play(const SoundRequest& request) {
  const float pitch = std::clamp(request.pitch, 0.1f, 10.0f);
  const Clip* clip = Find(request.clip, static_cast<int>(std::lround(pitch * kPitchSteps)));
  if (!clip) return;

  // Of equal sounds that begin together only the loudest is heard, as the captain's own gun among others.
  // After a frame that was long in coming, a whole battle's guns would go off in one bang.
  constexpr double kTogether = 0.05;
  const double now = program_.clock.RealTime();
  Start& last = starts_[request.clip];
  const bool isTogether = now < last.at + kTogether;
  if (isTogether && request.volume <= last.volume) return;

  // Many are no louder than a few.
  constexpr float kFew = 4;
  const float share = std::sqrt(kFew / std::max(kFew, static_cast<float>(Mix_Playing(-1) + 1)));
  // With all voices busy the newest sound is left out: nobody hears one more among so many.
  const int voice = Mix_PlayChannel(isTogether ? last.voice : -1, const_cast<Mix_Chunk*>(&clip->chunk), 0);
  if (voice >= 0) Mix_Volume(voice, MixVolume(request.volume * share));
  last = {now, request.volume, voice};
}

void Speaker::PlayAmbience(const SoundRequest& request) {
  const Clip* clip = request.clip.empty() ? nullptr : Find(request.clip, static_cast<int>(kPitchSteps));
  auto* chunk = clip ? const_cast<Mix_Chunk*>(&clip->chunk) : nullptr;
  // The voice's own volume belongs to its fade, which ends with the one that it began with.
  if (chunk) Mix_VolumeChunk(chunk, MixVolume(request.volume));
  if (request.clip == ambience_) return;
  ambience_ = request.clip;
  if (!chunk) {
    Mix_FadeOutChannel(kAmbienceVoice, kAmbienceFade);
    return;
  }
  constexpr int kForever = -1;
  Mix_Volume(kAmbienceVoice, MIX_MAX_VOLUME);  // it may still fade out
  Mix_FadeInChannel(kAmbienceVoice, chunk, kForever, kAmbienceFade);
}

const Speaker::Clip* Speaker::Find(const std::string& path, int pitch) {
  const auto [found, isNew] = clips_.try_emplace({path, pitch});
  if (!isNew) return found->second.get();
  const auto file = program_.resources.Find(path + ".wav");
  Mix_Chunk* loaded = file ? Mix_LoadWAV(file->c_str()) : nullptr;
  if (!loaded) {
    LogWarning("[Speaker] there is no sound {}", path);
    return nullptr;
  }
  auto clip = std::make_unique<Clip>();
  const std::span frames(reinterpret_cast<const Frame*>(loaded->abuf), loaded->alen / sizeof(Frame));
  clip->frames = Resample(frames, static_cast<float>(pitch) / kPitchSteps);
  clip->chunk = {0, reinterpret_cast<Uint8*>(clip->frames.data()),
                 static_cast<Uint32>(clip->frames.size() * sizeof(Frame)), MIX_MAX_VOLUME};
  Mix_FreeChunk(loaded);
  found->second = std::move(clip);
  return found->second.get();
}
