#include "suite/basekit/registry/registry_archive.h"

#include "suite/basekit/registry/registry.h"
#include "suite/basekit/registry/registry_handle.h"

namespace {

constexpr UINT growBytes = 1024;
constexpr int archiveBuffer = 4096;

LPCSTR orDefault(const char* name, const char* defaultName) { return name ? name : defaultName; }

}  // namespace

CRegMemFile::CRegMemFile() : CMemFile(growBytes) {}

CRegMemFile::~CRegMemFile() {
  if (m_pLoaded) Detach();
}

int CRegMemFile::SaveToRegistry(HKEY root, const char* subKey, const char* sizeName,
                                const char* dataName) {
  CRegistryTransaction saving;
  RegistryHandle key;
  if (RegOpenKeyEx(root, subKey, 0, KEY_WRITE, key.receive()) != ERROR_SUCCESS &&
      RegCreateKeyEx(root, subKey, 0, "", REG_OPTION_NON_VOLATILE, KEY_ALL_ACCESS, nullptr,
                     key.receive(), nullptr) != ERROR_SUCCESS) {
    return FALSE;
  }
  const auto size = static_cast<DWORD>(GetLength());
  const BYTE nothing = 0;
  return RegSetValueEx(key.get(), orDefault(sizeName, "size"), 0, REG_DWORD,
                       reinterpret_cast<const BYTE*>(&size), sizeof size) == ERROR_SUCCESS &&
         RegSetValueEx(key.get(), orDefault(dataName, "data"), 0, REG_BINARY,
                       size ? m_lpBuffer : &nothing, size) == ERROR_SUCCESS &&
         saving.commit() == ERROR_SUCCESS;
}

int CRegMemFile::LoadFromRegistry(HKEY root, const char* subKey, const char* sizeName,
                                  const char* dataName) {
  sizeName = orDefault(sizeName, "size");
  dataName = orDefault(dataName, "data");
  const CRegistryTransaction loading;
  RegistryHandle key;
  if (RegOpenKeyEx(root, subKey, 0, KEY_QUERY_VALUE, key.receive()) != ERROR_SUCCESS) return FALSE;
  DWORD size = 0;
  DWORD bytes = sizeof size;
  if (RegQueryValueEx(key.get(), sizeName, nullptr, nullptr, reinterpret_cast<BYTE*>(&size),
                      &bytes) != ERROR_SUCCESS ||
      bytes != sizeof size) {
    return FALSE;
  }
  // The stored length is only believed when the data really has it.
  if (RegQueryValueEx(key.get(), dataName, nullptr, nullptr, nullptr, &bytes) != ERROR_SUCCESS ||
      bytes != size) {
    return FALSE;
  }
  auto loaded = std::make_unique<BYTE[]>(size + 1);
  if (RegQueryValueEx(key.get(), dataName, nullptr, nullptr, loaded.get(), &bytes) !=
          ERROR_SUCCESS ||
      bytes != size) {
    return FALSE;
  }
  if (m_pLoaded) Detach();
  Attach(loaded.get(), size, 0);
  m_pLoaded = std::move(loaded);
  return TRUE;
}

int CRegArchive::SaveObject(CObject& object, HKEY root, const char* subKey, const char* sizeName,
                            const char* dataName) {
  CRegMemFile file;
  CArchive archive(&file, CArchive::store, archiveBuffer);
  object.Serialize(archive);
  archive.Close();
  return file.SaveToRegistry(root, subKey, sizeName, dataName);
}

int CRegArchive::LoadObject(CObject& object, HKEY root, const char* subKey, const char* sizeName,
                            const char* dataName) {
  CRegMemFile file;
  if (!file.LoadFromRegistry(root, subKey, sizeName, dataName)) return FALSE;
  CArchive archive(&file, CArchive::load, archiveBuffer);
  object.Serialize(archive);
  return TRUE;
}
