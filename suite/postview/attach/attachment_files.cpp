#include "suite/postview/attach/attachment_files.h"

#include "platform/shell/shell.h"
#include "suite/basekit/basekit.h"
#include "suite/postview/attach/attachment_filter_list.h"
#include "suite/postview/attach/open_attachment_dialog.h"
#include "suite/postview/message/message_ids.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/widgets/app_message_box.h"

namespace {

constexpr INT_PTR largestError = 32;

// ShellExecute's result.
INT_PTR ShowCopy(CAttachmentInfo& attachment, CWnd* parent) {
  CString path, folder, name;
  if (!attachment.SaveAttachmentToTempFile(path, folder, name, GetMessageMgr()))
    return SE_ERR_ACCESSDENIED;
  const std::string file(path.view());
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

BOOL Confirm(const CAttachmentInfo& attachment, CWnd* parent) {
  return ConfirmOpenAttachment(attachment.GetFileName(), parent);
}

// FALSE: cancelled.
BOOL SaveAs(CAttachmentInfo& attachment, CString& folder, CWnd* parent) {
  CFileDialog dialog(FALSE, nullptr, attachment.GetFileName(),
                     OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT | OFN_EXPLORER,
                     CString(MAKEINTRESOURCE(IDS_ALL_FILES)), parent);
  const CString title(MAKEINTRESOURCE(IDS_SAVE_ATTACHMENT_AS));
  dialog.m_ofn.lpstrTitle = title;
  dialog.m_ofn.lpstrInitialDir = folder;
  if (dialog.DoModal() != IDOK) return FALSE;
  const CString path = dialog.GetPathName();
  folder = path.Left(path.ReverseFind('\\'));
  return SaveAttachment(attachment, path, parent);
}

}  // namespace

DWORD GetSizeInKB(const CAttachmentInfo& attachment) {
  return std::max<DWORD>(attachment.GetSize() / 1024, 1);
}

CString GetAttachmentLabel(const CAttachmentInfo& attachment) {
  CString label;
  label.Format(CString(MAKEINTRESOURCE(IDS_ATTACHMENT_LABEL)), attachment.GetFileName().GetString(),
               GetSizeInKB(attachment));
  return label;
}

BOOL SaveAttachment(CAttachmentInfo& attachment, const CString& path, CWnd* parent) {
  const CWaitCursor wait;
  if (attachment.SaveAttachmentToFile(path, TRUE, GetMessageMgr())) return TRUE;
  CString text;
  text.Format(CString(MAKEINTRESOURCE(IDS_FILE_NOT_SAVED)), path.GetString());
  AppMessageBox(parent, text, MB_OK | MB_ICONEXCLAMATION);
  return FALSE;
}

void OpenAttachments(const CChosenAttachments& attachments, CString& saveFolder, CWnd* parent) {
  for (CAttachmentInfo* const attachment : attachments) {
    if (!Confirm(*attachment, parent)) continue;
    const INT_PTR result = ShowCopy(*attachment, parent);
    if (result > largestError) continue;
    const UINT question = result == SE_ERR_NOASSOC ? IDS_NO_VIEWER : IDS_ATTACHMENT_NOT_OPENED;
    if (AppMessageBox(parent, question, MB_YESNO | MB_ICONQUESTION) == IDYES)
      SaveAs(*attachment, saveFolder, parent);
  }
}

void SaveAttachmentsAs(const CChosenAttachments& attachments, CString& folder, CWnd* parent) {
  for (CAttachmentInfo* const attachment : attachments)
    if (Confirm(*attachment, parent) && !SaveAs(*attachment, folder, parent)) break;
}

void AskOpenOrSave(const CChosenAttachments& attachments, CString& saveFolder, CWnd* parent) {
  COpenAttachmentDlg dialog(parent);
  if (dialog.DoModal() != IDOK) return;
  if (dialog.GetChoice() == COpenAttachmentDlg::open)
    OpenAttachments(attachments, saveFolder, parent);
  else
    SaveAttachmentsAs(attachments, saveFolder, parent);
}
