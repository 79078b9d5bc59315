/*
 * Copies lists of files between this computer and an FTP site in two steps. Planning looks at what
 * lies at the destination, asks the user where needed and makes an errand of a file.
 * `CarryPlanned` then has the connection do the errands' `work`, while their `finish` runs on the
 * calling side in the order of planning. Data goes to a part file or a temporary name first and
 * gets its final name last, except for new files that guests upload. Both sides share the errands,
 * the count of moved bytes and the text of a local fault.
 */
#include "suite/sitedrop/transfer/file_transfer.h"

#include <optional>

#include "platform/kernel/files/origin.h"
#include "suite/basekit/basekit.h"
#include "suite/sitedrop/items/path_parts.h"
#include "suite/sitedrop/resource.h"
#include "suite/skinframe/skinframe.h"

namespace {

constexpr std::size_t blockSize = 65536;
constexpr std::size_t mostPlanned = 500;
constexpr ULONGLONG smallFile = 65536;
constexpr std::size_t mostInMemory = 16 * 1024 * 1024;  // of one that has grown meanwhile

std::string inSmallLetters(CString path) {
  path.MakeLower();
  return path.GetString();
}

CString textOf(UINT id, const CString& value) {
  CString text;
  text.Format(CString(MAKEINTRESOURCE(static_cast<int>(id))), value.GetString());
  return text;
}

std::optional<ULONGLONG> sizeOf(const CString& path) {
  CFileStatus status;
  if (!CFile::GetStatus(path, status)) return std::nullopt;
  return static_cast<ULONGLONG>(status.m_size);
}

// A transfer that was killed may have finished files that the journal still names.
bool isSameFile(const CString& path, const CFileData& item) {
  CFileStatus status;
  return CFile::GetStatus(path, status) && static_cast<ULONGLONG>(status.m_size) == item.m_nSize &&
         status.m_mtime == item.m_time;
}

bool isSameFile(const CFileData& remote, const CFileData& item) {
  // A listing may give times only roughly, so ours may be later by less than `m_nPrecision`
  // seconds. With a precision of 60 and 12:00:00 listed, 12:00:59 here is the same file and
  // 12:01:00 is another.
  const std::int64_t later = item.m_time.GetTime() - remote.m_time.GetTime();
  return remote.m_nSize == item.m_nSize && later >= 0 && later < remote.m_nPrecision;
}

CFileData fileHere(const CString& path) {
  CFileData file(GetLastPathPart(path, '\\'), FALSE, path, 0);
  CFileStatus status;
  if (!CFile::GetStatus(longPath(path), status)) return file;
  file.m_nSize = static_cast<ULONGLONG>(status.m_size);
  file.m_time = status.m_mtime;
  return file;
}

bool saveFile(const CString& path, const std::string& content, CTime time) {
  try {
    CFile file(path, CFile::modeCreate | CFile::modeWrite | CFile::shareExclusive);
    file.Write(content.data(), static_cast<UINT>(content.size()));
    if (time.GetTime() != 0) FileSetTime(file, time, fileTimeModified);
    return true;
  } catch (CFileException* exception) {
    exception->Delete();
    return false;
  }
}

// Null when that can't be done.
std::unique_ptr<CFile> openToRead(const CString& path) {
  try {
    return std::make_unique<CFile>(longPath(path), CFile::modeRead | CFile::shareDenyWrite);
  } catch (CFileException* exception) {
    exception->Delete();
    return nullptr;
  }
}

// The server keeps this file to itself, or doesn't take it; the next one may pass.
bool isRefused(DWORD error, const platform::FtpClient& client) {
  const std::string& reply = client.reply();
  return error == ERROR_INTERNET_EXTENDED_ERROR && client.isOpen() &&
         (reply.starts_with("550") || reply.starts_with("450") || reply.starts_with("553"));
}

// Another computer may have put a file there since the folder was read.
bool isAsBefore(platform::FtpClient& client, const std::string& path,
                const std::optional<CFileData>& before) {
  platform::FtpEntry now;
  if (client.getEntry(path, now) != 0) return true;  // nothing can be lost
  // There is a file now. If none was known before, it is somebody else's; a link passes unchecked,
  // since its listed size and time needn't be those of what it points to.
  if (!before || before->m_bLink) return before.has_value();
  const std::int64_t later = now.time - before->m_time.GetTime();
  // Times are compared within the listing's precision. Where the listed time is in doubt, or the
  // server tells none, the size alone decides.
  const bool isSameTime = later >= 0 && later < before->m_nPrecision;
  return now.size == before->m_nSize && (isSameTime || before->m_nDoubt != 0 || now.time == 0);
}

// Of what has come: the server may have a newer file by now than the one that it had listed.
CTime timeOfReceived(platform::FtpClient& client, const CFileData& item, ULONGLONG size) {
  platform::FtpEntry now;
  // The server is asked only when more came than was listed. With 100 bytes listed and 120
  // received, its present time is taken if it now reports 120 as well; at 130 the file has changed
  // again and the listed time stays.
  const bool isNewer = size > item.m_nSize && !item.m_bLink && item.m_time.GetTime() != 0 &&
                       client.getEntry(item.m_strPath.GetString(), now) == 0 && now.time != 0;
  return isNewer && now.size == size ? CTime(now.time) : item.m_time;
}

bool isSafePath(const CString& relative) {
  CStringArray parts;
  StringToStringArray(relative, parts, '/');
  return std::all_of(parts.begin(), parts.end(), isSafeName);
}

}  // namespace

