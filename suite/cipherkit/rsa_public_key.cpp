#include "suite/cipherkit/rsa_public_key.h"

namespace {

template <class Pointer>
Pointer required(Pointer pointer) {
  if (!pointer) throw "Memory error";
  return pointer;
}

}  // namespace

CRsaPublicKey::CRsaPublicKey(const char* modulus, const char* exponent)
    : m_modulus(NumberOf(modulus)), m_exponent(NumberOf(exponent)) {}

CRsaPublicKey::Number CRsaPublicKey::NumberOf(const char* digits) {
  BIGNUM* number = nullptr;
  BN_hex2bn(&number, digits);
  return required(Number(number));
}

std::string CRsaPublicKey::Encrypt(std::string_view bytes) const {
  const Number message =
      required(Number(BN_bin2bn(reinterpret_cast<const unsigned char*>(bytes.data()),
                                static_cast<int>(bytes.size()), nullptr)));
  const Number result = required(Number(BN_new()));
  const auto context = required(std::unique_ptr<BN_CTX, Free>(BN_CTX_new()));
  required(
      BN_mod_exp(result.get(), message.get(), m_exponent.get(), m_modulus.get(), context.get()));
  std::string encrypted(static_cast<std::size_t>(BN_num_bytes(result.get())), '\0');
  BN_bn2bin(result.get(), reinterpret_cast<unsigned char*>(encrypted.data()));
  return encrypted;
}
