// An SMTP server that keeps the mail for ann@example.org and bob@example.org, and refuses all other
// recipients of that place. It works only when the test runs as root.
#pragma once

#include <vector>

#include "tests/servers/mail_servers/server_process.h"

class SmtpServer {
 public:
  static bool canRun();
  SmtpServer();

  WORD port() const { return server_.port(); }
  // The mails so far, once there are as many as expected or a long time has passed.
  std::vector<std::string> mails(std::size_t expected) const;

 private:
  ServerProcess server_;
};
