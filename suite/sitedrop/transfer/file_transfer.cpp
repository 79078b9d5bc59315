#include "suite/sitedrop/transfer/file_transfer.h"

#include <atomic>
#include <optional>

#include "suite/basekit/basekit.h"
#include "suite/sitedrop/dialogs/overwrite_dialog.h"
#include "suite/sitedrop/items/path_parts.h"
#include "suite/sitedrop/resource.h"
#include "suite/skinframe/skinframe.h"

namespace {

constexpr std::size_t blockSize = 65536;

CString textOf(UINT id, const CString& value) {
  CString text;
  text.Format(CString(MAKEINTRESOURCE(static_cast<int>(id))), value.GetString());
  return text;
}

void showFileError(CFileException& exception, const char* caption) {
  char text[256] = "";
  exception.GetErrorMessage(text, sizeof text);
  EMessageBox(text, caption, MB_OK | MB_ICONEXCLAMATION);
}

// The unfinished file of a download; its name tells which version of the server's file it is of.
CString partNameOf(const CString& path, const CFileData& item) {
  CString name;
  name.Format("%s.%llx-%llx.part", path.GetString(),
              static_cast<unsigned long long>(item.m_time.GetTime()),
              static_cast<unsigned long long>(item.m_nSize));
  return name;
}

std::optional<ULONGLONG> sizeOf(const CString& path) {
  CFileStatus status;
  if (!CFile::GetStatus(path, status)) return std::nullopt;
  return static_cast<ULONGLONG>(status.m_size);
}

bool isSafePath(const CString& relative) {
  CStringArray parts;
  StringToStringArray(relative, parts, '/');
  return std::all_of(parts.begin(), parts.end(), IsSafeName);
}

}  // namespace

CFileTransfer::Answer CFileTransfer::AskToReplace(const CString& name) {
  if (m_bSkipAll) return skip;
  if (!m_bConfirm) return replace;
  switch (CPromptOverwriteDlg(textOf(IDS_OVERWRITE, name), "Warning").DoModal()) {
    case IDNO:
      return skip;
    case IDC_YES_TO_ALL:
      m_bConfirm = FALSE;
      return replace;
    case IDC_NO_TO_ALL:
      m_bSkipAll = TRUE;
      return skip;
    case IDYES:
      return replace;
    default:
      return cancel;
  }
}

// --- Download ---

BOOL CFileTransfer::HasRoom(const CFileDataList& items, const CString& localFolder) {
  LONGLONG freeSpace = -1;
  GetDiskSpace(static_cast<unsigned char>(localFolder[0]), nullptr, &freeSpace);
  const auto needed = static_cast<LONGLONG>(items.GetTotalSize());
  if (freeSpace < 0 || freeSpace * 1024 >= needed) return TRUE;
  CString neededText, freeText, text;
  FormatDiskSpaceString(neededText, needed);
  FormatDiskSpaceString(freeText, freeSpace * 1024);
  text.Format(CString(MAKEINTRESOURCE(IDS_DISK_FULL)), neededText.GetString(),
              freeText.GetString());
  EMessageBox(text, "Not Enough Disk Space", MB_OK | MB_ICONEXCLAMATION);
  return FALSE;
}

BOOL CFileTransfer::Download(const CFileDataList& items, const CString& remoteFolder,
                             const CString& localFolder) {
  if (!m_site.IsConnected() || !HasRoom(items, localFolder)) return FALSE;
  m_unfinished.CleanUp(m_site);
  const CString folder = WithSlash(localFolder, '\\');
  for (const CFileData& item : items) {
    if (IsStopped()) return FALSE;
    const CString relative =
        items.m_bKeepsFolders ? item.GetRelativePath(WithSlash(remoteFolder, '/')) : item.m_strName;
    if (!isSafePath(relative)) {
      EMessageBox(textOf(IDS_UNSAFE_NAME, relative), "Download Error", MB_OK | MB_ICONEXCLAMATION);
      continue;
    }
    CString localPath = folder + relative;
    localPath.Replace('/', '\\');
    if (item.m_bFolder) {
      if (!CreateDirectoryPath(localPath)) return FALSE;
    } else {
      m_watcher.ShowFile(relative, localFolder);
      if (DownloadFile(item, localPath) == stop) return FALSE;
    }
    if (m_onDone) m_onDone(item);
  }
  return TRUE;
}

