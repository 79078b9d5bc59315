// Dates and times as text, in the way of the English (United States) locale.
#include "platform/kernel/errors.h"
#include "platform/kernel/system.h"

namespace platform {
namespace {

constexpr const char* monthNames[] = {"January",   "February", "March",    "April",
                                      "May",       "June",     "July",     "August",
                                      "September", "October",  "November", "December"};
constexpr const char* dayNames[] = {"Sunday",   "Monday", "Tuesday", "Wednesday",
                                    "Thursday", "Friday", "Saturday"};

std::string number(int value, std::size_t digits) {
  std::string text = std::to_string(value);
  return text.size() < digits ? std::string(digits - text.size(), '0') + text : text;
}

std::string name(const char* const* names, int index, std::size_t letters) {
  return letters >= 4 ? names[index] : std::string(names[index]).substr(0, 3);
}

// One run of equal letters of a picture; nothing when the letter means nothing.
std::optional<std::string> field(char letter, std::size_t count, const SYSTEMTIME& time) {
  const std::size_t digits = std::min<std::size_t>(count, 2);
  const int hour12 = time.wHour % 12 ? time.wHour % 12 : 12;
  switch (letter) {
    case 'd':
      return count > 2 ? name(dayNames, time.wDayOfWeek % 7, count) : number(time.wDay, digits);
    case 'M':
      return count > 2 ? name(monthNames, (time.wMonth + 11) % 12, count)
                       : number(time.wMonth, digits);
    case 'y':
      return count > 2 ? number(time.wYear, 4) : number(time.wYear % 100, digits);
    case 'h':
      return number(hour12, digits);
    case 'H':
      return number(time.wHour, digits);
    case 'm':
      return number(time.wMinute, digits);
    case 's':
      return number(time.wSecond, digits);
    case 't':
      return std::string(time.wHour < 12 ? "AM" : "PM").substr(0, digits);
    case 'g':
      return "";
    default:
      return {};
  }
}

std::string formatted(std::string_view picture, std::string_view letters, const SYSTEMTIME& time) {
  std::string result;
  while (!picture.empty()) {
    const char letter = picture[0];
    if (letter == '\'') {
      const std::size_t end = std::min(picture.find('\'', 1), picture.size());
      result += end == 1 ? "'" : picture.substr(1, end - 1);
      picture.remove_prefix(std::min(end + 1, picture.size()));
      continue;
    }
    const std::size_t count = std::min(picture.find_first_not_of(letter), picture.size());
    const bool known = letters.find(letter) != std::string_view::npos;
    const auto text = known ? field(letter, count, time) : std::nullopt;
    result += text ? *text : std::string(count, letter);
    picture.remove_prefix(count);
  }
  return result;
}

int deliver(const std::string& text, LPSTR buffer, int size) {
  const int needed = static_cast<int>(text.size()) + 1;
  if (size == 0) return needed;
  if (size < needed || !buffer) {
    SetLastError(ERROR_INSUFFICIENT_BUFFER);
    return 0;
  }
  std::memcpy(buffer, text.c_str(), static_cast<std::size_t>(needed));
  return needed;
}

// The given time, made whole, or now. False: there is no such time.
bool chooseTime(const SYSTEMTIME* given, SYSTEMTIME& time) {
  if (!given) {
    GetLocalTime(&time);
    return true;
  }
  FILETIME checked;
  return SystemTimeToFileTime(given, &checked) && FileTimeToSystemTime(&checked, &time);
}

std::string timePicture(DWORD flags) {
  std::string picture = flags & TIME_FORCE24HOURFORMAT ? "HH" : "h";
  if (!(flags & TIME_NOMINUTESORSECONDS)) picture += ":mm";
  if (!(flags & (TIME_NOMINUTESORSECONDS | TIME_NOSECONDS))) picture += ":ss";
  return flags & (TIME_NOTIMEMARKER | TIME_FORCE24HOURFORMAT) ? picture : picture + " tt";
}

}  // namespace
}  // namespace platform

using namespace platform;

int GetDateFormat(LCID, DWORD flags, const SYSTEMTIME* date, LPCSTR format, LPSTR buffer,
                  int size) {
  SYSTEMTIME time;
  if (!chooseTime(date, time)) return 0;
  const std::string picture = format                  ? format
                              : flags & DATE_LONGDATE ? "dddd, MMMM dd, yyyy"
                                                      : "M/d/yyyy";
  return deliver(formatted(picture, "dMyg", time), buffer, size);
}

int GetTimeFormat(LCID, DWORD flags, const SYSTEMTIME* given, LPCSTR format, LPSTR buffer,
                  int size) {
  SYSTEMTIME time{2000, 1, 6, 1, 0, 0, 0, 0};
  if (given) {  // its date doesn't matter here
    time.wHour = given->wHour;
    time.wMinute = given->wMinute;
    time.wSecond = given->wSecond;
  }
  if (!chooseTime(given ? &time : nullptr, time)) return 0;
  return deliver(formatted(format ? format : timePicture(flags), "hHmst", time), buffer, size);
}
