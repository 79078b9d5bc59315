#pragma once

#include "suite/import/mailintake/resource.h"
#include "suite/skinframe/skinframe.h"

// Shows how far the import is. Its owner is disabled as long as it is open.
class CImportProgressDlg : public CEDialog {
 public:
  CImportProgressDlg(CWnd* owner, ULONGLONG expected);
  ~CImportProgressDlg() override;

  // False: the user pressed Cancel since the last call.
  bool Advance(int done, const char* folder);

 protected:
  void OnOK() override {}
  void OnCancel() override { m_bCancelled = TRUE; }

 private:
  void TakeMessages();

  const HWND m_hwndOwner;
  const BOOL m_bWasEnabled;
  const ULONGLONG m_nExpected;
  ULONGLONG m_nDone = 0;
  BOOL m_bCancelled = FALSE;
};
