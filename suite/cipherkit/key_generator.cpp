#include "suite/cipherkit/key_generator.h"

#include <openssl/rand.h>

#include "suite/cipherkit/base64.h"
#include "suite/cipherkit/cipher_key.h"

// A key that others could guess is worse than none: without random bytes nothing goes on.
CipherKey CipherKey::fresh() {
  CipherKey key;
  if (RAND_priv_bytes(key.bytes.data(), static_cast<int>(key.bytes.size())) != 1) {
    AfxThrowNotSupportedException();
  }
  return key;
}

void BuildSeed(CString& out) {
  const CipherKey key = CipherKey::fresh();
  EncodeBase64(key.bytes.data(), static_cast<unsigned>(key.bytes.size()), out);
}
