/*
 * Turns what FTP servers write about files into FtpEntry values, and their times into seconds
 * since 1970 and back. Facts carry their names, so readFactLine() takes them in any order. LIST
 * has no fixed format: readListLine() chooses a reader by the first character, which then goes
 * through the line word by word. A line that doesn't fit gives an empty result. Dates are counted
 * as if they were UTC; where a server lists its own zone, the caller has to correct them.
 */
#include "platform/internet/ftp_listing.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <string_view>

#include "platform/kernel/letters.h"

namespace platform {
namespace {

constexpr std::int64_t day = 24 * 60 * 60;

// 0 for a year that no file is from.
std::int64_t secondsOf(int year, int month, int dayOfMonth, int hour, int minute, int second) {
  // 0 is also what FtpEntry holds for an unknown time. timegm() ignores the zone of this machine,
  // which mktime() would mix in.
  if (year < 1970 || year > 9999) return 0;
  std::tm date{};
  date.tm_year = year - 1900;
  date.tm_mon = month - 1;
  date.tm_mday = dayOfMonth;
  date.tm_hour = hour;
  date.tm_min = minute;
  date.tm_sec = second;
  return timegm(&date);
}

// Takes the next word from a line; blanks between words don't count.
std::string_view nextWord(std::string_view& line) {
  const std::size_t start = line.find_first_not_of(' ');
  if (start == line.npos) return line = {};
  const std::size_t end = std::min(line.find(' ', start), line.size());
  const std::string_view word = line.substr(start, end - start);
  // The blank behind the word stays in the line; readUnixLine() needs it to see where a name
  // begins.
  line.remove_prefix(end);
  return word;
}

int monthOf(std::string_view name) {
  static constexpr std::string_view names = "janfebmaraprmayjunjulaugsepoctnovdec";
  if (name.size() != 3) return 0;
  const std::size_t at = names.find(lowerCase(name));
  // A match must begin at a multiple of three: "mar" at 6 gives 3, while "anf" at 1 is no month.
  return at == names.npos || at % 3 ? 0 : static_cast<int>(at / 3) + 1;
}

bool isNumber(std::string_view text) {
  return !text.empty() && text.find_first_not_of("0123456789") == text.npos;
}

int numberOf(std::string_view text) { return std::atoi(std::string(text).c_str()); }

// "Jan 5 12:30" or "Jan 5 2026". Without a year the date is one of the last twelve months.
bool readUnixDate(std::string_view month, std::string_view dayOfMonth, std::string_view rest,
                  std::int64_t now, FtpEntry& entry) {
  // A false result leaves the entry untouched, since readUnixLine() also tries words that are no
  // date.
  const int number = monthOf(month), date = numberOf(dayOfMonth);
  if (number == 0 || date < 1 || date > 31) return false;
  const std::size_t colon = rest.find(':');
  if (colon == rest.npos) {
    if (!isNumber(rest)) return false;
    entry.time = secondsOf(numberOf(rest), number, date, 0, 0, 0);
    entry.precision = day;
    return true;
  }
  const std::time_t today = now;
  std::tm current{};
  gmtime_r(&today, &current);
  const int hour = numberOf(rest.substr(0, colon)), minute = numberOf(rest.substr(colon + 1));
  // The current year is tried first. On 5 January 2027, "Dec 30 18:00" would be almost a year
  // ahead and so goes to 2026.
  entry.time = secondsOf(current.tm_year + 1900, number, date, hour, minute, 0);
  // A day ahead is still today somewhere.
  if (entry.time > now + day)
    entry.time = secondsOf(current.tm_year + 1899, number, date, hour, minute, 0);
  entry.precision = 60;
  return true;
}

// "drwxr-xr-x 2 owner group 4096 Jan 5 12:30 name"; some servers leave owner or group out.
std::optional<FtpEntry> readUnixLine(std::string_view line, std::int64_t now) {
  const std::string_view rights = nextWord(line);
  // Also drops lines such as "total 12".
  if (rights.size() < 10) return std::nullopt;
  FtpEntry entry;
  entry.isFolder = rights[0] == 'd';
  entry.isLink = rights[0] == 'l';
  // The third character is the owner's right to write. A link's own rights say nothing of its
  // target, so they don't count.
  entry.isProtected = !entry.isLink && rights[2] != 'w';
  std::string_view before;
  // Looks for a number followed by a date, as the columns before it vary. In "1 may 4096 Jan 5
  // 12:30 a" the owner "may" fails because 4096 is no day; then 4096 before "Jan 5" is the size.
  // `rest` looks ahead while `line` moves on by one word.
  for (std::string_view word = nextWord(line); !word.empty(); word = nextWord(line)) {
    std::string_view rest = line;
    const std::string_view dayOfMonth = nextWord(rest), timeOrYear = nextWord(rest);
    if (isNumber(before) && readUnixDate(word, dayOfMonth, timeOrYear, now, entry)) {
      entry.size = std::strtoull(std::string(before).c_str(), nullptr, 10);
      // There must be the blank and at least one character of a name.
      if (rest.size() < 2) return std::nullopt;
      entry.name = rest.substr(1);  // one blank; further ones belong to the name
      if (entry.isLink) entry.name = entry.name.substr(0, entry.name.find(" -> "));
      return entry;
    }
    before = word;
  }
  return std::nullopt;
}

// "01-05-27  12:30PM       <DIR>          name"
std::optional<FtpEntry> readWindowsLine(std::string_view line) {
  int month = 0, date = 0, year = 0, hour = 0, minute = 0;
  char half = 0;
  // The date is taken off the line before the time, as || keeps that order. Two values are enough
  // for a 24-hour time without AM or PM.
  if (std::sscanf(std::string(nextWord(line)).c_str(), "%d-%d-%d", &month, &date, &year) != 3 ||
      std::sscanf(std::string(nextWord(line)).c_str(), "%d:%d%c", &hour, &minute, &half) < 2)
    return std::nullopt;
  // 27 becomes 2027 and 99 becomes 1999; a year of four digits stays.
  if (year < 100) year += year < 70 ? 2000 : 1900;
  // 12 PM stays 12, 1 PM becomes 13 and 12 AM becomes 0.
  if (half == 'P' && hour < 12) hour += 12;
  if (half == 'A' && hour == 12) hour = 0;
  FtpEntry entry;
  entry.time = secondsOf(year, month, date, hour, minute, 0);
  entry.precision = 60;
  const std::string_view size = nextWord(line);
  entry.isFolder = size == "<DIR>";
  if (!entry.isFolder && !isNumber(size)) return std::nullopt;
  entry.size = entry.isFolder ? 0 : std::strtoull(std::string(size).c_str(), nullptr, 10);
  const std::size_t name = line.find_first_not_of(' ');
  if (name == line.npos) return std::nullopt;
  entry.name = line.substr(name);
  return entry;
}

}  // namespace

std::optional<FtpEntry> readFactLine(const std::string& line) {
  // The first blank ends the facts; later ones belong to the name.
  const std::size_t blank = line.find(' ');
  if (blank == line.npos || blank + 1 == line.size()) return std::nullopt;
  FtpEntry entry;
  entry.name = line.substr(blank + 1);
  for (std::size_t at = 0; at < blank;) {
    const std::size_t end = std::min(line.find(';', at), blank);
    const std::string fact = line.substr(at, end - at);
    at = end + 1;
    const std::size_t equals = fact.find('=');
    if (equals == fact.npos) continue;
    const std::string kind = lowerCase(fact.substr(0, equals)), value = fact.substr(equals + 1);
    if (kind == "type") {
      const std::string type = lowerCase(value);
      // These are the listed folder itself and its parent, not entries in it.
      if (type == "cdir" || type == "pdir") return std::nullopt;
      entry.isFolder = type == "dir";
      entry.isLink = type.find("link") != type.npos;
    } else if (kind == "size") {
      entry.size = std::strtoull(value.c_str(), nullptr, 10);
    } else if (kind == "modify") {
      entry.time = readFtpTime(value);
    } else if (kind == "perm") {
      // Protected if no letter grants deleting, writing or creating: "r" is, "rw" isn't. Without
      // this fact the entry counts as unprotected.
      entry.isProtected = lowerCase(value).find_first_of("dwcmp") == std::string::npos;
    }
  }
  return entry;
}

std::optional<FtpEntry> readListLine(const std::string& line, std::int64_t now) {
  if (line.empty()) return std::nullopt;
  // Windows lines begin with the date, Unix lines with a letter or a dash.
  return line[0] >= '0' && line[0] <= '9' ? readWindowsLine(line) : readUnixLine(line, now);
}

std::int64_t readFtpTime(const std::string& text) {
  std::array<int, 6> parts{};
  // The widths split the unbroken digits; text that follows, such as a fraction of a second, is
  // ignored. Fewer than six parts give 0.
  if (std::sscanf(text.c_str(), "%4d%2d%2d%2d%2d%2d", &parts[0], &parts[1], &parts[2], &parts[3],
                  &parts[4], &parts[5]) != 6)
    return 0;
  return secondsOf(parts[0], parts[1], parts[2], parts[3], parts[4], parts[5]);
}

std::string ftpTimeText(std::int64_t time) {
  const std::time_t seconds = time;
  std::tm date{};
  // In UTC, to match timegm() on the way in.
  gmtime_r(&seconds, &date);
  char text[32] = "";
  std::strftime(text, sizeof text, "%Y%m%d%H%M%S", &date);
  return text;
}

}  // namespace platform