CFileTransfer::Result CFileTransfer::DownloadFile(const CFileData& item, const CString& localPath) {
  const CString name = GetLastPathPart(localPath, '\\');
  m_site.m_strCurrentFile = item.m_strName;
  // Each look at the disk counts when there are thousands of small files.
  const DWORD attributes = GetFileAttributes(localPath);
  const BOOL isThere = attributes != INVALID_FILE_ATTRIBUTES;
  if (isThere && attributes & FILE_ATTRIBUTE_DIRECTORY) {
    EMessageBox(textOf(IDS_LOCAL_FOLDER_EXISTS, name), "Download Error",
                MB_OK | MB_ICONEXCLAMATION);
    return stop;
  }
  const CString part = partNameOf(localPath, item);
  const std::optional<ULONGLONG> begun = sizeOf(part);
  if (isThere && !begun) {  // else the user has said yes before the line broke
    const Answer answer = AskToReplace(name);
    if (answer == skip) m_watcher.SkipBytes(item.m_nSize);
    if (answer != replace) return answer == skip ? done : stop;
  }
  const CString folder = GetParentPath(localPath);
  if (std::exchange(m_strLocalFolder, folder) != folder) CreateDirectoryPath(folder);
  if (Fetch(item, part, begun.value_or(0)) == stop) {
    if (isThere && m_watcher.IsCancelled()) DeleteFile(part);  // the user keeps the old one
    return stop;
  }
  if (ReplaceFileWith(localPath, part)) return done;
  EMessageBox(textOf(IDS_CANNOT_WRITE, localPath), "Download Error", MB_OK | MB_ICONEXCLAMATION);
  return stop;
}

CFileTransfer::Result CFileTransfer::Fetch(const CFileData& item, const CString& part,
                                           ULONGLONG offset) {
  // Without a date the server's file may be another one by now.
  if (offset >= item.m_nSize || item.m_time.GetTime() == 0) offset = 0;
  try {
    CFile file(
        part, CFile::modeCreate | CFile::modeNoTruncate | CFile::modeWrite | CFile::shareExclusive);
    file.SetLength(offset);
    file.SeekToEnd();
    std::atomic<ULONGLONG> arrived = 0;
    std::atomic<BOOL> isDiskFull = FALSE;
    const std::string path = item.m_strPath.GetString();
    const auto write = [&](std::string_view block) {
      try {
        file.Write(block.data(), static_cast<UINT>(block.size()));
      } catch (CFileException*) {
        return !(isDiskFull = TRUE);
      } catch (...) {
        return !(isDiskFull = TRUE);
      }
      arrived += block.size();
      return true;
    };
    const auto report = [&] {
      m_watcher.AddBytes(arrived.exchange(0));
      return !m_watcher.IsCancelled();
    };
    const auto fetch = [&] {
      m_watcher.SkipBytes(offset);
      return m_site.Run(
          [&](platform::FtpClient& client) { return client.download(path, offset, write); },
          report);
    };
    DWORD error = fetch();
    // Some servers only send files from their beginning.
    if (error == ERROR_INTERNET_EXTENDED_ERROR && offset > 0 && file.GetLength() == offset) {
      offset = 0;
      file.SetLength(0);
      file.SeekToBegin();
      error = fetch();
    }
    report();
    if (isDiskFull) {
      EMessageBox(textOf(IDS_CANNOT_WRITE, part), "Download Error", MB_OK | MB_ICONEXCLAMATION);
      return stop;
    }
    if (error != 0) return m_site.Fail(error), stop;
    if (file.GetLength() < item.m_nSize && !item.m_bLink)  // the server lost a part
      return m_site.Fail(ERROR_INTERNET_CONNECTION_ABORTED), stop;
    if (item.m_time.GetTime() != 0) {
      CTime time = item.m_time;
      FileSetTime(file, time, fileTimeModified);
    }
    return done;
  } catch (CFileException* exception) {
    showFileError(*exception, "Download Error");
    exception->Delete();
    return stop;
  }
}

// --- Upload ---

BOOL CFileTransfer::Upload(const CFileDataList& items, const CString& localFolder,
                           const CString& remoteFolder, LONGLONG& added) {
  m_unfinished.CleanUp(m_site);
  const CString folder = WithSlash(remoteFolder, '/');
  for (const CFileData& item : items) {
    if (IsStopped()) return FALSE;
    CString relative =
        items.m_bKeepsFolders ? item.GetRelativePath(WithSlash(localFolder, '\\')) : item.m_strName;
    relative.Replace('\\', '/');
    if (item.m_bFolder) {
      // Some providers have made the folder of the pages themselves.
      if (!m_site.MakeFolder(folder + relative) && item.m_strName != "www") return FALSE;
    } else {
      m_watcher.ShowFile(localFolder, item.m_strName);
      if (UploadFile(item, folder + relative, added) == stop) return FALSE;
    }
    if (m_onDone) m_onDone(item);
  }
  return TRUE;
}

