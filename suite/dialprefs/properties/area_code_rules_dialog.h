#pragma once

#include "suite/accessbook/location.h"
#include "suite/skinframe/skinframe.h"

// When the area code is dialed from a location, and when a 1 first. OK changes the location.
class CAreaCodeRulesDlg : public CEDialog {
 public:
  CAreaCodeRulesDlg(CLocation* location, CWnd* parent);

 protected:
  BOOL OnInitDialog() override;
  void OnOK() override;
  void OnNewPrefix();
  void OnRemovePrefix();
  void OnNewAreaCode();
  void OnRemoveAreaCode();
  void UpdateButtons();
  DECLARE_MESSAGE_MAP()

 private:
  CListBox& GetList(int id) { return *static_cast<CListBox*>(GetDlgItem(id)); }
  void Fill(int listId, const CDWordArray& numbers);
  void Take(int listId, CDWordArray& numbers);
  void Add(int listId, const CString& text);
  void RemoveSelected(int listId);

  CLocation* const m_pLocation;
};
