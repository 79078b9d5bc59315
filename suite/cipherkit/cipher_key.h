// Library-internal: the 16 bytes of a key.
#pragma once

#include <openssl/crypto.h>

#include <array>

#include "platform/kernel/types.h"

// Leaves nothing in memory when it goes.
struct CipherKey {
  CipherKey() = default;
  CipherKey(const CipherKey&) = default;
  CipherKey& operator=(const CipherKey&) = default;
  ~CipherKey() { OPENSSL_cleanse(bytes.data(), bytes.size()); }

  static CipherKey fresh();

  std::array<BYTE, 16> bytes{};
};
