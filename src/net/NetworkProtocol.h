// The messages between server and clients. A frame is a row of them, each behind its length; a message is its
// kind in one byte and a body.
#pragma once

#include <span>

#include "net/Wire.h"

namespace protocol {

enum class ToServer : uint8_t {
  Message,  // id, struct
  Command,  // object, component, call, arguments
  Ready,    // the online scene stands
  Ping,     // client's time, the last server time it heard, seconds since then
};

enum class ToClient : uint8_t {
  Message,   // id, struct
  Call,      // object, component, call, arguments
  Accepted,  //
  Spawn,     // object, own, in the scene, name or path, place, full states
  Remove,    // object
  Change,    // object, then component and change until the end
  Pong,      // the client's time, the server's time
};

template <class Kind>
void AppendBody(Bytes& out, Kind kind, std::span<const uint8_t> body) {
  out.push_back(static_cast<uint8_t>(kind));
  out.insert(out.end(), body.begin(), body.end());
}

template <class Kind>
void Append(Bytes& out, Kind kind, std::span<const uint8_t> body = {}) {
  WireWriter(out).Unsigned(body.size() + 1);
  AppendBody(out, kind, body);
}

}  // namespace protocol
