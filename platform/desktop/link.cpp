/*
 * Carries frames over a stream socket that is watched by an epoll set. send writes straight to the
 * socket while nothing is kept; what doesn't fit is queued, and EPOLLOUT is watched until flush
 * has emptied the queue. receive collects bytes and files in two separate stores, and handleFrames
 * joins them again in order of arrival. The sending side shares its state under sending_; the
 * receiving side takes no lock, so it has to stay on one thread.
 */
#include "platform/desktop/link.h"

#include <sys/epoll.h>
#include <sys/socket.h>

#include <cerrno>

namespace platform {
namespace {

constexpr std::size_t smallestRead = 16384;
constexpr std::size_t filesAhead = 16;
constexpr int readsInARow = 16;  // then others get their turn

// Checked as soon as the header is there, before its size is used to wait for a body or to grow
// the buffer.
bool sound(const FrameHeader& header) {
  return header.size <= Link::largestBody && header.kind >= FrameKind::hello &&
         header.kind <= FrameKind::notice && header.hasFile <= 1;
}

}  // namespace

Link::Link(Descriptor socket, int poller, std::uint64_t key)
    : socket_(std::move(socket)), poller_(poller), key_(key) {
  epoll_event event{};
  event.events = EPOLLIN;
  event.data.u64 = key;
  epoll_ctl(poller_, EPOLL_CTL_ADD, socket_.number(), &event);
}

Link::~Link() { close(); }

void Link::close() {
  std::lock_guard lock(sending_);
  // Makes a second call harmless, such as the destructor's after an explicit close. From here on
  // send and flush do nothing.
  if (std::exchange(closed_, true)) return;
  epoll_ctl(poller_, EPOLL_CTL_DEL, socket_.number(), nullptr);
  ::shutdown(socket_.number(), SHUT_RDWR);
  kept_.clear();
}

long Link::transmit(const std::string_view* parts, int count, int file) {
  iovec pieces[2];
  for (int i = 0; i < count; ++i) {
    pieces[i] = {const_cast<char*>(parts[i].data()), parts[i].size()};
  }
  msghdr message{};
  message.msg_iov = pieces;
  message.msg_iovlen = static_cast<std::size_t>(count);
  alignas(cmsghdr) char control[CMSG_SPACE(sizeof(int))] = {};
  if (file >= 0) {
    message.msg_control = control;
    message.msg_controllen = sizeof control;
    cmsghdr* header = CMSG_FIRSTHDR(&message);
    header->cmsg_level = SOL_SOCKET;
    header->cmsg_type = SCM_RIGHTS;
    header->cmsg_len = CMSG_LEN(sizeof(int));
    std::memcpy(CMSG_DATA(header), &file, sizeof file);
  }
  for (;;) {
    // MSG_NOSIGNAL turns a vanished peer into an error here instead of a SIGPIPE that could end
    // the program.
    const auto sent = ::sendmsg(socket_.number(), &message, MSG_NOSIGNAL | MSG_DONTWAIT);
    if (sent >= 0) return sent;
    if (errno == EAGAIN || errno == EWOULDBLOCK || errno == ENOBUFS) return 0;
    if (errno != EINTR) return -1;
  }
}

void Link::watchForRoom(bool wanted) {
  // EPOLL_CTL_MOD replaces the whole entry, so EPOLLIN and the key must be given again or the link
  // would stop receiving.
  epoll_event event{};
  event.events = EPOLLIN | (wanted ? EPOLLOUT : 0u);
  event.data.u64 = key_;
  epoll_ctl(poller_, EPOLL_CTL_MOD, socket_.number(), &event);
}

bool Link::send(FrameKind kind, Service service, std::uint32_t call, std::string_view body,
                int file) {
  if (body.size() > largestBody) return false;
  const FrameHeader header{static_cast<std::uint32_t>(body.size()), service, kind,
                           static_cast<std::uint8_t>(file >= 0), call};
  const std::string_view parts[] = {{reinterpret_cast<const char*>(&header), sizeof header}, body};
  const std::size_t total = sizeof header + body.size();

  std::lock_guard lock(sending_);
  if (closed_ || keptBytes_ + total > largestBacklog) return false;
  std::size_t sent = 0;
  // With older bytes still waiting, a direct write would overtake them and tear a frame apart, so
  // the new frame then goes to the queue untouched.
  if (kept_.empty()) {
    const long taken = transmit(parts, 2, file);
    if (taken < 0) return true;  // whoever receives on this link will notice
    sent = static_cast<std::size_t>(taken);
    if (sent == total) return true;
  }
  Kept rest;
  rest.bytes.reserve(total);
  rest.bytes.append(parts[0]).append(parts[1]);
  // The whole frame is stored with an offset into it. If the socket took 40 of 112 bytes, sent is
  // 40 and keptBytes_ grows by 72.
  rest.sent = sent;
  // The file travels with the first bytes, so it is needed only if none have gone. The duplicate
  // lets the caller close its own descriptor meanwhile.
  if (file >= 0 && sent == 0) rest.file = Descriptor(::dup(file));
  keptBytes_ += total - sent;
  kept_.push_back(std::move(rest));
  // The queue was empty before, so room isn't watched for yet. For later frames it already is.
  if (kept_.size() == 1) watchForRoom(true);
  return true;
}

void Link::flush() {
  std::lock_guard lock(sending_);
  if (closed_) return;
  while (!kept_.empty()) {
    Kept& next = kept_.front();
    const auto rest = std::string_view(next.bytes).substr(next.sent);
    const long taken = transmit(&rest, 1, next.file.number());
    // Nothing fitted, as the rest is never empty. EPOLLOUT stays on and brings the next flush.
    if (taken == 0) return;
    if (taken < 0) break;  // the receiving side will notice and close
    // The file has gone with these bytes; another transmit of the same frame must not send it
    // again.
    next.file = Descriptor();
    next.sent += static_cast<std::size_t>(taken);
    keptBytes_ -= static_cast<std::size_t>(taken);
    if (next.sent == next.bytes.size()) kept_.pop_front();
  }
  kept_.clear();
  keptBytes_ = 0;
  watchForRoom(false);
}

bool Link::receive(const std::function<void(Frame&)>& handle) {
  for (int reads = 0; reads < readsInARow; ++reads) {
    // The buffer starts at 65536 bytes and doubles whenever fewer than 16384 are free, so a large
    // frame is gathered over several reads.
    if (received_.size() - filled_ < smallestRead) {
      received_.resize(std::max(received_.size() * 2, 4 * smallestRead));
    }
    iovec piece{received_.data() + filled_, received_.size() - filled_};
    const std::size_t room = piece.iov_len;
    alignas(cmsghdr) char control[CMSG_SPACE(sizeof(int) * filesAhead)];
    msghdr message{};
    message.msg_iov = &piece;
    message.msg_iovlen = 1;
    message.msg_control = control;
    message.msg_controllen = sizeof control;
    const auto count = ::recvmsg(socket_.number(), &message, MSG_DONTWAIT | MSG_CMSG_CLOEXEC);
    if (count < 0) {
      if (errno == EINTR) continue;
      return errno == EAGAIN || errno == EWOULDBLOCK;
    }
    for (cmsghdr* part = CMSG_FIRSTHDR(&message); part; part = CMSG_NXTHDR(&message, part)) {
      if (part->cmsg_level != SOL_SOCKET || part->cmsg_type != SCM_RIGHTS) continue;
      for (std::size_t at = 0; at + sizeof(int) <= part->cmsg_len - CMSG_LEN(0);
           at += sizeof(int)) {
        int file;
        std::memcpy(&file, CMSG_DATA(part) + at, sizeof file);
        files_.emplace_back(file);
      }
    }
    // A count of 0 is the end of the stream. More than 16 files waiting for their frames also end
    // the link.
    if (count == 0 || files_.size() > filesAhead) return false;
    filled_ += static_cast<std::size_t>(count);
    if (!handleFrames(handle)) return false;
    // A full buffer or a file ends a read early; anything else has emptied the socket.
    if (static_cast<std::size_t>(count) < room && message.msg_controllen == 0) return true;
  }
  // Data may be left over, but the socket is watched level-triggered, so the poller reports it
  // again.
  return true;
}

bool Link::handleFrames(const std::function<void(Frame&)>& handle) {
  std::size_t at = 0;
  while (filled_ - at >= sizeof(FrameHeader)) {
    FrameHeader header;
    std::memcpy(&header, received_.data() + at, sizeof header);
    // Frames are found by their counted sizes alone, so after a bad header there is no way to tell
    // where the next one starts.
    if (!sound(header)) return false;
    if (filled_ - at - sizeof header < header.size) break;
    Frame frame{header.kind,
                header.service,
                header.call,
                std::string_view(received_).substr(at + sizeof header, header.size),
                {}};
    if (header.hasFile) {
      if (files_.empty()) return false;
      frame.file = std::move(files_.front());
      files_.pop_front();
    }
    at += sizeof header + header.size;
    handle(frame);
  }
  if (at == 0) return true;
  // Moved only after the loop, because the bodies handed out point into the buffer. With 45 bytes
  // holding two frames of 20, at is 40 and the last 5 go to the front.
  std::memmove(received_.data(), received_.data() + at, filled_ - at);
  filled_ -= at;
  if (filled_ == 0 && received_.size() > 64 * smallestRead) std::string().swap(received_);
  return true;
}

}  // namespace platform
