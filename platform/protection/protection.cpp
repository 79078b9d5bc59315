/*
 * Enciphers texts with AES-256-GCM under a 32-byte key kept in a file of the session, and
 * deciphers them again. protectSecret and revealSecret both get the key from userKey, which reads
 * the file on each call and makes a new one when it is missing or damaged. The two Crypt functions
 * go through convert, which checks the caller's pointers, runs one of those two on a copy of the
 * bytes and hands the outcome back in memory from malloc. A text is bound to its key: once the key
 * is replaced, older texts fail the tag check.
 */
#include "platform/protection/protection.h"

#include <fcntl.h>
#include <openssl/evp.h>
#include <openssl/rand.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/kernel/errors.h"
#include "platform/kernel/files/host_file.h"
#include "platform/kernel/memory.h"
#include "platform/kernel/processes/session.h"

namespace platform {
namespace {

constexpr std::size_t keySize = 32;
constexpr std::size_t nonceSize = 12;
constexpr std::size_t tagSize = 16;
using Key = std::array<unsigned char, keySize>;
using Context = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

unsigned char* bytesOf(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }
const unsigned char* bytesOf(const std::string& text) {
  return reinterpret_cast<const unsigned char*>(text.data());
}

std::optional<Key> storedKey(const std::string& path) {
  // O_NOFOLLOW refuses a symbolic link in the key's place; isDamaged agrees, since lstat looks at
  // the link itself.
  const Descriptor file(::open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NOFOLLOW));
  Key key;
  if (!file || ::read(file.number(), key.data(), key.size()) != static_cast<ssize_t>(keySize)) {
    return std::nullopt;
  }
  return key;
}

// Not one that can't be read at the moment only.
bool isDamaged(const std::string& path) {
  struct stat status {};
  return ::lstat(path.c_str(), &status) == 0 &&
         (!S_ISREG(status.st_mode) || status.st_size != static_cast<off_t>(keySize));
}

// What a lost key has enciphered must be entered anew; with a new key that can be stored again.
void setDamagedKeyAside(const std::string& path) {
  const HostLock lock(sessionFile("run/secrets.lock"));
  // Looked at again under the lock: another program may have moved the damaged file and stored a
  // sound key meanwhile, which must stay.
  if (isDamaged(path)) ::rename(path.c_str(), (path + ".damaged").c_str());
}

// Made complete under another name first: two programs at their first start end with one key.
std::optional<Key> userKey() {
  const std::string path = sessionFile("secrets.key");
  if (const auto key = storedKey(path)) return key;
  if (isDamaged(path)) setDamagedKeyAside(path);
  Key fresh;
  if (RAND_bytes(fresh.data(), keySize) != 1) return std::nullopt;
  std::string draft = path + ".XXXXXX";
  const Descriptor file(::mkostemp(draft.data(), O_CLOEXEC));
  // The draft is written and synced before link gives it the real name, so nobody finds half a key
  // there. link fails when the name is taken, where rename would replace a key that another
  // program has just stored. EEXIST therefore counts as success.
  const bool isStored =
      file && ::write(file.number(), fresh.data(), keySize) == static_cast<ssize_t>(keySize) &&
      ::fsync(file.number()) == 0 && (::link(draft.c_str(), path.c_str()) == 0 || errno == EEXIST);
  // errno is read here, before unlink can change it.
  if (!isStored) SetLastError(errorFromErrno(errno));
  if (file) ::unlink(draft.c_str());
  // Read from the file instead of returning fresh: the key there may be the other program's.
  return isStored ? storedKey(path) : std::nullopt;
}

}  // namespace

