// The dates of files on a site whose server can't set them.
#pragma once

#include <map>

#include "suite/sitedrop/engine/ftp_site.h"

// The registry keeps them from one synchronisation to the next.
class CUploadTimes {
 public:
  struct Pair {
    std::int64_t here = 0, there = 0;
  };
  using Times = std::map<std::string, Pair>;  // by the path on the site

  explicit CUploadTimes(const FtpSiteValues& site);
  void Add(const Times& times) const;
  Times Read() const;

 private:
  CString m_strKey;  // empty without a profile
};
