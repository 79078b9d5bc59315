#include "suite/setup/stagerun/file_copier.h"

#include "suite/basekit/basekit.h"
#include "suite/setup/stagerun/file_questions.h"
#include "suite/setup/stagerun/install_texts.h"
#include "suite/setup/stagerun/logged_events.h"
#include "suite/setup/stagerun/resource.h"
#include "suite/setup/stagerun/stagerun.h"

// Whether the entry is meant for the Windows that runs here.
static bool IsForThisSystem(const CFileEntry& entry) {
  constexpr DWORD restrictions =
      CFileEntry::win9xOnly | CFileEntry::winNTOnly | CFileEntry::win9598Only |
      CFileEntry::winSEOnly | CFileEntry::winMEOnly | CFileEntry::win95Only | CFileEntry::win98Only;
  if (!(entry.GetFlags() & restrictions)) return true;
  DWORD system = 0;
  if (WindowsNT())
    system = CFileEntry::winNTOnly;
  else if (IsWindowsMe())
    system = CFileEntry::winMEOnly;
  else if (IsWindows98SE())
    system = CFileEntry::winSEOnly;
  else if (IsWindows98())
    system = CFileEntry::win98Only | CFileEntry::win9598Only;
  else if (IsAnyWindows95())
    system = CFileEntry::win95Only | CFileEntry::win9598Only;
  if (!WindowsNT()) system |= CFileEntry::win9xOnly;
  return (entry.GetFlags() & system) != 0;
}

FileCopier::FileCopier(const CopyRequest& request)
    : m_request(request),
      m_setup(*request.script->GetSetupData()),
      m_strTitle(request.script->GetTitle()),
      m_strLog(request.script->GetLogFile()),
      m_strSourceFolder(m_setup.GetSourceDir()) {
  std::vector<LoggedEvent> events;
  ReadLoggedEvents(m_strLog, events);
  for (const LoggedEvent& event : events) m_logged[event.text] |= event.code;
}

FileCopier::~FileCopier() {
  if (!m_pUpdate) return;
  FinishUpdate(m_pUpdate);
  DeleteUpdateObject(m_pUpdate);
}

int FileCopier::CopyFiles(CEntryList<CFileEntry>& files) {
  if (files.IsEmpty()) return copyNothing;
  for (POSITION position = files.GetHeadPosition(); position;)
    m_total += files.GetNext(position).GetSize();
  if (!HasRoom(files)) return copyFailed;
  if (!(m_request.mode & installWithoutProgress) && !ShowProgress()) return copyNothing;
  if (!OpenUpdateSession()) return copyNoUpdateFolder;

  const DWORD doneBefore = m_request.progress->FilesDone();
  const bool begun = m_request.progress->CopyBegun();
  DWORD number = 0;
  for (POSITION position = files.GetHeadPosition(); position; ++number) {
    const CFileEntry& entry = files.GetNext(position);
    if (!IsForThisSystem(entry)) continue;
    if (m_strDisk.IsEmpty()) m_strDisk = entry.GetDiskLabel();
    if (number < doneBefore) {
      m_counted += entry.GetSize();
      continue;
    }
    const int result = CopyEntry(entry, begun && number == doneBefore);
    if (result != copyDone) return result;
    m_request.progress->FileDone(number + 1);
  }
  return m_bNeedsRestart ? copyNeedsRestart : copyDone;
}

static LONGLONG SizeOf(const CString& file) {
  CFileStatus status;
  return CFile::GetStatus(file, status) ? static_cast<LONGLONG>(status.m_size) : 0;
}

static LONGLONG RoomFor(LONGLONG size) {
  constexpr LONGLONG cluster = 4096;
  return (size + cluster - 1) / cluster * cluster;
}

// A disk that is too small shall leave an earlier installation as it is, rather than with some
// files of each. The new file is there before the old one goes.
bool FileCopier::HasRoom(CEntryList<CFileEntry>& files) {
  constexpr LONGLONG roomForLog = 64 * 1024;
  struct Need {
    LONGLONG growth = 0;
    LONGLONG largest = 0;
  };
  std::map<CString, Need> drives;
  DWORD number = 0;
  for (POSITION position = files.GetHeadPosition(); position; ++number) {
    const CFileEntry& entry = files.GetNext(position);
    if (number < m_request.progress->FilesDone() || !IsForThisSystem(entry)) continue;
    const Place place = PlaceOf(entry);
    const LONGLONG size = entry.GetSize(), former = SizeOf(place.target);
    if (size == former && FileCompareTime(place.source, place.target, fileTimeModified) == 0)
      continue;
    Need& need = drives[place.target.Left(3)];
    need.growth += RoomFor(size) - RoomFor(former);
    need.largest = std::max(need.largest, RoomFor(size));
  }
  for (const auto& [drive, need] : drives) {
    ULARGE_INTEGER free{};
    if (!GetDiskFreeSpaceEx(drive, &free, nullptr, nullptr) ||
        static_cast<LONGLONG>(free.QuadPart) >= need.growth + need.largest + roomForLog)
      continue;
    Fail(IDS_COPY_ERROR, drive, ERROR_DISK_FULL);
    return false;
  }
  return true;
}

