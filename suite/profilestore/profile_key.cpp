// The key of this computer, under which profiles keep their secrets. It is made once; whoever
// comes second takes what is there.
#include "platform/desktop/objects.h"
#include "suite/basekit/registry.h"
#include "suite/cipherkit/cipherkit.h"
#include "suite/profilestore/profile.h"

CString CProfile::m_sEncryptionKey;

namespace {

constexpr char seedKey[] = "CLSID\\{6C608C83-6968-49D2-BEED-BDF312B66206}\\Seed";

std::mutex threadsGuard;

// Keeps all other programs of the user from making or changing the key.
class ProgramsGuard {
 public:
  ProgramsGuard() : m_mutex(CreateMutex(nullptr, FALSE, "Q50_ProfileKey_Mutex")) {
    if (m_mutex) WaitForSingleObject(m_mutex, INFINITE);
  }
  ~ProgramsGuard() {
    if (!m_mutex) return;
    ReleaseMutex(m_mutex);
    CloseHandle(m_mutex);
  }
  ProgramsGuard(const ProgramsGuard&) = delete;
  ProgramsGuard& operator=(const ProgramsGuard&) = delete;

 private:
  const HANDLE m_mutex;
};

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
  const ProgramsGuard programs;
  if (readKey(key) && key.IsEmpty()) makeKey(key);
}

void CProfile::ResetEncryptionKey() {
  const std::lock_guard guard(threadsGuard);
  const ProgramsGuard programs;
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
