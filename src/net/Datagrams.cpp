#include "net/Datagrams.h"

#include <algorithm>
#include <cerrno>
#include <chrono>

namespace {

thread_local Datagrams* ofThisThread = nullptr;

sockaddr_in ToKernel(const ENetAddress& address) {
  sockaddr_in made{};
  made.sin_family = AF_INET;
  made.sin_port = htons(address.port);
  made.sin_addr.s_addr = address.host;
  return made;
}
ENetAddress FromKernel(const sockaddr_in& address) {
  return {address.sin_addr.s_addr, ntohs(address.sin_port)};
}

}  // namespace

Datagrams::Row::Row() : bytes(std::make_unique_for_overwrite<uint8_t[]>(kMost * kRoom)) {
  for (size_t i = 0; i < kMost; ++i) {
    parts[i] = {Begin(i), kRoom};
    headers[i] = {};
    headers[i].msg_hdr.msg_name = &addresses[i];
    headers[i].msg_hdr.msg_namelen = sizeof addresses[i];
    headers[i].msg_hdr.msg_iov = &parts[i];
    headers[i].msg_hdr.msg_iovlen = 1;
    headers[i].msg_hdr.msg_control = controls[i];
    headers[i].msg_hdr.msg_controllen = sizeof controls[i];
    auto& control = *reinterpret_cast<cmsghdr*>(controls[i]);
    control.cmsg_len = CMSG_LEN(sizeof(in_pktinfo));
    control.cmsg_level = IPPROTO_IP;
    control.cmsg_type = IP_PKTINFO;
  }
}

Datagrams::Datagrams(ENetHost& host, Admits admits)
    : host_(host), admits_(std::move(admits)), calledBy_(host.peerCount) {
  ofThisThread = this;
  const int on = 1;
  setsockopt(host_.socket, IPPROTO_IP, IP_PKTINFO, &on, sizeof on);
  host_.intercept = [](ENetHost* at, ENetEvent*) {
    return ofThisThread->admits_(at->receivedAddress, {at->receivedData, at->receivedDataLength}) ? 0 : 1;
  };
}
Datagrams::~Datagrams() {
  SendAll();
  host_.intercept = nullptr;
  ofThisThread = nullptr;
}

Datagrams* Datagrams::Of(ENetSocket socket) {
  return ofThisThread && ofThisThread->host_.socket == socket ? ofThisThread : nullptr;
}

// The library sends to the address in a peer's own record, and where that lies tells which peer it is.
// Who is none yet is answered while his datagram is the last that was taken.
in_addr Datagrams::CalledBy(const ENetAddress& other) const {
  if (&other == &host_.receivedAddress) return called_;
  const auto offset = reinterpret_cast<uintptr_t>(&other) - reinterpret_cast<uintptr_t>(host_.peers);
  const size_t peer = offset / sizeof(ENetPeer);
  return peer < calledBy_.size() ? calledBy_[peer] : in_addr{};
}

void Datagrams::Put(const ENetAddress& to, std::span<const ENetBuffer> parts) {
  if (out_.count == Row::kMost) SendAll();
  uint8_t* const begin = out_.Begin(out_.count);
  uint8_t* end = begin;
  for (const ENetBuffer& part : parts)
    end = std::copy_n(static_cast<uint8_t*>(part.data), part.dataLength, end);
  out_.parts[out_.count].iov_len = static_cast<size_t>(end - begin);
  const in_addr called = out_.Called(out_.count) = CalledBy(to);
  out_.headers[out_.count].msg_hdr.msg_controllen = called.s_addr == INADDR_ANY ? 0 : sizeof out_.controls[0];
  out_.addresses[out_.count++] = ToKernel(to);
}

void Datagrams::SendAll() {
  // One that cannot leave is lost like any other on its way, and costs those behind it nothing.
  for (size_t done = 0; done < out_.count;)
    done += static_cast<size_t>(std::max(
        1, sendmmsg(host_.socket, out_.headers + done, static_cast<unsigned>(out_.count - done), 0)));
  out_.count = 0;
}

int Datagrams::Take(ENetAddress& from, const ENetBuffer& into) {
  if (next_ == in_.count) {
    // A row that was not full was all that there was.
    const bool wasAll = in_.count > 0 && in_.count < Row::kMost;
    next_ = in_.count = 0;
    if (wasAll) return 0;
    const int came = recvmmsg(host_.socket, in_.headers, Row::kMost, MSG_DONTWAIT, nullptr);
    in_.count = static_cast<size_t>(std::max(came, 0));
  }
  if (next_ == in_.count) return 0;
  const size_t at = next_++;
  const size_t size = in_.headers[at].msg_len;
  from = FromKernel(in_.addresses[at]);
  called_ = in_.Called(at);
  const bool isWhole = !(in_.headers[at].msg_hdr.msg_flags & MSG_TRUNC) && size <= into.dataLength;
  // The library would stop at an empty one. A single byte it throws away, and goes on.
  if (size == 0 || !isWhole) return 1;
  std::copy_n(in_.Begin(at), size, static_cast<uint8_t*>(into.data));
  return static_cast<int>(size);
}

// ---- These take the place of the library's own, where it was linked without -Bsymbolic-functions. Ubuntu's
// seems to go on with its own: one can play there, but a full server costs more, empty datagrams hold up
// everybody, and lines break when somebody sets the clock.

// Its own goes by the wall clock. When somebody sets that, lines seem to have been silent for long, or what
// was lost isn't sent again before the old time has come back.
enet_uint32 enet_time_get() {
  using namespace std::chrono;
  return static_cast<enet_uint32>(
      duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count());
}

int enet_socket_send(ENetSocket socket, const ENetAddress* to, const ENetBuffer* parts, size_t count) {
  size_t size = 0;
  for (size_t i = 0; i < count; ++i) size += parts[i].dataLength;
  if (Datagrams* datagrams = Datagrams::Of(socket)) {
    datagrams->Put(*to, {parts, count});
    return static_cast<int>(size);
  }
  sockaddr_in address = ToKernel(*to);
  msghdr message{};
  message.msg_name = &address;
  message.msg_namelen = sizeof address;
  message.msg_iov = const_cast<iovec*>(reinterpret_cast<const iovec*>(parts));
  message.msg_iovlen = count;
  const ssize_t sent = sendmsg(socket, &message, MSG_NOSIGNAL);
  return sent >= 0 ? static_cast<int>(sent) : errno == EWOULDBLOCK ? 0 : -1;
}

int enet_socket_receive(ENetSocket socket, ENetAddress* from, ENetBuffer* parts, size_t) {
  ENetAddress ignored;
  if (Datagrams* datagrams = Datagrams::Of(socket)) return datagrams->Take(from ? *from : ignored, *parts);
  sockaddr_in address{};
  socklen_t length = sizeof address;
  const ssize_t size =
      recvfrom(socket, parts->data, parts->dataLength, 0, reinterpret_cast<sockaddr*>(&address), &length);
  if (size < 0) return errno == EWOULDBLOCK ? 0 : -1;
  if (from) *from = FromKernel(address);
  return static_cast<int>(size);
}
