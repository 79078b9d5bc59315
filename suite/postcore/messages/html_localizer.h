// Brings the pictures of a page onto this computer, so that the page can be changed and sent.
#pragma once

#include <map>
#include <set>

#include "platform/classlib/classlib.h"
#include "suite/postcore/messages/attachment_info.h"

class EXPORTED CHTMLLocalizer {
 public:
  // `result` is the page with its pictures as files of the folder. Relative addresses belong to
  // `baseURL`, which may be null. The list, if any, gets the pictures that could be fetched. 1.
  int NormalizeHTMLToLocalFile(const char* baseURL, const char* html, CString& result,
                               const char* folder, CAttachmentList* pictures) const;

 protected:
  // Of one page: each address is asked for once, and so is a server that doesn't answer. Somebody
  // waits, and the page goes by mail, so that there is an end to the time and the room they take.
  struct TDownloads {
    const CString m_strFolder;
    CAttachmentList* const m_pPictures;
    std::map<CString, CString> m_files = {};
    std::set<CString> m_silentServers = {};
    const DWORD m_dwBegin = GetTickCount();
    DWORD m_dwBytes = 0;
  };
  // The picture's file; empty when there is no picture to be had.
  static CString Fetch(const CString& url, TDownloads& downloads);

  // With the "/" or "\" in front of it, when there is one.
  static CString GetFileNameFromPath(const CString& path);
  // A name in the folder that is nobody else's yet.
  static CString MakePath(const CString& folder, const CString& url);
  static CString MakeURL(const CString& base, const CString& relative);
  // "http" of "HTTP://x.org/"; empty for an address without one. A single letter is a drive.
  static CString GetScheme(const CString& address);
  static BOOL IsWebAddress(const CString& address);
};