FileCopier::Place FileCopier::PlaceOf(const CFileEntry& entry) const {
  Place place;
  place.source = *entry.GetSourcePath() ? CString(entry.GetSourcePath()) : m_strSourceFolder;
  QvaPathAppend(place.source, entry.GetSourceFile());
  place.target = *entry.GetDestPath() ? CString(entry.GetDestPath()) : m_setup.GetUserDir();
  QvaPathAppend(place.target, *entry.GetDestFile() ? entry.GetDestFile() : entry.GetSourceFile());
  return place;
}

bool FileCopier::ShowProgress() {
  m_pWindow = std::make_unique<CCopyProgressDlg>(m_request.parent);
  if (!m_pWindow->Create()) return false;
  if (m_request.mode & installQuiet) return true;
  m_pWindow->SetWindowText(InstallTextOf(IDS_COPY_TITLE, m_strTitle));
  m_pWindow->ShowWindow(SW_SHOW);
  m_pWindow->PlayAnimation();
  m_pWindow->UpdateWindow();
  return true;
}

bool FileCopier::OpenUpdateSession() {
  CString folder = m_setup.GetInstallDir();
  if (folder.IsEmpty()) return true;
  const CString name = m_request.script->GetUniqueName();
  QvaPathAppend(folder, "Update");
  bool made = CreateDirectoryPath(folder, m_strLog);
  if (made) SetFileAttributes(folder, FILE_ATTRIBUTE_HIDDEN);
  CString channelFolder = folder;
  if (made && !name.IsEmpty())
    made = CreateDirectoryPath(QvaPathAppend(channelFolder, name), m_strLog);
  if (!made) {
    Fail(IDS_FOLDER_ERROR, channelFolder, static_cast<LONG>(GetLastError()));
    return false;
  }
  m_pUpdate = CreateUpdateObject();
  if (m_pUpdate) InitCD(m_request.update, m_pUpdate, folder, name, m_request.script->GetSubdir());
  return true;
}

// A copy that was broken off leaves a part under another name.
static void DeleteUnfinishedCopies(CString folder) {
  CFileFind find;
  QvaPathAppend(folder, "qva*.tmp");
  for (BOOL more = find.FindFile(folder); more;) {
    more = find.FindNextFile();
    DeleteFile(find.GetFilePath());
  }
}

int FileCopier::CopyEntry(const CFileEntry& entry, bool begun) {
  Place place = PlaceOf(entry);
  if (entry.IsOptional() && !FileExists(place.source)) {
    m_counted += entry.GetSize();
    return copyDone;
  }
  // An update whose installation was broken off has moved this file already.
  if (m_request.update && !FileExists(place.source) && FileExists(place.target))
    return Keep(entry, place);
  const CString folder = *entry.GetDestPath() ? CString(entry.GetDestPath()) : m_setup.GetUserDir();
  if ((!m_request.update || FileExists(place.source)) && !FindSource(entry, place))
    return copyCancelled;
  if (!CreateDirectoryPath(folder, m_strLog))
    return Fail(IDS_FOLDER_ERROR, folder, static_cast<LONG>(GetLastError()));

  if (m_cleanedFolders.insert(folder).second) DeleteUnfinishedCopies(folder);
  const Decision decision = begun ? Decision::copy : Decide(entry, place);
  if (decision == Decision::cancel) return copyCancelled;
  if (decision == Decision::keep) return Keep(entry, place);
  m_request.progress->BeginCopy();
  return Copy(entry, place);
}

