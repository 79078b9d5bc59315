#include "suite/sitedrop/sites/stored_password.h"

#include "platform/protection/protection.h"
#include "suite/cipherkit/cipherkit.h"

CString ProtectPassword(const CString& password) {
  CString stored;
  if (password.IsEmpty()) return stored;
  const auto enciphered = platform::protectSecret(password.GetString());
  if (enciphered)
    EncodeBase64(enciphered->data(), static_cast<unsigned>(enciphered->size()), stored);
  return stored;
}

CString UnprotectPassword(const CString& stored) {
  if (stored.IsEmpty()) return {};
  CString bytes;
  DecodeBase64(stored, bytes);
  const auto password = platform::revealSecret(
      std::string(bytes.GetString(), static_cast<std::size_t>(bytes.GetLength())));
  return password ? CString(password->c_str()) : bytes;
}
