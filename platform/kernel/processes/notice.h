// What the layer has to tell the user, whichever program found it out. The next one that has
// windows shows it.
#pragma once

#include <optional>
#include <string>

#include "platform/kernel/files/host_file.h"

namespace platform {

void leaveNotice(const std::string& text);

// The waiting notice, for one program at a time. It waits on for the next one until it is settled,
// also when this program ends before the user has seen it.
class WaitingNotice {
 public:
  static std::optional<WaitingNotice> take();
  const std::string& text() const { return text_; }
  void settle() const;

 private:
  WaitingNotice(Descriptor file, std::string text)
      : file_(std::move(file)), text_(std::move(text)) {}

  Descriptor file_;
  std::string text_;
};

}  // namespace platform