void CFileTransfer::NoteRefusal() {
  if (m_site.IsConnected() && m_site.GetReply().starts_with("5")) m_bRefused = true;
}

bool CFileTransfer::Refuse(UINT textId, const CString& name) {
  EMessageBox(textOf(textId, name), m_caption, MB_OK | MB_ICONEXCLAMATION);
  return false;
}

// --- Errands ---

bool CFileTransfer::Plan(Errand errand) {
  // The 499th errand only waits; the 500th sends off the whole batch. False means that the run has
  // to end, not just that this errand failed.
  m_errands.push_back(std::move(errand));
  return m_errands.size() < mostPlanned || CarryPlanned();
}

void CFileTransfer::TellDone() {
  if (m_onDone && !m_done.IsEmpty()) m_onDone(m_done);
  m_done = {};
}

bool CFileTransfer::CarryPlanned() {
  const std::vector<Errand> errands = std::exchange(m_errands, {});
  std::atomic<std::size_t> current = 0;
  // `told` counts the errands whose `finish` has succeeded and never passes `current`. `shown`
  // starts behind the last index, so that even errand 0 is new to the watcher.
  std::size_t told = 0, shown = errands.size();
  bool isFinished = true;
  const auto report = [&] {
    // Runs beside the work, so it takes one reading of `current` and stays below it. With
    // `current` at 3 and `told` at 1 it finishes errands 1 and 2. A failing `finish` leaves `told`
    // at its errand, which names the file in the message below.
    const std::size_t now = current;
    while (told < now && (isFinished = errands[told].finish())) m_done.Add(errands[told++].item);
    TellDone();
    if (now < errands.size() && std::exchange(shown, now) != now)
      m_watcher.ShowFile(errands[now].source, errands[now].destination);
    m_watcher.AddBytes(m_nMoved.exchange(0));
    return isFinished && !m_watcher.IsCancelled();
  };
  const auto carry = [&](platform::FtpClient& client) {
    // An error returns before `current` is raised, so it keeps pointing at the errand that failed,
    // for `Fail` and for the journal below.
    for (; current < errands.size(); ++current)
      if (const DWORD error = errands[current].work(client)) return error;
    return DWORD{0};
  };
  // Also needed without errands: it passes on items that were skipped or only needed a folder.
  report();
  const bool starts = !errands.empty() && !IsStopped();
  // The temporary names must be in the journal before the first byte goes up; if the program dies,
  // the `CleanUp` at the start of a later run can still learn of them.
  if (starts) NoteUploads(errands);
  const DWORD error = starts ? m_site.Run(carry, report) : 0;
  if (starts) report();
  if (!isFinished) return Refuse(IDS_CANNOT_WRITE, errands[told].item.m_strName);
  if (error != 0) Fail(error, errands[current]);
  m_uploadTimes.Add(std::exchange(m_sentTimes, {}));
  CRegistryTransaction change;
  // Errands behind the failed one never started and those before it are done, so their names can
  // go. The failed one's entry stays here, as its half file may still lie on the site.
  for (const Errand& errand : errands) {
    const bool isLeft = error != 0 && &errand == &errands[current];
    if (isLeft || errand.temporary.IsEmpty()) continue;
    m_unfinished.Remove(errand.temporary);
  }
  change.commitIfPossible();
  return error == 0 && !IsStopped();
}

