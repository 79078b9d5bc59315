// An FTP site: where it is, who logs in, and everything that is done there.
#pragma once

#include <atomic>
#include <functional>

#include "platform/internet/ftp_client.h"
#include "suite/sitedrop/engine/site_thread.h"
#include "suite/sitedrop/items/file_data.h"

struct FtpSiteValues {
  CString name;
  CString description;
  CString server;       // may end with ":port"
  CString startFolder;  // empty: where the server begins
  CString userName;
  CString password;
  BOOL anonymous = TRUE;
  BOOL savePassword = TRUE;

  bool operator==(const FtpSiteValues&) const = default;
};

// All calls wait for the server while the calling thread's windows stay alive; one at a time. A
// call that comes in between (from one of those windows) fails. Errors are shown unless the user
// has stopped the work.
class CFtpSite {
 public:
  enum ConnectResult { notConnected = 0, connected = 1, loginRefused = 2 };

  CFtpSite() = default;
  explicit CFtpSite(const FtpSiteValues& values) : m_values(values) {}
  CFtpSite(const CFtpSite&) = delete;
  CFtpSite& operator=(const CFtpSite&) = delete;

  ConnectResult Connect();
  bool IsConnected() const { return m_client.isOpen(); }
  // Whether the server still answers; if not, connects again.
  bool EnsureConnected();
  void Close() { m_client.close(); }
  bool IsWorking() const { return m_bWorking; }

  // From any thread: ends what is at work.
  void Cancel();
  BOOL IsCancelled() const { return m_bCancel; }
  void ClearCancel();

  bool GetFolder(CString& folder);  // with "/" at its end
  bool EnterFolder(const CString& folder);
  // Links that lead to folders count as such. False: the server didn't list it.
  bool List(const CString& folder, CFileDataList& items) { return TryToList(folder, items) == 0; }
  DWORD TryToList(const CString& folder, CFileDataList& items);  // the same, with the reason
  bool ListOrTell(const CString& folder, CFileDataList& items);  // the user, why not
  // All below a folder, without unfinished uploads; links aren't followed. The user is told of
  // folders that the server keeps closed. False when something else can't be listed.
  bool CollectTree(const CString& folder, CFileDataList& items);
  // Files whose names match a pattern with "*" and "?".
  void FindFiles(const CString& folder, const CString& pattern, BOOL subfolders,
                 CFileDataList& found);

  // True also when it is there.
  bool MakeFolder(const CString& path, BOOL* isNew = nullptr);
  [[nodiscard]] bool Rename(const CString& from, const CString& to);
  // All of them, folders with their content, links only themselves. Stops at the first that stays.
  [[nodiscard]] bool DeleteItems(const CFileDataList& items);
  [[nodiscard]] bool MoveItems(const CString& folder, const CFileDataList& items);

  FtpSiteValues m_values;
  CString m_strFirstFolder;     // that was shown, with "/" at its end
  CString m_strCurrentFile;     // that messages name
  BOOL m_bMakesFolder = FALSE;  // the current one is to be a folder

  // For transfers: runs `work` with the connection on a thread of its own; meanwhile `report` is
  // called now and then, and FALSE from it ends the work.
  using Work = std::function<DWORD(platform::FtpClient& client)>;
  DWORD Run(const Work& work, const std::function<BOOL()>& report = {});
  // The same without a report; connects anew when the line broke or the user stopped the work.
  DWORD RunQuietly(const Work& work);
  bool Fail(DWORD error) { return Fail(error, GetReply()); }  // shows it
  bool Fail(DWORD error, const std::string& reply);           // with what the server said then
  const std::string& GetReply() const { return m_client.reply(); }

 private:
  DWORD Open();
  bool Do(const Work& work);
  [[nodiscard]] bool DeleteFolder(const CString& path);
  bool CollectTree(const CString& folder, CFileDataList& items, std::vector<CString>& closed);

  platform::FtpClient m_client;
  std::atomic<BOOL> m_bCancel = FALSE;
  BOOL m_bWorking = FALSE;
  CSiteThread m_thread;
};

// Set while the whole component gives up its work: no message is shown any more.
void setFtpAbort(BOOL abort);
BOOL isFtpAborted();
