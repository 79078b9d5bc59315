// Copying files between this computer and a site.
#pragma once

#include <atomic>
#include <map>
#include <set>

#include "suite/sitedrop/dialogs/overwrite_dialog.h"
#include "suite/sitedrop/journal/agreements.h"
#include "suite/sitedrop/journal/unfinished_uploads.h"
#include "suite/sitedrop/journal/upload_times.h"

// Who watches a transfer.
class CTransferWatcher {
 public:
  virtual void ShowFile(const CString& source, const CString& destination) = 0;
  virtual void AddBytes(ULONGLONG bytes) = 0;
  virtual void SkipBytes(ULONGLONG bytes) = 0;  // that needn't be moved
  virtual BOOL IsCancelled() = 0;

 protected:
  ~CTransferWatcher() = default;
};

// One run over a list of files. A file that is replaced stays whole until the new one is; a
// download that was cut off goes on where it stopped, as long as the server's file is the same.
class CFileTransfer {
 public:
  CFileTransfer(CFtpSite& site, CTransferWatcher& watcher, BOOL confirmOverwrite)
      : m_site(site),
        m_watcher(watcher),
        m_unfinished(site.m_values),
        m_agreements(site.m_values),
        m_uploadTimes(site.m_values),
        m_questions(confirmOverwrite) {}

  // Called now and then with the items that need no more work.
  std::function<void(const CFileDataList& items)> m_onDone;

  // True when all is there, but for what this computer's disks or the server don't take or give:
  // the user is told of all that together. The lists name folders before what is in them.
  [[nodiscard]] bool Download(const CFileDataList& items, const CString& remoteFolder,
                              const CString& localFolder);
  // `added`: by how much the site has grown.
  [[nodiscard]] bool Upload(const CFileDataList& items, const CString& localFolder,
                            const CString& remoteFolder, LONGLONG& added);
  // By the user, when asked whether to replace a file.
  bool IsGivenUp() const { return m_questions.IsGivenUp(); }
  // The server would say no another time, too.
  bool IsRefused() const { return m_bRefused; }

 private:
  // What is clear about a file is settled here, where questions can be asked; then the connection's
  // thread carries many of them without a pause.
  struct Errand {
    CFileData item;
    CString source, destination;  // as shown
    CString temporary = {};       // on the site; empty: none
    CString replaced = {};        // there, by the temporary one; empty: none
    std::function<DWORD(platform::FtpClient& client)> work = {};
    // Here again, while the next ones are under way.
    std::function<BOOL()> finish = [] { return TRUE; };
    std::function<void()> abandon = {};  // after it has failed
  };

  struct UploadedFile {
    CFileData item;
    CString place, remotePath;       // where it goes first, and for good
    std::optional<CFileData> there;  // that it replaces
    bool isLeftOut = false, isRefused = false, isOvertaken = false;
    bool IsRenamed() const { return place != remotePath; }
  };

  bool Fetch(const CFileDataList& items, const CString& remoteFolder, const CString& folder);
  bool IsBelowLeftOut(const CString& relative) const;
  void LeaveOut(const CFileData& item, const CString& relative);
  void TellLeftOut(UINT textId, std::vector<CString>& names);
  bool PlanDownload(const CFileData& item, const CString& shortPath, const CFileDataList& items,
                    const CString& shown);
  // `state`: of the file that the user has agreed to lose.
  [[nodiscard]] bool Replace(const CString& shortPath, const CString& state, const CString& part,
                             const CFileData& item);
  // By the server: the other files come all the same.
  void AllowRefusal(Errand& errand, const CString& part);
  bool PlanUpload(const CFileData& item, const CString& remotePath, BOOL isResumed,
                  const CString& shown);
  bool PlanOvertaken(const CString& shown);
  void NoteOutcome(const UploadedFile& upload);
  bool Plan(Errand errand);
  bool CarryPlanned();
  void NoteUploads(const std::vector<Errand>& errands);
  void TellDone();
  bool Fail(DWORD error, const Errand& errand);
  bool Refuse(UINT textId, const CString& name);
  void NoteRefusal();

  // On the connection's thread.
  DWORD Fetch(platform::FtpClient& client, const CFileData& item, const CString& part,
              ULONGLONG offset);
  DWORD Fetch(platform::FtpClient& client, const CFileData& item, std::string& content);
  DWORD Receive(platform::FtpClient& client, const CFileData& item, CFile& file, ULONGLONG offset);
  DWORD PutOrLeave(platform::FtpClient& client, UploadedFile& upload);
  DWORD Put(platform::FtpClient& client, UploadedFile& upload);
  [[nodiscard]] DWORD Send(platform::FtpClient& client, CFile& file, const CFileData& item,
                           const CString& place);
  void KeepTime(platform::FtpClient& client, CTime time, const CString& place,
                const CString& remotePath);
  DWORD Report(CFileException* exception, const CFileData& item);

  bool HasRoom(const CFileDataList& items, const CString& remoteFolder, const CString& localFolder);
  CFileDataList& ListSite(const CString& remotePath);
  bool MakeFolder(const CString& remotePath);
  const CFileData* FindOnSite(const CString& remotePath);
  bool IsStopped() { return m_watcher.IsCancelled() || m_site.IsCancelled() || isFtpAborted(); }

  CFtpSite& m_site;
  CTransferWatcher& m_watcher;
  CUnfinishedUploads m_unfinished;
  const CAgreements m_agreements;
  const CUploadTimes m_uploadTimes;
  CUploadTimes::Times m_sentTimes;            // since the last were kept
  std::vector<CString> m_leftOut, m_refused;  // by this computer, by the server
  COverwriteQuestions m_questions;
  const char* m_caption = "";  // of messages
  std::vector<Errand> m_errands;
  std::vector<std::pair<CFileData, CString>> m_overtaken;  // others were there first
  std::set<std::string> m_seen, m_newFolders;              // here, in small letters
  CFileDataList m_done;
  std::atomic<ULONGLONG> m_nMoved = 0;
  CString m_strFault;     // of this computer, that ended an errand
  LONGLONG m_nAdded = 0;  // to the site
  bool m_bRefused = false;
  bool m_bSeveral = false;             // go up; those that the server takes do so in any case
  std::atomic<BOOL> m_bSends = FALSE;  // something of the last file is there
  CString m_strLocalFolder;            // that was made last
  std::map<std::string, CFileDataList> m_foldersOnSite;  // with what this run adds
};
