#include "net/Calls.h"

#include <algorithm>
#include <deque>
#include <stdexcept>

#include "base/Random.h"

namespace {

// Filled before main(), read-only from then on.
std::deque<CallInfo>& CallList() {
  static std::deque<CallInfo> calls;
  return calls;
}
std::deque<MessageInfo>& MessageList() {
  static std::deque<MessageInfo> messages;
  return messages;
}

}  // namespace

namespace call_detail {

CallInfo& Register(CallInfo info) {
  return CallList().emplace_back(std::move(info));
}
const MessageInfo& Register(MessageInfo info) {
  return MessageList().emplace_back(std::move(info));
}
uint32_t MessageId(std::string_view name) {
  return static_cast<uint32_t>(StableHash(name));
}

}  // namespace call_detail

const std::vector<const CallInfo*>& AllCalls() {
  static const std::vector<const CallInfo*> sorted = [] {
    std::vector<CallInfo*> calls;
    for (CallInfo& call : CallList()) calls.push_back(&call);
    std::sort(calls.begin(), calls.end(), [](const auto* a, const auto* b) { return a->name < b->name; });
    for (size_t i = 0; i < calls.size(); ++i) {
      if (i > 0 && calls[i]->name == calls[i - 1]->name)
        throw std::logic_error("two calls are named " + std::string(calls[i]->name));
      calls[i]->number = static_cast<int>(i);
    }
    return std::vector<const CallInfo*>(calls.begin(), calls.end());
  }();
  return sorted;
}

const std::vector<const MessageInfo*>& AllMessages() {
  static const std::vector<const MessageInfo*> sorted = [] {
    std::vector<const MessageInfo*> messages;
    for (const MessageInfo& message : MessageList()) messages.push_back(&message);
    std::sort(messages.begin(), messages.end(), [](const auto* a, const auto* b) { return a->id < b->id; });
    for (size_t i = 1; i < messages.size(); ++i) {
      if (messages[i]->id != messages[i - 1]->id) continue;
      throw std::logic_error("the messages " + std::string(messages[i]->name) + " and " +
                             std::string(messages[i - 1]->name) + " have the same number: rename one");
    }
    return messages;
  }();
  return sorted;
}
