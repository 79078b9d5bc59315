// How the mail client meets other programs: addresses and message files that it is to open, its
// place as the system's mail program, and the import of other programs' data.
#pragma once

#include "platform/classlib/classlib.h"

inline BOOL IsMailtoArgument(const CString& text) {
  return text.Left(7).CompareNoCase("mailto:") == 0;
}
void OpenMailtoArgument(const CString& text);

BOOL IsEmlArgument(const CString& text);    // "/eml:" and a path
BOOL OpenEmlArgument(const CString& text);  // FALSE: there is no such message

BOOL IsFilesArgument(const CString& text);    // "/attach" and paths
BOOL OpenFilesArgument(const CString& text);  // a new letter with these files

BOOL IsDefaultMailClient();
BOOL CheckDefaultMailClient();  // asks whether it is to be; TRUE when it is

// Close what the other program's part writes, run that part and open it again. FALSE while a
// transfer runs, or when the person doesn't want to close the mailbox.
BOOL ImportAddressBook();
BOOL ExportAddressBook();
BOOL ImportMail();
