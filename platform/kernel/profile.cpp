/*
 * Reads and writes INI files for the Windows profile calls. Each call finds the file, reads it
 * whole and parses it into an IniText; nothing is kept between calls, so changes by other programs
 * are seen at the next one. Readers answer from that text, while writers all pass through
 * changeProfile(), which holds a lock shared by the desktop's programs from reading to replacing.
 * Calls without a file name work on WIN.INI.
 */
#include "platform/kernel/profile.h"

#include <fcntl.h>

#include <cerrno>
#include <charconv>

#include "platform/kernel/characters.h"
#include "platform/kernel/errors.h"
#include "platform/kernel/files/file_attributes.h"
#include "platform/kernel/files/file_use.h"
#include "platform/kernel/files/host_file.h"
#include "platform/kernel/files/paths.h"
#include "platform/kernel/files/standard_folders.h"
#include "platform/kernel/initialization_text.h"
#include "platform/kernel/processes/session.h"

namespace platform {
namespace {

std::string profilePath(LPCSTR file) {
  const std::string name = file ? file : "WIN.INI";
  // "mail.ini" is looked for in the Windows folder; a name with a slash or colon, such as
  // ".\mail.ini", is taken as it stands.
  const bool bare = name.find_first_of("\\/:") == std::string::npos;
  return bare ? std::string(windowsFolder) + "\\" + name : name;
}

// A file that is missing or can't be read gives an empty profile, so callers get their fallbacks.
// The last error is cleared only when the file was read.
IniText readProfile(LPCSTR file) {
  const auto place = findExisting(profilePath(file).c_str());
  const auto content = place && place->isFile() ? readHostFile(place->host) : std::nullopt;
  if (content) SetLastError(ERROR_SUCCESS);
  return IniText(content.value_or(""));
}

DWORD replaceProfile(const Place& place, const std::string& content) {
  if (place.drive->writeProtected) return ERROR_WRITE_PROTECT;
  // From 100 to 130 bytes, 30 are claimed before writing and given back if that fails. From 100 to
  // 70, the 30 are released only after success, since until then the old content still takes its
  // room.
  const std::int64_t growth =
      static_cast<std::int64_t>(content.size()) - (place.exists ? place.status.st_size : 0);
  if (!claimSpace(*place.drive, growth)) return ERROR_DISK_FULL;
  const bool done = place.exists ? replaceHostFile(place.host, content, place.status.st_mode & 0777)
                                 : createHostFile(place.host, content, 0644);
  if (!done) {
    // Read at once, before releaseSpace() can change errno.
    const DWORD error = errorFromErrno(errno);
    if (growth > 0) releaseSpace(*place.drive, growth);
    return error;
  }
  if (growth < 0) releaseSpace(*place.drive, -growth);
  return ERROR_SUCCESS;
}

// The whole change is one step for all programs of the desktop. `change` returns false when it
// found nothing to do.
template <class Change>
DWORD changeProfile(LPCSTR file, Change change) {
  // Held until the function returns. If two programs could read the same old text, the one that
  // writes last would undo the other's change.
  const HostLock lock(sessionFile("run/profiles.lock"));
  const auto place = findPlace(profilePath(file).c_str());
  if (!place) return GetLastError();
  if (place->exists && (!place->isFile() || isReadOnlyFile(place->status)))
    return ERROR_ACCESS_DENIED;

  std::string old;
  // Declared out here so that it lives until the file has been replaced.
  UsedFile current;
  if (place->exists) {
    current = UsedFile(open(place->host.c_str(), O_RDONLY | O_CLOEXEC));
    if (!current) return errorFromErrno(errno);
    if (const DWORD error = claimUse(current.number(), UseRead | UseWrite)) return error;
    auto content = readHostFile(place->host);
    if (!content) return errorFromErrno(errno);  // never write over what couldn't be read
    old = std::move(*content);
  }
  IniText profile(old);
  if (!change(profile)) return ERROR_SUCCESS;
  // Noted before the replacement, then put back: a changed setting shall not alter the file's
  // creation time or attributes.
  const FileFacts facts = place->exists ? factsOf(place->host, place->status) : FileFacts{};
  const DWORD error = replaceProfile(*place, profile.content());
  if (error || !place->exists) return error;
  changeTimes(place->host, &facts.created, nullptr, nullptr);
  changeAttributes(place->host, facts.attributes);
  return ERROR_SUCCESS;
}

bool finish(DWORD error) {
  if (error != ERROR_SUCCESS) SetLastError(error);
  return error == ERROR_SUCCESS;
}

DWORD deliverValue(const std::string& value, LPSTR buffer, DWORD size) {
  return static_cast<DWORD>(copyToBuffer(value, buffer, size));
}

// A list ends with an empty text, also when it is cut short.
DWORD deliverList(const std::vector<std::string>& texts, LPSTR buffer, DWORD size) {
  if (!buffer || size == 0) return 0;
  std::string list;
  for (const std::string& text : texts) list += text + '\0';
  // Two bytes are kept for the closing zeros when the list doesn't fit. "ab" and "cd" make 6 bytes
  // with their zeros: a buffer of 7 takes all and one more zero, and returns 6; a buffer of 6
  // takes at most 4 and two zeros. With a size of 1 there is only a zero.
  const std::size_t room = list.size() < size ? list.size() : size < 2 ? 0 : size - 2;
  const std::size_t length = cutToSize(list, room).copy(buffer, room);
  std::fill(buffer + length, buffer + std::min<std::size_t>(length + 2, size), '\0');
  return static_cast<DWORD>(length);
}

std::string withoutClosingBlanks(LPCSTR text) {
  const std::string whole = text ? text : "";
  // For an empty text or one of blanks alone nothing is found, and npos + 1 wraps to 0, which
  // gives an empty text.
  return whole.substr(0, whole.find_last_not_of(' ') + 1);
}

}  // namespace
}  // namespace platform

