#include "game/loadtest/demo/FrameRecorder.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "engine/Clock.h"
#include "engine/InBackground.h"
#include "engine/Input.h"
#include "engine/Process.h"
#include "render/Picture.h"

namespace {

using Words = std::vector<std::string>;
using namespace std::chrono_literals;

const Words kHardware = {"-c:v", "h264_nvenc", "-preset", "p6", "-rc", "vbr", "-cq", "16", "-b:v", "0"};
const Words kSoftware = {"-c:v", "libx264", "-preset", "veryfast", "-crf", "16"};

// Rows come from the bottom, and the format has no odd sizes.
Words CommandFor(const std::string& ffmpeg, Vec2i size, const Words& codec, const Path& file) {
  Words words = {ffmpeg,      "-y",
                 "-loglevel", "error",
                 "-f",        "rawvideo",
                 "-pix_fmt",  "rgba",
                 "-s",        fmt::format("{}x{}", size.x, size.y),
                 "-r",        std::to_string(FrameRecorder::Fps),
                 "-i",        "-",
                 "-vf",       fmt::format("vflip,crop={}:{}", size.x & ~1, size.y & ~1)};
  words.insert(words.end(), codec.begin(), codec.end());
  words.insert(words.end(), {"-pix_fmt", "yuv420p", file.string()});
  return words;
}

// Only a first frame shows whether the machine has what the codec needs.
bool Opens(Words command, Vec2i size) {
  std::ranges::replace(command, std::string("error"), std::string("quiet"));
  FedProgram encoder(command);
  encoder.Write(Texture(size.x, size.y).Pixels());
  encoder.CloseInput();
  return encoder.WaitFor(20s) == 0;
}

}  // namespace

// ---- The encoder, and the thread that feeds it

class FrameRecorder::Encoder {
 public:
  Encoder(const Words& command, Vec2i size)
      : size_(size), program_(command), thread_([this] { WriteLoop(); }) {}
  // Whoever leaves in the middle keeps what was written so far.
  ~Encoder() {
    if (!thread_.joinable()) return;
    {
      const std::lock_guard lock(gate_);
      queue_.clear();
    }
    Finish(1s);
  }

  void Add(TexturePtr frame, int64_t number) {
    constexpr size_t kMost = 90;
    // The window may have changed its size.
    if (frame->width() != size_.x || frame->height() != size_.y) return;
    const std::lock_guard lock(gate_);
    if (queue_.size() >= kMost) return;
    queue_.emplace_back(std::move(frame), number);
    changed_.notify_all();
  }

  // On a thread that may wait. Says whether the film is complete. An encoder may be slow, but not stand still
  // for longer than `patience`.
  bool Finish(std::chrono::seconds patience) {
    {
      std::unique_lock lock(gate_);
      isClosed_ = true;
      changed_.notify_all();
      int64_t before = -1;
      while (!hasEnded_ && std::exchange(before, written_.load()) != written_)
        changed_.wait_for(lock, patience, [this] { return hasEnded_; });
      if (!hasEnded_) {
        hasFailed_ = true;
        program_.CloseInput();  // it hangs, and the writer in it
      }
    }
    thread_.join();
    program_.CloseInput();
    return program_.WaitFor(2 * patience) == 0 && !hasFailed_ && written_ > 0;
  }
  int64_t written() const { return written_; }

 private:
  void WriteLoop() {
    TexturePtr last;
    int64_t next = 0;
    std::unique_lock lock(gate_);
    while (true) {
      changed_.wait(lock, [this] { return isClosed_ || !queue_.empty(); });
      if (queue_.empty()) break;
      const auto [frame, number] = std::move(queue_.front());
      queue_.pop_front();
      lock.unlock();
      for (; last && next < number; ++next) Write(*last);
      Write(*frame);
      next = number + 1;
      last = frame;
      lock.lock();
    }
    hasEnded_ = true;
    changed_.notify_all();
  }

  // After a failure the queue is still emptied.
  void Write(const Texture& frame) {
    if (hasFailed_) return;
    if (program_.Write(frame.Pixels()))
      ++written_;
    else
      hasFailed_ = true;
  }

  const Vec2i size_;
  FedProgram program_;
  std::mutex gate_;  // for the next four
  std::condition_variable changed_;
  std::deque<std::pair<TexturePtr, int64_t>> queue_;
  bool isClosed_ = false, hasEnded_ = false;
  std::atomic<bool> hasFailed_ = false;
  std::atomic<int64_t> written_ = 0;
  std::thread thread_;
};

// ---- Begin and end

Routine FrameRecorder::Begin(Path file, std::string ffmpeg) {
  if (!Picture::Current().capture) {
    LogWarning("[Demo] There is no window here, so nothing is filmed.");
    co_return;
  }
  const Vec2 screen = Input::Current().screenSize;
  const Vec2i size = {static_cast<int32_t>(screen.x), static_cast<int32_t>(screen.y)};
  const Words hardware = CommandFor(ffmpeg, size, kHardware, file);
  const auto opens = InBackground([=] { return Opens(hardware, size); });
  try {
    const bool hasHardware = co_await opens;
    if (!hasHardware) LogInfo("[Demo] No hardware encoder opens here: the processor makes the film.");
    encoder_ =
        std::make_shared<Encoder>(hasHardware ? hardware : CommandFor(ffmpeg, size, kSoftware, file), size);
  } catch (const std::exception& error) {
    LogWarning("[Demo] Nothing is filmed: {}. Install ffmpeg, or name it with -ffmpeg.", error.what());
    co_return;
  }
  start_ = Clock::Current().RealTime();
  isGrabbing_ = true;
}

double FrameRecorder::Seconds() const {
  return encoder_ ? Clock::Current().RealTime() - start_ : 0;
}

void FrameRecorder::OnAfterFrame() {
  if (!isGrabbing_) return;
  constexpr double kRounding = 1e-6;
  const auto number = static_cast<int64_t>(Seconds() * Fps + kRounding);
  if (number < grabbed_ || Picture::Current().film) return;
  grabbed_ = number + 1;
  ++underWay_;
  Picture::Current().film = [me = Ref<FrameRecorder>(*this), number](TexturePtr frame) {
    if (!me) return;
    --me->underWay_;
    me->encoder_->Add(std::move(frame), number);
  };
}

Routine FrameRecorder::End() {
  if (!encoder_) co_return;
  co_await RealSeconds{0.3};
  isGrabbing_ = false;
  // A window that shows nothing any more hands over nothing.
  for (int frame = 0; underWay_ > 0 && frame < Fps; ++frame) co_await NextFrame{};
  const auto encoder = std::exchange(encoder_, nullptr);
  const auto finished = InBackground([encoder] { return encoder->Finish(30s); });
  isComplete = co_await finished;
  FramesWritten = encoder->written();
}
