/*
 * Holds one IDEA key and does what the registration server's exchange needs with it. The
 * constructor settles the key, fresh or from a text, and the later calls all use that one cipher.
 * GetCryptEnableString wraps the key with the server's RSA key, while MassageVerificationString
 * deciphers a text, changes its start and enciphers it again.
 */
#include "suite/cipherkit/cipherkit.h"

#include "suite/basekit/registry/stored_value.h"
#include "suite/cipherkit/idea_cipher.h"
#include "suite/cipherkit/rsa_public_key.h"
#include "suite/provider/provider.h"

namespace {

constexpr char serverExponent[] = "11";
constexpr int serverKeyDigits = 256;

// A provider's own stands in the build, where nothing on this computer can change it.
CString serverKey() {
  // The registry is read only if the build's own key is empty.
  const CString key = *provider::registrationServerKey
                          ? CString(provider::registrationServerKey)
                          : basekit::readText(HKEY_LOCAL_MACHINE, basekit::dialerKey,
                                              "AltRegServerKey", CRegistry::permissionRead);
  // A key of another length counts as none, which makes GetCryptEnableString leave its result
  // empty.
  return key.GetLength() == serverKeyDigits ? key : CString();
}

CipherKey keyOf(const CString& keyText) {
  CString bytes;
  DecodeBase64(keyText, bytes);
  CipherKey key;
  bytes.view().copy(reinterpret_cast<char*>(key.bytes.data()), key.bytes.size());
  return key;
}

}  // namespace

Ccipherkit::Ccipherkit() : m_cipher(std::make_unique<CIdeaTextCipher>(CipherKey::fresh())) {}

Ccipherkit::Ccipherkit(const CString& keyText)
    : m_cipher(std::make_unique<CIdeaTextCipher>(keyOf(keyText))) {}

Ccipherkit::~Ccipherkit() = default;

void Ccipherkit::Encrypt(const CString& plain, CString& out) { m_cipher->Encrypt(plain, out); }

void Ccipherkit::Decrypt(const CString& cipherText, CString& out) {
  m_cipher->Decrypt(cipherText, out);
}

// The server finds the key by its place in the block, which the first byte tells.
void Ccipherkit::GetCryptEnableString(CString& out) {
  out.Empty();
  const CString modulus = serverKey();
  if (modulus.IsEmpty()) return;
  const CRsaPublicKey server(modulus, serverExponent);
  const CipherKey& key = m_cipher->GetKey();
  std::string block(server.GetLength() / 2 + 1, '\0');
  // The key fills the last 16 bytes. A block of 65 bytes would hold it at 49 to 64, with 49 in the
  // first byte and zeros between.
  const std::size_t place = block.size() - key.bytes.size();
  block[0] = static_cast<char>(place);
  std::copy(key.bytes.begin(), key.bytes.end(), block.begin() + static_cast<std::ptrdiff_t>(place));
  const std::string wrapped = server.Encrypt(block);
  // The block has the key in the clear, and a std::string doesn't wipe its memory as CipherKey
  // does.
  OPENSSL_cleanse(block.data(), block.size());
  EncodeBase64(wrapped.data(), static_cast<unsigned>(wrapped.size()), out);
}

void Ccipherkit::MassageVerificationString(CString& text) {
  CString plain;
  Decrypt(text, plain);
  // A text of fewer than four characters is masked as far as it goes.
  for (int i = 0; i < std::min(4, plain.GetLength()); ++i) {
    plain.SetAt(i, static_cast<char>(plain[i] ^ provider::verificationMask));
  }
  Encrypt(plain, text);
}
