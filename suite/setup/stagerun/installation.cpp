#include "suite/setup/stagerun/installation.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/setup/stagerun/install_pages.h"
#include "suite/setup/stagerun/install_texts.h"
#include "suite/setup/stagerun/logged_events.h"
#include "suite/setup/stagerun/resource.h"
#include "suite/setup/stagerun/stagerun.h"
#include "suite/setup/stagerun/turn.h"

// Results of Run besides those of the steps.
static constexpr int invalidScript = -1;
static constexpr int copyErrorWasShown = -2;
static constexpr int folderErrorWasShown = -3;
static constexpr int unknownStage = -4;
static constexpr int notVerified = 2;
// A stage's answer that ends the run at once and leaves the stage as it is.
static constexpr int versionRefused = 1000;

static bool runsInUpdater() {
  char program[MAX_PATH] = "";
  GetModuleFileName(nullptr, program, MAX_PATH);
  CString name = program;
  PathCutPath(name);
  return name.CompareNoCase("patchtray.exe") == 0;
}

// "[Name]" without its brackets; empty when the text has none.
static CString nameInBrackets(const CString& text) {
  const bool bracketed = text.GetLength() > 2 && text[0] == '[' && text.Right(1) == "]";
  return bracketed ? text.Mid(1, text.GetLength() - 2) : CString();
}

static bool readRegistryText(const CRegPathEntry& path, CString& text) {
  HKEY root{};
  CString key;
  SeparateRootAndKey(path.GetKey(), &root, key);
  return root && basekit::readValue(root, key, path.GetValue(), text, CRegistry::permissionRead);
}

Installation::Installation(CWnd* parent, CSetupCfg& script, int mode, CUpdateContext* update)
    : m_pParent(parent),
      m_script(script),
      m_setup(*script.GetSetupData()),
      m_nMode(mode),
      m_pUpdate(update),
      m_progress(script.GetFile()),
      m_status(parent) {}

// The updater runs the programs of the suite's own script once, since earlier versions did not.
static bool runsProgramsOnly(const CString& script) {
  DWORD done = 0;
  CString upper = script;
  upper.MakeUpper();
  return !basekit::readValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "RunProgramsOnly", done) &&
         runsInUpdater() && upper.Find("SETUP.CFG") >= 0;
}

int Installation::Run() {
  const char* log = m_script.GetLogFile();
  if (Is(installResetsLog) && log && m_progress.Stage() == stageStart) forgetWhatIsGone(log);
  if (!m_status.Create()) return noStatusWindow;
  if (runsProgramsOnly(m_script.GetFile())) {
    const int result = RunProgramsAtStage(runAfterRegistry);
    m_status.Hide();
    basekit::noteValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "RunProgramsOnly", DWORD{0});
    const int messages = ShowMessages(2);
    return Finish(messages == stepUnreadable ? stepDone
                  : result == stepCancelled  ? result
                                             : messages);
  }
  while (true) {
    const WORD stage = m_progress.Stage();
    const Step step = RunStage(stage);
    if (step.result == versionRefused) return 0;
    if (step.result == stepCancelled || step.result < 0) return Finish(step.result);
    if (stage == stageEnd) return Finish(stepDone);
    m_progress.SetStage(step.next);
  }
}

Installation::Step Installation::RunStage(WORD stage) {
  switch (stage) {
    case stageStart:
      return {ShowMessages(1), stageVersion};
    case stageVersion:
      return {ShouldInstall() ? stepDone : versionRefused, stageDisclaimer};
    case stageDisclaimer:
      ShowDisclaimer();
      return {stepDone, stageIntroMedia};
    case stageIntroMedia:
      PlayIntro();
      return {stepDone, stageProgramsBefore};
    case stageProgramsBefore: {
      const int result = RunProgramsAtStage(runAtStart);
      m_script.RefreshAllTokens();
      return {result, stageWelcome};
    }
    case stageWelcome:
      return ShowWelcome();
    case stageLicense:
      return ShowLicense();
    case stageDestination:
      return ChooseDestination();
    case stageCopy:
      return {CopyScriptFiles(), stageProgramsAfterCopy};
    case stageProgramsAfterCopy:
      return {RunProgramsAtStage(runAfterCopy), stageRegistry};
    case stageRegistry:
      return {ImportRegistry(), stageProgramsAfterRegistry};
    case stageProgramsAfterRegistry:
      return {RunProgramsAtStage(runAfterRegistry), stageShortcuts};
    case stageShortcuts:
      return {MakeShortcuts(), stageProgramsAtEnd};
    case stageProgramsAtEnd:
      return {RunProgramsAtStage(runAtEnd), stageEnd};
    case stageEnd:
      m_status.Hide();
      return {ShowMessages(2), stageStart};
    default:
      return {unknownStage, stageStart};
  }
}

void Installation::SetStatus(UINT textId) {
  if (!Is(installQuiet)) m_status.SetStatus(textId, m_script.GetTitle());
}

int Installation::RunProgramsAtStage(RunProgramsAt when) {
  SetStatus(IDS_REGISTERING);
  return runPrograms(m_script, when);
}

