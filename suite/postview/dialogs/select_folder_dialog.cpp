/*
 * Runs a modal folder picker on a subclassed tree. Idle passes enable or disable OK by asking the
 * client about the selected folder, and closing freezes the answer in m_dwFolderID.
 * GetSelectedFolderID therefore works both while the dialog is open and afterwards.
 */
#include "suite/postview/dialogs/select_folder_dialog.h"

#include "suite/postview/mailbox/mail_folder_tree_ctrl.h"
#include "suite/postview/message/message_ids.h"

BEGIN_MESSAGE_MAP(CSelectFolderDlg, CEDialog)
ON_UPDATE_COMMAND_UI(IDOK, &CSelectFolderDlg::OnUpdateOK)
ON_MESSAGE(WM_KICKIDLE, &CSelectFolderDlg::OnKickIdle)
END_MESSAGE_MAP()

CSelectFolderDlg::CSelectFolderDlg(const char* caption, const char* prompt, DWORD folder,
                                   CSelectFolderClient* client, CWnd* parent)
    : CEDialog(IDD_SELECT_FOLDER, parent),
      m_strCaption(caption),
      m_strPrompt(prompt),
      m_dwInitialFolderID(folder),
      m_pClient(client),
      m_pTree(std::make_unique<CMailFolderTreeCtrl>()) {
  m_strHelpFile = "MAILBOX.HLP";
  m_nHelpID = IDD_SELECT_FOLDER;
}
CSelectFolderDlg::~CSelectFolderDlg() = default;

BOOL CSelectFolderDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  m_pTree->SubclassDlgItem(IDC_FOLDER_TREE, this);
  m_pTree->InitTree(TRUE, m_dwInitialFolderID);
  SetWindowText(m_strCaption);
  SetDlgItemText(IDC_PROMPT, m_strPrompt);
  m_bClosed = FALSE;
  // Sets the OK button before the first idle message; the tree must be filled by then, since its
  // selection is read.
  OnKickIdle(0, 0);
  m_pTree->SetFocus();
  return FALSE;
}

LRESULT CSelectFolderDlg::OnKickIdle(WPARAM, LPARAM) {
  UpdateDialogControls(this, FALSE);
  return 0;
}

void CSelectFolderDlg::OnUpdateOK(CCmdUI* item) {
  item->Enable(!m_pClient || m_pClient->CanSelectFolder(m_pTree->GetSelectedFolderID()));
}

void CSelectFolderDlg::OnOK() {
  m_dwFolderID = m_pTree->GetSelectedFolderID();
  // OK may still be enabled from the last idle pass, so the client is asked again.
  if (m_pClient && !m_pClient->CanSelectFolder(m_dwFolderID)) return;
  m_bClosed = TRUE;
  CEDialog::OnOK();
}

void CSelectFolderDlg::OnCancel() {
  m_dwFolderID = noFolder;
  m_bClosed = TRUE;
  CEDialog::OnCancel();
}

DWORD CSelectFolderDlg::GetSelectedFolderID() const {
  // Without a living tree window the stored value answers, which is noFolder before the dialog has
  // opened.
  return m_bClosed || !m_pTree->m_hWnd ? m_dwFolderID : m_pTree->GetSelectedFolderID();
}
