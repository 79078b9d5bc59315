// Objects kept in the registry instead of a file: a key holds the archive's length in one value
// ("size" unless named otherwise) and its bytes in another ("data").
#pragma once

#include <memory>

#include "platform/classlib/classlib.h"
#include "platform/registry/registry.h"

// A memory file that can be stored in and loaded from a registry key. It owns what it loaded.
class EXPORTED CRegMemFile : public CMemFile {
 public:
  CRegMemFile();
  ~CRegMemFile() override;

  [[nodiscard]] int SaveToRegistry(HKEY root, const char* subKey, const char* sizeName = nullptr,
                                   const char* dataName = nullptr);
  // A loaded file can be read but not grown.
  int LoadFromRegistry(HKEY root, const char* subKey, const char* sizeName = nullptr,
                       const char* dataName = nullptr);

 private:
  std::unique_ptr<BYTE[]> m_pLoaded;
};

// Stores and loads one serialisable object. What its Serialize throws reaches the caller.
class EXPORTED CRegArchive : public CObject {
 public:
  CRegArchive() = default;
  ~CRegArchive() override = default;

  [[nodiscard]] int SaveObject(CObject& object, HKEY root, const char* subKey,
                               const char* sizeName = nullptr, const char* dataName = nullptr);
  int LoadObject(CObject& object, HKEY root, const char* subKey, const char* sizeName = nullptr,
                 const char* dataName = nullptr);
};
