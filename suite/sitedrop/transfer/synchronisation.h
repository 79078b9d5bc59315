// Making a local folder and a folder of a site alike.
#pragma once

#include "suite/sitedrop/journal/upload_times.h"

struct SynchChoices {
  BOOL updateRemote = TRUE;
  BOOL updateLocal = TRUE;
  BOOL subfolders = TRUE;
  BOOL deleteExtra = FALSE;  // what the other side doesn't have; only with one direction
  BOOL confirmDeletes = FALSE;
  BOOL confirmOverwrites = TRUE;
};

// Finds what to copy, and deletes what is extra. A file is newer only when that is sure: lists of
// old servers know no seconds. Names that differ in letter case only are one file here, so they are
// one on both sides.
class CSynchronisation {
 public:
  CSynchronisation(CFtpSite& site, const SynchChoices& choices);

  // False when a folder couldn't be listed or the user stopped: then nothing more may be done.
  bool Compare(const CString& localFolder, const CString& remoteFolder);
  const CFileDataList& GetDownloads() const { return m_downloads; }
  const CFileDataList& GetUploads() const { return m_uploads; }

 private:
  bool ListSite(const CString& folder, CFileDataList& items);
  void LearnZone(const CString& folder);
  bool ListHere(const CString& folder, std::vector<CFileData>& items) const;
  void CompareItems(const CFileData& local, const CFileData& remote);
  bool OnlyLocal(const CFileData& item);
  bool OnlyRemote(const CFileData& item);
  bool MayDelete(const CFileData& item) const;

  CFtpSite& m_site;
  SynchChoices m_choices;
  bool m_bKnowsZone = false;  // of the site, as far as it can be known
  const CUploadTimes::Times m_sent;
  CFileDataList m_downloads;
  CFileDataList m_uploads;
};
