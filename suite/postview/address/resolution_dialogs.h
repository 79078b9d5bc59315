#pragma once

#include <vector>

#include "suite/postcore/persons/person_list.h"
#include "suite/postcore/store/message_info.h"
#include "suite/skinframe/skinframe.h"

// Several entries of the address book have the typed name: which one is meant?
class CMultipleMatchesFoundDlg : public CEDialog {
 public:
  CMultipleMatchesFoundDlg(const CString& typedName, CWnd* parent);
  void AddMatch(const CString& address, unsigned int person) {
    m_matches.push_back({address, person});
  }
  unsigned int GetSelectedPersonID() const { return m_uPersonID; }

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;
  DECLARE_MESSAGE_MAP()

 private:
  struct TMatchedAddress {
    CString m_strAddress;
    unsigned int m_uPersonID;
  };

  const CString m_strTypedName;
  std::vector<TMatchedAddress> m_matches;
  unsigned int m_uPersonID = CPerson::noPerson;
};

// Nobody has the typed name, but some names are like it.
class CSuggestionsDlg : public CEDialog {
 public:
  CSuggestionsDlg(const CString& typedName, CPersonList& persons, CWnd* parent);
  void AddSuggestion(const CString& name, const CString& address) {
    m_suggestions.push_back({name, address});
  }
  void GetSelectedAddress(CString& name, CString& address) const;

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;
  void OnAddNew();
  DECLARE_MESSAGE_MAP()

 private:
  const CString m_strTypedName;
  CPersonList& m_persons;  // that gets a new entry
  std::vector<TAddress> m_suggestions;
  TAddress m_chosen;
};
