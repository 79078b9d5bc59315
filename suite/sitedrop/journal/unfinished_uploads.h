// What uploads leave on a site when their program is killed.
#pragma once

#include <set>

#include "suite/sitedrop/engine/ftp_site.h"

// An upload that replaces a file first goes to the site under a free name, others under their own.
// Each is noted here as long as it is under way, so that the next transfer can clean up after one
// that ended in the middle.
class CUnfinishedUploads {
 public:
  explicit CUnfinishedUploads(const FtpSiteValues& site);
  ~CUnfinishedUploads();
  CUnfinishedUploads(const CUnfinishedUploads&) = delete;
  CUnfinishedUploads& operator=(const CUnfinishedUploads&) = delete;

  // `path` gets `size` bytes and then becomes `target`, which may be the same.
  void Add(const CString& path, ULONGLONG size, const CString& target) const;
  void Remove(const CString& path) const;
  // Files that only an upload of this computer has made, by their paths.
  std::set<std::string> GetOwn() const;
  // A whole file whose target is gone takes its place; others go. Does nothing while another
  // transfer runs, whose files these may be.
  void CleanUp(CFtpSite& site) const;

 private:
  CString m_strKey;  // empty: no profile
  BOOL m_bAlone;
};
