// Films what the window shows, by the program ffmpeg. The film runs as fast as the game did, however few
// frames the window managed: each has the number of its moment, and the one before it fills the gaps. No
// frame of the game waits for the encoder.
#pragma once

#include <memory>
#include <string>

#include "base/Files.h"
#include "engine/Routine.h"

class FrameRecorder : public Component {
 public:
  static constexpr int Fps = 30;

  // Without a window, or a program of that name, it says so in the log and nothing is filmed.
  Routine Begin(Path file, std::string ffmpeg);
  // Once the film is complete, or will never be.
  Routine End();
  // Since it began; 0 while it does not run.
  double Seconds() const;

  int64_t FramesWritten = 0;  // with those that fill gaps
  bool isComplete = false;    // the encoder took them all, and ended well

  void OnAfterFrame() override;

 private:
  class Encoder;

  std::shared_ptr<Encoder> encoder_;
  double start_ = 0;
  int64_t grabbed_ = 0;  // the number of the next frame, at least
  int underWay_ = 0;     // frames that the window has not handed over yet
  bool isGrabbing_ = false;
};
