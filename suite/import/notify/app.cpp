/*
 * Sends a pending notice without opening the dialog, or else prepares a new one and lets the user
 * edit it. All of it happens inside InitInstance, which returns FALSE so that no message loop
 * follows.
 */
#include "suite/import/notify/app.h"

#include "suite/import/notify/notify_dialog.h"
#include "suite/installdata/installdata.h"

// "/Pwork x" gives "work"; without "/P" the name is empty.
static CString profileFromCommandLine(const CString& line) {
  const int option = line.Find("/P");
  return option < 0 ? CString() : line.Mid(option + 2).SpanExcluding(" ");
}

BOOL CNotifyApp::InitInstance() {
  InitUtilsDLL();
  InitGuiDLL();
  InitSetDataDLL();
  InitProfileDLL();
  InitGuiData(GetCurrentTheme(), themeBesideProgram, TRUE);
  if (IsUpdateInProgress()) return FALSE;
  if (CNotice::IsPending()) {
    CNotice::SendPending();
    tellWhoIsRefused(nullptr);
  } else {
    CNotice notice(profileFromCommandLine(m_lpCmdLine));
    notice.Prepare();
    CNotifyDlg dialog(notice);
    m_pMainWnd = &dialog;
    dialog.DoModal();
    m_pMainWnd = nullptr;
  }
  CNotice::RemoveWorkFiles();
  return FALSE;
}
