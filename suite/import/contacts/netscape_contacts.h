#pragma once

#include <optional>

#include "suite/basekit/programs/bound_library.h"
#include "suite/import/contacts/contact.h"
#include "suite/import/contacts/netscape_library.h"
#include "suite/import/shared/converter_base.h"

// The default address book of the Netscape mail program, as a source. Netscape's own library reads
// it.
class CNSAddressBook : public CConverterBase<> {
 public:
  ~CNSAddressBook() override;

  HRESULT EnumSources(DWORD flags, ConverterCallback callback, void* context) override;
  HRESULT SetVersion(const char* version) override;
  HRESULT GetInfo(ConverterInfo* info) override;
  HRESULT Close() override { return S_OK; }
  HRESULT Next(ConverterEntry** entry) override;
  HRESULT Reset() override;

 private:
  bool OpenLibrary();
  bool OpenDefaultBook();
  // False: there is nobody more.
  bool ReadPerson(CString& person);
  void FreeMemory(void* memory);

  CString m_strVersion;
  std::optional<BoundLibrary> m_library;
  DWORD m_dwConnection = 0;
  NabBook* m_pBook = nullptr;  // the library's
  BOOL m_bFirst = TRUE;
};
