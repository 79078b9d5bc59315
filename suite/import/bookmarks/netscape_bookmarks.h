#pragma once

#include <memory>

#include "suite/import/bookmarks/bookmark_file.h"
#include "suite/import/shared/converter_base.h"

// The bookmarks of the Netscape browser's current user, as a source.
class CNSBookmark : public CConverterBase<> {
 public:
  HRESULT EnumSources(DWORD flags, ConverterCallback callback, void* context) override;
  HRESULT Open(const char* path) override;
  HRESULT SetVersion(const char* version) override;
  HRESULT PutItem(ConverterEntry* entry) override;
  HRESULT GetInfo(ConverterInfo* info) override;
  HRESULT Close() override { return S_OK; }
  HRESULT Next(ConverterEntry** entry) override;
  HRESULT Reset() override;

 private:
  CString m_strVersion;
  std::unique_ptr<CBookmarkFile> m_pFile;
  BOOL m_bFailed = FALSE;
  std::size_t m_nNext = 0;
};
