/*
 * Carries out the operations of an FTP site on a worker thread while the calling thread keeps its
 * windows alive. Everything goes through Run, which takes one piece of work at a time and turns
 * away calls that arrive during the wait. Do adds a message on failure; methods that call Run
 * directly leave that to their callers. Cancel stops the client and leaves m_bCancel set until
 * ClearCancel, which Open calls before it connects. The folder methods are recursive and limited
 * in depth.
 */
#include "suite/sitedrop/engine/ftp_site.h"

#include "platform/desktop/objects.h"
#include "suite/basekit/basekit.h"
#include "suite/sitedrop/dialogs/overwrite_dialog.h"
#include "suite/sitedrop/engine/ftp_errors.h"
#include "suite/sitedrop/items/path_parts.h"
#include "suite/sitedrop/items/wildcard.h"
#include "suite/sitedrop/resource.h"
#include "suite/skinframe/skinframe.h"

namespace {

constexpr DWORD reportTime = 50;
constexpr int deepestFolder = 64;

// One flag for all sites, whereas m_bCancel belongs to a single one.
std::atomic<BOOL> isAborted = FALSE;

std::string bytesOf(const CString& text) { return text.GetString(); }

// Some sites have folders that hold themselves.
bool isTooDeep(const CString& folder) {
  // Counts the slashes of the whole path: 64 still pass, 65 are too many. This ends the recursion
  // in a folder that contains itself.
  return std::ranges::count(folder.view(), '/') > deepestFolder;
}

}  // namespace

void setFtpAbort(BOOL abort) { isAborted = abort; }
BOOL isFtpAborted() { return isAborted; }

// --- Work ---

DWORD CFtpSite::Run(const Work& work, const std::function<BOOL()>& report) {
  if (m_bWorking) return ERROR_INTERNET_REQUEST_PENDING;
  m_bWorking = TRUE;
  DWORD result = 0;
  // The work refers to variables of this call, so Run must not return before the event is set, not
  // even after a cancel.
  const HANDLE done = m_thread.Start([&] { result = work(m_client); });
  // Each time-out is a chance to look at the abort flag and to ask `report`. After Cancel the loop
  // goes on until the stopped client lets the work return.
  while (MsgWaitAndDispatchSingle(done, reportTime) == WAIT_TIMEOUT) {
    if (isFtpAborted() || (report && !report())) Cancel();
  }
  m_bWorking = FALSE;
  return result;
}

void CFtpSite::Cancel() {
  m_bCancel = TRUE;
  m_client.stop();
}

void CFtpSite::ClearCancel() {
  m_bCancel = FALSE;
  m_client.resume();
}

bool CFtpSite::Fail(DWORD error, const std::string& reply) {
  if (!m_bCancel && !isFtpAborted()) ReportInternetError(error, reply.c_str(), this);
  // Emptied only after the message has used it, so that a later error doesn't name this file.
  m_strCurrentFile.Empty();
  return false;
}

bool CFtpSite::Do(const Work& work) {
  const DWORD error = Run(work);
  return error == 0 || Fail(error);
}

// --- Connection ---

DWORD CFtpSite::Open() {
  // An earlier cancel must be lifted first, else Fail would keep silent about the errors of the
  // new connection.
  ClearCancel();
  // Copied before the work begins, so that a change of m_values during the wait doesn't reach the
  // worker thread.
  const std::string server = bytesOf(m_values.server),
                    user = m_values.anonymous ? "" : bytesOf(m_values.userName),
                    password = bytesOf(m_values.password);
  return Run([&](platform::FtpClient& client) { return client.open(server, user, password); });
}

CFtpSite::ConnectResult CFtpSite::Connect() {
  if (m_values.server.IsEmpty()) return notConnected;
  const DWORD error = Open();
  // A refused login is returned without a message. Other errors are shown by Fail.
  if (error == ERROR_INTERNET_INCORRECT_USER_NAME || error == ERROR_INTERNET_INCORRECT_PASSWORD)
    return loginRefused;
  if (error != 0) return Fail(error), notConnected;
  return connected;
}

