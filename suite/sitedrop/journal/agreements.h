// Which files of this computer a download may replace.
#pragma once

#include "suite/sitedrop/engine/ftp_site.h"

// The user has agreed to lose a file as it was then. The registry keeps that as long as the
// download may be taken up again; a file that has changed since is asked about anew.
class CAgreements {
 public:
  explicit CAgreements(const FtpSiteValues& site);
  // What a file is known by: its size and time. Empty without a file.
  static CString StateOf(const CString& path);

  void Add(const CString& path, const CString& state) const;
  bool Has(const CString& path, const CString& state) const;
  void Remove(const CString& path) const;

 private:
  CString m_strKey;  // empty: no profile
};
