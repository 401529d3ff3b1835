#include "app/Speaker.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <span>
#include <thread>

#include "engine/Clock.h"
#include "engine/Sounds.h"

namespace {

// A square wave that changes sides every 50 samples.
std::string Beep(uint32_t samples) {
  std::string wave = "RIFF....WAVEfmt ";
  const auto add = [&wave](auto value) { wave.append(reinterpret_cast<const char*>(&value), sizeof value); };
  add(uint32_t{16});
  add(uint16_t{1});
  add(uint16_t{1});
  add(uint32_t{44100});
  add(uint32_t{88200});
  add(uint16_t{2});
  add(uint16_t{16});
  wave += "data";
  add(samples * 2);
  for (uint32_t i = 0; i < samples; ++i) add(static_cast<int16_t>(i / 50 % 2 ? -10000 : 10000));
  const uint32_t size = static_cast<uint32_t>(wave.size()) - 8;
  wave.replace(4, 4, reinterpret_cast<const char*>(&size), 4);
  return wave;
}

struct Heard {
  size_t length = 0, half = 0;  // of all and of the first half wave, in samples of one side
  int loudest = 0;
};

Heard Hear(const Path& recording) {
  const std::string bytes = ReadFile(recording).value_or("");
  const std::span samples(reinterpret_cast<const int16_t*>(bytes.data()), bytes.size() / 2);
  Heard heard;
  for (size_t i = 0; i < samples.size(); i += 2) {
    if (samples[i] == 0) continue;
    if (samples[i] > 0 && heard.half == heard.length) ++heard.half;
    ++heard.length;
    heard.loudest = std::max<int>(heard.loudest, samples[i]);
  }
  return heard;
}

// What is heard while `ask` asks for sounds, and for so many samples after it.
Heard Listen(size_t samples, void (*ask)(Sounds&)) {
  const TemporaryFolder folder;
  WriteFile(folder.path() / "beep.wav", Beep(4410));
  WriteFile(folder.path() / "long.wav", Beep(20 * 44100));
  const Path recording = folder.path() / "heard";
  setenv("SDL_AUDIODRIVER", "disk", 1);
  setenv("SDL_DISKAUDIOFILE", recording.c_str(), 1);
  Program program({.resourceFolders = {folder.path()}});
  program.clock.TurnByHand({});  // what begins together does so on a busy machine, too
  {
    const Speaker speaker(program);
    ask(Sounds::Current());
    const size_t end = file_size(recording) + samples * 4;
    for (int wait = 0; wait < 6000 && file_size(recording) < end; ++wait) {
      std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
  }
  return Hear(recording);
}

TEST(Speaker, PlaysAtTheAskedVolumeAndPitch) {
  const Heard heard = Listen(2 * 4410, [](Sounds& sounds) {
    sounds.Play("no such sound");
    sounds.Play("beep", 0.5f, 2);
  });
  EXPECT_NEAR(static_cast<double>(heard.length), 2205, 5);  // twice as fast
  EXPECT_NEAR(static_cast<double>(heard.half), 25, 1);
}

TEST(Speaker, PlaysAnAmbienceOverAndOver) {
  const Heard heard = Listen(5 * 4410, [](Sounds& sounds) { sounds.SetAmbience("beep"); });
  EXPECT_GE(heard.length, 3 * 4410u);
}

// A player pulls the slider up from nothing, while it still fades in.
TEST(Speaker, AnAmbienceEndsAtTheLastVolume) {
  constexpr size_t kFadedIn = 2 * 44100;
  const Heard heard = Listen(kFadedIn, [](Sounds& sounds) {
    sounds.SetAmbience("beep", 0.1f);
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    sounds.SetAmbience("beep", 0.5f);
  });
  EXPECT_NEAR(heard.loudest, 5000, 100);
}

// A captain comes to where a hundred others fight, or his line was dead for a moment.
TEST(Speaker, ManyGunsAtOnceAreNoBang) {
  const Heard equal = Listen(4410, [](Sounds& sounds) {
    for (int i = 0; i < 40; ++i) sounds.Play("beep", 0.5f);
  });
  EXPECT_NEAR(equal.loudest, 5000, 100);

  const Heard ownAfterAnothers = Listen(4410, [](Sounds& sounds) {
    sounds.Play("beep", 0.3f);
    sounds.Play("beep", 0.5f);
  });
  EXPECT_NEAR(ownAfterAnothers.loudest, 5000, 100);

  const Heard among15 = Listen(4410, [](Sounds& sounds) {
    for (int i = 0; i < 15; ++i) {
      sounds.Play("long", 0.01f);
      Clock::Current().Advance(0.1);
    }
    sounds.Play("beep");
  });
  EXPECT_NEAR(among15.loudest, 5000, 1000);
}

}  // namespace
