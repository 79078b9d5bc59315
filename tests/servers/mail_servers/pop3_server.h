// A POP3 server with one mailbox for each account; the password of all is "secret".
#pragma once

#include "tests/servers/mail_servers/server_process.h"

class Pop3Server {
 public:
  explicit Pop3Server(const std::string& moreSettings = "");

  WORD port() const { return server_.port(); }
  void deliver(const std::string& account, const std::string& mail);
  int mailsOf(const std::string& account) const;

 private:
  std::string newMailsOf(const std::string& account) const;

  ServerProcess server_;
  int delivered_ = 0;
};
