// The suite's cipher: short texts under a 16-byte key, handed around as Base64.
#pragma once

#include <memory>

#include "platform/classlib/classlib.h"
#include "suite/cipherkit/base64.h"
#include "suite/cipherkit/key_generator.h"

class CIdeaTextCipher;

// Enciphers and deciphers texts with the one key that it is made with. Nothing reports a wrong key
// or damaged input: the result is then without meaning. One thread at a time uses an object.
class EXPORTED Ccipherkit {
 public:
  // A fresh session key.
  Ccipherkit();
  // The first 16 bytes of a Base64 text, filled up with zeros.
  explicit Ccipherkit(const CString& keyText);
  Ccipherkit(const Ccipherkit&) = delete;
  Ccipherkit& operator=(const Ccipherkit&) = delete;
  virtual ~Ccipherkit();

  void Encrypt(const CString& plain, CString& out);
  void Decrypt(const CString& cipherText, CString& out);
  // The key itself, readable for the registration server only. Empty when no server is known.
  void GetCryptEnableString(CString& out);
  // Turns the server's verification text into the answer that it expects.
  void MassageVerificationString(CString& text);

 private:
  std::unique_ptr<CIdeaTextCipher> m_cipher;
};
