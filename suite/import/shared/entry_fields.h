// The fields of an entry on its way between converters.
#pragma once

#include <span>
#include <string>

#include "platform/classlib/classlib.h"
#include "suite/interfaces/converter.h"

// The item store of one converter: packs fields into an entry and reads them from one.
class CEntryFields {
 public:
  static constexpr HRESULT noStore = static_cast<HRESULT>(0x80040007);

  // Empty fields are left out.
  HRESULT Pack(std::span<const CString> fields, ConverterEntry** entry) {
    if (!entry) return E_INVALIDARG;
    if (!Open()) return noStore;
    m_store->Clear();
    for (std::size_t i = 0; i < fields.size(); ++i)
      if (!fields[i].IsEmpty()) m_store->SetField(static_cast<int>(i), fields[i]);
    return m_store->Save(entry);
  }
  HRESULT Unpack(const ConverterEntry* entry, std::span<CString> fields) {
    if (!Open()) return noStore;
    if (const HRESULT result = m_store->Load(entry); result != S_OK) return result;
    for (std::size_t i = 0; i < fields.size(); ++i) fields[i] = Field(static_cast<int>(i));
    return S_OK;
  }
  bool Open() {
    return m_store || SUCCEEDED(CoCreateInstance(CLSID_ItemStore, CLSCTX_INPROC_SERVER, &m_store));
  }

 private:
  CString Field(int index) const {
    std::string text(4096, '\0');
    auto size = static_cast<DWORD>(text.size());
    HRESULT result = m_store->GetField(index, text.data(), &size);
    if (size > text.size()) {
      text.resize(size);
      result = m_store->GetField(index, text.data(), &size);
    }
    return result == S_OK ? CString(text.c_str()) : CString();
  }

  CComPtr<IItemStore> m_store;
};
