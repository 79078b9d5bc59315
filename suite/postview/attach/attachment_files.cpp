/*
 * Opens attachments as temporary copies handed to the shell, or saves them where the person
 * chooses. For each one ConfirmOpenAttachment is asked first; then showCopy or saveAs does the
 * work, and a failed opening leads to an offer to save. One CSavedFiles lives through each loop,
 * so that equal names get different proposals. saveAs changes the caller's folder, and the next
 * dialog begins there.
 */
#include "suite/postview/attach/attachment_files.h"

#include "platform/shell/shell.h"
#include "suite/basekit/basekit.h"
#include "suite/pathkit/pathkit.h"
#include "suite/postview/attach/attachment_filter_list.h"
#include "suite/postview/attach/open_attachment_dialog.h"
#include "suite/postview/message/message_ids.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/widgets/app_message_box.h"

namespace {

// ShellExecute reports success with a value above 32; its SE_ERR codes lie at or below it.
constexpr INT_PTR largestError = 32;

// ShellExecute's result.
INT_PTR showCopy(CAttachmentInfo& attachment, CWnd* parent) {
  CString path, folder, name;
  if (!attachment.SaveAttachmentToTempFile(path, folder, name, GetMessageMgr()))
    return SE_ERR_ACCESSDENIED;
  const std::string file(path.view());
  // What opensAsCode picks out never reaches ShellExecute; it is answered as if no program were
  // known for it, so the person is offered to save it. A copy that wasn't shown is deleted at
  // once.
  const INT_PTR result =
      platform::opensAsCode(file)
          ? SE_ERR_NOASSOC
          : static_cast<INT_PTR>(
                ShellExecute(parent->GetSafeHwnd(), "open", path, nullptr, folder, SW_SHOWNORMAL)
                    .number());
  // A viewer may read it at any time from now on.
  result > largestError ? AddFileToWinInit(nullptr, path, nextStartBySystem) : DeleteFile(path);
  return result;
}

bool confirm(const CAttachmentInfo& attachment, CWnd* parent) {
  return ConfirmOpenAttachment(attachment.GetFileName(), parent);
}

// False: cancelled.
bool saveAs(CAttachmentInfo& attachment, CSavedFiles& saved, CString& folder, CWnd* parent) {
  // If this round already saved "image.png" in the folder, "image (2).png" is proposed. The dialog
  // gets only the part after the last backslash, and the folder separately.
  const CString proposed = saved.GetFreePath(folder, attachment.GetFileName());
  CFileDialog dialog(FALSE, nullptr, proposed.Mid(proposed.ReverseFind('\\') + 1),
                     OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT | OFN_EXPLORER,
                     CString(MAKEINTRESOURCE(IDS_ALL_FILES)), parent);
  // m_ofn keeps only a pointer, so the title needs a variable that lives through DoModal.
  const CString title(MAKEINTRESOURCE(IDS_SAVE_ATTACHMENT_AS));
  dialog.m_ofn.lpstrTitle = title;
  dialog.m_ofn.lpstrInitialDir = folder;
  if (dialog.DoModal() != IDOK) return false;
  const CString path = dialog.GetPathName();
  folder = path.Left(path.ReverseFind('\\'));
  saved.Add(path);
  // A failed write gives false as well, and so ends the loop in saveAttachmentsAs just as
  // cancelling does.
  return saveAttachment(attachment, path, parent);
}

}  // namespace

CString CSavedFiles::GetFreePath(const CString& folder, const CString& name) const {
  CString path, extension;
  CPathParser::MakePath(path, folder, name);
  // Looks at path by reference, and so tests each new candidate in the loop below.
  const auto isTaken = [&] {
    return std::ranges::any_of(
        m_paths, [&](const CString& saved) { return saved.CompareNoCase(path) == 0; });
  };
  // A file on the disk alone doesn't change the name; asking about replacing it is left to the
  // callers. Numbering starts only if this round used the path already, and then it avoids files
  // on the disk too: after "a.txt" comes "a (2).txt", or "a (3).txt" if the second exists.
  if (isTaken()) {
    CPathParser::GetExt(name, extension);
    if (!extension.IsEmpty()) extension = "." + extension;
    // "C:\x\a.txt" has 10 characters; less the 4 of ".txt" this leaves "C:\x\a".
    const CString base = path.Left(path.GetLength() - extension.GetLength());
    for (int number = 2; isTaken() || FileExists(path); ++number)
      path.Format("%s (%d)%s", base.GetString(), number, extension.GetString());
  }
  return path;
}

DWORD getSizeInKB(const CAttachmentInfo& attachment) {
  // The division rounds down: 2047 bytes give 1, and 500 bytes give 0, which is raised to 1.
  return std::max<DWORD>(attachment.GetSize() / 1024, 1);
}

CString getAttachmentLabel(const CAttachmentInfo& attachment) {
  CString label;
  label.Format(CString(MAKEINTRESOURCE(IDS_ATTACHMENT_LABEL)), attachment.GetFileName().GetString(),
               getSizeInKB(attachment));
  return label;
}

bool saveAttachment(CAttachmentInfo& attachment, const CString& path, CWnd* parent) {
  const CWaitCursor wait;
  if (attachment.SaveAttachmentToFile(path, TRUE, GetMessageMgr())) return true;
  CString text;
  text.Format(CString(MAKEINTRESOURCE(IDS_FILE_NOT_SAVED)), path.GetString());
  AppMessageBox(parent, text, MB_OK | MB_ICONEXCLAMATION);
  return false;
}

void openAttachments(const CChosenAttachments& attachments, CString& saveFolder, CWnd* parent) {
  CSavedFiles saved;
  for (CAttachmentInfo* const attachment : attachments) {
    // Refusing one attachment goes on to the next.
    if (!confirm(*attachment, parent)) continue;
    const INT_PTR result = showCopy(*attachment, parent);
    if (result > largestError) continue;
    // A missing program gets its own question; other failures, such as a copy that couldn't be
    // written, share the second.
    const UINT question = result == SE_ERR_NOASSOC ? IDS_NO_VIEWER : IDS_ATTACHMENT_NOT_OPENED;
    if (AppMessageBox(parent, question, MB_YESNO | MB_ICONQUESTION) == IDYES)
      saveAs(*attachment, saved, saveFolder, parent);
  }
}

void saveAttachmentsAs(const CChosenAttachments& attachments, CString& folder, CWnd* parent) {
  CSavedFiles saved;
  for (CAttachmentInfo* const attachment : attachments)
    if (confirm(*attachment, parent) && !saveAs(*attachment, saved, folder, parent)) break;
}

void askOpenOrSave(const CChosenAttachments& attachments, CString& saveFolder, CWnd* parent) {
  COpenAttachmentDlg dialog(parent);
  if (dialog.DoModal() != IDOK) return;
  if (dialog.GetChoice() == COpenAttachmentDlg::open)
    openAttachments(attachments, saveFolder, parent);
  else
    saveAttachmentsAs(attachments, saveFolder, parent);
}
