// Real FTP servers with an account "ann" whose password is "secret". They work only when the test
// runs as root.
#pragma once

#include "tests/servers/mail_servers/server_process.h"

class FtpServer {
 public:
  // Of the last three, one refuses passive transfers, one lets nobody set a file's date, and one
  // replaces no file.
  enum Kind { vsftpd, proftpd, pureftpd, activeVsftpd, datelessProftpd, keepingProftpd };
  static bool canRun();
  // Kilobytes a second, for proftpd; 0: as fast as it can.
  explicit FtpServer(Kind kind = proftpd, int speed = 0);
  // One that lists its local time, in the old form; vsftpd also tells that of single files.
  FtpServer(Kind kind, const std::string& timeZone);

  // In the middle of what it does; its files stay.
  void kill() { server_.kill(); }
  void restart() { server_.start(script_); }

  // "127.0.0.1:port", as clients name it.
  std::string address() const;
  // The account's folder on the host.
  std::string home() const { return server_.folder() + "/home"; }
  void write(const std::string& name, const std::string& content) const;
  std::string read(const std::string& name) const;  // empty when it isn't there
  bool has(const std::string& name) const;

 private:
  void prepare();

  ServerProcess server_;
  std::string script_;
};
