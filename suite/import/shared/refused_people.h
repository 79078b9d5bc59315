// Those whom a mail server has refused for good, until the person who wrote to them is told.
#pragma once

#include "suite/basekit/basekit.h"

class CRefusedPeople {
 public:
  static void Add(const CAddressEntry& person) {
    try {
      RewriteFile(Path(), Read() + "\r\n" + person.GetEmailAddress());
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
  static CString Read() { return FileExists(Path()) ? ReadFileContent(Path()) : CString(); }
};
