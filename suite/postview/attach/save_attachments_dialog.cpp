/*
 * Lists the given attachments, all selected at first, and writes the selected ones into one
 * folder. OK runs three steps in order: GetFolder checks the folder, SaveSelected writes the
 * files, and the folder is stored for the next time. Rows and m_attachments are matched by index
 * alone.
 */
#include "suite/postview/attach/save_attachments_dialog.h"

#include "suite/basekit/basekit.h"
#include "suite/postview/attach/attachment_filter_list.h"
#include "suite/postview/dialogs/documents_folder.h"
#include "suite/postview/message/message_ids.h"
#include "suite/postview/widgets/app_message_box.h"

BEGIN_MESSAGE_MAP(CSaveAttachmentsDlg, CEDialog)
ON_BN_CLICKED(IDC_BROWSE, &CSaveAttachmentsDlg::OnBrowse)
ON_BN_CLICKED(IDC_SELECT_ALL, &CSaveAttachmentsDlg::OnSelectAll)
END_MESSAGE_MAP()

namespace {
constexpr char section[] = "Mail", folderEntry[] = "Attachments Directory";
}

CSaveAttachmentsDlg::CSaveAttachmentsDlg(CChosenAttachments attachments, CWnd* parent)
    : CEDialog(IDD_SAVE_ATTACHMENTS, parent), m_attachments(std::move(attachments)) {
  m_strHelpFile = "MAILBOX.HLP";
  m_nHelpID = IDD_SAVE_ATTACHMENTS;
}

BOOL CSaveAttachmentsDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  // Row i must stay the attachment i, because SaveSelected relies on it; a list box that sorts its
  // rows would break this.
  for (const CAttachmentInfo* const attachment : m_attachments) {
    const CString label = getAttachmentLabel(*attachment);
    SendDlgItemMessage(IDC_ATTACHMENTS, LB_ADDSTRING, 0,
                       reinterpret_cast<LPARAM>(label.GetString()));
  }
  OnSelectAll();
  CString folder = CProfileReg().GetProfileString(section, folderEntry, "");
  if (folder.IsEmpty()) folder = GetMyDocumentsFolder();
  // Leaves room for the closing zero: 260 * 4 - 1 is 1039 characters.
  SendDlgItemMessage(IDC_SAVE_FOLDER, EM_LIMITTEXT, MAX_PATH * 4 - 1);
  SetDlgItemText(IDC_SAVE_FOLDER, folder);
  return TRUE;
}

void CSaveAttachmentsDlg::OnSelectAll() {
  // The index -1 selects all rows of a list box with multiple selection.
  SendDlgItemMessage(IDC_ATTACHMENTS, LB_SETSEL, TRUE, -1);
}

void CSaveAttachmentsDlg::OnBrowse() {
  CString folder;
  GetDlgItemText(IDC_SAVE_FOLDER, folder);
  if (FolderBrowser(this, folder, nullptr) == 0) SetDlgItemText(IDC_SAVE_FOLDER, folder);
}

bool CSaveAttachmentsDlg::GetFolder(CString& folder) {
  GetDlgItemText(IDC_SAVE_FOLDER, folder);
  folder.Trim();
  // An empty field gives 0, which lacks the folder bit, and so fails like a plain file.
  // INVALID_FILE_ATTRIBUTES has all bits set, so it must be ruled out before the bit is tested.
  const DWORD attributes = folder.IsEmpty() ? 0 : GetFileAttributes(folder);
  const BOOL isThere =
      attributes != INVALID_FILE_ATTRIBUTES && attributes & FILE_ATTRIBUTE_DIRECTORY;
  if (!isThere) {
    AppMessageBox(this, folder.IsEmpty() ? IDS_NO_SAVE_FOLDER : IDS_SAVE_FOLDER_MISSING,
                  MB_OK | MB_ICONEXCLAMATION);
    GetDlgItem(IDC_SAVE_FOLDER)->SetFocus();
    return false;
  }
  // "C:\" itself keeps its backslash.
  if (folder.Right(1) == "\\" && folder.GetLength() > 3)
    folder = folder.Left(folder.GetLength() - 1);
  return true;
}

void CSaveAttachmentsDlg::OnOK() {
  CString folder;
  // The dialog stays open, with the focus in the folder's field, until the folder exists.
  if (!GetFolder(folder)) return;
  SaveSelected(folder);
  // Reached also when the person cancelled a question about replacing: that ends the saving, but
  // the folder is still stored and the dialog closes.
  CProfileReg().WriteProfileString(section, folderEntry, folder);
  CEDialog::OnOK();
}

void CSaveAttachmentsDlg::SaveSelected(const CString& folder) {
  // Gathered before anything is saved, so that the loop can tell which attachment is the last.
  CChosenAttachments selected;
  for (std::size_t i = 0; i < m_attachments.size(); ++i)
    if (SendDlgItemMessage(IDC_ATTACHMENTS, LB_GETSEL, i)) selected.push_back(m_attachments[i]);
  CSavedFiles saved;
  for (CAttachmentInfo* const attachment : selected) {
    if (!ConfirmOpenAttachment(attachment->GetFileName(), this)) continue;
    const CString path = saved.GetFreePath(folder, attachment->GetFileName());
    // Noted before the question, so a refused path stays taken: if "a.txt" exists and the person
    // keeps it, a second attachment of that name goes to "a (2).txt".
    saved.Add(path);
    if (FileExists(path)) {
      CString question;
      question.Format(CString(MAKEINTRESOURCE(IDS_REPLACE_FILE)), path.GetString());
      // After the last one there is nothing left to cancel, so only Yes and No are offered.
      const UINT buttons = attachment == selected.back() ? MB_YESNO : MB_YESNOCANCEL;
      const int answer = AppMessageBox(this, question, buttons | MB_ICONQUESTION);
      if (answer == IDCANCEL) return;
      if (answer != IDYES) continue;
    }
    saveAttachment(*attachment, path, this);
  }
}
