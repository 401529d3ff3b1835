// A few threads for work that must not hold up a frame. They get values and give values back; they never
// touch the scene or Program::Current().
//
//   Later<Grid> grid = program.workers.Run([cells] { return BuildGrid(cells); });
//   Grid built = co_await grid;      // in a routine, or grid.Wait()
#pragma once

#include <deque>
#include <thread>

#include "engine/Routine.h"

class Workers {
 public:
  // `post` brings a call to the game thread.
  explicit Workers(std::function<void(std::function<void()>)> post) : post_(std::move(post)) {}
  ~Workers();  // finishes what runs, drops what waits

  // Work without a result gives a Later<NoResult>.
  template <class Work, class Result = std::invoke_result_t<Work>>
  auto Run(Work work) {
    Later<std::conditional_t<std::is_void_v<Result>, NoResult, Result>> later;
    Add([later, work = std::move(work), post = post_]() mutable {
      try {
        if constexpr (std::is_void_v<Result>) {
          work();
          later.Deliver(NoResult{});
        } else {
          later.Deliver(work());
        }
      } catch (...) {
        later.Deliver(std::nullopt, std::current_exception());
      }
      post([later] { later.Arrived(); });
    });
    return later;
  }

 private:
  void Add(std::function<void()> job);
  void Loop();

  std::function<void(std::function<void()>)> post_;
  std::mutex gate_;
  std::condition_variable wake_;
  std::deque<std::function<void()>> jobs_;
  std::vector<std::thread> threads_;
  int idle_ = 0;
  bool ending_ = false;
};
