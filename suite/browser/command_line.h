// What the shell's command line asks for.
#pragma once

#include "platform/classlib/classlib.h"

// The switches that decide how the shell starts.
class CCmdLineInfo : public CCommandLineInfo {
 public:
  void ParseParam(LPCSTR parameter, BOOL isFlag, BOOL isLast) override;

  CString m_strTemplate;     // after "/o:": the name of a kind of document …
  UINT m_nTemplate = 0;      // … or its number
  BOOL m_bTemplate = FALSE;  // "/o:" was given
  BOOL m_bDebug = FALSE;
  BOOL m_bForSettings = FALSE;  // "/F": the profile's settings start it, after a sign-on
};

// The kind of document that the first "/o:" names, as a number or else by its name.
struct TemplateWish {
  UINT number = 0;
  CString name;
  explicit operator bool() const { return number != 0 || !name.IsEmpty(); }
};
TemplateWish findTemplateWish(const CString& commandLine);

// What is left to open without the words that only tell how to start: "/F", and "debug" in front.
CString withoutStartSwitches(const CString& commandLine);
// Takes blanks and then double quotes off both ends.
CString trimArgument(CString text);
// The line as one argument, whatever it holds. One that is quoted as a whole stays as it is.
CString quoteCommandLine(const CString& commandLine);
