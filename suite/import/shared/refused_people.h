// Those whom a mail server has refused for good, until the person who wrote to them is told.
#pragma once

#include "suite/basekit/basekit.h"

class CRefusedPeople {
 public:
  static void Add(const CAddressEntry& person) {
    try {
      CFile file(Path(), CFile::modeCreate | CFile::modeNoTruncate | CFile::modeWrite);
      const CString line = "\r\n" + CString(person.GetEmailAddress());
      file.SeekToEnd();
      file.Write(line.GetString(), static_cast<UINT>(line.GetLength()));
    } catch (CFileException* failure) {  // the letter to the others counts for more
      failure->Delete();
    }
  }
  // One below the other, each on a line of its own; empty when there are none.
  static CString Take() {
    const CString people = Read();
    DeleteFile(Path());
    return people;
  }

 private:
  static CString Path() {
    CString path = GetInstallDir();
    QvaPathAppend(path, "REFUSED.TXT");
    return path;
  }
  static CString Read() { return FileExists(Path()) ? readFileContent(Path()) : CString(); }
};