int Installation::ShowMessages(int when) {
  CEntryList<CMessageEntry> messages;
  if (m_script.GetMessages(messages, when) != 0) return stepUnreadable;
  m_status.Hide();
  for (POSITION position = messages.GetHeadPosition(); position;) {
    const CMessageEntry& message = messages.GetNext(position);
    const int answer =
        ::EMessageBox(m_pParent, message.GetText(), message.GetTitle(), message.GetFlags());
    if (answer != IDOK && answer != IDYES) return stepCancelled;
  }
  return stepDone;
}

bool Installation::ShouldInstall() {
  CCfgVersionInfo info;
  if (m_script.GetCfgVersionInfo(info) != 0) return true;
  if (info.GetVersionAlreadyInstalled() < info.GetCapsuleVersion()) return true;
  CString prompt, caption;
  int style = 0;
  if (!info.GetPrompt(prompt, style)) return info.ShouldInstall(IDYES) != 0;
  m_status.Hide();
  GetApplicationTitle(caption, m_script.GetTitle());
  return info.ShouldInstall(::EMessageBox(static_cast<CWnd*>(nullptr), prompt, caption,
                                          static_cast<UINT>(style))) != 0;
}

void Installation::ShowDisclaimer() {
  if (!Is(installInteractive) || !m_script.GetDisclaimer()) return;
  m_status.Hide();
  const char* title = m_script.GetTitle();
  ::EMessageBox(m_pParent,
                installText(IDS_DISCLAIMER, title) + installText(IDS_DISCLAIMER_END, title),
                installText(IDS_SETUP_OF, title), MB_ICONINFORMATION);
}

void Installation::PlayIntro() {
  CEntryList<CMediaEntry> media;
  m_script.GetMedia(media);
  for (POSITION position = media.GetHeadPosition(); position;) {
    const CMediaEntry& entry = media.GetNext(position);
    if (std::strncmp(entry.GetPlace(), "Intro", 5) != 0) continue;
    m_status.Hide();
    _MEDIASTRUCT clip{};
    clip.hwndOwner = m_pParent ? m_pParent->m_hWnd : HWND();
    lstrcpyn(clip.szPath, entry.GetFile(), MAX_PATH);
    clip.dwFlags = mediaPlay | mediaModal | (entry.GetSoundRequired() ? DWORD{mediaNeedsSound} : 0);
    CMedia().MediaOpen(&clip);
  }
}

Installation::Step Installation::ShowWelcome() {
  if (!Is(installInteractive)) return {stepDone, stageLicense};
  m_status.Hide();
  const INT_PTR result = CWelcomeDlg(m_script, m_pParent).DoModal();
  if (result == pageSkipped) return {stepDone, stageLicense};
  m_bWelcomeShown = true;
  return {result == IDOK ? stepDone : stepCancelled, stageLicense};
}

Installation::Step Installation::ShowLicense() {
  const bool backwards = std::exchange(m_bBackPressed, false);
  if (!Is(installInteractive)) return {stepDone, stageDestination};
  m_status.Hide();
  const INT_PTR result = CLicenseDlg(m_script, m_bWelcomeShown, m_pParent).DoModal();
  if (result == pageSkipped) return {stepDone, backwards ? stageWelcome : stageDestination};
  m_bLicenseShown = true;
  if (result == pageBack) return {stepDone, stageWelcome};
  return {result == IDYES ? stepDone : stepCancelled, stageDestination};
}

Installation::Step Installation::ChooseDestination() {
  if (!Is(installInteractive)) {
    const char* folder = m_script.GetDefaultInstallDir();
    if (*folder && m_setup.GetUserDir().IsEmpty()) m_setup.SetUserDir(folder);
    return {stepDone, stageCopy};
  }
  m_status.Hide();
  const int result = ShowDestination(m_bWelcomeShown || m_bLicenseShown);
  if (result == stepBack) {
    m_bBackPressed = true;
    return {stepDone, stageLicense};
  }
  return {result, stageCopy};
}

int Installation::ShowDestination(bool allowsBack) {
  const CString installDir = m_setup.GetInstallDir();
  const int prompt = m_script.GetPromptForDestination();
  if (prompt == 1 || (prompt == 2 && installDir.IsEmpty())) {
    const INT_PTR result = CDestinationDlg(m_script, allowsBack, m_pParent).DoModal();
    if (result == pageBack) return stepBack;
    return result == IDOK ? stepDone : stepCancelled;
  }
  const CString byDefault = m_script.GetDefaultInstallDir();
  m_setup.SetUserDir(prompt == 2 || byDefault.IsEmpty() ? installDir : byDefault);
  return stepDone;
}

