#include "engine/Workers.h"

Workers::~Workers() {
  {
    const std::lock_guard lock(gate_);
    ending_ = true;
    jobs_.clear();
  }
  wake_.notify_all();
  for (std::thread& thread : threads_) thread.join();
}

void Workers::Add(std::function<void()> job) {
  static const size_t most = std::max(2u, std::thread::hardware_concurrency());  // asking reads a file
  {
    const std::lock_guard lock(gate_);
    jobs_.push_back(std::move(job));
    if (idle_ < static_cast<int>(jobs_.size()) && threads_.size() < most)
      threads_.emplace_back([this] { Loop(); });
  }
  wake_.notify_one();
}

void Workers::Loop() {
  std::unique_lock lock(gate_);
  while (true) {
    ++idle_;
    wake_.wait(lock, [this] { return ending_ || !jobs_.empty(); });
    --idle_;
    if (ending_) return;
    const auto job = std::move(jobs_.front());
    jobs_.pop_front();
    lock.unlock();
    job();
    lock.lock();
  }
}
