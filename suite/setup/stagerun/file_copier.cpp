/*
 * Copies a script's files in two passes, so that an earlier installation stays whole until the new
 * files are at hand. CopyFiles checks the room, opens the window and the update session, and lets
 * Prepare find each source and write a copy beside its target. What replaces nothing is settled at
 * once; copies that replace a file collect in m_arrivals and go in after the last chance to
 * cancel. PutInPlace logs a file before moving it in, and m_logged keeps both passes from logging
 * it twice. FileCopyEx reports to OnCopied, which moves the bar and asks about cancelling.
 */
#include "suite/setup/stagerun/file_copier.h"

#include <set>

#include "platform/kernel/files/drafts.h"
#include "platform/kernel/files/origin.h"
#include "platform/kernel/files/pending_renames.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/files/folders.h"
#include "suite/setup/stagerun/file_questions.h"
#include "suite/setup/stagerun/install_texts.h"
#include "suite/setup/stagerun/logged_events.h"
#include "suite/setup/stagerun/resource.h"
#include "suite/setup/stagerun/shared_uses.h"
#include "suite/setup/stagerun/stagerun.h"

// Whether the entry is meant for the Windows that runs here.
static bool isForThisSystem(const CFileEntry& entry) {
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
  // One common bit is enough. On Windows 98 an entry marked win9598Only or win9xOnly passes; on
  // Windows Me, of these two, only win9xOnly does.
  return (entry.GetFlags() & system) != 0;
}

// An entry without a folder goes to the user's folder, and one without a target name keeps the
// name of its source.
static CString targetOf(const CFileEntry& entry, CSetupData& setup) {
  CString target = *entry.GetDestPath() ? CString(entry.GetDestPath()) : setup.GetUserDir();
  return QvaPathAppend(target, *entry.GetDestFile() ? entry.GetDestFile() : entry.GetSourceFile());
}

static CString folderOf(CString path) {
  PathCutFileName(path);
  return path;
}

void deleteUnfinishedCopies(CSetupCfg& script) {
  CEntryList<CFileEntry> files;
  script.GetSetupFiles(files);
  std::set<CString> folders;
  for (POSITION position = files.GetHeadPosition(); position;)
    folders.insert(folderOf(targetOf(files.GetNext(position), *script.GetSetupData())));
  for (const CString& folder : folders) platform::removeAbandonedDrafts(folder.GetString());
}

FileCopier::FileCopier(const CopyRequest& request)
    : m_request(request),
      m_setup(*request.script->GetSetupData()),
      m_strTitle(request.script->GetTitle()),
      m_strLog(request.script->GetLogFile()),
      m_strSourceFolder(m_setup.GetSourceDir()) {
  // One file can have several lines in the log. Their codes are joined, so that Log and PutInPlace
  // see at once all that earlier runs noted about it.
  std::vector<LoggedEvent> events;
  readLoggedEvents(m_strLog, events);
  for (const LoggedEvent& event : events) m_logged[event.text] |= event.code;
}

// The session is finished here rather than in CopyFiles, so that it is also closed after an error
// or a cancelled run.
FileCopier::~FileCopier() {
  forgetLastUse();
  if (!m_pUpdate) return;
  FinishUpdate(m_pUpdate);
  DeleteUpdateObject(m_pUpdate);
}

int FileCopier::CopyFiles(CEntryList<CFileEntry>& files) {
  if (files.IsEmpty()) return copyNothing;
  for (POSITION position = files.GetHeadPosition(); position;)
    m_total += files.GetNext(position).GetSize();
  // Before HasRoom, so that what a killed run left behind doesn't take up the room that is
  // measured.
  deleteUnfinishedCopies(*m_request.script);
  if (!HasRoom(files)) return copyFailed;
  if (!(m_request.mode & installWithoutProgress) && !ShowProgress()) return copyNothing;
  if (!OpenUpdateSession()) return copyNoUpdateFolder;

  for (POSITION position = files.GetHeadPosition(); position;) {
    const CFileEntry& entry = files.GetNext(position);
    if (!isForThisSystem(entry)) continue;
    // The disk of the first entry counts as inserted. FindSource asks for one only when a later
    // label differs or a file is missing.
    if (m_strDisk.IsEmpty()) m_strDisk = entry.GetDiskLabel();
    if (const int result = Prepare(entry); result != copyDone) return result;
  }
  // The last chance to leave. After this, files of the earlier installation are replaced one by
  // one, and PutInPlace doesn't look at Cancel.
  if (UserLeaves()) return copyCancelled;
  for (Arrival& arrival : m_arrivals)
    if (const int result = PutInPlace(arrival); result != copyDone) return result;
  return m_bNeedsRestart ? copyNeedsRestart : copyDone;
}

