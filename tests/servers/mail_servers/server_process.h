// A real server that runs for one test as if it were installed, in a view of the file system of its
// own. It ends with the object, and with the test however that ends.
#pragma once

#include <sys/types.h>

#include <string>
#include <vector>

#include "platform/kernel/types.h"
#include "tests/support/scratch_folder.h"

class ServerProcess {
 public:
  ServerProcess();
  ~ServerProcess();
  ServerProcess(const ServerProcess&) = delete;
  ServerProcess& operator=(const ServerProcess&) = delete;

  // Runs the lines of a shell script. They find the server in /usr, and may mount what they like.
  // When the server doesn't answer at the port after a while, the test ends with its log.
  void start(const std::string& script);
  void kill();  // its folder stays, for another start

  // The folder that the packages of Debian are unpacked in, for other programs of a test.
  static std::string unpack(std::vector<std::string> packages);

  // A folder of the host that the server may write to; it goes with the server.
  const std::string& folder() const { return folder_; }
  WORD port() const { return port_; }
  void write(const std::string& name, const std::string& content) const;
  // The user that the server works as.
  static std::string user();
  void giveToUser(const std::string& path) const;

 private:
  bool answers() const;

  std::string folder_ = ScratchFolder::make("server");
  WORD port_ = 0;
  pid_t process_ = -1;
};