// Asks for the disk of the entry, and for the file while it is missing.
bool FileCopier::FindSource(const CFileEntry& entry, Place& place) {
  bool asked = false;
  while (!FileExists(place.source) || m_strDisk != entry.GetDiskLabel()) {
    CWnd* owner = m_pWindow ? m_pWindow.get() : m_request.parent;
    if (m_pWindow) m_pWindow->StopAnimation();
    ::EMessageBox(owner, InstallText(IDS_INSERT_CD, entry.GetDiskLabel()),
                  InstallText(IDS_INSERT_CD_TITLE), MB_ICONERROR);
    asked = true;
    if (!FileExists(place.source)) {
      CString folder = place.source;
      PathCutFileName(folder);
      CLocateFileDlg dialog(
          owner, InstallText(IDS_FILE_NOT_FOUND, entry.GetSourceFile(), entry.GetDiskLabel()),
          folder, entry.GetSourceFile(), m_strTitle);
      if (dialog.DoModal() != IDOK) return false;
      place.source = dialog.GetFolder();
      if (!*entry.GetSourcePath()) m_strSourceFolder = place.source;
      QvaPathAppend(place.source, entry.GetSourceFile());
    }
    m_strDisk = entry.GetDiskLabel();
  }
  if (asked && m_pWindow && !(m_request.mode & installQuiet)) {
    m_pWindow->ShowWindow(SW_SHOW);
    m_pWindow->PlayAnimation();
  }
  return true;
}

FileCopier::Decision FileCopier::Decide(const CFileEntry& entry, const Place& place) {
  if (!FileExists(place.target) || entry.ForceCopy()) return Decision::copy;
  if (entry.DoNotReplace()) return Decision::keep;
  const int version = FileCompareVersion(place.source, place.target);
  const int time = FileCompareTime(place.source, place.target, fileTimeModified);
  if (version == 0 && time == 0) return Decision::keep;
  if (version > 0 || (version == 0 && time > 0)) return Decision::copy;

  // What is there is newer.
  if (entry.NoVersionPrompt() || m_bAlwaysKeep) return Decision::keep;
  if (m_bAlwaysReplace || (m_request.update && IsUndo(m_request.update))) return Decision::copy;
  if (m_request.mode & installKeepsNewer) {
    m_bAlwaysKeep = true;
    return Decision::keep;
  }
  return AskAboutNewer(place);
}

FileCopier::Decision FileCopier::AskAboutNewer(const Place& place) {
  CWnd* owner = m_pWindow ? m_pWindow.get() : m_request.parent;
  switch (CReplaceFileDlg(owner, place.source, place.target).DoModal()) {
    case IDC_YES_TO_ALL:
      m_bAlwaysReplace = true;
      return Decision::copy;
    case IDYES:
      return Decision::copy;
    case IDC_NO_TO_ALL:
      m_bAlwaysKeep = true;
      return Decision::keep;
    default:
      return Decision::keep;
  }
}

int FileCopier::Keep(const CFileEntry& entry, const Place& place) {
  if (entry.IsShared() && !m_request.update) {
    CountUse(place.target);
    Log(installEventFileIsShared, place.target);
  }
  m_counted += entry.GetSize();
  if (UserLeaves()) return copyCancelled;
  if (m_pWindow) m_pWindow->SetFiles(place.source, place.target, entry.IsCompressed() != 0);
  ShowPercent(0);
  AddToUpdate(entry, place);
  return copyDone;
}

int FileCopier::Copy(const CFileEntry& entry, const Place& place) {
  if (m_pWindow) m_pWindow->SetFiles(place.source, place.target, entry.IsCompressed() != 0);
  LONG error = 0;
  if (!entry.HasTokens())
    error = CopyWithProgress(place);
  else if (!CopyWithTokens(entry, place, error) && error == 0)
    error = ERROR_SHARING_VIOLATION;
  if (error == ERROR_SHARING_VIOLATION) return CopyToUsedFile(entry, place);
  if (error == ERROR_CANCELLED) return copyCancelled;
  if (error != 0) return Fail(IDS_COPY_ERROR, place.target, error);
  return Finish(entry, place, installEventFileCreated);
}

LONG FileCopier::CopyWithProgress(const Place& place) {
  const LONG error = FileCopyEx(place.source, place.target, OnCopied, this, 0);
  if (error == 0) SetFileAttributes(place.target, FILE_ATTRIBUTE_NORMAL);
  return error;
}

// It stays as old as the source: the next installation would take it for a newer one.
static LONG ReplaceTokens(const CString& file, CSetupData& setup) {
  CFileStatus status;
  const bool isKnown = CFile::GetStatus(file, status);
  const LONG error = ReplaceTokensInFile(file, *setup.GetTokens());
  if (error != 0 || !isKnown) return error;
  try {
    CFile::SetStatus(file, status);
  } catch (CFileException* exception) {
    exception->Delete();
  }
  return error;
}

