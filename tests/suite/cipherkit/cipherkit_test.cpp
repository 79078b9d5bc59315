#include "suite/cipherkit/cipherkit.h"

#include "suite/provider/provider.h"
#include "tests/suite/cipherkit/registration_server.h"

namespace {

CString encoded(std::string_view bytes) {
  CString text;
  EncodeBase64(bytes.data(), static_cast<unsigned>(bytes.size()), text);
  return text;
}

std::string bytesOf(std::string_view hex) {
  std::string bytes;
  for (std::size_t i = 0; i < hex.size(); i += 2) {
    bytes += static_cast<char>(std::stoi(std::string(hex.substr(i, 2)), nullptr, 16));
  }
  return bytes;
}

CString enciphered(Ccipherkit& cipher, const CString& plain) {
  CString text;
  cipher.Encrypt(plain, text);
  return text;
}

std::string deciphered(Ccipherkit& cipher, const CString& text) {
  CString plain;
  cipher.Decrypt(text, plain);
  return std::string(plain.view());
}

const CString keyText = "AAEAAgADAAQABQAGAAcACA==";

// The first byte of a block counts its filling; in these it counts none, so that seven remain.
TEST(Cipher, DeciphersThePublishedVectors) {
  const struct {
    const char* key;
    const char* cipherText;
    const char* plain;
  } vectors[] = {
      {"00010002000300040005000600070008", "11FBED2B01986DE5", "0000000100020003"},
      {"80000000000000000000000000000000", "B1F5F7F87901370F", "0000000000000000"},
      {"00000000000000000000000000000000", "0001000100000000", "0000000000000000"},
      {"000102030405060708090A0B0C0D0E0F", "0011223344556677", "DB2D4A92AA68273F"},
  };
  for (const auto& vector : vectors) {
    Ccipherkit cipher(encoded(bytesOf(vector.key)));
    EXPECT_EQ(deciphered(cipher, encoded(bytesOf(vector.cipherText))),
              bytesOf(vector.plain).substr(1))
        << vector.key;
  }
}

TEST(Cipher, EnciphersTextsAndGivesThemBackAsTheyWere) {
  Ccipherkit cipher(keyText);
  EXPECT_STREQ(enciphered(cipher, ""), "EL8EOKRr3Cs=");
  EXPECT_STREQ(enciphered(cipher, "secret1"), "4lJb1hqh1s0=");
  EXPECT_STREQ(enciphered(cipher, "secret12"), "Va6S9kSXlGOQjc9k7+FURA==");
  const std::string binary("\0a\0\0\xFF\n\0\0\0", 9);
  for (std::size_t length = 0; length <= binary.size(); ++length) {
    const std::string plain = binary.substr(0, length);
    EXPECT_EQ(deciphered(cipher, enciphered(cipher, CString(plain))), plain) << length;
  }
}

TEST(Cipher, LeavesDamagedTextWithoutReadingPastIt) {
  Ccipherkit cipher(keyText);
  EXPECT_EQ(deciphered(cipher, ""), "");
  EXPECT_EQ(deciphered(cipher, "="), "");
  EXPECT_EQ(deciphered(cipher, "EL8EOKRr"), "");  // less than a block
  EXPECT_EQ(deciphered(cipher, "\xFF\x01?!EL8EOKRr3Cs=").size() % 8, 7u);
  Ccipherkit noKey{CString()}, shortKey{CString("AA==")};
  EXPECT_STREQ(enciphered(shortKey, "secret1"), enciphered(noKey, "secret1"));
}

TEST(Cipher, TellsTheServerItsSessionKeyAndNobodyElse) {
  Ccipherkit client;
  CString token, otherToken;
  client.GetCryptEnableString(token);
  EXPECT_STREQ(token, "") << "no server is known yet";
  RegistrationServer::tellSuite();
  client.GetCryptEnableString(token);
  Ccipherkit().GetCryptEnableString(otherToken);
  EXPECT_STRNE(token, otherToken);
  EXPECT_LE(token.GetLength(), 172);

  const std::string block = RegistrationServer::open(token);
  EXPECT_EQ(block.substr(0, 112), std::string(63, '\0') + '1' + std::string(48, '\0'));
  const auto server = RegistrationServer::join(token);
  EXPECT_EQ(deciphered(*server, enciphered(client, "USER=ann")), "USER=ann");

  CString verification = enciphered(*server, "hello");
  client.MassageVerificationString(verification);
  std::string expected = "hello";
  for (std::size_t i = 0; i < 4; ++i) expected[i] ^= provider::verificationMask;
  EXPECT_EQ(deciphered(*server, verification), expected);
  verification = enciphered(*server, "ab");
  client.MassageVerificationString(verification);
  EXPECT_EQ(deciphered(*server, verification).size(), 2u);
}

}  // namespace
