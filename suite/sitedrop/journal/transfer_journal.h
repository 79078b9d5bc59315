// Transfers that are under way, so that the next start can go on with them.
#pragma once

#include "suite/sitedrop/engine/ftp_site.h"

// Where the default profile keeps what transfers note about a site; empty without a profile.
CString journalKeyOf(const FtpSiteValues& site, const char* kind);

struct TransferJob {
  FtpSiteValues site;
  CString localFolder;
  CString remoteFolder;
  CFileDataList items;  // that are still to be done
};

// The jobs of one direction, kept with the default profile. Without a profile there are none and
// every call fails.
class CTransferJournal {
 public:
  enum Direction { upload, download };
  explicit CTransferJournal(Direction direction);

  [[nodiscard]] int WriteJob(const TransferJob& job) const;  // its number; -1: it can't be kept
  // Those that broke off and have no other files than this one, which begins.
  void DeleteJobsWithin(const TransferJob& job) const;
  bool ReadJob(int number, TransferJob& job) const;
  std::vector<int> GetJobs() const;
  bool HasJobs() const { return !GetJobs().empty(); }
  bool RemoveFiles(int number, const CFileDataList& files) const;  // they are done
  bool DeleteJob(int number) const;
  static bool DeleteAll();  // of both directions, with the unfinished files on this computer

 private:
  CString KeyOf(int number) const;
  CString m_strRoot;  // empty: no profile
};
