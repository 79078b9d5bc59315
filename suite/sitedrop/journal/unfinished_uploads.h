// What uploads leave on a site when their program is killed.
#pragma once

#include <set>

#include "suite/sitedrop/engine/ftp_site.h"

// Each file first goes to the site under a name of its own, which is noted here as long as it is
// under way, so that a later transfer can clean up after one that ended in the middle.
class CUnfinishedUploads {
 public:
  explicit CUnfinishedUploads(const FtpSiteValues& site);
  ~CUnfinishedUploads();
  CUnfinishedUploads(const CUnfinishedUploads&) = delete;
  CUnfinishedUploads& operator=(const CUnfinishedUploads&) = delete;

  // `target`: the file that it is to replace; empty: none.
  void Add(const CString& path, const CString& target);
  void Remove(const CString& path) const;
  // What this one has left is removed; a file that made way for it comes back.
  void CleanUp(CFtpSite& site, const CString& path, const CString& target) const;
  // The same for all that nobody is at work on any more.
  void CleanUp(CFtpSite& site) const;

 private:
  CString m_strKey;  // empty: no profile
  std::set<std::string> m_own;
};

// Gives a whole upload its name. On servers that replace nothing the old file makes way first.
DWORD putUploadInPlace(platform::FtpClient& client, const std::string& path,
                       const std::string& target);
