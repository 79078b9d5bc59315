// Brings the pictures of a page onto this computer, so that the page can be changed and sent.
#pragma once

#include "platform/classlib/classlib.h"
#include "suite/postcore/attachment_info.h"

class EXPORTED CHTMLLocalizer {
 public:
  // `result` is the page with its pictures as files of the folder. Relative addresses belong to
  // `baseURL`, which may be null. The list, if any, gets the pictures that could be fetched. 1.
  int NormalizeHTMLToLocalFile(const char* baseURL, const char* html, CString& result,
                               const char* folder, CAttachmentList* pictures) const;

 protected:
  // With the "/" or "\" in front of it, when there is one.
  static CString GetFileNameFromPath(const CString& path);
  // A name in the folder that is nobody else's yet.
  static CString MakePath(const CString& folder, const CString& url);
  static CString MakeURL(const CString& base, const CString& relative);
  static BOOL Fetch(const CString& url, const CString& path, CAttachmentList* pictures);
};
