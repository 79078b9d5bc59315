/*
 * Takes mail files into the client and writes attachments out, for trials with real mail. An
 * import first gathers the paths, then sends each file either through the same call as received
 * mail or straight into the folder. In the second case the list is told of each new message.
 */
#include "suite/postview/mailbox/test_mail.h"

#include "suite/postview/attach/message_use.h"
#include "suite/postview/module/mail_client.h"

namespace {

// Ends in a backslash because the pattern and the file names are appended directly.
constexpr char testFolder[] = "D:\\AttachmentTest\\";

bool ask(const char* question) {
  return AfxMessageBox(question, MB_YESNO | MB_ICONQUESTION) == IDYES;
}

std::vector<CString> filesOfTestFolder() {
  std::vector<CString> files;
  CFileFind search;
  for (BOOL isMore = search.FindFile(CString(testFolder) + "*"); isMore;) {
    // FindNextFile makes the entry readable and tells whether another follows. The last entry
    // comes with FALSE, so it is used before the loop tests isMore.
    isMore = search.FindNextFile();
    if (!search.IsDirectory()) files.push_back(search.GetFilePath());
  }
  return files;
}

// As if a server had sent it.
void receive(const CString& file) {
  CTempFileCreator files;
  const CString copy = files.CreateTempFile("QVM");
  // The client gets a copy, so the picked file isn't the one handed over. FALSE allows overwriting
  // a file that already has the temporary name.
  if (copy.IsEmpty() || !CopyFile(file, copy, FALSE)) {
    AfxMessageBox("Failed to copy temp file.");
    return;
  }
  UserResponseType answer = answerYes;
  CString messageID;
  SYSTEMTIME received{};
  GetMessageMgr().MessageReceived(copy, FALSE, answer, messageID, received);
}

void Add(const CString& file, DWORD folder, CWnd& list) {
  DWORD message = 0;
  if (GetMessageMgr().AddMessageToFolder(file, folder, message)) {
    // The key is allocated here and not deleted here, so whoever handles the message has to take
    // it over.
    list.SendMessage(WM_MAIL_INSERT_MESSAGE, 0,
                     reinterpret_cast<LPARAM>(new TMessageKey{folder, message}));
  } else {
    AfxMessageBox("Failed to add message.");
  }
}

}  // namespace

void importTestMail(DWORD folder, CWnd& list) {
  std::vector<CString> files;
  if (ask("Import lots of messages?")) {
    files = filesOfTestFolder();
  } else {
    CFileDialog dialog(TRUE, nullptr, nullptr, OFN_EXPLORER | OFN_FILEMUSTEXIST,
                       "All Files (*.*)|*.*||", &list);
    if (dialog.DoModal() != IDOK) return;
    files.push_back(dialog.GetPathName());
  }
  // Asked once, and the answer holds for all the files.
  const BOOL isReceived = ask("Apply all of the filters, etc.?");
  for (const CString& file : files) {
    if (isReceived)
      receive(file);
    else
      Add(file, folder, list);
  }
}

void saveTestAttachments(DWORD folder, DWORD message) {
  CMessageUse use;
  // The message is opened before its attachments are listed, and use lives until all are saved.
  if (!use.Open(folder, message)) return;
  CAttachmentList attachments;
  GetMessageMgr().GetAttachmentsInMessage(folder, message, attachments);
  for (POSITION position = attachments.GetHeadPosition(); position;) {
    CAttachmentInfo& attachment = *attachments.GetNext(position);
    attachment.SaveAttachmentToFile(testFolder + attachment.GetFileName(), TRUE, GetMessageMgr());
  }
}
