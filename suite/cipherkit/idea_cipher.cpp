/*
 * Enciphers in two layers on top of libgcrypt's IDEA. CIdeaCipher handles raw blocks of 8 bytes
 * and fills the last one up with zeros; CIdeaTextCipher puts a count byte before the text and
 * carries the result as Base64. Errors of the library leave as exceptions, through require.
 */
#include "suite/cipherkit/idea_cipher.h"

#include "suite/cipherkit/base64.h"

namespace {

constexpr std::size_t blockSize = 8;

void startEngine() {
  // Runs once, whichever thread comes first. If something else in the process has already
  // initialised libgcrypt, its settings stay. Otherwise the version check must come before the two
  // settings.
  static const bool started = [] {
    if (!gcry_control(GCRYCTL_INITIALIZATION_FINISHED_P)) {
      gcry_check_version(nullptr);
      gcry_control(GCRYCTL_DISABLE_SECMEM, 0);
      gcry_control(GCRYCTL_INITIALIZATION_FINISHED, 0);
    }
    return true;
  }();
  static_cast<void>(started);
}

void require(gcry_error_t error) {
  if (error) AfxThrowNotSupportedException();
}

}  // namespace

CIdeaCipher::CIdeaCipher(const CipherKey& key) {
  startEngine();
  gcry_cipher_hd_t engine = nullptr;
  require(gcry_cipher_open(&engine, GCRY_CIPHER_IDEA, GCRY_CIPHER_MODE_ECB, 0));
  // Handed over before the key is set, so that the handle has an owner if that step throws.
  m_engine.reset(engine);
  require(gcry_cipher_setkey(engine, key.bytes.data(), key.bytes.size()));
}

void CIdeaCipher::Encrypt(const CString& in, CString& out) {
  std::string bytes(in.view());
  // Rounds up to whole blocks with zeros: 9 bytes become 16, and an empty text stays empty. The
  // null input below makes the library work in place.
  bytes.resize((bytes.size() + blockSize - 1) / blockSize * blockSize);
  require(gcry_cipher_encrypt(m_engine.get(), bytes.data(), bytes.size(), nullptr, 0));
  out = CString(std::move(bytes));
}

void CIdeaCipher::Decrypt(const CString& in, CString& out) {
  // Bytes after the last whole block are dropped: of 20, 16 are deciphered.
  std::string bytes(in.view().substr(0, in.view().size() / blockSize * blockSize));
  require(gcry_cipher_decrypt(m_engine.get(), bytes.data(), bytes.size(), nullptr, 0));
  out = CString(std::move(bytes));
  StripPadding(out);
}

void CIdeaCipher::StripPadding(CString& text) {
  std::string_view bytes = text.view();
  // Padding is at most 7 bytes long, so no more than that comes off.
  for (std::size_t i = 1; i < blockSize && bytes.ends_with('\0'); ++i) bytes.remove_suffix(1);
  text = CString(std::string(bytes));
}

void CIdeaTextCipher::Encrypt(const CString& in, CString& out) {
  // One more than the zeros that will follow. A text of 5 bytes gets a 3, is 6 long with it and is
  // filled up with 2; one of 8 bytes gets an 8 and 7 zeros.
  const std::size_t count = blockSize - in.view().size() % blockSize;
  CString bytes;
  CIdeaCipher::Encrypt(static_cast<char>(count) + in, bytes);
  EncodeBase64(bytes.GetString(), static_cast<unsigned>(bytes.GetLength()), out);
}

void CIdeaTextCipher::Decrypt(const CString& in, CString& out) {
  CString bytes;
  DecodeBase64(in, bytes);
  CIdeaCipher::Decrypt(bytes, bytes);
  std::string_view text = bytes.view();
  if (!text.empty()) {
    const auto count = static_cast<BYTE>(text[0]);
    text.remove_prefix(1);
    if (count >= 2 && count <= blockSize) text.remove_suffix(count - std::size_t{1});
  }
  out = CString(std::string(text));
}
