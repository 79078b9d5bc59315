// Internet addresses, and the shortcut files that hold them.
#pragma once

#include "platform/classlib/classlib.h"

// One Internet shortcut file, which need not exist yet. The static operations test and change
// addresses; letter case never matters to them.
class EXPORTED CURL {
 public:
  // Without an extension the file gets ".url".
  explicit CURL(const char* path);

  // Empty when the file has none.
  CString GetURL();
  // Other entries of an existing file stay. GetLastError tells why it failed.
  BOOL CreateURLFile(const char* url, DWORD unused = 0);

  static BOOL IsMailTo(const char* text);
  static BOOL IsHttp(const char* text);
  // An address, a page or a picture that the browser shows.
  static BOOL IsBrowserDocument(const char* text);
  // Something that the suite's shell opens: such a document or a mail address.
  static BOOL IsBrambleDocument(const char* text);
  static BOOL IsSameURL(const char* a, const char* b);

  // What a person typed as a full address; paths and other schemes stay as they are.
  static void MakeURL(const char* text, CString& out);

  // These change the buffer and return it.
  // "mailto:jo@example.org?subject=Hi" becomes "jo@example.org".
  static char* ExtractMailAddress(char* buffer);
  // Leaves scheme and host.
  static char* GetURLRoot(char* url);
  // Takes the page off; an address that ends in a folder stays.
  static char* GetURLDirectory(char* url);

 private:
  CString m_strPath;
};
