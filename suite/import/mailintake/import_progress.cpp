#include "suite/import/mailintake/import_progress.h"

CImportProgressDlg::CImportProgressDlg(CWnd* owner, ULONGLONG expected)
    : CEDialog(IDD_PROGRESS, owner),
      m_hwndOwner(*owner),
      m_bWasEnabled(::IsWindowEnabled(*owner)),
      m_nExpected(expected) {
  ::EnableWindow(m_hwndOwner, FALSE);
  Create(IDD_PROGRESS, owner);
  SendDlgItemMessage(IDC_PROGRESS, PBM_SETRANGE, 0, MAKELPARAM(0, 100));
  ShowWindow(SW_SHOW);
  UpdateWindow();
  SetForegroundWindow();
}

CImportProgressDlg::~CImportProgressDlg() {
  ::EnableWindow(m_hwndOwner, m_bWasEnabled);
  DestroyWindow();
}

void CImportProgressDlg::TakeMessages() {
  for (MSG message; PeekMessage(&message, nullptr, 0, 0, PM_REMOVE);)
    if (!IsDialogMessage(&message)) {
      TranslateMessage(&message);
      DispatchMessage(&message);
    }
}

bool CImportProgressDlg::Advance(int done, const char* folder) {
  m_nDone += static_cast<ULONGLONG>(std::max(done, 0));
  TakeMessages();
  if (std::exchange(m_bCancelled, FALSE)) return false;
  const ULONGLONG percent =
      m_nExpected ? std::min<ULONGLONG>(100, m_nDone * 100 / m_nExpected) : 100;
  SendDlgItemMessage(IDC_PROGRESS, PBM_SETPOS, static_cast<WPARAM>(percent), 0);
  CString line;
  line.Format("Importing mail folder %s", folder);
  SetDlgItemText(IDC_PROGRESS_LINE, line);
  UpdateWindow();
  return true;
}
