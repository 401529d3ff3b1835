// A component that exists on the server and on every client that sees its object, with synchronised fields
// and calls between the sides. docs/architecture.md walks through one.
//
// A command's body always reads in the same order: who may do this, what must exist, what it costs; then the
// change; then saving and the trail; then the answer.
#pragma once

#include "base/Log.h"
#include "engine/Component.h"
#include "net/Calls.h"
#include "net/Synced.h"

class NetworkIdentity;

class NetworkComponent : public Component {
 public:
  // ---- Where am I?
  bool IsServer() const { return onServer_; }  // the object is spawned, and this program is its server
  bool IsClient() const;                       // the object is shown by a client here
  bool IsOwner() const;                        // it is this client's own ship
  NetworkIdentity& identity() const { return *identity_; }
  uint32_t netId() const;
  // The owner's connection, on the server; null for an object without one.
  Connection* connection() const;

  // ---- Called when the object appears on a side, or goes from it
  virtual void OnServerStart() {}
  virtual void OnServerStop() {}  // the server still counts as active
  // On the server, at the end of a tick in which fields of this component have changed, whoever changed them.
  // What it makes of that on the same object travels along.
  virtual void OnServerChange() {}
  virtual void OnClientStart() {}
  virtual void OnOwnerStart() {}
  // Fields and calls of such a component reach nobody but the owner.
  virtual bool IsForOwnerOnly() const { return false; }
  // What it does each frame serves the owner at his own machine. A server without a player leaves it out.
  virtual bool IsOwnersHand() const { return false; }

  // ---- Calls. Arguments are checked by the compiler against the body's parameters
  template <auto Method, class... Arguments>
  void ToServer(Arguments&&... arguments) {
    Send<Target::Server, Method>({}, std::forward<Arguments>(arguments)...);
  }
  template <auto Method, class... Arguments>
  void ToOwner(Arguments&&... arguments) {
    Send<Target::Owner, Method>({}, std::forward<Arguments>(arguments)...);
  }
  // Encoded once for all of them.
  template <auto Method, class... Arguments>
  void ToConnections(std::span<Connection* const> to, Arguments&&... arguments) {
    Send<Target::Connections, Method>(to, std::forward<Arguments>(arguments)...);
  }
  template <auto Method, class... Arguments>
  void ToObservers(Arguments&&... arguments) {
    Send<Target::Observers, Method>({}, std::forward<Arguments>(arguments)...);
  }

 private:
  friend class SyncedField;
  friend class NetworkIdentity;
  friend class Network;
  enum class Target { Server, Owner, Connections, Observers };
  using Receivers = std::span<Connection* const>;

  template <Target target, auto Method, class... Arguments>
  void Send(Receivers to, Arguments&&... arguments) {
    using Call = call_detail::Call<Method>;
    static_assert(call_detail::kIsCommand<Method> == (target == Target::Server),
                  "methods named Cmd... run on the server, all others on clients");
    static_assert(std::is_constructible_v<typename Call::Sent, Arguments...>,
                  "the arguments do not fit the call's parameters");
    typename Call::Sent sent(std::forward<Arguments>(arguments)...);
    const CallInfo& info = call_detail::kInfo<Method>;
    // A host calls in place, without the wire. The method may keep what it is given, and others get it too.
    if (RunsHere(target, to, info)) {
      typename Call::Sent own = sent;
      Call::Run(*this, own, Sender{HostConnection()});
    }
    if (NeedsWire(target, to, info)) {
      Bytes bytes;
      WireWriter writer(bytes);
      std::apply([&writer](const auto&... each) { (WriteValue(writer, each), ...); }, sent);
      SendBytes(target, to, info, bytes);
    }
  }
  bool RunsHere(Target target, Receivers to, const CallInfo& info) const;
  bool NeedsWire(Target target, Receivers to, const CallInfo& info) const;
  void SendBytes(Target target, Receivers to, const CallInfo& info, const Bytes& arguments);
  Connection* HostConnection() const;
  // A component that its object's NetworkIdentity does not know.
  void ReportStray() const;

  void WriteFull(WireWriter& writer) const;
  void WriteFields(WireWriter& writer, uint64_t which) const;
  // The fields whose changes cannot wait, and the smoothed ones that somebody may not have heard of yet.
  uint64_t News() const { return IsForOwnerOnly() ? changed_ : changed_ & (~smoothed_ | urgent_); }
  uint64_t RecentlySmoothed(uint32_t tick);
  void ReadFull(WireReader& reader);
  void ReadChange(WireReader& reader);
  void RunHooks();
  void ForgetChanges();

  NetworkIdentity* identity_ = nullptr;
  bool onServer_ = false;  // as the identity says: it is asked for each ship in each frame
  std::vector<SyncedField*> fields_;
  uint64_t changed_ = 0, hooks_ = 0, smoothed_ = 0, urgent_ = 0;  // one bit for each field
  uint64_t recent_ = 0, lessRecent_ = 0;  // smoothed fields that changed in this span and the last
  uint32_t span_ = 0;
  uint8_t index_ = 0;  // among the object's networked components
};

namespace call_detail {
template <auto Method>
void RunFromWire(NetworkComponent& component, WireReader& reader, Sender sender) {
  using Call = Call<Method>;
  if (!Fits<Method>(component)) throw WireError("a call for another kind of component");
  typename Call::Sent arguments;
  std::apply([&reader](auto&... each) { (ReadValue(reader, each), ...); }, arguments);
  if (!reader.IsAtEnd()) throw WireError("a call has too many arguments");
  Call::Run(component, arguments, sender);
}
}  // namespace call_detail
