// Copies the files of an install script to their places.
#pragma once

#include <map>
#include <memory>
#include <set>

#include "suite/basekit/programs/update_objects.h"
#include "suite/installdata/installdata.h"
#include "suite/setup/stagerun/copy_progress_window.h"
#include "suite/setup/stagerun/install_progress.h"

struct CopyRequest {
  CWnd* parent = nullptr;
  CSetupCfg* script = nullptr;
  CUpdateContext* update = nullptr;  // the update that installs them
  int mode = 0;                      // InstallMode
  InstallProgress* progress = nullptr;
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

// One run through a script's files. A file is in its place whole or not at all, and in the install
// log once it is there; a run that was broken off goes on with the file at which it stopped.
class FileCopier {
 public:
  explicit FileCopier(const CopyRequest& request);
  ~FileCopier();

  int CopyFiles(CEntryList<CFileEntry>& files);

 private:
  struct Place {
    CString source;
    CString target;
  };
  enum class Decision { copy, keep, cancel };

  bool HasRoom(CEntryList<CFileEntry>& files);
  bool ShowProgress();
  bool OpenUpdateSession();
  int CopyEntry(const CFileEntry& entry, bool begun);
  Place PlaceOf(const CFileEntry& entry) const;
  bool FindSource(const CFileEntry& entry, Place& place);
  Decision Decide(const CFileEntry& entry, const Place& place);
  Decision AskAboutNewer(const Place& place);
  int Copy(const CFileEntry& entry, const Place& place);
  int CopyToUsedFile(const CFileEntry& entry, const Place& place);
  LONG CopyWithProgress(const Place& place);
  bool CopyWithTokens(const CFileEntry& entry, const Place& place, LONG& error);
  int Finish(const CFileEntry& entry, const Place& place, DWORD event);
  int Keep(const CFileEntry& entry, const Place& place);
  void CountUse(const CString& target);
  void Log(DWORD event, const CString& target);
  void AddToUpdate(const CFileEntry& entry, const Place& place);
  int Fail(UINT textId, const CString& path, LONG error);
  CString TemporaryBeside(const CString& target, const char* prefix);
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
  std::set<CString> m_cleanedFolders;  // of what runs that were killed had begun to copy
  CString m_strSourceFolder;
  std::map<CString, DWORD> m_logged;  // what is known of each file
  LONGLONG m_total = 0;
  LONGLONG m_counted = 0;
  bool m_bAlwaysReplace = false;
  bool m_bAlwaysKeep = false;
  bool m_bNeedsRestart = false;
};