// --- Before anything changes ---

static LONGLONG sizeOf(const CFileEntry& entry, const CString& source) {
  // The script's size stands in for a source that isn't there yet. A compressed source is smaller
  // than what comes out of it, so the larger number counts: 400 KB on the disk and 1000 KB in the
  // script make 1000 KB.
  CFileStatus status;
  const LONGLONG told = entry.GetSize();
  if (!CFile::GetStatus(source, status)) return told;
  const auto size = static_cast<LONGLONG>(status.m_size);
  return entry.IsCompressed() ? std::max(told, size) : size;
}

// Whether the drives can take the new files while the old ones are still there.
bool FileCopier::HasRoom(CEntryList<CFileEntry>& files) {
  constexpr LONGLONG cluster = 4096, roomForLog = 64 * 1024;
  std::map<CString, LONGLONG> needed;
  for (POSITION position = files.GetHeadPosition(); position;) {
    const CFileEntry& entry = files.GetNext(position);
    const Place place = PlaceOf(entry);
    // A forecast of IsWanted that asks nothing. A newer file that the user may yet decide to keep
    // is counted as if it were replaced, so the estimate errs towards more room.
    const bool stays = FileExists(place.target) && !entry.ForceCopy() &&
                       (entry.DoNotReplace() ||
                        FileCompareTime(place.source, place.target, fileTimeModified) == 0);
    if (stays || !isForThisSystem(entry)) continue;
    // Summed for each drive, such as "C:\", in whole clusters: 1 byte takes 4096, 4097 bytes take
    // 8192. The size of the old file isn't subtracted, because it is still there while its copy is
    // made.
    needed[place.target.Left(3)] += (sizeOf(entry, place.source) + cluster - 1) / cluster * cluster;
  }
  for (const auto& [drive, bytes] : needed) {
    ULARGE_INTEGER free{};
    if (!GetDiskFreeSpaceEx(drive, &free, nullptr, nullptr) ||
        static_cast<LONGLONG>(free.QuadPart) >= bytes + roomForLog)
      continue;
    // It may be a disk that takes nothing at all.
    const basekit::ReplacementFile probe(drive + "probe");
    // A probe without a path couldn't be made, and the last error tells why. If it has one, the
    // drive does take files and is merely too full.
    Fail(IDS_COPY_ERROR, drive,
         *probe.path() ? LONG{ERROR_DISK_FULL} : static_cast<LONG>(GetLastError()));
    return false;
  }
  return true;
}

bool FileCopier::ShowProgress() {
  m_pWindow = std::make_unique<CCopyProgressDlg>(m_request.parent);
  if (!m_pWindow->Create()) return false;
  // A quiet run has the window too, but it isn't shown here; it still dispatches messages and owns
  // the questions. Only installWithoutProgress leaves m_pWindow null, so its users must check for
  // that.
  if (m_request.mode & installQuiet) return true;
  m_pWindow->SetWindowText(installTextOf(IDS_COPY_TITLE, m_strTitle));
  m_pWindow->ShowWindow(SW_SHOW);
  m_pWindow->PlayAnimation();
  m_pWindow->UpdateWindow();
  return true;
}

bool FileCopier::OpenUpdateSession() {
  CString folder = m_setup.GetInstallDir();
  // Without an install folder there is no update session: m_pUpdate stays null and the copying
  // goes on.
  if (folder.IsEmpty()) return true;
  const CString name = m_request.script->GetUniqueName();
  QvaPathAppend(folder, "Update");
  bool made = CreateDirectoryPath(folder, m_strLog);
  if (made) SetFileAttributes(folder, FILE_ATTRIBUTE_HIDDEN);
  CString channelFolder = folder;
  if (made && !name.IsEmpty())
    made = CreateDirectoryPath(QvaPathAppend(channelFolder, name), m_strLog);
  if (!made) {
    // channelFolder is the folder that failed: still "Update" itself if that couldn't be made,
    // otherwise the one below it.
    Fail(IDS_FOLDER_ERROR, channelFolder, static_cast<LONG>(GetLastError()));
    return false;
  }
  platform::withdrawDeletion(channelFolder.GetString());
  m_pUpdate = CreateUpdateObject();
  if (m_pUpdate) InitCD(m_request.update, m_pUpdate, folder, name, m_request.script->GetSubdir());
  return true;
}

