// The lists of files that FTP servers send.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace platform {

struct FtpEntry {
  std::string name;  // as the server writes it, without a folder
  bool isFolder = false;
  bool isLink = false;
  bool isProtected = false;  // the account may neither change nor delete it
  std::uint64_t size = 0;
  std::int64_t time = 0;       // seconds since 1970, UTC; 0: unknown
  std::int64_t precision = 1;  // of the time: old lists tell minutes or days
  std::int64_t doubt = 0;      // the time may be wrong by as much, for the server's time zone
};

// A line of MLSD, whose facts are defined exactly.
std::optional<FtpEntry> readFactLine(const std::string& line);
// A line of LIST, in the manner of Unix or Windows. Lists name no year for the last months: `now`
// tells it.
std::optional<FtpEntry> readListLine(const std::string& line, std::int64_t now);
// "20270101123000" to seconds since 1970; 0 when it is none. And back.
std::int64_t readFtpTime(const std::string& text);
std::string ftpTimeText(std::int64_t time);

}  // namespace platform