int Installation::CopyScriptFiles() {
  CEntryList<CFileEntry> files;
  if (m_script.GetSetupFiles(files) != 0) return invalidScript;
  if (files.IsEmpty()) return stepDone;
  const Turn turn(filesTurn);
  m_status.Hide();
  const int result = FileCopier({m_pParent, &m_script, m_pUpdate, m_nMode}).CopyFiles(files);
  if (result == copyNeedsRestart) CSetupData::SetRebootFlag(1);
  if (CSetupData::GetRebootFlag() == 1 && m_script.GetReturnOnCopyFail() && runsInUpdater())
    return copyErrorWasShown;
  switch (result) {
    case copyCancelled:
      return stepCancelled;
    case copyFailed:
      return copyErrorWasShown;
    case copyNoUpdateFolder:
      return folderErrorWasShown;
    default:
      return stepDone;
  }
}

int Installation::ImportRegistry() {
  SetStatus(IDS_REGISTRY);
  const CWaitCursor wait;
  CEntryList<CRegistryEntry> files;
  if (m_script.GetRegistryFiles(files) != 0) return invalidScript;
  for (POSITION position = files.GetHeadPosition(); position;) {
    const CRegistryEntry& entry = files.GetNext(position);
    CString path = entry.GetPath();
    QvaPathAppend(path, entry.GetFile());
    const LONG error = CRegistryImport().Import(path, m_script.GetLogFile(), m_script.GetTokens());
    // Scripts may name files that they come without.
    if (error != ERROR_DISK_FULL && error != ERROR_BADDB) continue;
    ShowSystemError(m_pParent, IDS_COPY_ERROR, path, error);
    return copyErrorWasShown;
  }
  return stepDone;
}

int Installation::MakeShortcuts() {
  SetStatus(IDS_SHORTCUTS);
  const CWaitCursor wait;
  CEntryList<CShortCutEntry> shortcuts;
  if (m_script.GetShortCuts(shortcuts) != 0) return stepUnreadable;
  for (POSITION position = shortcuts.GetHeadPosition(); position;) {
    const int result = MakeShortcut(shortcuts.GetNext(position));
    if (result != stepDone) return result;
  }
  BroadcastSystemMessage(BSF_POSTMESSAGE | BSF_IGNORECURRENTTASK, nullptr,
                         RegisterWindowMessage("OHUpdateToolbar"), 0, 0);
  return stepDone;
}

int Installation::MakeShortcut(const CShortCutEntry& shortcut) {
  CString target = shortcut.GetFilePath();
  const CString name = nameInBrackets(target);
  if (!name.IsEmpty()) {
    CRegPathEntry path;
    if (m_script.GetRegPath(name, path) != 0 || !readRegistryText(path, target))
      return invalidScript;
  }
  const CString file = shortcut.GetFile();
  if (!file.IsEmpty() && file[0] != '<' && file.Right(1) != ">") QvaPathAppend(target, file);
  CString link;
  link.Format("%s\\%s.lnk", shortcut.GetLinkPath(), shortcut.GetTitle());
  const char* log = m_script.GetLogFile();
  if (!CreateDirectoryPath(shortcut.GetLinkPath(), log)) {
    ShowSystemError(m_pParent, IDS_FOLDER_ERROR, shortcut.GetLinkPath(),
                    static_cast<LONG>(GetLastError()));
    return folderErrorWasShown;
  }
  const LONG failed = CreateLink(target, link, shortcut.GetTitle(), shortcut.GetArguments(),
                                 shortcut.GetIcon(), static_cast<int>(shortcut.GetIconIndex()));
  if (failed == 0 && log) LogInstallEvent(log, installEventShortcutCreated, link);
  return stepDone;
}

int Installation::Finish(int result) {
  m_status.DestroyWindow();
  m_progress.Finish();
  if (result < 0) ShowError(result);
  if (result != stepDone) return result;
  const DWORD restart = static_cast<DWORD>(m_script.GetReboot());
  if (CSetupData::GetRebootFlag() < restart) CSetupData::SetRebootFlag(restart);
  const int verified = Verify();
  if (verified != stepDone) return verified;
  RecordAsInstalled();
  return stepDone;
}

void Installation::ShowError(int result) {
  if (result == copyErrorWasShown || result == folderErrorWasShown) return;
  CString caption = m_script.GetTitle();
  if (m_pParent) m_pParent->GetWindowText(caption);
  const CString text = result == invalidScript ? installText(IDS_INVALID_SCRIPT, m_script.GetFile())
                                               : installText(IDS_UNKNOWN_ERROR);
  ::EMessageBox(m_pParent, text, caption, MB_ICONERROR);
}

// What the script names must be there now: a file, or a value of the registry.
int Installation::Verify() {
  const CString wanted = m_script.GetSetupVerification();
  if (wanted.IsEmpty()) return stepDone;
  const CString name = nameInBrackets(wanted);
  if (name.IsEmpty()) return FileExists(wanted) ? stepDone : notVerified;
  CRegPathEntry path;
  if (m_script.GetRegPath(name, path) != 0) return invalidScript;
  CString text;
  return readRegistryText(path, text) ? stepDone : notVerified;
}

void Installation::RecordAsInstalled() {
  CString file = m_script.GetFile();
  PathCutPath(file);
  const CString key = m_setup.GetComponentRegKey();
  if (!key.IsEmpty()) basekit::noteValue(HKEY_LOCAL_MACHINE, key, "", file);
}