void CFileTransfer::NoteUploads(const std::vector<Errand>& errands) {
  CRegistryTransaction change;
  for (const Errand& errand : errands)
    if (!errand.temporary.IsEmpty()) m_unfinished.Add(errand.temporary, errand.replaced);
  change.commitIfPossible();
}

bool CFileTransfer::Fail(DWORD error, const Errand& errand) {
  if (error == ERROR_INTERNET_EXTENDED_ERROR) NoteRefusal();
  m_site.m_strCurrentFile = GetLastPathPart(errand.item.m_strPath, '/');
  const std::string reply = m_site.GetReply();
  const CString folder = GetParentPath(errand.temporary);
  const bool isFolderGone = error == ERROR_INTERNET_EXTENDED_ERROR && !errand.temporary.IsEmpty() &&
                            m_site.IsConnected() && !m_site.EnterFolder(folder);
  if (isFolderGone) {
    EMessageBox(textOf(IDS_FOLDER_GONE, folder), m_caption, MB_OK | MB_ICONQUESTION);
  } else if (m_strFault.IsEmpty()) {
    // A transfer never ends in silence.
    const bool isReset = error == ERROR_INTERNET_CONNECTION_RESET;
    m_site.Fail(isReset ? DWORD{ERROR_INTERNET_CONNECTION_ABORTED} : error, reply);
  } else {
    EMessageBox(std::exchange(m_strFault, CString()), m_caption, MB_OK | MB_ICONEXCLAMATION);
  }
  errand.abandon();
  return false;
}

DWORD CFileTransfer::Report(CFileException* exception, const CFileData& item) {
  char text[512] = "";
  exception->GetErrorMessage(text, sizeof text);
  // This runs on the connection's thread, where no messages are shown; the text waits in
  // `m_strFault` until `Fail` shows it.
  m_strFault = text;
  m_strFault.Replace(exception->m_strFileName, item.m_strName);  // nobody knows its part
  exception->Delete();
  return ERROR_INTERNET_OPERATION_CANCELLED;
}

// --- Download ---

bool CFileTransfer::HasRoom(const CFileDataList& items, const CString& remoteFolder,
                            const CString& localFolder) {
  LONGLONG freeSpace = -1;
  GetDiskSpace(static_cast<unsigned char>(localFolder[0]), nullptr, &freeSpace);
  auto needed = static_cast<LONGLONG>(items.GetTotalSize());
  if (freeSpace < 0 || freeSpace * 1024 >= needed) return true;
  for (const CFileData& item : items) {  // some of it may lie there already
    if (item.m_bFolder) continue;
    const CString path = longPath(localFolder + pathForDisk(items.PlaceBelow(item, remoteFolder)));
    // Needs are in bytes, free space in units of 1024. With 10 MB to fetch, 8 MB free and a part
    // file of 3 MB, only 7 MB are still needed and there is room.
    if (const auto begun = sizeOf(partPathOf(path, item))) needed -= static_cast<LONGLONG>(*begun);
    if (items.m_bResumed && isSameFile(path, item)) needed -= static_cast<LONGLONG>(item.m_nSize);
  }
  if (freeSpace * 1024 >= needed) return true;
  CString neededText, freeText, text;
  FormatDiskSpaceString(neededText, needed);
  FormatDiskSpaceString(freeText, freeSpace * 1024);
  text.Format(CString(MAKEINTRESOURCE(IDS_DISK_FULL)), neededText.GetString(),
              freeText.GetString());
  EMessageBox(text, "Not Enough Disk Space", MB_OK | MB_ICONEXCLAMATION);
  return false;
}

bool CFileTransfer::Download(const CFileDataList& items, const CString& remoteFolder,
                             const CString& localFolder) {
  m_caption = "Download Error";
  const CString folder = withSlash(localFolder, '\\');
  if (!m_site.IsConnected() || !HasRoom(items, remoteFolder, folder)) return false;
  m_unfinished.CleanUp(m_site);
  m_leftOut = items.m_hidden;
  const bool isDone = Fetch(items, remoteFolder, folder);
  TellLeftOut(IDS_UNSAFE_NAMES, m_leftOut);
  TellLeftOut(IDS_SERVER_CANNOT_READ, m_refused);
  return isDone;
}