// Entries without a path of their own share m_strSourceFolder, so a folder that the user picks for
// one of them in FindSource holds for the following ones too.
FileCopier::Place FileCopier::PlaceOf(const CFileEntry& entry) const {
  CString source = *entry.GetSourcePath() ? CString(entry.GetSourcePath()) : m_strSourceFolder;
  return {QvaPathAppend(source, entry.GetSourceFile()), targetOf(entry, m_setup)};
}

int FileCopier::Prepare(const CFileEntry& entry) {
  Arrival arrival{&entry, PlaceOf(entry), nullptr};
  Place& place = arrival.place;
  if (entry.IsOptional() && !FileExists(place.source)) {
    // Skipped files count as done as well, or the bar would lag behind by their size.
    m_counted += entry.GetSize();
    return copyDone;
  }
  // An update whose installation was broken off has moved this file already.
  const bool wasMoved = m_request.update && !FileExists(place.source) && FileExists(place.target);
  if (!wasMoved) {
    // An update doesn't ask for a missing source; MakeCopy reports it instead. Otherwise
    // FindSource is called even when the file exists, because it also watches for a change of
    // disk.
    if ((!m_request.update || FileExists(place.source)) && !FindSource(entry, place))
      return copyCancelled;
    const CString folder = folderOf(place.target);
    if (!CreateDirectoryPath(folder, m_strLog))
      return Fail(IDS_FOLDER_ERROR, folder, static_cast<LONG>(GetLastError()));
  }
  if (m_pWindow) m_pWindow->SetFiles(place.source, place.target, entry.IsCompressed() != 0);
  int result = copyDone;
  if (!wasMoved && IsWanted(entry, place)) {
    result = MakeCopy(entry, arrival);
  } else {
    // OnCopied doesn't run for a file that stays, so its size is counted and Cancel is looked at
    // here.
    m_counted += entry.GetSize();
    ShowPercent(0);
    if (UserLeaves()) result = copyCancelled;
  }
  if (result != copyDone) return result;
  // Neither a file that stays nor one for an empty place can harm the earlier installation, so
  // both are settled now. The rest wait, each arrival owning its copy.
  if (!arrival.copy || !FileExists(place.target)) return PutInPlace(arrival);
  m_arrivals.push_back(std::move(arrival));
  return copyDone;
}

