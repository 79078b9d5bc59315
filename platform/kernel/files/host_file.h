// Small helpers for files of the host that the layer keeps for itself.
#pragma once

#include <sys/types.h>
#include <unistd.h>

#include <optional>
#include <string>
#include <utility>

#include "platform/kernel/types.h"

namespace platform {

class Descriptor {
 public:
  Descriptor() = default;
  explicit Descriptor(int number) : number_(number) {}
  Descriptor(Descriptor&& other) noexcept : number_(std::exchange(other.number_, -1)) {}
  Descriptor& operator=(Descriptor&& other) noexcept {
    std::swap(number_, other.number_);
    return *this;
  }
  ~Descriptor() {
    if (number_ >= 0) close(number_);
  }
  explicit operator bool() const { return number_ >= 0; }
  int number() const { return number_; }

 private:
  int number_ = -1;
};

// Held until the end of its scope, by one thread of one program. `file` is made when missing.
class HostLock {
 public:
  explicit HostLock(const std::string& file);

 private:
  Descriptor file_;
};

std::optional<std::string> readHostFile(const std::string& file);
// For who changes it: empty while there is none. Nothing: it can't be read, so it must stay.
std::optional<std::string> readHostFileToChange(const std::string& file);
// Puts a complete new file in place of the old one, or leaves all as it was (errno says why). A
// link still leads there, and nobody else can read it who couldn't before.
bool replaceHostFile(const std::string& file, const std::string& content, mode_t mode);
// The new file bears a name that begins so until it is complete.
inline constexpr std::string_view draftPrefix = ".qv-new-";
// Fails when the file is there already; else as above.
bool createHostFile(const std::string& file, const std::string& content, mode_t mode);

DWORD errorFromErrno(int code);

}  // namespace platform
