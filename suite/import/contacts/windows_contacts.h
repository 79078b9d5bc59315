/*
 * Declares the import source for the Windows Address Book; EnumSources opens the book, and Next
 * and Reset then move through rows that the table owns.
 */
#pragma once

#include <optional>

#include "suite/basekit/programs/bound_library.h"
#include "suite/import/contacts/contact.h"
#include "suite/import/contacts/windows_library.h"
#include "suite/import/shared/converter_base.h"

// The Windows Address Book, as a source. Its own library reads it.
class CIEAddressBook : public CConverterBase<> {
 public:
  HRESULT EnumSources(DWORD flags, ConverterCallback callback, void* context) override;
  // There is one book and EnumSources finds it, so a path is refused.
  HRESULT Open(const char* path) override { return path ? E_INVALIDARG : S_OK; }
  HRESULT GetInfo(ConverterInfo* info) override;
  HRESULT Next(ConverterEntry** entry) override;
  HRESULT Reset() override;

 private:
  HRESULT OpenBook(const CString& browserVersion);
  void ReadRows(IWabContainer& container);

  CString m_strVersion;
  // Members are destroyed from the last to the first: declared above the pointers, it is still
  // there when they are released.
  std::optional<BoundLibrary> m_library;  // outlives its objects
  CComPtr<IWabAddressBook> m_book;
  CComPtr<IWabObject> m_object;
  CComPtr<IWabTable> m_table;
  const WabRow* m_pRows = nullptr;  // the table's
  DWORD m_dwRows = 0;
  // Index of the row that Next takes; the end is reached at m_dwRows.
  DWORD m_dwNext = 0;
};
