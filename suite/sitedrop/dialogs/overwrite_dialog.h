// May a file be replaced?
#pragma once

#include "suite/skinframe/skinframe.h"

// IDYES, IDNO, IDCANCEL, IDC_YES_TO_ALL or IDC_NO_TO_ALL.
class CPromptOverwriteDlg : public CEDialog {
 public:
  CPromptOverwriteDlg(const CString& question, const char* caption, CWnd* owner = nullptr);

 protected:
  BOOL OnInitDialog() override;
  void OnAnswer(UINT id) { EndDialog(static_cast<int>(id)); }
  DECLARE_MESSAGE_MAP()

 private:
  CString m_strQuestion;
};
