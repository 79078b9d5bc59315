#pragma once

#include "suite/import/bookmarks/favorites_files.h"
#include "suite/import/shared/converter_base.h"

// The favorites of one of the suite's profiles, as a destination. They are written when it is
// closed.
class CQ5Bookmark : public CConverterBase<> {
 public:
  HRESULT EnumSources(DWORD flags, ConverterCallback callback, void* context) override;
  HRESULT PutItem(ConverterEntry* entry) override;
  HRESULT GetInfo(ConverterInfo* info) override;
  HRESULT Close() override;

 private:
  Bookmarks m_bookmarks;
};