bool CFtpSite::EnsureConnected() {
  if (m_bCancel) ClearCancel();
  std::string folder;
  // The folder isn't used; asking for it only proves that the server still answers.
  if (IsConnected() &&
      Run([&](platform::FtpClient& client) { return client.getFolder(folder); }) == 0)
    return true;
  return Connect() == connected;
}

DWORD CFtpSite::RunQuietly(const Work& work) {
  if (IsConnected() && !m_bCancel) {
    const DWORD error = Run(work);
    // An error with the line still open is the server's answer and is returned. If the line broke,
    // the work runs a second time from its beginning, so it must bear being repeated.
    if (error == 0 || IsConnected()) return error;
  }
  const DWORD error = Open();
  return error == 0 ? Run(work) : error;
}

// --- Folders ---

bool CFtpSite::GetFolder(CString& folder) {
  std::string path;
  if (!Do([&](platform::FtpClient& client) { return client.getFolder(path); })) return false;
  folder = withSlash(path.c_str(), '/');
  return true;
}

bool CFtpSite::EnterFolder(const CString& folder) {
  return Run([&](platform::FtpClient& client) { return client.enterFolder(bytesOf(folder)); }) == 0;
}

DWORD CFtpSite::TryToList(const CString& folder, CFileDataList& items) {
  std::vector<platform::FtpEntry> entries;
  const DWORD error = Run([&](platform::FtpClient& client) {
    if (const DWORD refused = client.enterFolder(bytesOf(folder))) return refused;
    if (const DWORD failed = client.list(entries)) return failed;
    for (auto& entry : entries) {
      if (!entry.isLink) continue;
      // Whether a link leads to a folder is found out by entering it. This moves the server's
      // current folder, so later calls can't rely on being in `folder`.
      entry.isFolder = client.enterFolder(bytesOf(withSlash(folder, '/')) + entry.name) == 0;
    }
    return DWORD{0};
  });
  for (const auto& entry : entries) items.Add(CFileData(entry, folder));
  return error;
}

bool CFtpSite::ListOrTell(const CString& folder, CFileDataList& items) {
  const DWORD error = TryToList(folder, items);
  m_strCurrentFile = folder;
  return error == 0 || Fail(error);
}

bool CFtpSite::CollectTree(const CString& folder, CFileDataList& items) {
  std::vector<CString> closed;
  if (!CollectTree(folder, items, closed)) return false;
  CString text;
  text.Format(CString(MAKEINTRESOURCE(IDS_CLOSED_FOLDERS)), linesFor(closed).GetString());
  if (!closed.empty()) EMessageBox(text, "Error", MB_OK | MB_ICONEXCLAMATION);
  return true;
}

bool CFtpSite::CollectTree(const CString& folder, CFileDataList& items,
                           std::vector<CString>& closed) {
  if (isTooDeep(folder)) {
    CString text;
    text.Format(CString(MAKEINTRESOURCE(IDS_TOO_DEEP)), GetLastPathPart(folder, '/').GetString());
    EMessageBox(text, "Error", MB_OK | MB_ICONEXCLAMATION);
    return false;
  }
  CFileDataList here;
  const DWORD error = TryToList(folder, here);
  // Here the server refused just this folder, so it is noted and the walk goes on. This also holds
  // for the topmost folder: the result is then true with no items. Other errors end the whole
  // walk.
  if (error == ERROR_INTERNET_EXTENDED_ERROR && IsConnected()) {
    closed.push_back(folder);
    return true;
  }
  if (error != 0) return Fail(error);
  for (const CFileData& item : here) {
    if (isUpload(item.m_strName)) continue;
    // A folder stands in the list ahead of its content.
    items.Add(item);
    if (item.m_bFolder && !item.m_bLink && !CollectTree(item.m_strPath, items, closed))
      return false;
  }
  return true;
}

