#pragma once

#include "suite/import/bookmarks/favorites_files.h"
#include "suite/import/shared/converter_base.h"

// Internet Explorer's favorites, as a source. The folder is read at the first entry.
class CIEBookmark : public CConverterBase<> {
 public:
  HRESULT EnumSources(DWORD flags, ConverterCallback callback, void* context) override;
  HRESULT Open(const char* path) override;
  HRESULT GetInfo(ConverterInfo* info) override;
  HRESULT Next(ConverterEntry** entry) override;
  HRESULT Reset() override;

 private:
  BOOL m_bLoaded = FALSE;
  Bookmarks m_bookmarks;
  std::size_t m_nNext = 0;
};
