// A call of the kernel costs a full server more than most of its rules, so one call carries many datagrams.
// While this object lives, all that the network library sends and receives on its thread goes through it.
#pragma once

#include <enet/enet.h>
#include <netinet/in.h>
#include <sys/socket.h>

#include <functional>
#include <memory>
#include <span>
#include <vector>

class Datagrams {
 public:
  // Those that are not admitted are thrown away unread.
  using Admits = std::function<bool(const ENetAddress& from, std::span<const uint8_t> datagram)>;
  Datagrams(ENetHost& host, Admits admits);
  ~Datagrams();
  Datagrams(const Datagrams&) = delete;
  static Datagrams* Of(ENetSocket socket);

  void Put(const ENetAddress& to, std::span<const ENetBuffer> parts);
  void SendAll();
  // Its length, or 0 when none is there.
  int Take(ENetAddress& from, const ENetBuffer& into);
  // This new peer has sent what was taken last. The machine may have several addresses, and he hears an
  // answer only from the one that he has called.
  void Meet(size_t peer) { calledBy_[peer] = called_; }
  bool HasMore() const { return next_ < in_.count; }

 private:
  struct Row {
    static constexpr size_t kMost = 128, kRoom = ENET_PROTOCOL_MAXIMUM_MTU;
    Row();
    uint8_t* Begin(size_t at) { return bytes.get() + at * kRoom; }
    // By which of this machine's addresses it comes or goes.
    in_addr& Called(size_t at) {
      return reinterpret_cast<in_pktinfo*>(CMSG_DATA(reinterpret_cast<cmsghdr*>(controls[at])))->ipi_spec_dst;
    }

    std::unique_ptr<uint8_t[]> bytes;
    iovec parts[kMost];
    sockaddr_in addresses[kMost];
    alignas(cmsghdr) uint8_t controls[kMost][CMSG_SPACE(sizeof(in_pktinfo))] = {};
    mmsghdr headers[kMost];
    size_t count = 0;
  };

  in_addr CalledBy(const ENetAddress& other) const;

  ENetHost& host_;
  Admits admits_;
  Row out_, in_;
  size_t next_ = 0;   // of those that came
  in_addr called_{};  // by what was taken last
  std::vector<in_addr> calledBy_;
};
