// Debian's nginx for one test, on the loopback: plain and with certificates of a test authority. It
// serves the files of a folder and these places:
//   /moved/X       sends the browser on to /X
//   /hang          answers after a minute
//   /form          answers with what was posted
//   /secret/       wants the user "anne" with the password "sesame"
//   /download/     offers its files for saving
//   /slow/         does so with 50 KB a second
//   /cookie/N=V    sets a cookie for the whole server
// It ends with the object, and with the test however that ends.
#pragma once

#include <sys/types.h>

#include <string>
#include <vector>

#include "platform/kernel/types.h"
#include "tests/support/scratch_folder.h"

class WebServer {
 public:
  WebServer();
  ~WebServer();
  WebServer(const WebServer&) = delete;
  WebServer& operator=(const WebServer&) = delete;

  void write(const std::string& name, const std::string& content) const;
  std::string filesFolder() const { return folder_ + "/files"; }
  std::string address(const std::string& path = "/") const;        // http://127.0.0.1:…
  std::string secureAddress(const std::string& path = "/") const;  // https://localhost:…
  WORD securePort() const { return securePort_; }
  // Begins to count as a server of the web, not as one at home, before the first file is fetched.
  void joinWeb() const;
  // The authority of the certificates: known to this test's user from now on, and its file.
  void trustAuthority() const;
  static std::string authorityFile();

  struct Request {
    std::string method;
    std::string path;
    int status = 0;
    std::string agent;
    std::string clientHeader;  // QVABR50
    std::string cookies;
    std::string referer;
    std::string login;  // Update-Login
    std::string user;   // of a place that wants one
  };
  std::vector<Request> requests() const;
  bool wasAsked(const std::string& path) const;

 private:
  std::string folder_ = ScratchFolder::make("web");
  WORD port_ = 0;
  WORD securePort_ = 0;
  pid_t process_ = -1;
};
