// One socket between two programs, or between a program and the desktop: counted frames, each
// with an optional file. Any thread may send; sending never blocks, what the socket doesn't
// take at once is kept and goes when there is room. One thread receives.
#pragma once

#include <deque>
#include <functional>
#include <mutex>
#include <string>
#include <string_view>

#include "platform/desktop/channel.h"
#include "platform/kernel/files/host_file.h"

namespace platform {

enum class FrameKind : std::uint8_t {
  hello = 1,  // desktop to program: `call` is the program's own number
  introduce,  // with a socket; `call` is the program at its other end, or the one wanted there
  gone,       // desktop to program: the program `call` has ended
  unknown,    // desktop, in a program's place: there is no such program
  call,
  answer,
  refusal,
  notice,
};

struct __attribute__((packed)) FrameHeader {
  std::uint32_t size;
  Service service;
  FrameKind kind;
  std::uint8_t hasFile;
  std::uint32_t call;
};
static_assert(sizeof(FrameHeader) == 12);

struct Frame {
  FrameKind kind;
  Service service;
  std::uint32_t call;
  std::string_view body;  // valid while the frame is handled
  Descriptor file;
};

class Link {
 public:
  static constexpr std::size_t largestBody = 64u << 20;
  static constexpr std::size_t largestBacklog = 256u << 20;

  // Watched by `poller` (an epoll set) under `key`.
  Link(Descriptor socket, int poller, std::uint64_t key);
  ~Link();
  Link(const Link&) = delete;
  Link& operator=(const Link&) = delete;

  // False when the link is closed, the body is too large or the other side takes nothing.
  bool send(FrameKind kind, Service service, std::uint32_t call, std::string_view body,
            int file = -1);
  // Sends what was kept.
  void flush();
  // Handles every frame that has arrived. False when the other side has closed or sent
  // something that is no frame; the link is then of no more use.
  bool receive(const std::function<void(Frame&)>& handle);
  void close();
  int socket() const { return socket_.number(); }

 private:
  struct Kept {
    std::string bytes;
    std::size_t sent = 0;
    Descriptor file;
  };
  // Bytes that the socket took, 0 when it is full, -1 when it is broken.
  long transmit(const std::string_view* parts, int count, int file);
  void watchForRoom(bool wanted);
  bool handleFrames(const std::function<void(Frame&)>& handle);

  const Descriptor socket_;
  const int poller_;
  const std::uint64_t key_;

  std::mutex sending_;
  std::deque<Kept> kept_;
  std::size_t keptBytes_ = 0;
  bool closed_ = false;

  std::string received_;
  std::size_t filled_ = 0;
  std::deque<Descriptor> files_;
};

}  // namespace platform
