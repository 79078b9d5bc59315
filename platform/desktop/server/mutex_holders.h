// Which processes have which mutexes. A file of the session says so, too, and a desktop that takes
// over from one that died learns from it for whom it has to wait.
#pragma once

#include <sys/types.h>

#include <set>
#include <string>

#include "platform/kernel/files/host_file.h"

namespace platform {

class MutexHolders {
 public:
  explicit MutexHolders(bool isSuccessor);
  void add(pid_t process, const std::string& name);
  void remove(pid_t process, const std::string& name);
  // A process that lives hasn't come over with all its mutexes yet.
  bool isSomebodyMissing();

 private:
  using Holder = std::pair<pid_t, std::string>;
  static std::set<Holder> read(const Descriptor& file);
  void save() const;

  const Descriptor file_;
  std::set<Holder> missing_;
  std::set<Holder> present_;
};

}  // namespace platform
