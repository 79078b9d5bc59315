/*
 * Speaks FTP over two sockets: commands and replies go through control_, lists and file contents
 * through data_, which is opened anew for each transfer. Replies belong to commands by their order
 * alone, so a reply that fails to come costs the connection. A transfer has two replies, one at
 * its start and one at its end; once startTransfer() has succeeded, endTransfer() must follow or
 * the connection be dropped. What is learnt about the server, such as features, time zones,
 * transfer mode and current folder, is kept until close() and steers later commands.
 */
#include "platform/internet/ftp_client.h"

#include <algorithm>
#include <cstdio>
#include <ctime>

#include "platform/internet/credentials.h"
#include "platform/kernel/letters.h"

namespace platform {
namespace {

// Bounds for one reply and one list, so that a server that sends without end can't fill the
// memory.
constexpr std::size_t longestReply = 65536;
constexpr std::size_t longestList = 64 * 1024 * 1024;
constexpr std::size_t largestBlock = 256 * 1024;
constexpr std::int64_t hour = 60 * 60, day = 24 * hour;

// By how much a clock is ahead of another one because of its time zone; empty where it is wrong.
std::optional<std::int64_t> zoneBetween(std::int64_t clock, std::int64_t other) {
  // Zones lie on quarter hours, so the difference is rounded to the nearest one. 7210 seconds give
  // 7200, ten off, which passes. 7600 also give 7200 but are 400 off, more than the five minutes
  // allowed, so the result is empty.
  constexpr std::int64_t step = hour / 4, mostWrong = 5 * 60;
  const std::int64_t ahead = clock - other;
  // The division cuts towards zero, so half a step with the difference's own sign goes in first:
  // -3590 becomes -4040, then -4 steps, then -3600.
  const std::int64_t zone = (ahead + (ahead < 0 ? -step : step) / 2) / step * step;
  const bool isZone =
      std::abs(ahead - zone) <= mostWrong && zone >= -12 * hour && zone <= 14 * hour;
  return isZone ? std::optional(zone) : std::nullopt;
}

// Zero has to stay zero, because some callers pass on a socket result without testing it first.
DWORD errorOf(int socketError) {
  switch (socketError) {
    case 0:
      return 0;
    case WSAECANCELLED:
      return ERROR_INTERNET_OPERATION_CANCELLED;
    case WSAETIMEDOUT:
      return ERROR_INTERNET_TIMEOUT;
    case WSAHOST_NOT_FOUND:
      return ERROR_INTERNET_NAME_NOT_RESOLVED;
    case WSAECONNRESET:
      return ERROR_INTERNET_CONNECTION_RESET;
    case WSAECONNABORTED:
      return ERROR_INTERNET_CONNECTION_ABORTED;
    default:
      return ERROR_INTERNET_CANNOT_CONNECT;
  }
}

}  // namespace

// --- Conversation ---

void FtpClient::stop() {
  // The working thread may be waiting on either socket, so both are stopped. The other members
  // belong to that thread and aren't touched.
  control_.stop();
  data_.stop();
}

void FtpClient::resume() {
  control_.resume();
  data_.resume();
}

void FtpClient::close() {
  // A short farewell whose answer isn't awaited.
  if (control_.isOpen()) control_.write("QUIT\r\n", 100);
  data_.close();
  control_.close();
  // All this holds for one server. open() begins with close(), so none of it is applied to the
  // next one.
  received_.clear();
  features_.clear();
  isBinary_ = false;
  isPassive_ = true;
  wasPassive_ = false;
  folder_.clear();
  toldAhead_.reset();
  listedAhead_.reset();
  hasComparedTimes_ = false;
}

// After an answer that didn't come, the next one could be taken for another command's.
DWORD FtpClient::lost(int socketError) {
  data_.close();
  control_.close();
  received_.clear();
  return errorOf(socketError);
}

// All lines up to the one that ends with the first one's code and a blank.
DWORD FtpClient::readReply(int& code) {
  reply_.clear();
  code = 0;
  for (;;) {
    const std::size_t end = received_.find('\n');
    if (end == received_.npos) {
      // The unfinished line counts too, so that a single endless line is caught; the check at the
      // bottom catches endless many.
      if (received_.size() + reply_.size() > longestReply) return lost(WSAECONNABORTED);
      const std::size_t before = received_.size();
      const int result = control_.read(received_, patience);
      // A read that succeeds without new bytes means that the server has closed the connection.
      if (result != 0 || received_.size() == before)
        return lost(result != 0 ? result : WSAECONNRESET);
      continue;
    }
    // Whatever stands behind this line stays in received_ for the next round or the next reply.
    const std::string line = received_.substr(0, end + 1);
    received_.erase(0, end + 1);
    reply_ += line;
    // "211-Features" sets the code to 211, " MLST" has none and is just collected, "211 End"
    // finishes. A single "220 Ready" does both at once.
    const bool hasCode = line.size() > 3 && std::isdigit(static_cast<unsigned char>(line[0]));
    if (code == 0 && hasCode) code = std::atoi(line.c_str());
    if (code != 0 && hasCode && line[3] != '-' && std::atoi(line.c_str()) == code) return 0;
    if (reply_.size() > longestReply) return lost(WSAECONNABORTED);
  }
}

DWORD FtpClient::command(const std::string& line, int& code) {
  code = 0;
  if (!control_.isOpen()) return ERROR_INTERNET_CONNECTION_ABORTED;
  if (const int result = control_.write(line + "\r\n", patience)) return lost(result);
  if (const DWORD result = readReply(code)) return result;
  // Success includes 1xx and 3xx, such as the 150 that starts a transfer and the 350 that waits
  // for RNTO. Who needs to tell them apart looks at the code.
  return code >= 400 ? ERROR_INTERNET_EXTENDED_ERROR : 0;
}

// A refused argument is never sent, so the connection stays in step, and `code` is left as the
// caller had it.
DWORD FtpClient::command(const std::string& verb, const std::string& argument, int& code) {
  // A line break in a name would begin a command of its own.
  if (argument.find_first_of(std::string_view("\r\n\0", 3)) != argument.npos)
    return ERROR_INTERNET_INVALID_OPERATION;
  return command(verb + " " + argument, code);
}

DWORD FtpClient::change(const std::string& verb, const std::string& path) {
  int code = 0;
  return command(verb, path, code);
}

// --- Account ---

DWORD FtpClient::open(const std::string& host, const std::string& user,
                      const std::string& password) {
  close();
  // "example:2121" is split at the last colon. Without one, substr() takes the whole text as the
  // name.
  const std::size_t colon = host.rfind(':');
  const int port = colon == host.npos ? usualPort : std::atoi(host.c_str() + colon + 1);
  const std::string name = host.substr(0, colon);
  // server_ is kept for later: data connections are made to this address and accepted from it.
  int result = control_.lookUp(name, patience, server_);
  if (result == 0) result = control_.connect(server_, static_cast<WORD>(port), patience);
  if (result != 0) return lost(result);
  int code = 0;
  // The greeting answers no command, so its code has to be checked here instead of in command().
  DWORD error = readReply(code);
  while (error == 0 && code == 120) error = readReply(code);  // ready in a while
  if (error == 0 && code >= 400) error = ERROR_INTERNET_EXTENDED_ERROR;
  if (error == 0) error = logIn(user, password);
  if (error != 0) {
    const std::string said = reply_;
    close();
    reply_ = said;
    return error;
  }
  // A failure here isn't one of open(): with no features known, the older commands are used.
  askForFeatures();
  return 0;
}

DWORD FtpClient::logIn(const std::string& user, const std::string& password) {
  DWORD error = 0;
  // A refused user or password leads to the next form that writingsOf() yields; any other result,
  // success included, ends the loop. If all are refused, the last refusal is returned.
  for (const Credentials& each : writingsOf({user, password})) {
    error = tryLogIn(each.user, each.password);
    if (error != ERROR_INTERNET_INCORRECT_USER_NAME && error != ERROR_INTERNET_INCORRECT_PASSWORD)
      break;
  }
  return error;
}

DWORD FtpClient::tryLogIn(const std::string& user, const std::string& password) {
  int code = 0;
  DWORD error = command("USER", user.empty() ? "anonymous" : user, code);
  // 332 asks for a further account, which isn't given here. It is below 400, so without this test
  // the login would pass as done.
  if (code == 530 || code == 332) return ERROR_INTERNET_INCORRECT_USER_NAME;
  // Only 331 asks for a password; a 230 after USER is already a finished login.
  if (error == 0 && code == 331) {
    error = command("PASS", user.empty() ? "guest@" : password, code);
    if (code == 530 || code == 332) return ERROR_INTERNET_INCORRECT_PASSWORD;
  }
  return error;
}

// The lines between the first and the last one, in upper case.
void FtpClient::askForFeatures() {
  int code = 0;
  features_.clear();
  if (command("FEAT", code) != 0) return;
  for (std::size_t at = reply_.find('\n') + 1; at < reply_.size();) {
    const std::size_t end = std::min(reply_.find('\n', at), reply_.size());
    std::string line = reply_.substr(at, end - at);
    at = end + 1;
    if (line.empty() || line[0] != ' ') continue;
    // The last useful index serves as the length, because the leading blank is skipped: in " UTF8"
    // it is 4, and four characters from index 1 give "UTF8".
    line = upperCase(line.substr(1, line.find_last_not_of("\r ")));
    // The first word goes in by itself too, so that "MLST SIZE*;MODIFY*;" is found as "MLST".
    features_.insert(line);
    features_.insert(line.substr(0, line.find(' ')));
  }
  if (features_.contains("UTF8")) command("OPTS UTF8 ON", code);
}

// --- Folders and files ---

DWORD FtpClient::getFolder(std::string& path) {
  int code = 0;
  if (const DWORD error = command("PWD", code)) return error;
  // The path stands in quotes, its own quotes twice.
  std::size_t at = reply_.find('"');
  path.clear();
  // Without a quote, ++at turns npos into 0, the loop is skipped and the path stays empty. "/a""b"
  // gives /a"b.
  for (++at; at != 0 && at < reply_.size(); ++at) {
    if (reply_[at] == '"' && (at + 1 >= reply_.size() || reply_[++at] != '"')) break;
    path += reply_[at];
  }
  return 0;
}

DWORD FtpClient::enterFolder(const std::string& path) {
  const DWORD error = change("CWD", path);
  // Only an absolute path without "/.." tells for certain where one is; after any other, folder_
  // is emptied. When an absolute one is refused, one is still in the old folder and folder_ stays.
  const bool isWhole = path.starts_with("/") && path.find("/..") == path.npos;
  // The closing slash keeps "/pub" from passing for the beginning of "/public/a".
  if (error == 0) folder_ = !isWhole || path.ends_with("/") ? path : path + "/";
  if (!isWhole) folder_.clear();
  return error;
}

// A server looks each part of a path up again for each file, so that goes faster from nearby.
void FtpClient::approach(const std::string& path) {
  // "/pub/a.txt" gives "/pub/", the form of folder_. A refusal does no harm, as fromFolder() then
  // keeps the whole path. The current folder may have moved afterwards, which matters to a later
  // list().
  const std::string folder = path.substr(0, path.rfind('/') + 1);
  if (folder.starts_with("/") && folder != folder_) enterFolder(folder);
}

// Just the name for a file of the folder that one is in.
std::string FtpClient::fromFolder(const std::string& path) const {
  if (folder_.empty() || !path.starts_with(folder_)) return path;
  const std::string name = path.substr(folder_.size());
  // With "/pub/" as the folder, "/pub/a.txt" becomes "a.txt", while "/pub/sub/a.txt" and "/pub/-x"
  // stay whole.
  const bool isPlain = !name.empty() && name.find('/') == name.npos &&
                       std::isalnum(static_cast<unsigned char>(name[0]));
  return isPlain ? name : path;
}

DWORD FtpClient::rename(const std::string& from, const std::string& to) {
  const DWORD error = change("RNFR", from);
  // RNTO has to follow an accepted RNFR directly.
  return error != 0 ? error : change("RNTO", to);
}

DWORD FtpClient::getSize(const std::string& path, std::uint64_t& size) {
  int code = 0;
  // In text mode a server may count line ends differently or refuse SIZE. isBinary_ spares the
  // command next time, for transfers too.
  if (!isBinary_) {
    if (const DWORD error = command("TYPE I", code)) return error;
    isBinary_ = true;
  }
  if (const DWORD error = command("SIZE", path, code))
    return code != 0 ? ERROR_INTERNET_ITEM_NOT_FOUND : error;
  return std::sscanf(reply_.c_str(), "213 %lu", &size) == 1 ? 0 : ERROR_INTERNET_ITEM_NOT_FOUND;
}

DWORD FtpClient::getEntry(const std::string& path, FtpEntry& entry) {
  entry = {};
  // Put together from SIZE and MDTM, the entry gets neither a name nor a kind.
  if (!features_.contains("MLST")) {
    if (const DWORD error = getSize(path, entry.size)) return error;
    const DWORD error = getTime(path, entry.time);
    return error == ERROR_INTERNET_ITEM_NOT_FOUND ? 0 : error;  // it tells no times
  }
  int code = 0;
  if (const DWORD error = command("MLST", path, code))
    return code != 0 ? ERROR_INTERNET_ITEM_NOT_FOUND : error;
  const std::size_t line = reply_.find("\n ");  // the only one that has no code
  if (line == reply_.npos) return ERROR_INTERNET_ITEM_NOT_FOUND;
  const std::size_t end = reply_.find_first_of("\r\n", line + 2);
  // The two characters left out are the line break and the blank before the facts.
  const auto told = readFactLine(reply_.substr(line + 2, end - line - 2));
  entry = told.value_or(FtpEntry());
  return told ? 0 : ERROR_INTERNET_ITEM_NOT_FOUND;
}

DWORD FtpClient::getTime(const std::string& path, std::int64_t& time) {
  const DWORD error = readTime(path, time);
  time -= toldAhead_.value_or(0);
  return error;
}

// Gives the server's clock uncorrected, because learnZoneFrom() measures the zone by it; getTime()
// makes the correction.
DWORD FtpClient::readTime(const std::string& path, std::int64_t& time) {
  int code = 0;
  if (const DWORD error = command("MDTM", path, code))
    return code != 0 ? ERROR_INTERNET_ITEM_NOT_FOUND : error;
  time = reply_.size() > 4 ? readFtpTime(reply_.substr(4)) : 0;
  return time != 0 ? 0 : ERROR_INTERNET_ITEM_NOT_FOUND;
}

DWORD FtpClient::setTime(const std::string& path, std::int64_t time) {
  int code = 0;
  // The reverse of getTime(): with toldAhead_ at 7200, 10:00 UTC is sent as 12:00.
  const std::string argument = ftpTimeText(time + toldAhead_.value_or(0)) + " " + fromFolder(path);
  // With a time before the name, MDTM sets it on many servers that lack MFMT.
  return command(features_.contains("MFMT") ? "MFMT" : "MDTM", argument, code);
}

// --- Time zones ---

void FtpClient::learnZoneFrom(const std::string& newFile) {
  std::int64_t told = 0;
  if (toldAhead_ || hasFacts() || readTime(newFile, told) != 0) return;
  // This rests on the file having been written just now: by how much its time differs from the
  // present is the zone.
  toldAhead_ = zoneBetween(told, std::time(nullptr));
  // With toldAhead_ known, compareTimes() can learn from equal times too, so it may try again.
  hasComparedTimes_ = false;
}

void FtpClient::learnZone(const std::string& freePath) {
  if (listedAhead_ || hasFacts()) return;
  const std::size_t nameBegin = freePath.rfind('/') + 1;
  const std::string folder = freePath.substr(0, nameBegin), name = freePath.substr(nameBegin);
  bool isSent = false;
  const auto content = [&](std::string& block) {
    // The first call yields one byte, the second an empty block, which ends the upload.
    block = std::exchange(isSent, true) ? "" : "?";
    return true;
  };
  // STOR replaces a file of that name, and it is deleted at the end, so the name must be free.
  if (upload(freePath, 0, content) != 0) return;
  learnZoneFrom(freePath);
  std::vector<FtpEntry> entries;
  // readList() leaves the times uncorrected, as needed here. Cut to whole minutes, they lag by
  // less than zoneBetween() allows.
  if (enterFolder(folder) == 0 && readList(entries) == 0) {
    const auto entry = std::ranges::find(entries, name, &FtpEntry::name);
    if (entry != entries.end()) listedAhead_ = zoneBetween(entry->time, std::time(nullptr));
  }
  removeFile(freePath);
}

// A server whose lists differ from what it tells of a single file lists the time of its zone.
void FtpClient::compareTimes(const std::vector<FtpEntry>& entries) {
  const auto isExact = [](const FtpEntry& entry) {
    return !entry.isFolder && !entry.isLink && entry.time != 0 && entry.precision < day;
  };
  const auto entry = std::ranges::find_if(entries, isExact);
  if (listedAhead_ || hasComparedTimes_ || entry == entries.end()) return;
  // Set before asking, so that a server that tells no times isn't asked again for each list.
  hasComparedTimes_ = true;
  std::int64_t time = 0;
  if (getTime(entry->name, time) != 0) return;
  // The told time is cut to the list's precision: 12:30:45 becomes 12:30:00, and a listed 14:30 is
  // then 7200 ahead.
  const auto ahead = zoneBetween(entry->time, time - time % entry->precision);
  // Equal times alone prove nothing, as both may be in the same zone; they count once toldAhead_
  // has made the told one UTC.
  if (toldAhead_ || ahead.value_or(0) != 0) listedAhead_ = ahead;
}

// Summer time may have begun or ended since a file was written.
void FtpClient::correctTime(FtpEntry& entry) const {
  if (entry.time == 0) return;
  const std::int64_t ahead = listedAhead_.value_or(0);
  entry.time -= ahead;
  // A day while the zone is unknown; an hour if there is an offset and the file is older than a
  // day; otherwise none.
  entry.doubt = !listedAhead_                                         ? day
                : ahead != 0 && entry.time < std::time(nullptr) - day ? hour
                                                                      : 0;
}

DWORD FtpClient::list(std::vector<FtpEntry>& entries) {
  const DWORD error = readList(entries);
  if (error != 0 || hasFacts()) return error;
  // Must come before the correction, since it compares the times as listed.
  compareTimes(entries);
  for (FtpEntry& entry : entries) correctTime(entry);
  return 0;
}

DWORD FtpClient::readList(std::vector<FtpEntry>& entries) {
  entries.clear();
  std::string text;
  const DWORD error = [&] {
    // Servers announce MLSD under the name MLST, so either feature will do.
    if (const DWORD started = startTransfer(hasFacts() ? "MLSD" : "LIST", "", 0)) return started;
    for (;;) {
      const std::size_t before = text.size();
      if (const int result = data_.read(text, patience)) return endTransfer(errorOf(result));
      // No new bytes: the server has closed the data connection, which is how a list ends.
      if (text.size() == before) return endTransfer(0);
      if (text.size() > longestList) {
        lost(WSAECONNABORTED);  // such a server may never say that it has stopped
        return DWORD{ERROR_INTERNET_INTERNAL_ERROR};
      }
    }
  }();
  if (error != 0) return error;
  const std::int64_t now = std::time(nullptr);
  for (std::size_t at = 0; at < text.size();) {
    const std::size_t end = std::min(text.find('\n', at), text.size());
    std::string line = text.substr(at, end - at);
    at = end + 1;
    if (!line.empty() && line.back() == '\r') line.pop_back();
    // Lines that are no entry, such as "total 12", come back empty and are skipped.
    auto entry = hasFacts() ? readFactLine(line) : readListLine(line, now);
    if (!entry || entry->name == "." || entry->name == "..") continue;
    entries.push_back(std::move(*entry));
  }
  return 0;
}

// --- Transfers ---

// The server names its own address in vain: only the one it is known by is called.
DWORD FtpClient::openPassive() {
  int code = 0, port = 0;
  if (command("EPSV", code) == 0 && code == 229) {
    // "(|||6446|)" gives 6446.
    const std::size_t at = reply_.find("|||");
    if (at != reply_.npos) port = std::atoi(reply_.c_str() + at + 3);
  } else {
    if (const DWORD error = command("PASV", code)) return error;
    int parts[6];
    // The search begins behind the code. "(10,0,0,5,19,137)" gives 19 * 256 + 137 = 5001; the
    // first four numbers go unused.
    const std::size_t at = reply_.find_first_of("0123456789", 4);
    if (at != reply_.npos &&
        std::sscanf(reply_.c_str() + at, "%d,%d,%d,%d,%d,%d", &parts[0], &parts[1], &parts[2],
                    &parts[3], &parts[4], &parts[5]) == 6)
      port = parts[4] * 256 + parts[5];
  }
  if (port <= 0 || port > 0xFFFF) return ERROR_FTP_NO_PASSIVE_MODE;
  // The first time, the connection is awaited here, so that startTransfer() can still turn to
  // openActive() before the transfer command goes out.
  const int result = data_.startConnect(server_, static_cast<WORD>(port));
  // Once it has worked, the next command goes out meanwhile.
  return errorOf(result != 0 || wasPassive_ ? result : data_.finishConnect(patience));
}

DWORD FtpClient::openActive(WORD& port) {
  // Listening comes first because it yields the port. PORT wants commas and the port as two bytes:
  // 5001 goes out as 19,137.
  const HostAddress local = control_.localAddress();
  if (const int result = data_.listen(local, port)) return errorOf(result);
  std::string address = dottedText(local);
  std::replace(address.begin(), address.end(), '.', ',');
  int code = 0;
  return command(
      "PORT " + address + "," + std::to_string(port / 256) + "," + std::to_string(port % 256),
      code);
}

DWORD FtpClient::startTransfer(const std::string& verb, const std::string& path,
                               std::uint64_t offset) {
  int code = 0;
  if (!isBinary_) {
    if (const DWORD error = command("TYPE I", code)) return error;
    isBinary_ = true;
  }
  WORD port = 0;
  DWORD error = isPassive_ ? openPassive() : openActive(port);
  // If the server takes PORT, isPassive_ stays false until close() and later transfers begin that
  // way.
  if (isPassive_ && error != 0 && control_.isOpen() && !control_.isStopped()) {
    error = openActive(port);  // then the server has to call
    isPassive_ = error != 0;
  }
  // REST holds for the command right after it, so nothing may come between them.
  if (error == 0 && offset > 0) error = command("REST " + std::to_string(offset), code);
  if (error == 0)
    error = path.empty() ? command(verb, code) : command(verb, fromFolder(path), code);
  // The first passive connection already stands; others are completed now. If that fails, the
  // accepted command still has a closing reply due, which endTransfer() reads.
  if (error == 0 && (!isPassive_ || wasPassive_)) {
    error = errorOf(isPassive_ ? data_.finishConnect(patience) : data_.accept(server_, patience));
    if (error != 0) return endTransfer(error);
  }
  wasPassive_ |= error == 0 && isPassive_;
  if (error != 0) data_.close();
  return error;
}

// Only the server's last word says whether all has arrived.
DWORD FtpClient::endTransfer(DWORD result) {
  data_.close();
  if (!control_.isOpen()) return result != 0 ? result : DWORD{ERROR_INTERNET_CONNECTION_ABORTED};
  // After stop() no reply can be awaited, so the connection goes. If a sink or source has ended
  // the transfer, the reply is read and the connection stays in step.
  if (result == ERROR_INTERNET_OPERATION_CANCELLED && control_.isStopped()) {
    lost(WSAECANCELLED);
    return result;
  }
  int code = 0;
  const DWORD error = readReply(code);
  if (result == ERROR_INTERNET_OPERATION_CANCELLED) return result;
  // The reason why the server has closed the data connection, such as a full disk.
  if (error == 0 && code >= 400) return ERROR_INTERNET_EXTENDED_ERROR;
  return result != 0 ? result : error;
}

DWORD FtpClient::download(const std::string& path, std::uint64_t offset, const Sink& sink) {
  approach(path);
  if (const DWORD error = startTransfer("RETR", path, offset)) return error;
  std::vector<char> block(largestBlock);
  for (;;) {
    std::size_t size = 0;
    if (const int result = data_.read(block, size, patience)) return endTransfer(errorOf(result));
    if (size == 0) return endTransfer(0);
    // The block is filled again by the next read, so a sink must copy what it wants to keep.
    if (!sink({block.data(), size})) return endTransfer(ERROR_INTERNET_OPERATION_CANCELLED);
  }
}

// The source isn't told the offset and has to begin there by itself.
DWORD FtpClient::upload(const std::string& path, std::uint64_t offset, const Source& source) {
  approach(path);
  if (const DWORD error = startTransfer("STOR", path, offset)) return error;
  std::string block;
  for (;;) {
    // The string still holds the previous block, so the source must replace or empty it; otherwise
    // the same bytes go out again.
    if (!source(block)) return endTransfer(ERROR_INTERNET_OPERATION_CANCELLED);
    if (block.empty()) break;
    if (const int result = data_.write(block, patience)) return endTransfer(errorOf(result));
  }
  // No length is sent: the end of the data connection marks the end of the file.
  data_.finishWriting();
  return endTransfer(0);
}

}  // namespace platform
