/*
 * Runs the Windows save dialog with a proposed name, passes the chosen path to the message store
 * and shows a box if the writing fails. A cancelled dialog ends it quietly.
 */
#include "suite/postview/message/save_message.h"

#include "suite/basekit/text.h"
#include "suite/postcore/text/safe_file_name.h"
#include "suite/postview/dialogs/documents_folder.h"
#include "suite/postview/message/message_ids.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/widgets/app_message_box.h"

// Named after its subject.
static CString proposeName(DWORD folder, DWORD message) {
  constexpr int longest = 100;
  CMessageInfo* found = nullptr;
  // A message that isn't found gives an empty name, and the dialog opens without a proposal.
  if (!GetMessageMgr().GetMessageInfo(folder, message, found)) return CString();
  // The record that was handed out has to be deleted here.
  const std::unique_ptr<CMessageInfo> info(found);
  return makeSafeFileName(cutToSize(info->m_strSubject, longest));
}

void saveMessageAs(DWORD folder, DWORD message, CWnd* parent) {
  CFileDialog dialog(FALSE, "txt", proposeName(folder, message),
                     OFN_EXPLORER | OFN_OVERWRITEPROMPT | OFN_HIDEREADONLY,
                     CString(MAKEINTRESOURCE(IDS_SAVE_MESSAGE_FILTER)), parent);
  const CString title(MAKEINTRESOURCE(IDS_SAVE_MESSAGE_AS)), documents = GetMyDocumentsFolder();
  // The dialog's structure holds bare pointers, so both strings have to live until DoModal
  // returns.
  dialog.m_ofn.lpstrTitle = title;
  dialog.m_ofn.lpstrInitialDir = documents;
  dialog.m_ofn.nFilterIndex = 2;  // text files
  if (dialog.DoModal() != IDOK) return;
  CString path = dialog.GetPathName();
  {
    // The block ends the wait cursor before the box about a failure appears.
    const CWaitCursor wait;
    if (GetMessageMgr().SaveMessageToFile(folder, message, path)) return;
  }
  CString text;
  text.Format(CString(MAKEINTRESOURCE(IDS_FILE_NOT_SAVED)), path.GetString());
  AppMessageBox(parent, text, MB_OK | MB_ICONEXCLAMATION);
}
