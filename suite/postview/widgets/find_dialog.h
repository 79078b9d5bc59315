// Asks for the text to look for in messages.
#pragma once

#include "suite/skinframe/skinframe.h"

class CFindDlg : public CEDialog {
 public:
  CFindDlg(const CString& text, CWnd* parent);
  CString GetText() const { return m_strText; }

 protected:
  void DoDataExchange(CDataExchange* exchange) override;
  void OnOK() override;

 private:
  CString m_strText;
};
