/*
 * Puts a program's name into two plain dialogs by treating the texts of their templates as format
 * strings. The exit dialog gets the name from its caller, the restart dialog from the setup script
 * below the source directory. Where the reboot flag asks for an immediate restart, the restart
 * dialog also hides the way to put it off and shrinks around what is left.
 */
#include "suite/skinframe/dialogs/setup_dialogs.h"

#include "suite/basekit/basekit.h"
#include "suite/installdata/installdata.h"
#include "suite/skinframe/library.h"
#include "suite/skinframe/resource.h"

namespace {

// A window text of "Leave %s" and the name "Demo" give "Leave Demo".
void insertName(CWnd& window, const CString& name) {
  CString format, text;
  window.GetWindowText(format);
  text.Format(format, name);
  window.SetWindowText(text);
}

CRect placeOf(const CWnd& dialog, int id) {
  CRect place;
  dialog.GetDlgItem(id)->GetWindowRect(&place);
  dialog.ScreenToClient(&place);
  return place;
}

}  // namespace

CExitDlg::CExitDlg(const char* appName, CWnd* parent)
    : CDialog(IDD_EXIT, parent), m_strAppName(appName) {}

BOOL CExitDlg::OnInitDialog() {
  CDialog::OnInitDialog();
  CenterWindow();
  insertName(*this, m_strAppName);
  for (const int id : {IDC_EXIT_TEXT, IDC_EXIT_MORE_TEXT})
    if (CWnd* const text = GetDlgItem(id)) insertName(*text, m_strAppName);
  return TRUE;
}

CRestartDlg::CRestartDlg(CWnd* parent) : CDialog(IDD_RESTART, parent) {}

void CRestartDlg::DoDataExchange(CDataExchange* exchange) {
  CDialog::DoDataExchange(exchange);
  constexpr int maxText = 255;
  DDX_Text(exchange, IDC_RESTART_NEEDED, m_strNeeded);
  DDV_MaxChars(exchange, m_strNeeded, maxText);
  DDX_Text(exchange, IDC_RESTART_SUCCESS, m_strSuccess);
  DDV_MaxChars(exchange, m_strSuccess, maxText);
}

BOOL CRestartDlg::OnInitDialog() {
  // Read before the base class runs, because its data exchange writes these members to the
  // controls, and empty ones would wipe out the template's texts.
  GetDlgItemText(IDC_RESTART_NEEDED, m_strNeeded);
  GetDlgItemText(IDC_RESTART_SUCCESS, m_strSuccess);
  CDialog::OnInitDialog();
  CSetupData setup;
  setup.Init();
  CString script = setup.GetSourceDir();
  QvaPathAppend(script, "Access");
  QvaPathAppend(script, "SETUP.CFG");
  CSetupCfg configuration;
  configuration.SetFile(script);
  const CString title = configuration.GetTitle();
  insertName(*this, title);
  insertName(*GetDlgItem(IDC_RESTART_NEEDED), title);
  constexpr DWORD restartAtOnce = 3;
  if (CSetupData::GetRebootFlag() == restartAtOnce) AllowOnlyNow();
  return TRUE;
}

void CRestartDlg::AllowOnlyNow() {
  SetDlgItemText(IDC_RESTART_PROMPT, skinframe::libraryString(IDS_RESTART_ONLY_NOW));
  GetDlgItem(IDCANCEL)->ShowWindow(SW_HIDE);
  GetDlgItem(IDC_RESTART_LATER_TEXT)->ShowWindow(SW_HIDE);

  CRect client, window;
  GetClientRect(&client);
  GetWindowRect(&window);
  const CSize button = placeOf(*this, IDOK).Size();
  const int top = placeOf(*this, IDC_RESTART_PROMPT).bottom + 5;
  const int bottom = top + button.cy;
  GetDlgItem(IDOK)->MoveWindow((client.Width() - button.cx) / 2, top, button.cx, button.cy);
  // Window height less client height is the frame, which has to be kept: with 230, 200 and a
  // button ending at 120, the new height is 230 - 200 + 120 + 10 = 160.
  SetWindowPos(nullptr, 0, 0, window.Width(), window.Height() - client.Height() + bottom + 10,
               SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}
