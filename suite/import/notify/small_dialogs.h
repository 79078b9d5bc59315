// The notifier's smaller dialogs.
#pragma once

#include "suite/import/notify/resource.h"
#include "suite/skinframe/skinframe.h"

// Asks for one more person. The address member follows each edit, so it can hold an unfinished
// address after a cancel.
class CAddAddressDlg : public CEDialog {
 public:
  explicit CAddAddressDlg(CWnd* parent) : CEDialog(IDD_ADD_ADDRESS, parent) {}
  CString m_strName;
  CString m_strAddress;

 protected:
  void DoDataExchange(CDataExchange* exchange) override;
  void OnAddressEdited();
  DECLARE_MESSAGE_MAP()
};

// Edits a copy of the letter, which the caller takes over on OK.
class CEditMessageDlg : public CEDialog {
 public:
  CEditMessageDlg(const CString& text, CWnd* parent)
      : CEDialog(IDD_EDIT_MESSAGE, parent), m_strText(text) {}
  CString m_strText;

 protected:
  void DoDataExchange(CDataExchange* exchange) override;
  BOOL OnInitDialog() override;

 private:
  // The edit control uses the font without owning it, so it has to live as long as the dialog.
  CFont m_font;
};

// Asks before a row goes and offers not to ask again.
class CRemoveAddressDlg : public CDontShowDlg {
 public:
  explicit CRemoveAddressDlg(CWnd* parent)
      : CDontShowDlg(IDD_REMOVE_ADDRESS, IDC_DONT_ASK, FALSE, parent) {}

 protected:
  BOOL OnInitDialog() override;
};