// The file appears only with its tokens replaced. False with error 0: the old one is in use.
bool FileCopier::CopyWithTokens(const CFileEntry&, const Place& place, LONG& error) {
  const CString temporary = TemporaryBeside(place.target, "qva");
  error = temporary.IsEmpty() ? static_cast<LONG>(GetLastError())
                              : CopyWithProgress({place.source, temporary});
  if (error == 0) error = ReplaceTokens(temporary, m_setup);
  const bool placed = error == 0 && ReplaceFileWith(place.target, temporary);
  if (!placed && !temporary.IsEmpty()) DeleteFile(temporary);
  return placed;
}

CString FileCopier::TemporaryBeside(const CString& target, const char* prefix) {
  CString folder = target;
  PathCutFileName(folder);
  char name[MAX_PATH] = "";
  return GetTempFileName(folder, prefix, 0, name) ? CString(name) : CString();
}

// The new file waits beside the old one for the next start.
int FileCopier::CopyToUsedFile(const CFileEntry& entry, const Place& place) {
  const CString temporary = TemporaryBeside(place.target, "OH2");
  if (temporary.IsEmpty())
    return Fail(IDS_COPY_ERROR, place.target, static_cast<LONG>(GetLastError()));
  // An uninstallation before that start takes it away, and so the old file is what stays.
  Log(installEventFileCreated, temporary);
  LONG error = CopyWithProgress({place.source, temporary});
  if (error == 0 && entry.HasTokens()) error = ReplaceTokens(temporary, m_setup);
  if (error == 0 && !AddFileToWinInit(place.target, temporary, m_request.update != nullptr))
    error = ERROR_SHARING_VIOLATION;
  if (error != 0) {
    DeleteFile(temporary);
    return error == ERROR_CANCELLED ? copyCancelled : Fail(IDS_COPY_ERROR, place.target, error);
  }
  m_bNeedsRestart = true;
  OHTrace(1, "CopyFiles() - file in-use (%s), setting reboot flag\n", place.target.GetString());
  return Finish(entry, place, installEventFileCreated | installEventFileWasInUse);
}

int FileCopier::Finish(const CFileEntry& entry, const Place& place, DWORD event) {
  if (entry.IsShared()) event |= installEventFileIsShared;
  if (entry.IsCoreComponent()) event |= installEventCoreComponent;
  if (entry.IsShared() && !m_request.update) CountUse(place.target);
  Log(event, place.target);
  AddToUpdate(entry, place);
  if (m_request.update && !entry.IsChannelFile()) {
    CString source = place.source;
    source.MakeLower();
    if (source.Find(".cfg") < 0) DeleteFile(place.source);
  }
  return copyDone;
}

// An installation over an earlier one is no further user of the file.
void FileCopier::CountUse(const CString& target) {
  if (!(m_logged[target] & installEventFileIsShared)) m_request.progress->CountUse(target);
}

void FileCopier::Log(DWORD event, const CString& target) {
  if (m_strLog.IsEmpty() || (m_logged[target] & event) == event) return;
  LogInstallEvent(m_strLog, event, target);
  m_logged[target] |= event;
}

// Under the name that it has in the update channel, which may have folders of its own.
void FileCopier::AddToUpdate(const CFileEntry& entry, const Place& place) {
  if (!entry.IsIndexed()) return;
  CString files, folder = place.source, below = m_request.script->GetSubdir();
  m_setup.GetTokens()->Lookup("{FILES_DIR}", files);
  PathCutFileName(folder);
  if (folder.Left(files.GetLength()).CompareNoCase(files) == 0 && folder[files.GetLength()] == '\\')
    below = folder.Mid(files.GetLength() + 1);
  AddFile(place.target, place.source, m_request.update, m_pUpdate, below);
}

int FileCopier::Fail(UINT textId, const CString& path, LONG error) {
  ShowSystemError(m_pWindow ? m_pWindow.get() : m_request.parent, textId, path, error);
  return copyFailed;
}

void FileCopier::ShowPercent(DWORD doneOfFile) {
  if (m_pWindow && m_total > 0)
    m_pWindow->SetPosition(
        static_cast<int>(std::min((m_counted + doneOfFile) * 100 / m_total, LONGLONG{100})));
}

bool FileCopier::UserLeaves() {
  return m_pWindow && m_pWindow->IsCancelled() && ExitMessageBox(m_pWindow.get(), m_strTitle);
}

DWORD CALLBACK FileCopier::OnCopied(DWORD done, DWORD size, void* context) {
  FileCopier& copier = *static_cast<FileCopier*>(context);
  if (!copier.m_pWindow) return 0;
  if (copier.UserLeaves()) return fileCopyCancel;
  copier.ShowPercent(done);
  if (done == size) copier.m_counted += size;
  return 0;
}