bool CFileTransfer::IsBelowLeftOut(const CString& relative) const {
  // Looking at the last name is enough while a folder's contents follow it directly in the list.
  // The slash matters: with `a/b` left out, `a/b/c.txt` is below it and `a/bc.txt` isn't.
  return !m_leftOut.empty() && relative.Find(m_leftOut.back() + "/") == 0;
}

// A folder that is left out is told without what is in it.
void CFileTransfer::LeaveOut(const CFileData& item, const CString& relative) {
  if (!IsBelowLeftOut(relative)) m_leftOut.push_back(relative);
  m_watcher.SkipBytes(item.m_nSize);
  m_done.Add(item);
}

void CFileTransfer::TellLeftOut(UINT textId, std::vector<CString>& names) {
  if (!names.empty()) Refuse(textId, linesFor(std::exchange(names, {})));
}

bool CFileTransfer::Fetch(const CFileDataList& items, const CString& remoteFolder,
                          const CString& folder) {
  for (const CFileData& item : items) {
    const CString relative = items.PlaceBelow(item, remoteFolder);
    const CString localPath = folder + pathForDisk(relative);
    // The limit holds for folders only; a file's own path may be longer, since it is opened
    // through `longPath`.
    const int length = (item.m_bFolder ? localPath : GetParentPath(localPath)).GetLength();
    // Some servers have a file and a folder whose names differ in letter case only.
    const bool isTaken = item.m_bFolder && FileExists(localPath);
    if (IsBelowLeftOut(relative) || !isSafePath(relative) || length >= MAX_PATH || isTaken) {
      LeaveOut(item, relative);
      continue;
    }
    if (!item.m_bFolder) {
      if (!PlanDownload(item, localPath, items, relative)) return false;
      continue;
    }
    // Noted before the folder is made: nothing is in it yet, so `PlanDownload` saves the look at
    // the disk for its files.
    if (GetFileAttributes(localPath) == INVALID_FILE_ATTRIBUTES)
      m_newFolders.insert(inSmallLetters(localPath));
    if (!CreateDirectoryPath(localPath)) return Refuse(IDS_CANNOT_WRITE, item.m_strName);
    m_done.Add(item);
  }
  return CarryPlanned();
}

