// The program that holds a real line for one call. It hangs up when this object goes, and also when
// the desktop dies; until it has ended, the line isn't free.
#pragma once

#include <functional>
#include <memory>

#include "platform/desktop/telephony_protocol.h"
#include "platform/kernel/files/host_file.h"

namespace platform {

class Desktop;

class LineProgram {
 public:
  // Both are called on the services' thread, `ended` once and last of all, also after this object.
  struct Listener {
    std::function<void(const LineReport&)> report;
    std::function<void()> ended;
  };
  // Null when it can't be started; then nobody is called.
  static std::unique_ptr<LineProgram> start(Desktop& desktop, const std::string& order,
                                            Listener listener);

 private:
  explicit LineProgram(Descriptor order) : order_(std::move(order)) {}

  const Descriptor order_;  // open as long as the line is wanted
};

}  // namespace platform
