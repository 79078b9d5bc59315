#pragma once

#include <set>

#include "suite/import/shared/converter_base.h"
#include "suite/postcore/persons/person_list.h"

// The address book of one of the suite's profiles, as a destination. Each person is written at
// once.
class CQ5AddressBook : public CConverterBase<> {
 public:
  ~CQ5AddressBook() override;

  HRESULT EnumSources(DWORD flags, ConverterCallback callback, void* context) override;
  HRESULT PutItem(ConverterEntry* entry) override;
  HRESULT GetInfo(ConverterInfo* info) override;
  HRESULT Close() override { return m_bFailed ? S_FALSE : S_OK; }

 private:
  bool OpenBook();
  bool CreateBook();
  bool AddPerson(const CString& name, const CString& address);

  CPersonList m_persons{nullptr};
  std::set<CString> m_known;  // names and addresses in the book
  BOOL m_bFailed = FALSE;
};
