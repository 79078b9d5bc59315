// Another SMTP server, which differs in what it says and in how it encrypts: it keeps the mail for
// ann@example.org and bob@example.org in its queue, takes 50 kilobytes at most, and passes nothing
// on. It works only when the test runs as root.
#pragma once

#include "tests/servers/mail_servers/server_process.h"

class EximServer {
 public:
  EximServer();
  WORD port() const { return server_.port(); }

 private:
  ServerProcess server_;
};
