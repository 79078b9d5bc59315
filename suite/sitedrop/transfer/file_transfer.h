// Copying files between this computer and a site.
#pragma once

#include <map>

#include "suite/sitedrop/journal/unfinished_uploads.h"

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
        m_bConfirm(confirmOverwrite) {}

  // Called for each item that needs no more work.
  std::function<void(const CFileData& item)> m_onDone;

  // TRUE when all is there. The lists name folders before what is in them.
  BOOL Download(const CFileDataList& items, const CString& remoteFolder,
                const CString& localFolder);
  // `added`: by how much the site has grown.
  BOOL Upload(const CFileDataList& items, const CString& localFolder, const CString& remoteFolder,
              LONGLONG& added);

 private:
  enum Result { done, stop };
  enum Answer { replace, skip, cancel };

  Result DownloadFile(const CFileData& item, const CString& localPath);
  Result UploadFile(const CFileData& item, const CString& remotePath, LONGLONG& added);
  Result Fetch(const CFileData& item, const CString& part, ULONGLONG offset);
  DWORD Send(const CString& target, CFile& file);
  Answer AskToReplace(const CString& name);
  BOOL HasRoom(const CFileDataList& items, const CString& localFolder);
  const CFileData* FindOnSite(const CString& remotePath);
  CString FreeNameOnSite(const CString& remotePath);
  void KeepTime(const CFileData& item, const CString& remotePath);
  BOOL IsStopped() { return m_watcher.IsCancelled() || m_site.IsCancelled() || IsFtpAborted(); }

  CFtpSite& m_site;
  CTransferWatcher& m_watcher;
  const CUnfinishedUploads m_unfinished;
  BOOL m_bConfirm;
  BOOL m_bSkipAll = FALSE;
  CString m_strLocalFolder;                              // that was made last
  std::map<std::string, CFileDataList> m_foldersOnSite;  // as they were before
};
