// What uploads leave on a site when their program is killed.
#pragma once

#include "suite/sitedrop/engine/ftp_site.h"

// An upload that replaces a file first goes to the site under a free name. It is noted here as long
// as it stands there, so that the next transfer can clean up after one that ended in the middle.
class CUnfinishedUploads {
 public:
  explicit CUnfinishedUploads(const FtpSiteValues& site);
  ~CUnfinishedUploads();
  CUnfinishedUploads(const CUnfinishedUploads&) = delete;
  CUnfinishedUploads& operator=(const CUnfinishedUploads&) = delete;

  // `path` gets `size` bytes and then becomes `target`.
  void Add(const CString& path, ULONGLONG size, const CString& target) const;
  void Remove(const CString& path) const;
  // A whole file whose target is gone takes its place; others go. Does nothing while another
  // transfer runs, whose files these may be.
  void CleanUp(CFtpSite& site) const;

 private:
  CString m_strKey;  // empty: no profile
  BOOL m_bAlone;
};
