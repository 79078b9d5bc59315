/*
 * Turns a password into one word of text for storage and back: the platform enciphers it, Base64
 * makes it text, and a leading mark tells it from plain Base64.
 */
#include "suite/sitedrop/sites/stored_password.h"

#include "platform/protection/protection.h"
#include "suite/cipherkit/cipherkit.h"

namespace {

// No Base64 text begins so.
constexpr char protectedMark = '~';

}  // namespace

std::optional<CString> protectPassword(const CString& password) {
  if (password.IsEmpty()) return CString();
  const auto enciphered = platform::protectSecret(password.GetString());
  if (!enciphered) return {};
  CString text;
  EncodeBase64(enciphered->data(), static_cast<unsigned>(enciphered->size()), text);
  return protectedMark + text;
}

CString unprotectPassword(const CString& stored) {
  if (stored.IsEmpty()) return {};
  const bool isProtected = stored[0] == protectedMark;
  CString bytes;
  // The mark is cut off first, as it is no part of the Base64; what comes out is enciphered or the
  // password itself.
  DecodeBase64(isProtected ? stored.Mid(1) : stored, bytes);
  if (!isProtected) return bytes;
  const auto password = platform::revealSecret(
      std::string(bytes.GetString(), static_cast<std::size_t>(bytes.GetLength())));
  return password ? CString(password->c_str()) : CString();
}