using namespace platform;

DWORD GetPrivateProfileString(LPCSTR section, LPCSTR key, LPCSTR fallback, LPSTR buffer, DWORD size,
                              LPCSTR file) {
  const IniText profile = readProfile(file);
  if (!section) return deliverList(profile.sectionNames(), buffer, size);
  if (!key) return deliverList(profile.keys(section), buffer, size);
  const auto value = profile.value(section, key);
  // A key that is present with an empty value counts as found; the fallback is only for a missing
  // one.
  return deliverValue(value ? *value : withoutClosingBlanks(fallback), buffer, size);
}

UINT GetPrivateProfileInt(LPCSTR section, LPCSTR key, INT fallback, LPCSTR file) {
  const auto value = readProfile(file).value(section ? section : "", key ? key : "");
  if (!value) return static_cast<UINT>(fallback);
  const char* begin = value->c_str();
  const bool hexadecimal = value->starts_with("0x") || value->starts_with("0X");
  if (hexadecimal) begin += 2;
  if (*begin == '+') ++begin;
  // from_chars knows neither "0x" nor "+", hence the steps above. It stops at the first other
  // character, so "12 px" gives 12, and text without a number leaves 0, not the fallback. The 64
  // bits let "0xFFFFFFFF" through, and "-5" becomes 4294967291 in the result.
  std::int64_t number = 0;
  std::from_chars(begin, value->c_str() + value->size(), number, hexadecimal ? 16 : 10);
  return static_cast<UINT>(number);
}

DWORD GetPrivateProfileSection(LPCSTR section, LPSTR buffer, DWORD size, LPCSTR file) {
  return deliverList(readProfile(file).lines(section ? section : ""), buffer, size);
}

BOOL WritePrivateProfileString(LPCSTR section, LPCSTR key, LPCSTR value, LPCSTR file) {
  if (!section) return !key && !value;  // "write what you still hold back": nothing is held back
  // What the removals return decides whether the file is written at all; setting a value always
  // writes it.
  return finish(changeProfile(file, [&](IniText& profile) {
    if (!key) return profile.removeSection(section);
    if (!value) return profile.removeKey(section, key);
    profile.setValue(section, key, value);
    return true;
  }));
}

BOOL WritePrivateProfileSection(LPCSTR section, LPCSTR lines, LPCSTR file) {
  if (!section) return FALSE;
  std::vector<std::string> list;
  // The lines follow each other, each closed by a zero, up to an empty one: "a=1\0b=2\0\0" gives
  // two. An empty list sets a section without lines, while a null pointer removes the section.
  for (LPCSTR line = lines; line && *line; line += std::strlen(line) + 1) list.emplace_back(line);
  return finish(changeProfile(file, [&](IniText& profile) {
    if (!lines) return profile.removeSection(section);
    profile.setLines(section, list);
    return true;
  }));
}

// The null file name here and below makes profilePath() choose WIN.INI.
DWORD GetProfileString(LPCSTR section, LPCSTR key, LPCSTR fallback, LPSTR buffer, DWORD size) {
  return GetPrivateProfileString(section, key, fallback, buffer, size, nullptr);
}
UINT GetProfileInt(LPCSTR section, LPCSTR key, INT fallback) {
  return GetPrivateProfileInt(section, key, fallback, nullptr);
}
BOOL WriteProfileString(LPCSTR section, LPCSTR key, LPCSTR value) {
  return WritePrivateProfileString(section, key, value, nullptr);
}
