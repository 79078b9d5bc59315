// An X server and a window manager of the test's own, on a display number that the server finds
// free itself. Made before the program's screen starts; both end with it.
#pragma once

#include <list>
#include <string>

#include "tests/realscreen/host_program.h"

class XServer {
 public:
  XServer();
  ~XServer();
  XServer(const XServer&) = delete;
  XServer& operator=(const XServer&) = delete;
  // Empty when all runs, else what is missing.
  const std::string& trouble() const { return trouble_; }

 private:
  std::list<HostProgram> programs_;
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
