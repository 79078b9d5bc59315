// The same for the live page of an editor: its picture elements are pointed at the fetched files.
#pragma once

#include "suite/postcore/messages/html_localizer.h"

struct IHTMLDocument2;

class EXPORTED CHtmlDocumentLocalizer : public CHTMLLocalizer {
 public:
  CHtmlDocumentLocalizer();

  // 1. A picture of this computer, and one that can't be fetched, stays as it is.
  int NormalizeHTMLToLocalFile(const char* baseURL, IHTMLDocument2* document, const char* folder,
                               CAttachmentList* pictures) const;

 protected:
  // Where the addresses of a page begin: its server, and its folder there.
  struct TPlace {
    CString m_strRoot;
    CString m_strDirectory;
  };
  static TPlace GetPlace(const CString& baseURL);

  // The first attribute of that name with a value, letter case as given.
  static CString GetPropertyFromTag(const CString& tag, const CString& name);
  static BOOL IsLocalFile(const CString& text);
  // From what the page's author wrote.
  static CString NormalizeFileFromSrcAttribute(const CString& root, const CString& directory,
                                               const CString& url);
  // From an address that the page was resolved to: a copy in the temporary folder stands for the
  // page's own place.
  CString NormalizeFile(const CString& root, const CString& directory, const CString& url) const;

 private:
  CString m_strTempFolder;  // with "/" for "\"
};