bool CFileTransfer::PlanDownload(const CFileData& item, const CString& shortPath,
                                 const CFileDataList& items, const CString& shown) {
  const CString name = GetLastPathPart(shortPath, '\\'), folder = GetParentPath(shortPath);
  const CString localPath = longPath(shortPath);
  // Names that differ only in letter case meet in one file here. The first, say `Readme`, must be
  // on the disk before `README` is compared with it and the user is asked.
  const bool comesTwice = !m_seen.insert(inSmallLetters(localPath)).second;
  if (comesTwice && !CarryPlanned()) return false;
  // Each look at the disk counts when there are thousands of small files.
  const bool mayBeThere = comesTwice || !m_newFolders.contains(inSmallLetters(folder));
  const DWORD attributes = mayBeThere ? GetFileAttributes(localPath) : INVALID_FILE_ATTRIBUTES;
  const bool isThere = attributes != INVALID_FILE_ATTRIBUTES;
  if (isThere && attributes & FILE_ATTRIBUTE_DIRECTORY)
    return CarryPlanned() && Refuse(IDS_LOCAL_FOLDER_EXISTS, name);
  const CString part = partPathOf(localPath, item);
  const std::optional<ULONGLONG> begun = mayBeThere ? sizeOf(part) : std::nullopt;
  const CString state = isThere ? CAgreements::StateOf(localPath) : CString();
  // Before the line broke the user may have said yes to the same file.
  if (isThere && !(begun && m_agreements.Has(shortPath, state))) {
    const bool isDone = (items.m_bResumed || item.m_toReplace) && isSameFile(localPath, item);
    const CFileData present = fileHere(shortPath);
    if (!isDone && m_questions.WillAsk(item, present) && !CarryPlanned()) return false;
    const auto answer = isDone ? COverwriteQuestions::skip : m_questions.Ask(item, present);
    if (answer == COverwriteQuestions::cancel) return false;
    if (answer == COverwriteQuestions::skip) {
      if (begun) DeleteFile(part);
      m_watcher.SkipBytes(item.m_nSize);
      m_done.Add(item);
      return true;
    }
  }
  if (std::exchange(m_strLocalFolder, folder) != folder) CreateDirectoryPath(folder);
  // Without a date the server's file may be another one by now.
  const ULONGLONG present = begun.value_or(0);
  // A part of 300 bytes of a file of 1000 goes on at 300; one of 1200 can't be the beginning of
  // it, so the download starts again at 0.
  const ULONGLONG offset = present <= item.m_nSize && item.m_time.GetTime() != 0 ? present : 0;
  m_watcher.SkipBytes(offset);
  Errand errand{.item = item, .source = shown, .destination = folder};
  const auto putInPlace = [=, this] {
    // The mark is set on the part, before the file gets its final name. `MoveFile` fails if
    // something has taken that name since the planning, and so overwrites nothing.
    platform::markFileFromOutside(part.GetString());
    return isThere ? Replace(shortPath, state, part, item) : MoveFile(part, localPath);
  };
  errand.abandon = [=, this] {
    // After any other failure the part stays, for a later run to go on with.
    if (isThere && m_watcher.IsCancelled()) DeleteFile(part);  // the old one is kept
  };
  if (item.m_nSize <= smallFile && offset == 0 && !item.m_bLink) {
    // The next one comes while this one is written.
    const auto content = std::make_shared<std::string>();
    const auto time = std::make_shared<CTime>();
    errand.work = [=, this](platform::FtpClient& client) {
      const DWORD error = Fetch(client, item, *content);
      *time = error == 0 ? timeOfReceived(client, item, content->size()) : CTime();
      return error;
    };
    errand.finish = [=] { return saveFile(part, *content, *time) && putInPlace(); };
  } else {
    // Kept until the file is in place: a large download may break off, and the next run then finds
    // the user's yes and doesn't ask again.
    if (isThere) m_agreements.Add(shortPath, state);
    errand.work = [=, this](platform::FtpClient& client) {
      return Fetch(client, item, part, offset);
    };
    errand.finish = [=, this] {
      if (isThere) m_agreements.Remove(shortPath);
      return putInPlace();
    };
  }
  // Comes last, because it wraps the `work` and `finish` set above.
  AllowRefusal(errand, part);
  return Plan(std::move(errand));
}

// The download may have taken an hour, in which the user worked on.
bool CFileTransfer::Replace(const CString& shortPath, const CString& state, const CString& part,
                            const CFileData& item) {
  const CString path = longPath(shortPath);
  const CString now = CAgreements::StateOf(path);
  // If the old file was changed since the planning, the user is asked anew. Any answer but
  // replacing drops the part and keeps the file as it is now; the errand still counts as finished
  // once the part is deleted.
  const bool isChanged = !now.IsEmpty() && now != state;
  if (isChanged &&
      COverwriteQuestions(TRUE).Ask(item, fileHere(shortPath)) != COverwriteQuestions::replace)
    return DeleteFile(part);
  return replaceFileWith(path, part);
}

void CFileTransfer::AllowRefusal(Errand& errand, const CString& part) {
  const auto isLeftOut = std::make_shared<bool>(false);
  // A refusal becomes 0, so that the batch goes on; the shared flag tells `finish` to note the
  // file instead of putting it in place.
  errand.work = [isLeftOut, work = errand.work](platform::FtpClient& client) {
    const DWORD error = work(client);
    *isLeftOut = isRefused(error, client);
    return *isLeftOut ? 0 : error;
  };
  errand.finish = [=, this, name = errand.source, size = errand.item.m_nSize,
                   finish = errand.finish] {
    if (!*isLeftOut) return finish();
    DeleteFile(part);
    m_watcher.SkipBytes(size);
    m_refused.push_back(name);
    return TRUE;
  };
}

