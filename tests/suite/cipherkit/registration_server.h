// The registration server's side of the key exchange, for tests.
#pragma once

#include <openssl/bn.h>

#include <memory>
#include <string>

#include "suite/basekit/registry/stored_value.h"
#include "suite/cipherkit/cipherkit.h"

struct RegistrationServer {
  static constexpr char publicKey[] =
      "cda7c19cd3ec0e1c10376182fb32463c6c6694f164b994f7ca2f83bc92c5381c"
      "1fc368630185c20a2d819e2d100907080321bd7766eac609282cd9d3258513f2"
      "2daaefd22089800d490b451393afb165f7c4e09658123cb4ff1baac2f1a246eb"
      "2e0db6d6c29dd781bdebd707c5304b94593d40b46e88598ff77834f550fd5337";
  static constexpr char privateExponent[] =
      "a95cf9cc7249ed8085d3413eb0bffd9b2c183e6c71114d80c49f99aa5ac0888f"
      "a1affb9cd413ccf952a6fabbb2da4206992ad84436a339ad3024ef9ed39ac520"
      "51561f657c1013c79716fad07c81a3e6dc336c72584fc067aee7cbc26c4c14ee"
      "865430d08908de0c4653751e6fe0216d8cb18cdca3dad073908dc88bd93fc701";

  // As a provider that plays on this computer.
  static void tellSuite() {
    basekit::noteValue(HKEY_LOCAL_MACHINE, basekit::dialerKey, "AltRegServerKey",
                       CString(publicKey));
  }

  // The whole block that a client sent: 128 bytes.
  static std::string open(const CString& keyToken) {
    struct Free {
      void operator()(BIGNUM* number) const { BN_free(number); }
      void operator()(BN_CTX* context) const { BN_CTX_free(context); }
    };
    using Number = std::unique_ptr<BIGNUM, Free>;
    const auto hexadecimal = [](const char* digits) {
      BIGNUM* number = nullptr;
      BN_hex2bn(&number, digits);
      return Number(number);
    };
    CString wrapped;
    DecodeBase64(keyToken, wrapped);
    const Number message(BN_bin2bn(reinterpret_cast<const unsigned char*>(wrapped.GetString()),
                                   wrapped.GetLength(), nullptr));
    const Number result(BN_new());
    const std::unique_ptr<BN_CTX, Free> context(BN_CTX_new());
    BN_mod_exp(result.get(), message.get(), hexadecimal(privateExponent).get(),
               hexadecimal(publicKey).get(), context.get());
    std::string block(128, '\0');
    BN_bn2binpad(result.get(), reinterpret_cast<unsigned char*>(block.data()), 128);
    return block;
  }

  // The session's cipher, made from the key in such a block.
  static std::unique_ptr<Ccipherkit> join(const CString& keyToken) {
    const std::string block = open(keyToken);
    CString keyText;
    EncodeBase64(block.data() + 112, 16, keyText);
    return std::make_unique<Ccipherkit>(keyText);
  }
};
