// Which program opens a kind of file or address.
#pragma once

#include "platform/classlib/classlib.h"

// The registration of one class below HKEY_CLASSES_ROOT: a protocol such as "http", an extension
// such as ".htm", or a kind of file. The shell hears of changes from the caller.
class EXPORTED CApplicationRegistration {
 public:
  explicit CApplicationRegistration(const char* className);

  // Without a DDE command the one of the program before goes; without a print command its stays.
  BOOL RegisterApplication(const char* openCommand, const char* ddeExec, const char* application,
                           const char* topic, const char* printCommand);
  BOOL IsApplicationRegistered(const char* application);
  CString GetOpenCommand();
  BOOL SetDefaultIcon(const char* icon);
  // Of the class itself; an empty name is its default value.
  BOOL SetValue(const char* name, const char* text);
  BOOL GetValue(const char* name, CString& text);

 private:
  CString KeyOf(const char* subKey) const;
  bool Write(const char* subKey, const char* name, const char* text);
  bool Read(const char* subKey, const char* name, CString& text);

  CString m_strClass;
};