DWORD CFileTransfer::Fetch(platform::FtpClient& client, const CFileData& item,
                           std::string& content) {
  const auto keep = [&](std::string_view block) {
    content += block;
    m_nMoved += block.size();
    return content.size() <= mostInMemory;
  };
  const DWORD error = client.download(item.m_strPath.GetString(), 0, keep);
  // An end without an error isn't proof: 700 bytes of 1000 listed count as a broken connection.
  const bool isCut = content.size() < item.m_nSize;
  return error == 0 && isCut ? DWORD{ERROR_INTERNET_CONNECTION_ABORTED} : error;
}

DWORD CFileTransfer::Fetch(platform::FtpClient& client, const CFileData& item, const CString& part,
                           ULONGLONG offset) {
  const bool isWhole = offset > 0 && offset == item.m_nSize;  // it only lacks its name
  try {
    // `modeNoTruncate` keeps what an earlier run brought. The file is closed when the block ends,
    // before `finish` moves it to its final name.
    CFile file(
        part, CFile::modeCreate | CFile::modeNoTruncate | CFile::modeWrite | CFile::shareExclusive);
    if (const DWORD error = isWhole ? 0 : Receive(client, item, file, offset)) return error;
    CTime time = timeOfReceived(client, item, file.GetLength());
    if (time.GetTime() != 0) FileSetTime(file, time, fileTimeModified);
  } catch (CFileException* exception) {
    return Report(exception, item);
  }
  return 0;
}

DWORD CFileTransfer::Receive(platform::FtpClient& client, const CFileData& item, CFile& file,
                             ULONGLONG offset) {
  const auto write = [&](std::string_view block) {
    try {
      file.Write(block.data(), static_cast<UINT>(block.size()));
    } catch (CFileException* exception) {
      exception->Delete();
      m_strFault = textOf(IDS_CANNOT_WRITE, item.m_strName);
      return false;
    }
    m_nMoved += block.size();
    return true;
  };
  const auto fetch = [&](ULONGLONG from) {
    // Cuts off whatever lies behind the starting point, so that a second try from 0 doesn't keep
    // bytes of the first.
    file.SetLength(from);
    file.SeekToEnd();
    return client.download(item.m_strPath.GetString(), from, write);
  };
  // Nor may a new file's end come behind an old one's beginning.
  if (offset > 0 && !isAsBefore(client, item.m_strPath.GetString(), item)) offset = 0;
  DWORD error = fetch(offset);
  // Some servers only send files from their beginning.
  if (error == ERROR_INTERNET_EXTENDED_ERROR && offset > 0 && file.GetLength() == offset)
    error = fetch(0);
  const bool isCut = file.GetLength() < item.m_nSize && !item.m_bLink;  // the server lost a part
  return error == 0 && isCut ? DWORD{ERROR_INTERNET_CONNECTION_ABORTED} : error;
}

// --- Upload ---

bool CFileTransfer::Upload(const CFileDataList& items, const CString& localFolder,
                           const CString& remoteFolder, LONGLONG& added) {
  m_caption = "Upload Error";
  m_bSeveral = items.GetSize() > 1;
  m_unfinished.CleanUp(m_site);
  const CString folder = withSlash(remoteFolder, '/');
  // A lambda, so that each early end still comes to the messages below and to `added`, which must
  // count what was put up before a failure.
  const bool isDone = [&] {
    for (const CFileData& item : items) {
      const CString relative =
          pathForSite(items.m_bKeepsFolders ? item.GetRelativePath(withSlash(localFolder, '\\'))
                                            : item.m_strName);
      if (!item.m_bFolder) {
        if (!PlanUpload(item, folder + relative, items.m_bResumed, localFolder)) return false;
        continue;
      }
      // Some providers have made the folder of the pages themselves.
      if (IsStopped() || (!MakeFolder(folder + relative) && item.m_strName != "www")) return false;
      m_done.Add(item);
    }
    // Which files were overtaken is known only after their `finish` has run, so the first call
    // must come before `PlanOvertaken`; the second carries what that has planned.
    return CarryPlanned() && PlanOvertaken(localFolder) && CarryPlanned();
  }();
  TellLeftOut(IDS_CANNOT_READ, m_leftOut);
  TellLeftOut(IDS_SERVER_REFUSES, m_refused);
  added += m_nAdded;
  return isDone;
}