const CFileData* CFileTransfer::FindOnSite(const CString& remotePath) {
  const CString folder = WithSlash(GetParentPath(remotePath), '/'),
                name = GetLastPathPart(remotePath, '/');
  const auto [known, isNew] = m_foldersOnSite.try_emplace(folder.GetString());
  if (isNew) m_site.List(folder, known->second);
  for (const CFileData& item : known->second)
    if (item.m_strName == name) return &item;
  return nullptr;
}

// With the first number in front that no other file has.
CString CFileTransfer::FreeNameOnSite(const CString& remotePath) {
  const CString folder = WithSlash(GetParentPath(remotePath), '/'),
                name = GetLastPathPart(remotePath, '/');
  CString candidate;
  for (int number = 1; candidate.IsEmpty() || FindOnSite(candidate); ++number)
    candidate.Format("%s%d%s", folder.GetString(), number, name.GetString());
  return candidate;
}

CFileTransfer::Result CFileTransfer::UploadFile(const CFileData& item, const CString& remotePath,
                                                LONGLONG& added) {
  const CString name = GetLastPathPart(remotePath, '/');
  m_site.m_strCurrentFile = name;
  const CFileData* const there = FindOnSite(remotePath);
  if (there && there->m_bFolder) {
    EMessageBox(textOf(IDS_REMOTE_FOLDER_EXISTS, name), "Upload Error", MB_OK | MB_ICONEXCLAMATION);
    return stop;
  }
  if (there) {
    const Answer answer = AskToReplace(name);
    if (answer == skip) m_watcher.SkipBytes(item.m_nSize);
    if (answer != replace) return answer == skip ? done : stop;
  }
  const CString target = there ? FreeNameOnSite(remotePath) : remotePath;
  const std::string from = target.GetString(), to = remotePath.GetString();
  try {
    CFile file(item.m_strPath, CFile::modeRead | CFile::shareDenyWrite);
    const auto size = static_cast<LONGLONG>(file.GetLength());
    if (there) m_unfinished.Add(target, file.GetLength(), remotePath);
    if (const DWORD error = Send(target, file)) {
      m_site.Fail(error);
      // Nothing half remains on the server, if it can still be reached.
      const DWORD removal =
          m_site.RunQuietly([&](platform::FtpClient& client) { return client.removeFile(from); });
      if (there && removal == 0) m_unfinished.Remove(target);
      return stop;
    }
    if (there) {
      const DWORD error = m_site.Run([&](platform::FtpClient& client) {
        if (client.rename(from, to) == 0) return DWORD{0};
        client.removeFile(to);  // some servers replace nothing
        return client.rename(from, to);
      });
      if (error != 0) return m_site.Fail(error), stop;
      m_unfinished.Remove(target);
    }
    added += size - (there ? static_cast<LONGLONG>(there->m_nSize) : 0);
  } catch (CFileException* exception) {
    showFileError(*exception, "Upload Error");
    exception->Delete();
    return stop;
  }
  KeepTime(item, remotePath);
  return done;
}

DWORD CFileTransfer::Send(const CString& target, CFile& file) {
  std::atomic<ULONGLONG> sent = 0;
  const std::string path = target.GetString();
  const auto read = [&](std::string& block) {
    block.resize(blockSize);
    try {
      block.resize(file.Read(block.data(), blockSize));
    } catch (...) {
      return false;
    }
    sent += block.size();
    return true;
  };
  const auto report = [&] {
    m_watcher.AddBytes(sent.exchange(0));
    return !m_watcher.IsCancelled();
  };
  const DWORD error =
      m_site.Run([&](platform::FtpClient& client) { return client.upload(path, 0, read); }, report);
  report();
  return error;
}

// Both ends get the same time, so that a later synchronisation finds nothing to do.
void CFileTransfer::KeepTime(const CFileData& item, const CString& remotePath) {
  const std::string path = remotePath.GetString();
  std::int64_t time = item.m_time.GetTime();
  m_site.Run([&](platform::FtpClient& client) {
    if (client.setTime(path, time) == 0) return DWORD{0};
    return client.getTime(path, time);
  });
  if (time == item.m_time.GetTime()) return;
  try {
    CFile file(item.m_strPath, CFile::modeReadWrite);
    CTime onSite(time);
    FileSetTime(file, onSite, fileTimeModified);
  } catch (CFileException* exception) {
    exception->Delete();  // a file that can't be changed keeps its time
  }
}
