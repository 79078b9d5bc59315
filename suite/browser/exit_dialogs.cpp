/*
 * Asks the user to pick one of several radio buttons and remembers the answer in the profile.
 * CChoiceDlg does the work for both dialogs: a choice is an offset from the first button, read
 * from the settings when the dialog is constructed and written back on OK. The derived classes
 * adjust the choice before the dialog opens and disable what isn't possible offline or without a
 * way to connect.
 */
#include "suite/browser/exit_dialogs.h"

#include "suite/basekit/basekit.h"
#include "suite/browser/resource.h"

namespace {

constexpr char settingsSection[] = "Settings";
constexpr char logoutSetting[] = "Logout";
constexpr char notConnectedSetting[] = "Connection Not Avaialble";  // as it was always written

int remembered(LPCSTR setting, int count) {
  // Unsigned, so a stored negative number is out of range as well. With a count of 4, a stored 7
  // or -1 gives 0, the first choice.
  const DWORD choice = CProfileReg().GetProfileInt(settingsSection, setting, 0);
  return choice < static_cast<DWORD>(count) ? static_cast<int>(choice) : 0;
}

}  // namespace

CChoiceDlg::CChoiceDlg(UINT templateId, UINT titleId, UINT firstButton, int count, LPCSTR setting,
                       CWnd* parent)
    : CEDialog(templateId, parent),
      m_nChoice(remembered(setting, count)),
      m_nFirstButton(firstButton),
      m_nCount(count),
      m_lpszSetting(setting) {
  m_strTitle.LoadString(titleId);
  m_nHelpID = templateId;
  m_strHelpFile = AfxGetApp()->m_pszHelpFilePath;
}

BOOL CChoiceDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  EnableToolTips(TRUE);
  // The buttons' numbers must follow one another without a gap, in the order of the choices.
  CheckRadioButton(static_cast<int>(m_nFirstButton),
                   static_cast<int>(m_nFirstButton) + m_nCount - 1,
                   static_cast<int>(m_nFirstButton) + m_nChoice);
  GetDlgItem(static_cast<int>(m_nFirstButton) + m_nChoice)->SetFocus();
  // FALSE keeps the focus that was just set; TRUE would let the dialog manager move it to the
  // first control.
  return FALSE;
}

// Needs the dialog's window, so it is called after CChoiceDlg::OnInitDialog. The selection moves
// only if it was on the disabled button, and `instead` must be a button that stays enabled.
void CChoiceDlg::Disable(int choice, int instead) {
  GetDlgItem(static_cast<int>(m_nFirstButton) + choice)->EnableWindow(FALSE);
  if (m_nChoice != choice) return;
  m_nChoice = instead;
  CheckRadioButton(static_cast<int>(m_nFirstButton),
                   static_cast<int>(m_nFirstButton) + m_nCount - 1,
                   static_cast<int>(m_nFirstButton) + instead);
  GetDlgItem(static_cast<int>(m_nFirstButton) + instead)->SetFocus();
}

void CChoiceDlg::OnOK() {
  const int first = static_cast<int>(m_nFirstButton);
  m_nChoice = GetCheckedRadioButton(first, first + m_nCount - 1) - first;
  // Saved on OK alone: a cancelled dialog leaves the remembered choice as it was.
  CProfileReg().WriteProfileInt(settingsSection, m_lpszSetting, static_cast<DWORD>(m_nChoice));
  CEDialog::OnOK();
}

CLogoutDlg::CLogoutDlg(int choice, BOOL offline, CWnd* parent)
    : CChoiceDlg(IDD_LOGOUT, IDS_LOGOUT, IDC_EXIT_DISCONNECT, 4, logoutSetting, parent),
      m_bOffline(offline) {
  // Replaces the remembered choice that the base class has read. It isn't checked against the
  // count, so the caller must pass 0 to 3.
  m_nChoice = choice;
}

int CLogoutDlg::GetRemembered() { return remembered(logoutSetting, 4); }

BOOL CLogoutDlg::OnInitDialog() {
  CChoiceDlg::OnInitDialog();
  if (m_bOffline)
    for (const int choice : {exitAndDisconnect, workOffline}) Disable(choice, exit);
  return FALSE;
}

CConnectionNADlg::CConnectionNADlg(BOOL canConnect, CWnd* parent)
    : CChoiceDlg(IDD_NOT_CONNECTED, IDS_NOT_CONNECTED, IDC_CONNECT, 3, notConnectedSetting, parent),
      m_bCanConnect(canConnect) {
  // It comes by itself: the next Enter may be meant for something else.
  if (m_nChoice == exit) m_nChoice = stayOffline;
}

BOOL CConnectionNADlg::OnInitDialog() {
  CChoiceDlg::OnInitDialog();
  // If connecting was the remembered choice, the selection moves to staying offline.
  if (!m_bCanConnect) Disable(connect, stayOffline);
  return FALSE;
}
