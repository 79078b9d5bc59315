// The user's sites, in folders, as one text file for each profile.
#pragma once

#include "suite/sitedrop/engine/ftp_site.h"

struct SiteFolder {
  CString name;
  std::vector<FtpSiteValues> sites;
  std::vector<SiteFolder> folders;

  bool operator==(const SiteFolder&) const = default;
};

inline constexpr char topSiteFolder[] = "FTP Sites";

CString GetSiteFilePath();
// False when the file can't be opened. What it doesn't understand is left out.
bool ReadSiteFile(const CString& path, SiteFolder& top);
// Begins with the provider's sites when there is no file yet. False: there is one that can't be
// read, and it must stay as it is.
[[nodiscard]] bool LoadSiteFile(const CString& path, SiteFolder& top);
// The old file stays until the new one is whole.
[[nodiscard]] bool WriteSiteFile(const CString& path, const SiteFolder& top);
