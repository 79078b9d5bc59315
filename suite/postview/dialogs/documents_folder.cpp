/*
 * Asks the shell for the person's folders of documents and pictures. If it names none, documents
 * fall back to a fixed path, and pictures to the documents folder.
 */
#include "suite/postview/dialogs/documents_folder.h"

#include "platform/shell/shell.h"

CString GetMyDocumentsFolder() {
  char path[MAX_PATH] = "";
  return SHGetSpecialFolderPath(HWND(), path, CSIDL_PERSONAL, FALSE) ? CString(path)
                                                                     : CString("C:\\My Documents");
}

CString getMyPicturesFolder() {
  char path[MAX_PATH] = "";
  return SHGetSpecialFolderPath(HWND(), path, CSIDL_MYPICTURES, FALSE) ? CString(path)
                                                                       : GetMyDocumentsFolder();
}
