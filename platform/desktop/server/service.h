// A service of the desktop program. To add one, put a pair of files into this folder with a
// class derived from DesktopService and one line at the end of the .cpp:
//   const ServiceEntry entry(Service::shell, [](Desktop& desktop) {
//     return std::make_unique<ShellLists>(desktop); });
// All services run on one thread and need no locks. Requests come from programs of the same
// user but may be damaged: read them with WireReader and drop the reply when they are.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "platform/desktop/channel.h"

namespace platform {

class Desktop;

// Answers one call, now or later; may be copied. Dropped, the caller gets `refused`.
class Reply {
 public:
  struct Target;
  explicit Reply(std::shared_ptr<Target> target) : target_(std::move(target)) {}
  // The file stays the service's own.
  void operator()(std::string_view data, int file = -1) const;

 private:
  std::shared_ptr<Target> target_;
};

class DesktopService {
 public:
  virtual ~DesktopService() = default;
  virtual void call(ProgramNumber caller, std::string_view request, Reply reply) = 0;
  virtual void notice(ProgramNumber /*caller*/, std::string_view /*message*/) {}
  // The program has ended, in whatever way: all that it held must go now.
  virtual void programGone(ProgramNumber /*program*/) {}
};

using ServiceMaker = std::unique_ptr<DesktopService> (*)(Desktop& desktop);

class ServiceEntry {
 public:
  ServiceEntry(Service service, ServiceMaker make);
};

}  // namespace platform
