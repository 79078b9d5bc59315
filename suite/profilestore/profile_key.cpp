// The key of this computer, under which profiles keep their secrets. It is made once; whoever
// comes second takes what is there.
#include "suite/basekit/registry/registry.h"
#include "suite/cipherkit/cipherkit.h"
#include "suite/profilestore/profile.h"

CString CProfile::m_sEncryptionKey;

namespace {

constexpr char seedKey[] = "CLSID\\{6C608C83-6968-49D2-BEED-BDF312B66206}\\Seed";

std::mutex keyGuard;

// Empty when none was made yet. False when nobody can tell: then none must be made, either.
bool readKey(CString& text) {
  CRegistry registry;
  return (registry.Connect(HKEY_CLASSES_ROOT) &&
          registry.OpenKey(seedKey, CRegistry::permissionRead) && registry.GetValue("", text)) ||
         registry.GetErrorCode() == ERROR_FILE_NOT_FOUND;
}

CString makeKey() {
  CString text;
  BuildSeed(text);
  CRegistry registry;
  const bool isStored = registry.Connect(HKEY_CLASSES_ROOT) && registry.CreateKey(seedKey) &&
                        registry.SetValue("", text);
  return isStored ? text : CString();
}

CString keptKey() {
  const std::lock_guard guard(keyGuard);
  return CProfile::m_sEncryptionKey;
}

// Not within a larger change, with which the key may be taken back.
void keepKey(const CRegistryTransaction& source, const CString& key) {
  const std::lock_guard guard(keyGuard);
  CProfile::m_sEncryptionKey = source.isInner() ? CString() : key;
}

// A key that doesn't last would lose every secret: what can't be stored is no key.
CString loadedKey() {
  CString key = keptKey();
  if (!key.IsEmpty()) return key;
  CRegistryTransaction loading;  // nobody else makes one meanwhile
  if (!readKey(key)) return CString();
  if (key.IsEmpty()) {
    key = makeKey();
    if (loading.commit() != ERROR_SUCCESS) return CString();
  }
  keepKey(loading, key);
  return key;
}

}  // namespace

void CProfile::LoadEncryptionKey() { loadedKey(); }

void CProfile::ResetEncryptionKey() {
  CRegistryTransaction making;
  const CString key = makeKey();
  keepKey(making, making.commit() == ERROR_SUCCESS ? key : CString());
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