void CFtpSite::FindFiles(const CString& folder, const CString& pattern, BOOL subfolders,
                         CFileDataList& found) {
  CFileDataList here;
  // Folders that are too deep or can't be listed are passed over without a message, so the result
  // may be incomplete.
  if (m_bCancel || isTooDeep(folder) || !List(folder, here)) return;
  for (const CFileData& item : here)
    if (!item.m_bFolder && matchesPattern(item.m_strName, pattern)) found.Add(item);
  for (const CFileData& item : here)
    if (subfolders && item.m_bFolder && !item.m_bLink)
      FindFiles(item.m_strPath, pattern, TRUE, found);
}

// --- Changes ---

bool CFtpSite::MakeFolder(const CString& path, BOOL* isNew) {
  // A folder that can be entered is there already. `isNew` then keeps the caller's value, which
  // must therefore be set before the call.
  if (EnterFolder(path)) return true;
  m_strCurrentFile = GetLastPathPart(path, '/');
  // Changes how reportReply reads a 550, so it is set only around this one request.
  m_bMakesFolder = TRUE;
  const BOOL done =
      Do([&](platform::FtpClient& client) { return client.makeFolder(bytesOf(path)); });
  m_bMakesFolder = FALSE;
  if (isNew) *isNew = done;
  return done;
}

bool CFtpSite::Rename(const CString& from, const CString& to) {
  m_strCurrentFile = GetLastPathPart(to, '/');
  return Do([&](platform::FtpClient& client) { return client.rename(bytesOf(from), bytesOf(to)); });
}

// Removes the content first, since a server commonly refuses to remove a folder that isn't empty.
// A failure on the way stops it, and what was removed before stays removed.
bool CFtpSite::DeleteFolder(const CString& path) {
  CFileDataList items;
  if (isTooDeep(path) || !List(path, items)) return false;
  for (const CFileData& item : items) {
    if (m_bCancel) return false;
    const BOOL gone = item.m_bFolder && !item.m_bLink
                          ? DeleteFolder(item.m_strPath)
                          : Run([&](platform::FtpClient& client) {
                              return client.removeFile(bytesOf(item.m_strPath));
                            }) == 0;
    if (!gone) return false;
  }
  return Run([&](platform::FtpClient& client) {
           client.enterFolder("/");  // some servers keep the folder that one is in
           return client.removeFolder(bytesOf(path));
         }) == 0;
}

bool CFtpSite::DeleteItems(const CFileDataList& items) {
  for (const CFileData& item : items) {
    // A protected item isn't even tried, and ends the loop just like one that the server refuses.
    const BOOL gone =
        !item.m_bProtected &&
        (item.m_bFolder && !item.m_bLink ? DeleteFolder(item.m_strPath)
                                         : Run([&](platform::FtpClient& client) {
                                             return client.removeFile(bytesOf(item.m_strPath));
                                           }) == 0);
    if (gone) continue;
    if (!m_bCancel && !isFtpAborted())
      EMessageBox(item.m_strName + " could not be removed.\nPermission denied", "Permission Denied",
                  MB_OK | MB_ICONEXCLAMATION);
    return false;
  }
  return true;
}

bool CFtpSite::MoveItems(const CString& folder, const CFileDataList& items) {
  CFileDataList there;
  if (!ListOrTell(folder, there)) return false;
  COverwriteQuestions questions(TRUE);
  for (const CFileData& item : items) {
    const CString target = withSlash(folder, '/') + item.m_strName;
    // Only a file of the same name leads to a question. With a folder of that name the server
    // decides about the renaming.
    const auto taken = std::ranges::find_if(there, [&](const CFileData& each) {
      return each.m_strName == item.m_strName && !each.m_bFolder;
    });
    // The item is in this folder already and would be renamed to itself.
    if (target == item.m_strPath) continue;
    const auto answer =
        taken != there.end() ? questions.Ask(item, *taken) : COverwriteQuestions::replace;
    if (answer == COverwriteQuestions::cancel) return false;
    // Any answer but cancel and replace skips the item. After a cancel or a failure the items
    // already moved stay in their new place.
    if (answer == COverwriteQuestions::replace && !Rename(item.m_strPath, target)) return false;
  }
  return true;
}
