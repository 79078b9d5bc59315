/*
 * Compacts the mail engine's folders, address book and blocked senders one after the other in the
 * background while a dialog names the current step. The worker doesn't touch the dialog itself: it
 * posts a message before each step and one at the end, and the handlers change the text and close
 * the dialog.
 */
#include "suite/postview/transfer/compact_progress_dialog.h"

#include "suite/postview/module/background_work.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/resource.h"
#include "suite/postview/widgets/app_message_box.h"

static constexpr UINT WM_COMPACT_UPDATE_TEXT = 13590;  // wParam: the text's number
static constexpr UINT WM_COMPACT_DONE = 13591;

BEGIN_MESSAGE_MAP(CCompactProgressDlg, CEDialog)
ON_MESSAGE(WM_COMPACT_UPDATE_TEXT, &CCompactProgressDlg::OnUpdateText)
ON_MESSAGE(WM_COMPACT_DONE, &CCompactProgressDlg::OnDone)
END_MESSAGE_MAP()

CCompactProgressDlg::CCompactProgressDlg(CWnd* parent) : CEDialog(IDD_COMPACTING, parent) {}

static void compactAll(HWND dialog) {
  const struct {
    UINT m_text;
    void (CMailEngine::*m_pCompact)();
  } steps[] = {{IDS_COMPACTING_FOLDERS, &CMailEngine::CompactFolders},
               {IDS_COMPACTING_ADDRESS_BOOK, &CMailEngine::CompactAddressBook},
               {IDS_COMPACTING_BLOCKED_SENDERS, &CMailEngine::CompactBlockedSenderList}};
  // If communication can't be disabled, nothing is compacted, but the final message is still
  // posted. Without it the dialog would stay open, since its OnOK and OnCancel do nothing.
  if (GetMailCommunicator().DisableCommunication()) {
    for (const auto& step : steps) {
      ::PostMessage(dialog, WM_COMPACT_UPDATE_TEXT, step.m_text, 0);
      (GetMailEngine().*step.m_pCompact)();
    }
    GetMailCommunicator().EnableCommunication();
  }
  ::PostMessage(dialog, WM_COMPACT_DONE, 0, 0);
}

BOOL CCompactProgressDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  getBackgroundWork().Start([dialog = m_hWnd] { compactAll(dialog); });
  return TRUE;
}

LRESULT CCompactProgressDlg::OnUpdateText(WPARAM textID, LPARAM) {
  SetDlgItemText(IDC_COMPACTING_WHAT, LoadResourceString(static_cast<UINT>(textID)));
  return 0;
}

LRESULT CCompactProgressDlg::OnDone(WPARAM, LPARAM) {
  EndDialog(IDOK);
  return 0;
}
