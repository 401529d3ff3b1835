#include "game/loadtest/demo/FrameRecorder.h"

#include "engine/Routine.h"
#include "render/Picture.h"
#include "ui/TestScreen.h"

namespace {

// In place of ffmpeg: a program that knows no hardware, and then does as the test says with "$file".
Path Encoder(const Path& folder, const std::string& script) {
  const Path program = folder / "encoder";
  WriteFile(program, "#!/bin/sh\ncase \"$*\" in *nvenc*) exit 1;; esac\nfor file; do :; done\n" + script);
  std::filesystem::permissions(program, std::filesystem::perms::owner_all);
  return program;
}

// Each picture that the window shows has the next number in all its bytes.
struct Film : Screen {
  TemporaryFolder folder;
  Path file = folder.path() / "my \"first\" film.mp4";
  FrameRecorder& recorder = scene.Add("Film").Add<FrameRecorder>();
  Object& window = scene.Add("Window");

  Film() {
    input.screenSize = {2, 1};
    Picture::Current().capture = [] { return nullptr; };
    Picture::Current().ready.Subscribe(window, [shown = 0](const DrawList&) mutable {
      const std::vector<uint8_t> pixels(8, static_cast<uint8_t>(shown));
      const auto take = std::exchange(Picture::Current().film, nullptr);
      if (!take) return;
      take(std::make_shared<Texture>(2, 1, pixels));
      ++shown;
    });
  }
  void End() {
    const Routine end = recorder.End();
    while (end.IsRunning()) Frame(1.0 / 30);
  }
};

}  // namespace

TEST_F(Film, RunsAsFastAsTheGameDid) {
  recorder.Begin(file, Encoder(folder.path(), "exec cat > \"$file\""));
  Frame(0);
  Frame(1.0 / 60);
  Frame(1.0 / 60);
  Frame(0.1);
  EXPECT_NEAR(recorder.Seconds(), 4.0 / 30, 1e-6);
  End();
  const std::string film = ReadFile(file).value();
  std::string numbers;
  for (size_t at = 0; at < film.size(); at += 8) numbers += std::to_string(film[at]);
  EXPECT_EQ(numbers, "01112345678910") << "a second has 30 pictures, and the one before fills a gap";
  EXPECT_TRUE(recorder.isComplete);
  EXPECT_EQ(recorder.FramesWritten, 13);
}

TEST_F(Film, ThatFailsSaysSoAndHarmsNobody) {
  for (const char* script : {"exit 1", "cat > /dev/null; exit 1"}) {
    recorder.Begin(file, Encoder(folder.path(), script));
    Frames(9, 1.0 / 30);
    End();
    EXPECT_FALSE(recorder.isComplete) << script;
  }
  recorder.Begin(file, folder.path() / "nothing");
  Frame();
  EXPECT_EQ(recorder.Seconds(), 0);
  End();
}

TEST_F(Film, EndsWithTheGameEvenWhenTheEncoderHangs) {
  input.screenSize = {2000, 1000};  // more than a pipe holds
  recorder.Begin(file, Encoder(folder.path(), "exec sleep 1000"));
  window.Destroy();
  Frame();
  Picture::Current().film(std::make_shared<Texture>(2000, 1000));
  recorder.object().Destroy();
  Frame();
}
