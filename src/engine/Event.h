// Something that others want to hear of. Subscribers are called at once, in the order in which they came; one
// that throws is logged, and the rest go on. They may come and go during the call.
//
//   Event<int> onLevelUp;
//   level.onLevelUp.Subscribe(*this, [this](int now) { Refresh(); });   // ends with this component
#pragma once

#include <algorithm>
#include <exception>
#include <functional>
#include <memory>
#include <vector>

#include "base/Log.h"
#include "engine/Ref.h"

// A call that ends with its owner, for functions that subscribe for their caller:
//   {*this, [this] { Close(); }}
struct OwnedCall {
  Ref<Referable> owner;
  std::function<void()> call;
};

template <class... Arguments>
class Event {
 public:
  using Function = std::function<void(Arguments...)>;

  // For as long as the owner, a component or object, is there.
  void Subscribe(Referable& owner, Function function) {
    Add(Ref<Referable>(owner), true, std::move(function));
  }
  // For as long as the event itself: for parts of the program that live as long.
  void SubscribeForever(Function function) { Add({}, false, std::move(function)); }
  bool HasSubscribers() const {
    return std::any_of(entries_.begin(), entries_.end(), [](const auto& entry) { return entry->IsThere(); });
  }

  void Raise(Arguments... arguments) {
    ++depth_;
    const size_t count = entries_.size();  // those who come during the call hear the next one
    bool gone = false;
    for (size_t i = 0; i < count; ++i) {
      const std::shared_ptr<Entry> entry = entries_[i];
      if (!entry->IsThere()) {
        gone = true;
        continue;
      }
      try {
        entry->function(arguments...);
      } catch (const std::exception& error) {
        LogError("[Event] A subscriber failed: {}", error.what());
      }
    }
    if (--depth_ == 0 && gone) std::erase_if(entries_, [](const auto& entry) { return !entry->IsThere(); });
  }

 private:
  struct Entry {
    Ref<Referable> owner;
    bool owned;
    Function function;
    bool IsThere() const { return !owned || owner; }
  };

  void Add(Ref<Referable> owner, bool owned, Function function) {
    if (depth_ == 0) MakeRoom(entries_, [](const auto& entry) { return !entry->IsThere(); });
    entries_.push_back(std::make_shared<Entry>(Entry{std::move(owner), owned, std::move(function)}));
  }

  std::vector<std::shared_ptr<Entry>> entries_;
  int depth_ = 0;
};
