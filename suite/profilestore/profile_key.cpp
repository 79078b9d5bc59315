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

CString storedKey() {
  CRegistry registry;
  CString text;
  if (registry.Connect(HKEY_CLASSES_ROOT) && registry.OpenKey(seedKey, CRegistry::permissionRead)) {
    registry.GetValue("", text);
  }
  return text;
}

// Gives what is stored afterwards: a key that doesn't last would lose every secret.
CString storeNewKey() {
  CString text;
  BuildSeed(text);
  CRegistry registry;
  if (registry.Connect(HKEY_CLASSES_ROOT) && registry.CreateKey(seedKey))
    registry.SetValue("", text);
  return storedKey();
}

}  // namespace

void CProfile::LoadEncryptionKey() {
  const std::lock_guard guard(threadsGuard);
  if (!m_sEncryptionKey.IsEmpty()) return;
  m_sEncryptionKey = storedKey();
  if (!m_sEncryptionKey.IsEmpty()) return;
  const ProgramsGuard programs;
  m_sEncryptionKey = storedKey();
  if (m_sEncryptionKey.IsEmpty()) m_sEncryptionKey = storeNewKey();
}

void CProfile::ResetEncryptionKey() {
  const std::lock_guard guard(threadsGuard);
  const ProgramsGuard programs;
  m_sEncryptionKey = storeNewKey();
}

// Without a key nothing is kept: neither in the clear nor under a key that anyone could guess.
CString CProfile::Encipher(const CString& plain) {
  LoadEncryptionKey();
  CString text;
  if (!m_sEncryptionKey.IsEmpty()) Ccipherkit(m_sEncryptionKey).Encrypt(plain, text);
  return text;
}

CString CProfile::Decipher(const CString& cipherText) {
  if (cipherText.IsEmpty()) return CString();
  LoadEncryptionKey();
  CString text;
  if (!m_sEncryptionKey.IsEmpty()) Ccipherkit(m_sEncryptionKey).Decrypt(cipherText, text);
  return text;
}
