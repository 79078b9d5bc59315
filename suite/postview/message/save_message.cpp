#include "suite/postview/message/save_message.h"

#include "suite/postview/dialogs/documents_folder.h"
#include "suite/postview/message/message_ids.h"
#include "suite/postview/module/mail_client.h"

void SaveMessageAs(DWORD folder, DWORD message, CWnd* parent) {
  CFileDialog dialog(FALSE, "txt", nullptr, OFN_EXPLORER | OFN_OVERWRITEPROMPT,
                     CString(MAKEINTRESOURCE(IDS_SAVE_MESSAGE_FILTER)), parent);
  const CString title(MAKEINTRESOURCE(IDS_SAVE_MESSAGE_AS)), documents = GetMyDocumentsFolder();
  dialog.m_ofn.lpstrTitle = title;
  dialog.m_ofn.lpstrInitialDir = documents;
  if (dialog.DoModal() != IDOK) return;
  const CWaitCursor wait;
  CString path = dialog.GetPathName();
  GetMessageMgr().SaveMessageToFile(folder, message, path);
}
