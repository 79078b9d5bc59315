// How the mail client meets other programs: addresses and message files that it is to open, its
// place as the system's mail program, and the import of other programs' data.
#pragma once

#include "platform/classlib/classlib.h"

inline bool IsMailtoArgument(const CString& text) {
  return text.Left(7).CompareNoCase("mailto:") == 0;
}
void OpenMailtoArgument(const CString& text);

bool IsEmlArgument(const CString& text);    // "/eml:" and a path
bool OpenEmlArgument(const CString& text);  // False: there is no such message

bool IsFilesArgument(const CString& text);    // "/attach" and paths
bool OpenFilesArgument(const CString& text);  // a new letter with these files

bool IsDefaultMailClient();
bool CheckDefaultMailClient();  // asks whether it is to be; true when it is

// Close what the other program's part writes, run that part and open it again. False while a
// transfer runs, or when the person doesn't want to close the mailbox.
bool ImportAddressBook();
bool ExportAddressBook();
bool ImportMail();