// Asks for the disk of the entry, and for the file while it is missing.
bool FileCopier::FindSource(const CFileEntry& entry, Place& place) {
  bool asked = false;
  // A file that is there but belongs to another disk brings only the message, after which the new
  // label is taken as inserted. A missing file also brings the dialog, again and again until it is
  // found or the user gives up.
  while (!FileExists(place.source) || m_strDisk != entry.GetDiskLabel()) {
    CWnd* owner = m_pWindow ? m_pWindow.get() : m_request.parent;
    if (m_pWindow) m_pWindow->StopAnimation();
    ::EMessageBox(owner, installText(IDS_INSERT_CD, entry.GetDiskLabel()),
                  installText(IDS_INSERT_CD_TITLE), MB_ICONERROR);
    asked = true;
    if (!FileExists(place.source)) {
      CString folder = place.source;
      PathCutFileName(folder);
      CLocateFileDlg dialog(
          owner, installText(IDS_FILE_NOT_FOUND, entry.GetSourceFile(), entry.GetDiskLabel()),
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

CString FileCopier::Present(const CString& target) const {
  for (auto arrival = m_arrivals.rbegin(); arrival != m_arrivals.rend(); ++arrival)
    if (arrival->copy && arrival->place.target.CompareNoCase(target) == 0)
      return arrival->copy->path();
  return target;
}

bool FileCopier::IsWanted(const CFileEntry& entry, const Place& place) {
  const CString present = Present(place.target);
  if (!FileExists(present) || entry.ForceCopy()) return true;
  if (entry.DoNotReplace()) return false;
  // The version decides and the time only breaks a tie: a source with the higher version is wanted
  // even if its date is older.
  const int version = FileCompareVersion(place.source, present);
  const int time = FileCompareTime(place.source, present, fileTimeModified);
  if (version == 0 && time == 0) return false;
  if (version > 0 || (version == 0 && time > 0)) return true;

  // What is there is newer.
  if (entry.NoVersionPrompt() || m_bAlwaysKeep) return false;
  // Undoing an update brings older files back, so it must not stop at newer ones or ask about
  // them.
  if (m_bAlwaysReplace || (m_request.update && IsUndo(m_request.update))) return true;
  if (m_request.mode & installKeepsNewer) {
    m_bAlwaysKeep = true;
    return false;
  }
  return ReplacesNewer(place);
}

bool FileCopier::ReplacesNewer(const Place& place) {
  CWnd* owner = m_pWindow ? m_pWindow.get() : m_request.parent;
  const INT_PTR answer = CReplaceFileDlg(owner, place.source, place.target).DoModal();
  // Both can be overwritten without losing an answer, since IsWanted comes here only while neither
  // is set.
  m_bAlwaysReplace = answer == IDC_YES_TO_ALL;
  m_bAlwaysKeep = answer == IDC_NO_TO_ALL;
  return answer == IDYES || m_bAlwaysReplace;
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
    // A time that can't be set back doesn't make the copy fail.
    exception->Delete();
  }
  return error;
}

int FileCopier::MakeCopy(const CFileEntry& entry, Arrival& arrival) {
  const CString& target = arrival.place.target;
  if (basekit::isFolder(target)) return Fail(IDS_COPY_ERROR, target, ERROR_ACCESS_DENIED);
  auto copy = std::make_unique<basekit::ReplacementFile>(target);
  LONG error = *copy->path() ? FileCopyEx(arrival.place.source, copy->path(), OnCopied, this, 0)
                             : static_cast<LONG>(GetLastError());
  // A negative result is no system error code, so the real one is fetched before it is compared or
  // shown.
  if (error < 0) error = static_cast<LONG>(GetLastError());  // of a compressed file
  if (error == ERROR_CANCELLED) return copyCancelled;
  if (error == 0) {
    // A copy may have come out read-only, and ReplaceTokens has to write to it.
    SetFileAttributes(copy->path(), FILE_ATTRIBUTE_NORMAL);
    if (entry.HasTokens()) error = ReplaceTokens(copy->path(), m_setup);
  }
  if (error != 0) return Fail(IDS_COPY_ERROR, target, error);
  platform::allowFileToRun(copy->path());
  // Only a finished copy is handed over. On the returns above arrival.copy stays null.
  arrival.copy = std::move(copy);
  return copyDone;
}

// --- The change ---

static bool isOpenElsewhere(const CString& path) {
  // Only a sharing violation means that the file is in use. A read-only file, for one, fails with
  // another error and takes the ordinary way through putInPlace.
  CFile file;
  CFileException error;
  return FileExists(path) && !file.Open(path, CFile::modeWrite, &error) &&
         error.m_lOsError == ERROR_SHARING_VIOLATION;
}

// Logged first: what a kill leaves behind unlogged stays for good.
int FileCopier::PutInPlace(Arrival& arrival) {
  const CFileEntry& entry = *arrival.entry;
  const CString& target = arrival.place.target;
  if (entry.IsShared() && !m_request.update) {
    // Uncounted, it would go with the next product that is removed.
    const LONG error = countUse(target, m_logged[target] & installEventFileIsShared);
    if (error) return Fail(IDS_COPY_ERROR, target, error);
  }
  const bool isInUse = arrival.copy && isOpenElsewhere(target);
  // A shared file that was there and stays gets only installEventFileIsShared, so removeFile later
  // gives up its use without deleting it. With a copy installEventFileCreated is added, and the
  // last user's removal deletes it.
  DWORD event =
      entry.IsShared() && (arrival.copy || !m_request.update) ? DWORD{installEventFileIsShared} : 0;
  if (arrival.copy) event |= installEventFileCreated;
  if (arrival.copy && entry.IsCoreComponent()) event |= installEventCoreComponent;
  if (isInUse) event |= installEventFileWasInUse;
  Log(event, target);
  platform::withdrawDeletion(target.GetString());  // by an uninstallation before

  if (isInUse) {
    if (const int result = ReplaceAtNextStart(arrival); result != copyDone) return result;
  } else if (arrival.copy && !arrival.copy->putInPlace()) {
    return Fail(IDS_COPY_ERROR, target, static_cast<LONG>(GetLastError()));
  }
  AddToUpdate(entry, arrival.place);
  // An update uses up its sources, except channel files and those with ".cfg" in their path. If it
  // is broken off and run again, Prepare takes a missing source with an existing target as moved
  // already.
  if (m_request.update && arrival.copy && !entry.IsChannelFile() &&
      CString(arrival.place.source).MakeLower().Find(".cfg") < 0)
    DeleteFile(arrival.place.source);
  return copyDone;
}

// The new file waits beside the old one. An uninstallation before that start takes it away.
int FileCopier::ReplaceAtNextStart(Arrival& arrival) {
  const CString& target = arrival.place.target;
  char waiting[MAX_PATH] = "";
  // This creates an empty file in the target's own folder, thus on the same drive, where a rename
  // is enough to replace the target.
  if (!GetTempFileName(folderOf(target), "OH2", 0, waiting))
    return Fail(IDS_COPY_ERROR, target, static_cast<LONG>(GetLastError()));
  Log(installEventFileCreated, waiting);
  // The copy can't wait under its draft name, as deleteUnfinishedCopies in a later run is there to
  // clear such files away.
  if (!replaceFileWith(waiting, arrival.copy->path()) ||
      !AddFileToWinInit(target, waiting, m_request.update != nullptr)) {
    DeleteFile(waiting);
    return Fail(IDS_COPY_ERROR, target, ERROR_SHARING_VIOLATION);
  }
  m_bNeedsRestart = true;
  OHTrace(1, "CopyFiles() - file in-use (%s), setting reboot flag\n", target.GetString());
  return copyDone;
}

void FileCopier::Log(DWORD event, const CString& target) {
  // A line is written only if it adds something: after installEventFileCreated alone, the same
  // event with installEventFileWasInUse is logged, but a second time it isn't.
  if (!event || m_strLog.IsEmpty() || (m_logged[target] & event) == event) return;
  LogInstallEvent(m_strLog, event, target);
  m_logged[target] |= event;
}

// Under the name that it has in the update channel, which may have folders of its own.
void FileCopier::AddToUpdate(const CFileEntry& entry, const Place& place) {
  if (!entry.IsIndexed()) return;
  CString files, folder = place.source, below = m_request.script->GetSubdir();
  m_setup.GetTokens()->Lookup("{FILES_DIR}", files);
  PathCutFileName(folder);
  // With D:\Setup as {FILES_DIR}, a source in D:\Setup\Mail goes below "Mail". The backslash test
  // keeps D:\Setup2 from matching, and a source directly in D:\Setup keeps the script's own
  // subfolder.
  if (folder.Left(files.GetLength()).CompareNoCase(files) == 0 && folder[files.GetLength()] == '\\')
    below = folder.Mid(files.GetLength() + 1);
  AddFile(place.target, place.source, m_request.update, m_pUpdate, below);
}

// Tells the user and returns copyFailed, so that a caller can end with it in one statement and
// nobody above needs to report the error again.
int FileCopier::Fail(UINT textId, const CString& path, LONG error) {
  ShowSystemError(m_pWindow ? m_pWindow.get() : m_request.parent, textId, path, error);
  return copyFailed;
}

void FileCopier::ShowPercent(DWORD doneOfFile) {
  // The sizes in the script may be too small: 900 counted and 300 of the current file, out of
  // 1000, would be 120 percent, hence the limit. The check of m_total avoids a division by zero.
  if (m_pWindow && m_total > 0)
    m_pWindow->SetPosition(
        static_cast<int>(std::min((m_counted + doneOfFile) * 100 / m_total, LONGLONG{100})));
}

bool FileCopier::UserLeaves() {
  // The order matters: IsCancelled dispatches the messages and uses up the press, and only then is
  // the user asked. A "no" lets the copying continue.
  return m_pWindow && m_pWindow->IsCancelled() && ExitMessageBox(m_pWindow.get(), m_strTitle);
}

DWORD CALLBACK FileCopier::OnCopied(DWORD done, DWORD size, void* context) {
  FileCopier& copier = *static_cast<FileCopier*>(context);
  if (!copier.m_pWindow) return 0;
  if (copier.UserLeaves()) return fileCopyCancel;
  copier.ShowPercent(done);
  // Added after ShowPercent, which would otherwise count the finished file twice.
  if (done == size) copier.m_counted += size;
  return 0;
}
