// A connection to an FTP server.
#pragma once

#include <functional>
#include <set>

#include "platform/internet/ftp_listing.h"
#include "platform/internet/internet_errors.h"
#include "platform/internet/sockets.h"

namespace platform {

// One account on one server, one command at a time, used by one thread; only stop() and resume()
// are for others too. Results are 0 or an ERROR_INTERNET_*: ERROR_INTERNET_EXTENDED_ERROR when the
// server said no, whose words reply() then has. Names are the server's own bytes, which are UTF-8
// but for old files: each is found again under what it is listed as. One with a line break is
// refused.
class FtpClient {
 public:
  static constexpr WORD usualPort = 21;

  // An account that is refused: ERROR_INTERNET_INCORRECT_USER_NAME or …_PASSWORD. `host` may end
  // with ":port". Without a user the server gets "anonymous".
  DWORD open(const std::string& host, const std::string& user, const std::string& password);
  void close();
  bool isOpen() const { return control_.isOpen(); }
  // Ends what is at work and each later call, at once, until resume(). The connection is lost then.
  void stop();
  void resume();
  const std::string& reply() const { return reply_; }

  DWORD getFolder(std::string& path);
  DWORD enterFolder(const std::string& path);
  // Of the current folder, without "." and "..".
  DWORD list(std::vector<FtpEntry>& entries);
  DWORD makeFolder(const std::string& path) { return change("MKD", path); }
  DWORD removeFolder(const std::string& path) { return change("RMD", path); }
  DWORD removeFile(const std::string& path) { return change("DELE", path); }
  DWORD rename(const std::string& from, const std::string& to);

  // Gets each block as it comes; false ends the transfer (ERROR_INTERNET_OPERATION_CANCELLED).
  using Sink = std::function<bool(std::string_view block)>;
  DWORD download(const std::string& path, std::uint64_t offset, const Sink& sink);
  // Fills the next block, an empty one at the end; false ends the transfer.
  using Source = std::function<bool(std::string& block)>;
  DWORD upload(const std::string& path, std::uint64_t offset, const Source& source);

  // ERROR_INTERNET_ITEM_NOT_FOUND when there is no such file, or the server doesn't tell.
  DWORD getSize(const std::string& path, std::uint64_t& size);
  DWORD getTime(const std::string& path, std::int64_t& time);
  // What is there under this name now; the same errors.
  DWORD getEntry(const std::string& path, FtpEntry& entry);
  DWORD setTime(const std::string& path, std::int64_t time);
  // Many servers tell the time of their own zone. Which one that is shows in a file that was
  // written this moment: one that just went up, or a small one that gets this free name for it.
  void learnZoneFrom(const std::string& newFile);
  void learnZone(const std::string& freePath);

 private:
  static constexpr DWORD patience = 30000;

  bool hasFacts() const { return features_.contains("MLST") || features_.contains("MLSD"); }
  DWORD readList(std::vector<FtpEntry>& entries);
  DWORD readTime(const std::string& path, std::int64_t& time);
  void compareTimes(const std::vector<FtpEntry>& entries);
  void correctTime(FtpEntry& entry) const;
  DWORD logIn(const std::string& user, const std::string& password);
  DWORD tryLogIn(const std::string& user, const std::string& password);
  void askForFeatures();
  DWORD lost(int socketError);
  DWORD readReply(int& code);
  // 0 when the answer's code is below 400; `code` gets it.
  DWORD command(const std::string& line, int& code);
  DWORD command(const std::string& verb, const std::string& argument, int& code);
  DWORD change(const std::string& verb, const std::string& path);
  DWORD startTransfer(const std::string& verb, const std::string& path, std::uint64_t offset);
  DWORD endTransfer(DWORD result);
  DWORD openPassive();
  void approach(const std::string& path);
  std::string fromFolder(const std::string& path) const;
  DWORD openActive(WORD& port);

  TcpConnection control_;
  TcpConnection data_;
  std::string received_;  // behind the last line that was read
  std::string reply_;
  std::set<std::string> features_;
  HostAddress server_ = 0;
  // How far the server's clock is ahead of UTC where it tells one file's time, and in its lists;
  // empty: not known.
  std::optional<std::int64_t> toldAhead_, listedAhead_;
  bool hasComparedTimes_ = false;
  bool isBinary_ = false;
  bool isPassive_ = true;    // the server can't be asked to call back through most routers
  bool wasPassive_ = false;  // a passive transfer has worked
  std::string folder_;       // that was entered last, by its whole path; or empty
};

}  // namespace platform
