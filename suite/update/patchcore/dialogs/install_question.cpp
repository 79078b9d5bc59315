#include "suite/update/patchcore/dialogs/install_question.h"

#include "suite/skinframe/dialogs/text_room.h"
#include "suite/update/patchcore/resource.h"

BEGIN_MESSAGE_MAP(CInstallDlg, CEDialog)
ON_COMMAND(IDC_REMIND_LATER, &CInstallDlg::OnRemindLater)
END_MESSAGE_MAP()

CInstallDlg::CInstallDlg(const CString& text)
    : CEDialog(IDD_INSTALL, GetDesktopWindow()), m_strText(text) {}

BOOL CInstallDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  SetDlgItemText(IDC_INSTALL_TEXT, m_strText);
  makeRoomForText(*this, IDC_INSTALL_TEXT);
  m_tips.Create(this);
  m_tips.AddTool(GetDlgItem(IDOK), UINT{IDS_TIP_YES});
  m_tips.AddTool(GetDlgItem(IDCANCEL), UINT{IDS_TIP_NO});
  m_tips.AddTool(GetDlgItem(IDC_REMIND_LATER), UINT{IDS_TIP_LATER});
  CenterWindow();
  SetForegroundWindow();
  return TRUE;
}

BOOL CInstallDlg::PreTranslateMessage(MSG* message) {
  if (m_tips.m_hWnd) m_tips.RelayEvent(message);
  return CEDialog::PreTranslateMessage(message);
}

void CInstallDlg::OnRemindLater() { EndDialog(IDC_REMIND_LATER); }
