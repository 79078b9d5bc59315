/*
 * Shows what is being printed and how much still waits; Cancel only sets a flag here, which the
 * queue reads before it takes the next job.
 */
#include "suite/postview/print/print_progress_dialog.h"

#include "suite/postview/message/message_ids.h"

bool CPrintProgressDlg::Create(CWnd* owner) { return CEDialog::Create(IDD_PRINT_PROGRESS, owner); }

void CPrintProgressDlg::SetTitleLine(const CString& text) { SetDlgItemText(IDC_PRINT_TITLE, text); }
void CPrintProgressDlg::SetQueueLine(const CString& text) { SetDlgItemText(IDC_PRINT_QUEUE, text); }

void CPrintProgressDlg::Reset() {
  m_bCancelRequested = FALSE;
  // Takes back what OnCancel did, so the next batch starts with a working button.
  GetDlgItem(IDCANCEL)->EnableWindow();
  SetTitleLine(CString(MAKEINTRESOURCE(IDS_PRINTING)));
  SetQueueLine(CString());
}

void CPrintProgressDlg::OnCancel() {
  m_bCancelRequested = TRUE;
  GetDlgItem(IDCANCEL)->EnableWindow(FALSE);
  SetQueueLine(CString(MAKEINTRESOURCE(IDS_PRINT_CANCELLING)));
}
