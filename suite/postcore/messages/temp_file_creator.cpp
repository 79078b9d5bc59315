/*
 * Makes uniquely named temporary files and folders with GetTempFileName, which creates an empty
 * file to reserve the name it returns. Recorded paths collect in the object's list and its
 * destructor deletes them, so the object has to outlive the use of its files. The folder functions
 * are static and record nothing: whoever makes a folder has to delete it.
 */
#include "suite/postcore/messages/temp_file_creator.h"

#include "suite/basekit/files/folders.h"

CTempFileCreator::~CTempFileCreator() {
  for (POSITION position = m_lstTempFiles.GetHeadPosition(); position;)
    DeleteFile(m_lstTempFiles.GetNext(position));
}

CString CTempFileCreator::CreateTempFile(const char* prefix, const char* folder, int kind,
                                         int record) {
  char temporary[MAX_PATH] = "", name[MAX_PATH] = "";
  if (!basekit::isFolder(folder)) {
    GetTempPath(sizeof temporary, temporary);
    folder = temporary;
  }
  if (!GetTempFileName(folder, prefix ? prefix : "QVM", 0, name)) return CString();
  CString path = name;
  if (kind == kindHtml) {
    // The ".TMP" file stays as long as this name is in use, and keeps it from others.
    path.MakeUpper();
    path = path.Left(path.ReverseFind('.')) + ".HTM";
    if (record) AddTempFileToDelete(name);
  }
  const HANDLE file =
      CreateFile(path, GENERIC_WRITE, 0, nullptr, CREATE_ALWAYS, FILE_ATTRIBUTE_NORMAL, HANDLE{});
  if (file == INVALID_HANDLE_VALUE) return CString();
  CloseHandle(file);
  if (record) AddTempFileToDelete(path);
  return path;
}

CString CTempFileCreator::CreateTempFolder(const char* prefix) {
  char temporary[MAX_PATH] = "", name[MAX_PATH] = "";
  GetTempPath(sizeof temporary, temporary);
  // The file only yields a name and goes at once; the folder is called the same without the
  // extension. If that exists already, the next round tries another name, while other errors end
  // the loop.
  while (GetTempFileName(temporary, prefix, 0, name)) {
    DeleteFile(name);
    const CString path(name);
    const CString folder = path.Left(path.ReverseFind('.'));
    if (CreateDirectory(folder, nullptr)) return folder;
    if (GetLastError() != ERROR_ALREADY_EXISTS) break;
  }
  return CString();
}

BOOL CTempFileCreator::DeleteTempFolder(const CString& folder) {
  if (folder.IsEmpty()) return FALSE;
  CFileFind files;
  BOOL isMore = files.FindFile(folder + "\\*.*");
  while (isMore) {
    isMore = files.FindNextFile();
    if (!files.IsDots()) DeleteFile(files.GetFilePath());
  }
  // An open search would keep the folder in use. Subfolders aren't emptied, so one of them makes
  // RemoveDirectory fail.
  files.Close();
  return RemoveDirectory(folder);
}
