// An X server and a window manager of the test's own, on a display number that the server finds
// free itself. Made before the program's screen starts; both end with it.
#pragma once

#include <sys/types.h>

#include <string>
#include <vector>

class XServer {
 public:
  XServer();
  ~XServer();
  XServer(const XServer&) = delete;
  XServer& operator=(const XServer&) = delete;
  // Empty when all runs, else what is missing.
  const std::string& trouble() const { return trouble_; }

 private:
  bool start(const std::vector<std::string>& command, int keptFile = -1);

  std::vector<pid_t> processes_;
  std::string trouble_;
};

// While it lives, the window manager hears of nothing; afterwards of all at once.
class BusyWindowManager {
 public:
  BusyWindowManager();
  ~BusyWindowManager();
  BusyWindowManager(const BusyWindowManager&) = delete;
  BusyWindowManager& operator=(const BusyWindowManager&) = delete;
};