CFileDataList& CFileTransfer::ListSite(const CString& remotePath) {
  const CString folder = withSlash(GetParentPath(remotePath), '/');
  // A folder is listed on first use only; later files of it are looked up in this copy. The key
  // ends in a slash, and other places that use the map have to keep to that.
  const auto [known, isNew] = m_foldersOnSite.try_emplace(folder.GetString());
  if (isNew) m_site.List(folder, known->second);
  return known->second;
}

const CFileData* CFileTransfer::FindOnSite(const CString& remotePath) {
  const CString name = GetLastPathPart(remotePath, '/');
  for (const CFileData& item : ListSite(remotePath))
    if (item.m_strName == name) return &item;
  return nullptr;
}

bool CFileTransfer::MakeFolder(const CString& remotePath) {
  const CFileData* const there = FindOnSite(remotePath);
  if (there && there->m_bFolder) return true;
  BOOL isNew = FALSE;
  if (!m_site.MakeFolder(remotePath, &isNew)) return NoteRefusal(), false;
  // A new folder is empty, so an empty list is entered and the server needn't be asked for it.
  if (isNew) m_foldersOnSite.try_emplace(withSlash(remotePath, '/').GetString());
  return true;
}

// Somebody else has put files up under these names while ours were on their way.
bool CFileTransfer::PlanOvertaken(const CString& shown) {
  // Taken out first, as planning again may bring new entries. The old listings all go before the
  // first file is planned; dropped one by one, they could take along entries that `PlanUpload` has
  // just added.
  const auto overtaken = std::exchange(m_overtaken, {});
  for (const auto& [item, remotePath] : overtaken)
    m_foldersOnSite.erase(withSlash(GetParentPath(remotePath), '/').GetString());
  return std::ranges::all_of(overtaken, [&](const auto& each) {
    return PlanUpload(each.first, each.second, FALSE, shown);
  });
}

bool CFileTransfer::PlanUpload(const CFileData& item, const CString& remotePath, BOOL isResumed,
                               const CString& shown) {
  const CString name = GetLastPathPart(remotePath, '/');
  const CFileData* const found = FindOnSite(remotePath);
  // A copy: `found` points into a list that may change, while the errand needs the file's size and
  // time until it has run.
  const std::optional<CFileData> there = found ? std::optional(*found) : std::nullopt;
  if (there && there->m_bFolder) {
    m_bRefused = true;
    return CarryPlanned() && Refuse(IDS_REMOTE_FOLDER_EXISTS, name);
  }
  if (there) {
    const bool isDone = (isResumed || item.m_toReplace) && isSameFile(*there, item);
    if (!isDone && m_questions.WillAsk(item, *there) && !CarryPlanned()) return false;
    const auto answer = isDone ? COverwriteQuestions::skip : m_questions.Ask(item, *there);
    if (answer == COverwriteQuestions::cancel) return false;
    if (answer == COverwriteQuestions::skip) {
      m_watcher.SkipBytes(item.m_nSize);
      m_done.Add(item);
      return true;
    }
  } else {
    CFileData coming(name, FALSE, remotePath, item.m_nSize);
    coming.m_nDoubt = 24 * 60 * 60;  // its time isn't known before it is there
    // Entered before it is there, so that a second file with the same name in this run is seen as
    // replacing the first.
    ListSite(remotePath).Add(std::move(coming));
  }
  // Most servers let guests bring files, but not rename them.
  const bool isRenamed = there || !m_site.m_values.anonymous;
  // Shared, because `work` sets the flags that `finish` reads. A guest's new file goes straight to
  // its final name, and `IsRenamed` is then false.
  const auto upload = std::make_shared<UploadedFile>(
      UploadedFile{item, isRenamed ? newUploadPath(remotePath) : remotePath, remotePath, there});
  Errand errand{.item = item, .source = shown, .destination = item.m_strName};
  if (isRenamed) errand.temporary = upload->place;
  if (there) errand.replaced = remotePath;
  errand.work = [=, this](platform::FtpClient& client) { return PutOrLeave(client, *upload); };
  // True even for a file that was refused, left out or overtaken: the batch goes on, and `Upload`
  // deals with those at its end.
  errand.finish = [=, this] { return NoteOutcome(*upload), TRUE; };
  // Nothing half remains on the server, if it can still be reached.
  errand.abandon = [=, this] {
    // Without a temporary name the file is removed only if some of it was read for sending; before
    // that, nothing under the name is ours.
    if (isRenamed)
      m_unfinished.CleanUp(m_site, upload->place, there ? remotePath : CString());
    else if (m_bSends)
      m_site.RunQuietly(
          [&](platform::FtpClient& client) { return client.removeFile(remotePath.GetString()); });
  };
  return Plan(std::move(errand));
}

