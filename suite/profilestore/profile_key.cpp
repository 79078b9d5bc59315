// The key of this computer, under which profiles keep their secrets. It is made once; whoever
// comes second takes what is there.
#include "suite/basekit/program_lock.h"
#include "suite/basekit/registry.h"
#include "suite/cipherkit/cipherkit.h"
#include "suite/profilestore/profile.h"

CString CProfile::m_sEncryptionKey;

namespace {

constexpr char seedKey[] = "CLSID\\{6C608C83-6968-49D2-BEED-BDF312B66206}\\Seed";

std::mutex threadsGuard;
constexpr char keyMutex[] = "Q50_ProfileKey_Mutex";

// Empty when none was made yet. False when nobody can tell: then none must be made, either.
bool readKey(CString& text) {
  CRegistry registry;
  return (registry.Connect(HKEY_CLASSES_ROOT) &&
          registry.OpenKey(seedKey, CRegistry::permissionRead) && registry.GetValue("", text)) ||
         registry.GetErrorCode() == ERROR_FILE_NOT_FOUND;
}

// Takes what is stored afterwards: a key that doesn't last would lose every secret.
void makeKey(CString& text) {
  BuildSeed(text);
  CRegistry registry;
  if (registry.Connect(HKEY_CLASSES_ROOT) && registry.CreateKey(seedKey)) {
    registry.SetValue("", text);
  }
  text.Empty();
  readKey(text);
}

}  // namespace

void CProfile::LoadEncryptionKey() {
  const std::lock_guard guard(threadsGuard);
  CString& key = m_sEncryptionKey;
  if (!key.IsEmpty() || !readKey(key) || !key.IsEmpty()) return;
  const ProgramLock programs(keyMutex);
  if (readKey(key) && key.IsEmpty()) makeKey(key);
}

void CProfile::ResetEncryptionKey() {
  const std::lock_guard guard(threadsGuard);
  const ProgramLock programs(keyMutex);
  makeKey(m_sEncryptionKey);
}

static CString loadedKey() {
  CProfile::LoadEncryptionKey();
  const std::lock_guard guard(threadsGuard);
  return CProfile::m_sEncryptionKey;
}

// Without a key nothing is kept: neither in the clear nor under a key that anyone could guess.
CString CProfile::Encipher(const CString& plain) {
  const CString key = loadedKey();
  CString text;
  if (!key.IsEmpty()) Ccipherkit(key).Encrypt(plain, text);
  return text;
}

CString CProfile::Decipher(const CString& cipherText) {
  if (cipherText.IsEmpty()) return CString();
  const CString key = loadedKey();
  CString text;
  if (!key.IsEmpty()) Ccipherkit(key).Decrypt(cipherText, text);
  return text;
}
