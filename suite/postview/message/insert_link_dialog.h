#pragma once

#include "suite/skinframe/skinframe.h"

// Asks for a link's address, and for its text unless there is one already.
class CInsertLinkDlg : public CEDialog {
 public:
  CInsertLinkDlg(BOOL hasText, CWnd* parent);
  const CString& GetAddress() const { return m_strAddress; }  // complete
  const CString& GetText() const { return m_strText; }

 protected:
  BOOL OnInitDialog() override;
  void DoDataExchange(CDataExchange* exchange) override;
  void OnOK() override;

 private:
  const BOOL m_bHasText;
  CString m_strAddress;
  CString m_strText;
};
