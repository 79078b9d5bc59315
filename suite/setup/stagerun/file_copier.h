// Copies the files of an install script to their places.
#pragma once

#include <map>
#include <memory>

#include "suite/basekit/files/replacement_file.h"
#include "suite/basekit/programs/update_objects.h"
#include "suite/installdata/installdata.h"
#include "suite/setup/stagerun/copy_progress_window.h"

struct CopyRequest {
  CWnd* parent = nullptr;
  CSetupCfg* script = nullptr;
  CUpdateContext* update = nullptr;  // the update that installs them
  int mode = 0;                      // InstallMode
};

// 0; 2: a file waits for the next start; 1: the user cancelled; 3: there is nothing to copy;
// negative: an error that the user was told.
enum CopyResult : int {
  copyDone = 0,
  copyCancelled = 1,
  copyNeedsRestart = 2,
  copyNothing = 3,
  copyFailed = -1,
  copyNoUpdateFolder = -2,
};

// Where the files of a script go that were on their way when a run was killed. They are deleted.
void deleteUnfinishedCopies(CSetupCfg& script);

// One run through a script's files. New ones appear at their places whole. Those that replace
// others wait beside them until all copies are made: so whatever ends the copying leaves an earlier
// installation as it was, rather than with some files of each.
class FileCopier {
 public:
  explicit FileCopier(const CopyRequest& request);
  ~FileCopier();

  [[nodiscard]] int CopyFiles(CEntryList<CFileEntry>& files);

 private:
  struct Place {
    CString source;
    CString target;
  };
  struct Arrival {
    const CFileEntry* entry;
    Place place;
    std::unique_ptr<basekit::ReplacementFile> copy;  // null: what is there stays
  };

  bool HasRoom(CEntryList<CFileEntry>& files);
  bool ShowProgress();
  bool OpenUpdateSession();

  int Prepare(const CFileEntry& entry);
  Place PlaceOf(const CFileEntry& entry) const;
  bool FindSource(const CFileEntry& entry, Place& place);
  bool IsWanted(const CFileEntry& entry, const Place& place);
  bool ReplacesNewer(const Place& place);
  // What will be there once the copies that are made so far are in their places.
  CString Present(const CString& target) const;
  int MakeCopy(const CFileEntry& entry, Arrival& arrival);

  int PutInPlace(Arrival& arrival);
  [[nodiscard]] int ReplaceAtNextStart(Arrival& arrival);
  void Log(DWORD event, const CString& target);
  void AddToUpdate(const CFileEntry& entry, const Place& place);

  int Fail(UINT textId, const CString& path, LONG error);
  void ShowPercent(DWORD doneOfFile);
  bool UserLeaves();
  static DWORD CALLBACK OnCopied(DWORD done, DWORD size, void* copier);

  CopyRequest m_request;
  CSetupData& m_setup;
  CString m_strTitle;
  CString m_strLog;
  std::unique_ptr<CCopyProgressDlg> m_pWindow;
  CUpdateObject* m_pUpdate = nullptr;
  CString m_strDisk;
  CString m_strSourceFolder;
  std::vector<Arrival> m_arrivals;
  std::map<CString, DWORD> m_logged;  // what is known of each file
  LONGLONG m_total = 0;
  LONGLONG m_counted = 0;
  bool m_bAlwaysReplace = false;
  bool m_bAlwaysKeep = false;
  bool m_bNeedsRestart = false;
};
