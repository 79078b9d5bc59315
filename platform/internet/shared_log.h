// A text file that several programs of the user change and follow. Changes are appended as whole
// lines; now and then somebody writes it anew without what no longer counts. Each object is one
// reader, for one thread at a time.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "platform/kernel/files/host_file.h"

namespace platform {

class SharedLog {
 public:
  explicit SharedLog(std::string hostFile) : path_(std::move(hostFile)) {}

  struct Reader {
    std::function<void()> restart;  // all lines come again
    std::function<void(std::string_view line)> take;
  };
  // What was added since the last time.
  void follow(const Reader& reader);
  bool append(std::string_view lines);
  // `write` gives the whole new text once everything has been read.
  bool rewrite(const Reader& reader, const std::function<std::string()>& write);
  std::uint64_t size() const { return position_; }

 private:
  // The file as it is now, locked against other writers until the end of the scope.
  Descriptor openLocked(int lock) const;
  void read(int file, const Reader& reader);

  const std::string path_;
  std::uint64_t file_ = 0;  // its number on the host's disk
  std::uint64_t position_ = 0;
};

}  // namespace platform
