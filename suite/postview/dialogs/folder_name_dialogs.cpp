/*
 * Asks for the name of a mail folder, new or renamed. The base class limits, fetches and checks
 * the name; the derived dialogs add a title or a tree in which the parent folder is chosen. Their
 * OnInitDialog calls the base first, and the base's OnOK is what ends the dialog with OK.
 */
#include "suite/postview/dialogs/folder_name_dialogs.h"

#include "suite/postview/mailbox/mail_folder_tree_ctrl.h"
#include "suite/postview/message/message_ids.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/widgets/app_message_box.h"

BEGIN_MESSAGE_MAP(CNewFolderDlg, CFolderNameDlg)
ON_UPDATE_COMMAND_UI(IDOK, &CNewFolderDlg::OnUpdateOK)
ON_MESSAGE(WM_KICKIDLE, &CNewFolderDlg::OnKickIdle)
END_MESSAGE_MAP()

namespace {
constexpr int longestName = 31;
}

CFolderNameDlg::CFolderNameDlg(UINT templateID, CWnd* parent) : CEDialog(templateID, parent) {
  m_strHelpFile = "MAILBOX.HLP";
  m_nHelpID = templateID;
}

BOOL CFolderNameDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  // Limits what is typed; a longer name that is already in the field isn't cut.
  SendDlgItemMessage(IDC_FOLDER_NAME, EM_LIMITTEXT, longestName);
  return TRUE;
}

void CFolderNameDlg::DoDataExchange(CDataExchange* exchange) {
  CEDialog::DoDataExchange(exchange);
  DDX_Text(exchange, IDC_FOLDER_NAME, m_strName);
}

void CFolderNameDlg::OnOK() {
  UpdateData();
  if (!CMailFolderTree::IsValidFolderName(m_strName)) {
    AppMessageBox(this, IDS_BAD_FOLDER_NAME, MB_OK | MB_ICONEXCLAMATION);
    GetDlgItem(IDC_FOLDER_NAME)->SetFocus();
    return;
  }
  m_strName.Trim();
  // A name that is empty after trimming counts as cancelled, so a caller that gets IDOK has a name
  // to use.
  EndDialog(m_strName.IsEmpty() ? IDCANCEL : IDOK);
}

CRenameFolderDlg::CRenameFolderDlg(BOOL rename, const char* name, CWnd* parent)
    : CFolderNameDlg(IDD_RENAME_FOLDER, parent), m_bRename(rename) {
  // The name is read only for renaming; a new folder begins with an empty field.
  if (rename) m_strName = name;
}

BOOL CRenameFolderDlg::OnInitDialog() {
  CFolderNameDlg::OnInitDialog();
  SetWindowText(CString(MAKEINTRESOURCE(m_bRename ? IDS_RENAME_FOLDER : IDS_NEW_FOLDER)));
  return TRUE;
}

CNewFolderDlg::CNewFolderDlg(CWnd* parent)
    : CFolderNameDlg(IDD_NEW_FOLDER, parent), m_pTree(std::make_unique<CMailFolderTreeCtrl>()) {}
CNewFolderDlg::~CNewFolderDlg() = default;

BOOL CNewFolderDlg::OnInitDialog() {
  CFolderNameDlg::OnInitDialog();
  // The control exists only once the base has set up the dialog, and it has to be attached before
  // InitTree can fill it.
  m_pTree->SubclassDlgItem(IDC_FOLDER_TREE, this);
  m_pTree->InitTree(TRUE);
  return TRUE;
}

LRESULT CNewFolderDlg::OnKickIdle(WPARAM, LPARAM) {
  // The modal loop sends this message when it is idle, so OnUpdateOK runs again and the OK button
  // follows the selection in the tree. FALSE leaves controls without a handler enabled.
  UpdateDialogControls(this, FALSE);
  return 0;
}

void CNewFolderDlg::OnUpdateOK(CCmdUI* item) {
  item->Enable(GetMailFolderTree().CanCreateNewChildFolder(m_pTree->GetSelectedFolderID()));
}

void CNewFolderDlg::OnOK() {
  // Taken while the tree still has its window. If the name is then refused, the next OK reads the
  // selection again.
  m_dwParentFolderID = m_pTree->GetSelectedFolderID();
  CFolderNameDlg::OnOK();
}
