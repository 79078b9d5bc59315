// The class that converters and their callers pack entries with.
#pragma once

#include <map>
#include <string>

#include "platform/com/module.h"
#include "suite/interfaces/converter.h"

class CItemStore : public CComObjectRoot<IItemStore, IItemStoreFields> {
 public:
  HRESULT SetField(int index, const char* text) override;
  HRESULT GetField(int index, char* buffer, DWORD* size) override;
  HRESULT Load(const ConverterEntry* entry) override;
  HRESULT Save(ConverterEntry** entry) override;
  HRESULT Clear() override;
  HRESULT Next(int* index, char* buffer, DWORD* size) override;

 private:
  std::map<int, std::string> m_fields;
  int m_nLastField = -1;  // that Next gave
};
