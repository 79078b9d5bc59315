/*
 * Splits a web address into scheme, host and path, and finds a folder of the user through the
 * registry. Both answer with an empty result where there is nothing to give, so callers have to
 * test for that.
 */
#include "platform/internet/web_address.h"

#include "platform/kernel/files/files.h"
#include "platform/kernel/letters.h"
#include "platform/registry/registry.h"

namespace platform {

WebAddress webAddressOf(std::string_view text) {
  WebAddress address;
  const std::size_t colon = text.find("://");
  if (colon == std::string_view::npos || colon == 0) return address;
  address.scheme = lowerCase(text.substr(0, colon));
  text.remove_prefix(colon + 3);
  // The host part ends at the first of these. "me@Host:80" is cut to "host", while "[::1]:80"
  // keeps its brackets, as the colons inside don't begin a port.
  const std::size_t end = text.find_first_of("/?#");
  std::string_view host = text.substr(0, end);
  host.remove_prefix(host.rfind('@') + 1);  // npos + 1 is 0
  if (host.starts_with('['))
    host = host.substr(0, host.find(']') + 1);
  else
    host = host.substr(0, host.find(':'));
  address.host = lowerCase(host);
  // With ? or # right behind the host, the path stays "/".
  if (end != std::string_view::npos && text[end] == '/')
    address.path = text.substr(end, text.find_first_of("?#", end) - end);
  return address;
}

std::string userFolder(const char* name) {
  constexpr char key[] = "Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\Shell Folders";
  HKEY folders;
  if (RegOpenKeyEx(HKEY_CURRENT_USER, key, 0, KEY_READ, &folders) != ERROR_SUCCESS) return {};
  char path[MAX_PATH * 4] = {};
  // One byte less than the zeroed buffer, so that a value stored without its final zero still
  // ends.
  DWORD size = sizeof path - 1, type = 0;
  const LONG read =
      RegQueryValueEx(folders, name, nullptr, &type, reinterpret_cast<BYTE*>(path), &size);
  RegCloseKey(folders);
  if (read != ERROR_SUCCESS || type != REG_SZ || !*path) return {};
  // A profile that was chosen before its folder was made has cookies too.
  CreateDirectory(path, nullptr);
  return hostPath(path);
}

}  // namespace platform
