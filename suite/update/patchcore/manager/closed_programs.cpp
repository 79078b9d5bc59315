#include "suite/update/patchcore/manager/closed_programs.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/programs/other_programs.h"
#include "suite/basekit/registry/stored_value.h"

static constexpr char startKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Start";
static constexpr std::pair<LPCSTR, LPCSTR> toolbars[] = {
    {"Q50_Toolbar_Mutex", "dockbar.EXE"}, {"Quorvanta_Toolbar_Is_Running", "TOOLBAR.EXE"}};

// It refused to end, or somebody has started it since. A second start would bring it to the front.
static bool isRunningToolbar(CString program) {
  program.MakeUpper();
  return std::ranges::any_of(toolbars, [&](const auto& toolbar) {
    return program.Find(CString(toolbar.second).MakeUpper()) >= 0 && basekit::isHeld(toolbar.first);
  });
}

static CString numbered(DWORD number) {
  CString name;
  name.Format("%lu", number);
  return name;
}

void noteRunningToolbars() {
  CRegistry registry;
  if (basekit::openKey(registry, HKEY_LOCAL_MACHINE, startKey)) return;
  DWORD count = 0;
  for (const auto& [mutex, file] : toolbars) {
    if (!basekit::isHeld(mutex)) continue;
    CString program = GetInstallDir();
    QvaPathAppend(program, file);
    basekit::noteValue(HKEY_LOCAL_MACHINE, startKey, numbered(count++), program);
  }
  if (count) basekit::noteValue(HKEY_LOCAL_MACHINE, startKey, "", count);
}

// The shell isn't started: nobody knows what the user wants of it.
void startNotedPrograms() {
  const DWORD count = basekit::readNumber(startKey, "");
  for (DWORD number = 0; number < count; ++number) {
    const CString program = basekit::readText(HKEY_LOCAL_MACHINE, startKey, numbered(number));
    if (!program.IsEmpty() && CString(program).MakeUpper().Find("BROWSER.EXE") < 0 &&
        !isRunningToolbar(program))
      CreateOHProcess(program);
  }
  CRegistry registry;
  if (registry.Connect(HKEY_LOCAL_MACHINE)) registry.DeleteKey(startKey);
}