void CFileTransfer::NoteOutcome(const UploadedFile& upload) {
  const CFileData& item = upload.item;
  if (upload.isLeftOut) LeaveOut(item, item.m_strPath);
  if (upload.isRefused) m_refused.push_back(item.m_strPath);
  if (!upload.isOvertaken) return;
  m_overtaken.emplace_back(item, upload.remotePath);
  m_overtaken.back().first.m_toReplace =
      upload.there ? FileState{upload.there->m_nSize, upload.there->m_time.GetTime()} : FileState();
}

DWORD CFileTransfer::PutOrLeave(platform::FtpClient& client, UploadedFile& upload) {
  const DWORD error = Put(client, upload);
  // The order counts: the reply is judged before `enterFolder` gets a new one. If the folder can't
  // be entered, its other files would fail too, so the error stands and ends the batch, as it does
  // for a single file.
  upload.isRefused = m_bSeveral && upload.IsRenamed() && isRefused(error, client) &&
                     client.enterFolder(GetParentPath(upload.place).GetString()) == 0;
  if (!upload.isRefused) return error;
  client.removeFile(upload.place.GetString());
  return 0;
}

DWORD CFileTransfer::Put(platform::FtpClient& client, UploadedFile& upload) {
  // Cleared for each file, or `abandon` could remove a file on the strength of the one before.
  m_bSends = FALSE;
  const std::unique_ptr<CFile> file = openToRead(upload.item.m_strPath);
  upload.isLeftOut = !file;
  if (!file) return 0;
  if (const DWORD error = Send(client, *file, upload.item, upload.place)) return error;
  CTime time = upload.item.m_time;  // the person may have worked on since it was listed
  FileGetTime(*file, time, fileTimeModified);
  KeepTime(client, time, upload.place, upload.remotePath);
  const std::string from = upload.place.GetString(), to = upload.remotePath.GetString();
  // Checked as late as possible, right before the renaming. If the file was overtaken, its kept
  // time goes as well, since this upload never gets the final name.
  upload.isOvertaken = upload.IsRenamed() && !isAsBefore(client, to, upload.there);
  if (upload.isOvertaken) {
    m_sentTimes.erase(to);
    return client.removeFile(from);
  }
  if (const DWORD error = upload.IsRenamed() ? putUploadInPlace(client, from, to) : 0) return error;
  // A file of 500 bytes in place of one of 300 adds 200; the sum may fall below 0.
  m_nAdded += static_cast<LONGLONG>(file->GetLength());
  if (upload.there) m_nAdded -= static_cast<LONGLONG>(upload.there->m_nSize);
  return 0;
}

DWORD CFileTransfer::Send(platform::FtpClient& client, CFile& file, const CFileData& item,
                          const CString& place) {
  const auto read = [&](std::string& block) {
    block.resize(blockSize);
    try {
      // A file of 150000 bytes gives blocks of 65536, 65536 and 18928 bytes; at its end the block
      // is left empty.
      block.resize(file.Read(block.data(), blockSize));
    } catch (CFileException* exception) {
      return Report(exception, item) == 0;
    }
    m_nMoved += block.size();
    m_bSends = TRUE;
    return true;
  };
  return client.upload(place.GetString(), 0, read);
}

// The site's file gets the time of the one here, before others find it under its name. Where that
// can't be done both times are kept in mind, so that a later synchronisation finds nothing to do.
void CFileTransfer::KeepTime(platform::FtpClient& client, CTime time, const CString& place,
                             const CString& remotePath) {
  const std::string path = place.GetString();
  client.learnZoneFrom(path);
  const std::int64_t here = time.GetTime();
  std::int64_t there = 0;
  // Both times are kept only if the server won't set ours but can tell its own. They go under the
  // final name, as the temporary one is gone after the renaming.
  if (client.setTime(path, here) != 0 && client.getTime(path, there) == 0)
    m_sentTimes[remotePath.GetString()] = {here, there};
}
