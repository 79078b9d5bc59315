// Library-internal: the public half of the registration server's key pair.
#pragma once

#include <openssl/bn.h>

#include <memory>
#include <string>
#include <string_view>

// Throws the text "Memory error" when there is no memory for its numbers.
class CRsaPublicKey {
 public:
  // Both in hexadecimal digits.
  CRsaPublicKey(const char* modulus, const char* exponent);

  std::size_t GetLength() const { return static_cast<std::size_t>(BN_num_bytes(m_modulus.get())); }
  // The bytes as one number, which must be less than the modulus. The result has no zeros in front.
  std::string Encrypt(std::string_view bytes) const;

 private:
  struct Free {
    void operator()(BIGNUM* number) const { BN_clear_free(number); }
    void operator()(BN_CTX* context) const { BN_CTX_free(context); }
  };
  using Number = std::unique_ptr<BIGNUM, Free>;
  static Number NumberOf(const char* digits);

  Number m_modulus;
  Number m_exponent;
};