// Nonce, authentication tag, text.
std::optional<std::string> protectSecret(const std::string& secret) {
  const auto key = userKey();
  const Context context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
  // A secret of 5 bytes gives 12 + 16 + 5 = 33: nonce at 0, tag at 12, text at 28.
  std::string result(nonceSize + tagSize + secret.size(), '\0');
  unsigned char* const bytes = bytesOf(result);
  int length = 0;
  // The order matters: key and context are tested before their use, the nonce is drawn before the
  // cipher starts with it, and the tag exists only after EVP_EncryptFinal_ex. GCM needs a new
  // nonce for every text under the same key.
  if (!key || !context || RAND_bytes(bytes, nonceSize) != 1 ||
      EVP_EncryptInit_ex(context.get(), EVP_aes_256_gcm(), nullptr, key->data(), bytes) != 1 ||
      EVP_EncryptUpdate(context.get(), bytes + nonceSize + tagSize, &length, bytesOf(secret),
                        static_cast<int>(secret.size())) != 1 ||
      EVP_EncryptFinal_ex(context.get(), bytes + result.size(), &length) != 1 ||
      EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_GET_TAG, tagSize, bytes + nonceSize) != 1) {
    return std::nullopt;
  }
  return result;
}

std::optional<std::string> revealSecret(const std::string& enciphered) {
  // Keeps the subtraction below from wrapping around. Exactly 28 bytes is an empty secret.
  if (enciphered.size() < nonceSize + tagSize) return std::nullopt;
  const auto key = userKey();
  const Context context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
  std::string tag = enciphered.substr(nonceSize, tagSize);
  std::string secret(enciphered.size() - nonceSize - tagSize, '\0');
  int length = 0;
  // EVP_DecryptFinal_ex compares the tag, so that must be set before. Until it succeeds the
  // deciphered text is unproven, and a failure drops it.
  if (!key || !context ||
      EVP_DecryptInit_ex(context.get(), EVP_aes_256_gcm(), nullptr, key->data(),
                         bytesOf(enciphered)) != 1 ||
      EVP_DecryptUpdate(context.get(), bytesOf(secret), &length,
                        bytesOf(enciphered) + nonceSize + tagSize,
                        static_cast<int>(secret.size())) != 1 ||
      EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_SET_TAG, tagSize, tag.data()) != 1 ||
      EVP_DecryptFinal_ex(context.get(), bytesOf(secret) + secret.size(), &length) != 1) {
    return std::nullopt;
  }
  return secret;
}

}  // namespace platform

namespace {

template <class Change>
bool convert(const DATA_BLOB* data, const void* description, const DATA_BLOB* secondSecret,
             DATA_BLOB* result, DWORD failure, Change change) {
  // A description or second secret is refused, not ignored, so no caller believes that it took
  // effect.
  const bool sound = data && result && !description && !secondSecret;
  const auto changed =
      sound ? change(std::string(data->pbData, data->pbData + data->cbData)) : std::nullopt;
  if (!changed) {
    SetLastError(sound ? failure : ERROR_INVALID_PARAMETER);
    return false;
  }
  // The extra byte keeps an empty outcome from asking for 0 bytes, for which malloc may return
  // null. cbData doesn't count it.
  BYTE* const bytes = static_cast<BYTE*>(std::malloc(changed->size() + 1));
  if (!bytes) {
    SetLastError(ERROR_NOT_ENOUGH_MEMORY);
    return false;
  }
  std::memcpy(bytes, changed->data(), changed->size());
  *result = {static_cast<DWORD>(changed->size()), bytes};
  return true;
}

}  // namespace

BOOL CryptProtectData(DATA_BLOB* data, LPCWSTR description, DATA_BLOB* secondSecret, PVOID, PVOID,
                      DWORD, DATA_BLOB* result) {
  return convert(data, description, secondSecret, result, ERROR_ACCESS_DENIED,
                 platform::protectSecret);
}

BOOL CryptUnprotectData(DATA_BLOB* data, LPWSTR* description, DATA_BLOB* secondSecret, PVOID, PVOID,
                        DWORD, DATA_BLOB* result) {
  return convert(data, description, secondSecret, result, ERROR_INVALID_DATA,
                 platform::revealSecret);
}
