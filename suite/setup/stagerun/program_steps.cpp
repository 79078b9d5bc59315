#include "suite/setup/stagerun/program_steps.h"

#include "platform/desktop/objects.h"
#include "platform/kernel/files/origin.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/skinframe/skinframe.h"

static constexpr char boxCaption[] = "Script Engine";

// What a failure leads to, as scripts number it; other numbers cancel.
static constexpr int isPassedOver = 1;
static constexpr int endsThePass = 2;

// What came of a program or a function.
struct ProgramOutcome {
  bool succeeded = true;
  DWORD code = 0;
};

static CString fullPath(const CProgramEntry& entry) {
  CString path = entry.GetPath();
  QvaPathAppend(path, entry.GetFile());
  return path;
}

// What is missing can't be called, and hinders nobody.
static ProgramOutcome callLibrary(const CProgramEntry& entry, const CString& path,
                                  const char* argument) {
  const HINSTANCE library = LoadLibrary(path);
  if (!library) return {};
  using EntryPoint = int (*)(const char*);
  ProgramOutcome outcome;
  if (const auto function =
          reinterpret_cast<EntryPoint>(GetProcAddress(library, entry.GetEntryPoint()))) {
    outcome.code = static_cast<DWORD>(function(argument));
    outcome.succeeded = outcome.code == static_cast<DWORD>(entry.GetExitCode());
  }
  FreeLibrary(library);
  return outcome;
}

static void waitForWindowToClose(const char* title) {
  const DWORD seconds = basekit::readNumber(basekit::versionKey, "RunProgramDelay", 30);
  HWND window = FindWindow(nullptr, title);
  for (DWORD second = 0; !window && second < seconds; ++second) {
    SleepAndDispatch(1000);
    window = FindWindow(nullptr, title);
  }
  if (!window) return;
  SetWindowPos(window, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
  while (IsWindow(window)) SleepAndDispatch(100);
}

static void showExitCode(const CString& path, DWORD code) {
  if (!basekit::readNumber(basekit::versionKey, "DisplayExitCode")) return;
  CString text;
  text.Format("%s returned %lu", path.GetString(), code);
  EMessageBox(AfxGetMainWnd(), text, boxCaption);
}

// A program that can't be started hinders nobody, and one that isn't waited for has no exit code.
static ProgramOutcome startProgram(const CProgramEntry& entry, const CString& path, bool wait) {
  ProgramOutcome outcome;
  platform::allowFileToRun(path.GetString());  // one that an update brought
  if (!CreateOHProcess(path, entry.GetParams(), wait, &outcome.code)) return {};
  if (*entry.GetTitle()) {
    waitForWindowToClose(entry.GetTitle());
    return {};
  }
  showExitCode(path, outcome.code);
  outcome.succeeded = !wait || outcome.code == static_cast<DWORD>(entry.GetExitCode());
  return outcome;
}

// 0: the program that asks for it runs. Else what the failure leads to.
static int evaluate(CSetupCfg& script, const char* condition) {
  if (!*condition) return 0;
  CConditionalEntry entry;
  if (script.GetConditional(condition, entry) != 0) return 0;
  const CString path = fullPath(entry);
  const ProgramOutcome outcome =
      *entry.GetEntryPoint() ? callLibrary(entry, path, nullptr) : startProgram(entry, path, true);
  return outcome.succeeded ? 0 : entry.GetFailureExitCode();
}

static ProgramOutcome run(const CRunProgramEntry& entry) {
  const CString path = fullPath(entry);
  return *entry.GetEntryPoint() ? callLibrary(entry, path, entry.GetParams())
                                : startProgram(entry, path, entry.GetWaitForExit() != 0);
}

static void showFailure(const CRunProgramEntry& entry, DWORD code) {
  CString text;
  text.Format("\"%s %s\" returned %lu", fullPath(entry).GetString(), entry.GetParams(), code);
  EMessageBox(AfxGetMainWnd(), text, boxCaption);
}

// The updater installs itself, too. A second one would take over while the first one ends.
static bool isThisProgram(const CRunProgramEntry& entry) {
  char program[MAX_PATH] = "";
  GetModuleFileName(nullptr, program, sizeof program);
  return fullPath(entry).CompareNoCase(program) == 0;
}

int runPrograms(CSetupCfg& script, RunProgramsAt when) {
  CEntryList<CRunProgramEntry> programs;
  if (script.GetRunPrograms(programs) != 0) return stepUnreadable;
  for (POSITION position = programs.GetHeadPosition(); position;) {
    const CRunProgramEntry& entry = programs.GetNext(position);
    if (entry.GetWhen() != when || isThisProgram(entry)) continue;
    switch (evaluate(script, entry.GetConditional())) {
      case 0:
        break;
      case isPassedOver:
        continue;
      case endsThePass:
        return stepDone;
      default:
        return stepCancelled;
    }
    const ProgramOutcome outcome = run(entry);
    if (outcome.succeeded || entry.GetFailureExitCode() == isPassedOver) continue;
    showFailure(entry, outcome.code);
    return entry.GetFailureExitCode() == endsThePass ? stepDone : stepCancelled;
  }
  return stepDone;
}
