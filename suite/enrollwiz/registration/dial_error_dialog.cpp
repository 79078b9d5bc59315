/*
 * Tells the member why a call failed and offers Retry, Help and, if wanted, the modem's settings.
 * OnInitDialog makes room for the text before CutAtLine measures, because the cut depends on where
 * the line ends up. Retry closes the dialog, Help and the modem button leave it open, and other
 * commands go to the base class.
 */
#include "suite/enrollwiz/registration/dial_error_dialog.h"

#include "platform/telephony/tapi.h"
#include "suite/basekit/basekit.h"
#include "suite/enrollwiz/application.h"
#include "suite/enrollwiz/resource.h"
#include "suite/skinframe/dialogs/text_room.h"

CDialErrorDlg::CDialErrorDlg(const CString& text, DWORD helpId, const CString& helpFile,
                             bool offersModem, CWnd* parent)
    : CEDialog(IDD_DIAL_ERROR, parent), m_strText(text), m_bOffersModem(offersModem) {
  // A help id of 0 or an empty file name falls back to the dialog's own help.
  m_nHelpID = helpId ? helpId : IDD_DIAL_ERROR;
  m_strHelpFile = helpFile.IsEmpty() ? CString("QUORVANTA.HLP") : helpFile;
}

BOOL CDialErrorDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  SetWindowText(theApp.m_strTitle);
  SetDlgItemText(IDC_ERROR_TEXT, m_strText);
  makeRoomForText(*this, IDC_ERROR_TEXT);
  static_cast<CStatic*>(GetDlgItem(IDC_ERROR_ICON))->SetIcon(theApp.LoadStandardIcon(IDI_WARNING));
  if (!m_bOffersModem) CutAtLine();
  CenterWindow(GetDesktopWindow());
  ShowWindow(SW_SHOW);
  SetForegroundWindow();
  GetDlgItem(IDRETRY)->SetFocus();
  // FALSE keeps the focus on Retry; after TRUE Windows would move it to the first control.
  return FALSE;
}

// Moves the lower edge up to the dividing line: with the window's top at 100 and the line at 300,
// the height becomes 200. The controls below are hidden too, so that the Tab key can't reach them.
void CDialErrorDlg::CutAtLine() {
  CRect line, window;
  GetDlgItem(IDC_ERROR_LINE)->GetWindowRect(&line);
  GetWindowRect(&window);
  for (const int id : {IDC_MODEM_PROPERTIES, IDC_ERROR_HINT, IDC_ERROR_LINE})
    GetDlgItem(id)->ShowWindow(SW_HIDE);
  SetWindowPos(nullptr, 0, 0, window.Width(), line.top - window.top, SWP_NOMOVE | SWP_NOZORDER);
}

BOOL CDialErrorDlg::OnCommand(WPARAM wParam, LPARAM lParam) {
  switch (LOWORD(wParam)) {
    case IDRETRY:
      EndDialog(IDRETRY);
      return TRUE;
    case IDHELP: {
      _STDHELPSTRUCT help{m_hWnd, {}, m_strHelpFile, m_nHelpID};
      StdHelpFromMessageBox(&help);
      return TRUE;
    }
    case IDC_MODEM_PROPERTIES:
      platform::showModemProperties(m_hWnd);
      return TRUE;
    default:
      return CEDialog::OnCommand(wParam, lParam);
  }
}
