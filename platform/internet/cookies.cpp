/*
 * Offers the cookie store through the two WinINet calls. Setting joins name and data into one text
 * for parseCookie and puts the result into the store of the current folder; getting joins the
 * cookies that fit the address into "A=1; B=2". Failures are told through SetLastError.
 */
#include "platform/internet/cookies.h"

#include <algorithm>
#include <cstring>

#include "platform/internet/cookie_store.h"
#include "platform/kernel/errors.h"

using namespace platform;

BOOL InternetSetCookie(LPCSTR address, LPCSTR name, LPCSTR data) {
  const auto store = CookieStore::current();
  const std::string text = (name ? std::string(name) + "=" : std::string()) + (data ? data : "");
  const auto cookie = address ? parseCookie(text, webAddressOf(address)) : std::nullopt;
  if (!cookie) {
    SetLastError(ERROR_INVALID_PARAMETER);
    return FALSE;
  }
  if (store && store->put(*cookie)) return TRUE;
  SetLastError(ERROR_ACCESS_DENIED);
  return FALSE;
}

BOOL InternetGetCookie(LPCSTR address, LPCSTR name, LPSTR data, DWORD* size) {
  if (!address || !size) {
    SetLastError(ERROR_INVALID_PARAMETER);
    return FALSE;
  }
  const auto store = CookieStore::current();
  std::string text;
  if (store) {
    for (const Cookie& cookie : store->cookiesFor(webAddressOf(address))) {
      // Cookies hidden from scripts are left out even when asked for by name; the name must match
      // in case.
      if (cookie.isHidden || (name && *name && cookie.name != name)) continue;
      if (!text.empty()) text += "; ";
      text += cookie.name + "=" + cookie.value;
    }
  }
  if (text.empty()) {
    SetLastError(ERROR_NO_MORE_ITEMS);
    return FALSE;
  }
  const auto needed = static_cast<DWORD>(text.size() + 1);
  // The caller's size is replaced by the needed one whether the copy succeeds or not, so the old
  // value is kept for the test below. "A=1; B=2" needs 9.
  const DWORD given = std::exchange(*size, needed);
  if (!data) return TRUE;
  if (given < needed) {
    SetLastError(ERROR_INSUFFICIENT_BUFFER);
    return FALSE;
  }
  std::memcpy(data, text.c_str(), needed);
  return TRUE;
}
