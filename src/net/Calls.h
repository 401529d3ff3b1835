// Calls across the network by member pointer:
//
//   wallet->ToServer<&PlayerWalletOnline::CmdRequestTopUp>("coin_500");
//
// Using a call anywhere registers it under its own name before main(), so nothing lists the calls by hand.
// Both sides number them in the order of their names. Methods whose names begin with Cmd run on the server
// for a client, all others only on clients.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <vector>

#include "base/Log.h"
#include "engine/Component.h"
#include "net/Wire.h"

class Connection;
class NetworkComponent;

// As the last parameter of a command's body: who sent it. It does not travel, and is empty for a call from
// the server.
struct Sender {
  Connection* connection = nullptr;
};

// Who may send a command, and how often. A command that needs another rule has it behind its class:
//
//   template <>
//   inline constexpr CommandRule kCommandRule<&PlayerWalletOnline::CmdRequestTopUp> = {.perSecond = 1};
struct CommandRule {
  enum From {
    Owner,        // only the object's owner, once signed in
    BeforeLogin,  // the owner, also before the login gate is open
    Anyone,       // any signed-in client, for objects that nobody owns
  } from = Owner;
  // Staff alone: moderators and administrators, or these alone. Who is one, and what is recorded of it, the
  // game says: Network::staffGate.
  enum Right { Everybody, Moderators, Administrators } right = Everybody;
  // Of one client; a second's worth may come at once.
  double perSecond = 30;
  // What comes too often is dropped, and the log says how much. Or it waits, and all that the client sends
  // after it waits too. Of those who lack the right nothing waits.
  enum TooOften { IsDropped, Waits } tooOften = IsDropped;
};
template <auto Method>
inline constexpr CommandRule kCommandRule = {};

// What the staff's record says of a command, and of who tried it without the right. Made of its arguments:
//
//   template <>
//   inline constexpr auto kDeed<&AdminSystem::CmdAdminKick> =
//       [](int32_t account, const std::string& reason) { return Deed{"kick", account, reason}; };
struct Deed {
  std::string_view operation;  // empty for what leaves no record
  int32_t target = 0;          // an account; 0 for none
  std::string detail;
};
template <auto Method>
inline constexpr auto kDeed = nullptr;

struct CallInfo {
  std::string_view name;  // "PlayerWalletOnline::CmdRequestTopUp"
  std::string shape;
  bool isCommand;
  CommandRule rule;
  // Whether the component is of the call's class.
  bool (*fits)(const Component& component);
  void (*run)(NetworkComponent& component, WireReader& arguments, Sender sender);
  int number = -1;  // set once all are known
};

namespace call_detail {

template <class Method>
struct Traits;
template <class Class, class... Parameters>
struct Traits<void (Class::*)(Parameters...)> {
  using Owner = Class;
  using All = std::tuple<std::remove_cvref_t<Parameters>...>;
};

template <class All, size_t... I>
auto FirstOf(std::index_sequence<I...>) -> std::tuple<std::tuple_element_t<I, All>...>;

template <class All>
constexpr bool EndsWithSender() {
  if constexpr (std::tuple_size_v<All> == 0)
    return false;
  else
    return std::is_same_v<std::tuple_element_t<std::tuple_size_v<All> - 1, All>, Sender>;
}

template <auto Method>
constexpr std::string_view MethodName() {
  // "constexpr std::string_view call_detail::MethodName() [with auto Method = &Wallet::CmdBuy; …]"
  std::string_view name = __PRETTY_FUNCTION__;
  name.remove_prefix(name.find("Method = &") + 10);
  return name.substr(0, name.find_first_of(";]"));
}

template <auto Method>
inline constexpr bool kIsCommand =
    MethodName<Method>().substr(MethodName<Method>().rfind(':') + 1).starts_with("Cmd");

// Runs what a feature does with a call, a message or a moment of its object's life. Its mistake is logged by
// name, and costs nobody the connection.
template <class Body>
void Guard(std::string_view whose, std::string_view what, Body body) {
  try {
    body();
  } catch (const std::exception& error) {
    LogError("[{}] {} failed: {}", whose, what, error.what());
  }
}

// Runs the body if the game finds that the captain has the right. Nobody has it where no game says so.
void RunForStaff(NetworkComponent& component, CommandRule::Right right, const Deed& deed,
                 const std::function<void()>& body);

// The arguments that travel.
template <auto Method>
struct Call {
  using Owner = typename Traits<decltype(Method)>::Owner;
  using All = typename Traits<decltype(Method)>::All;
  static constexpr bool kWantsSender = EndsWithSender<All>();
  using Sent =
      decltype(FirstOf<All>(std::make_index_sequence<std::tuple_size_v<All> - (kWantsSender ? 1 : 0)>()));

  static void Run(Component& component, Sent& arguments, Sender sender) {
    auto& owner = static_cast<Owner&>(component);
    const auto run = [&](auto&... each) {
      if constexpr (kWantsSender)
        (owner.*Method)(std::move(each)..., sender);
      else
        (owner.*Method)(std::move(each)...);
    };
    constexpr CommandRule::Right kRight = kCommandRule<Method>.right;
    Guard("Network", MethodName<Method>(), [&] {
      if constexpr (kRight == CommandRule::Everybody)
        std::apply(run, arguments);
      else
        RunForStaff(owner, kRight, DeedOf(arguments), [&] { std::apply(run, arguments); });
    });
  }
  static Deed DeedOf(const Sent& arguments) {
    if constexpr (std::is_null_pointer_v<std::remove_cv_t<decltype(kDeed<Method>)>>)
      return {};
    else
      return std::apply(kDeed<Method>, arguments);
  }
};

template <class Tuple>
std::string TupleShape() {
  std::string shape;
  [&shape]<size_t... I>(std::index_sequence<I...>) {
    ((shape += WireShape<std::tuple_element_t<I, Tuple>>()), ...);
  }
  (std::make_index_sequence<std::tuple_size_v<Tuple>>());
  return shape;
}

template <auto Method>
bool Fits(const Component& component) {
  return component.type().Is<typename Call<Method>::Owner>(component);
}

template <auto Method>
void RunFromWire(NetworkComponent& component, WireReader& reader, Sender sender);

CallInfo& Register(CallInfo info);

template <auto Method>
CallInfo MakeInfo() {
  return {MethodName<Method>(), TupleShape<typename Call<Method>::Sent>(), kIsCommand<Method>,
          kCommandRule<Method>, Fits<Method>, RunFromWire<Method>};
}

template <auto Method>
inline const CallInfo& kInfo = Register(MakeInfo<Method>());

}  // namespace call_detail

// All calls of this program in the order of their names. Throws when two share one.
const std::vector<const CallInfo*>& AllCalls();

// ---- Messages: plain structs that belong to no object

struct MessageInfo {
  std::string_view name;
  std::string shape;
  uint32_t id;  // made from the name, the same in every version
};

namespace call_detail {
const MessageInfo& Register(MessageInfo info);
uint32_t MessageId(std::string_view name);
template <class Message>
inline const MessageInfo& kMessage = Register(MessageInfo{ClassName<Message>(), WireShape<Message>(),
                                                          MessageId(ClassName<Message>())});
}  // namespace call_detail

const std::vector<const MessageInfo*>& AllMessages();
