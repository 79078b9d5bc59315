/*
 * Brings an address into the form that can be sent and hands it out through the WinINet call.
 * InternetCanonicalizeUrl decodes first if asked, then encodes unless told not to, and copies the
 * text only if it fits.
 */
#include "platform/internet/addresses.h"

#include <cstring>
#include <string>

#include "platform/internet/host_names.h"
#include "platform/internet/internet_errors.h"
#include "platform/kernel/errors.h"
#include "platform/kernel/percent_codes.h"

std::string platform::encodedAddress(const std::string& text) {
  constexpr char digits[] = "0123456789ABCDEF";
  const std::string_view address = text;
  const std::size_t scheme = address.find("://");
  const std::size_t host = scheme == std::string_view::npos ? 0 : scheme + 3;
  const std::size_t end = host ? std::min(address.find_first_of(":/?#", host), address.size()) : 0;
  std::string result(address.substr(0, host));
  result += hostForNetwork(address.substr(host, end - host));
  for (const char character : address.substr(end)) {
    const auto byte = static_cast<BYTE>(character);
    // A percent sign passes unchanged, so an existing %20 isn't encoded twice. An é in UTF-8
    // becomes %C3%A9.
    if (byte > ' ' && byte < 0x7F && !std::strchr("\"<>", character)) {
      result += character;
    } else {
      result += '%';
      result += digits[byte >> 4];
      result += digits[byte & 15];
    }
  }
  return result;
}

BOOL InternetCanonicalizeUrl(LPCSTR address, LPSTR buffer, DWORD* size, DWORD flags) {
  if (!address || !size) {
    SetLastError(ERROR_INVALID_PARAMETER);
    return FALSE;
  }
  std::string text = address;
  if (flags & ICU_DECODE) text = platform::withoutPercentCodes(text);
  if (!(flags & ICU_NO_ENCODE)) text = platform::encodedAddress(text);
  const auto needed = static_cast<DWORD>(text.size() + 1);
  if (!buffer || *size < needed) {
    *size = needed;
    SetLastError(ERROR_INSUFFICIENT_BUFFER);
    return FALSE;
  }
  // Copies the closing zero too, though the size handed back on success leaves it out.
  std::memcpy(buffer, text.c_str(), needed);
  *size = needed - 1;
  return TRUE;
}
