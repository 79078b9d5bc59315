// Library-internal: IDEA on texts of any length.
#pragma once

#include <gcrypt.h>

#include <type_traits>

#include "platform/classlib/classlib.h"
#include "suite/cipherkit/cipher_key.h"

// Raw bytes in blocks of 8, each enciphered by itself; the last one is filled up with zeros.
class CIdeaCipher {
 public:
  explicit CIdeaCipher(const CipherKey& key);
  virtual ~CIdeaCipher() = default;

  virtual void Encrypt(const CString& in, CString& out);
  // An incomplete last block is ignored.
  virtual void Decrypt(const CString& in, CString& out);

 protected:
  virtual void StripPadding(CString& text);

 private:
  struct Close {
    void operator()(gcry_cipher_hd_t cipher) const { gcry_cipher_close(cipher); }
  };
  std::unique_ptr<std::remove_pointer_t<gcry_cipher_hd_t>, Close> m_engine;
};

// Base64 text whose first byte counts the filling at the end, so that every text comes back as it
// was, closing zeros included.
class CIdeaTextCipher : public CIdeaCipher {
 public:
  explicit CIdeaTextCipher(const CipherKey& key) : CIdeaCipher(key), m_key(key) {}

  const CipherKey& GetKey() const { return m_key; }
  void Encrypt(const CString& in, CString& out) override;
  void Decrypt(const CString& in, CString& out) override;

 protected:
  void StripPadding(CString&) override {}

 private:
  const CipherKey m_key;
};
