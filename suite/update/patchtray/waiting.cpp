#include "suite/update/patchtray/waiting.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/programs/other_programs.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/basekit/registry/subkeys.h"
#include "suite/update/patchcore/patchcore.h"
#include "suite/update/patchtray/resource.h"

static constexpr char componentsKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Components";

// All its windows have the same title.
static bool isInSight() {
  struct Search {
    const CString title{MAKEINTRESOURCE(IDR_MAINFRAME)};
    bool isSeen = false;
  } search;
  EnumWindows(
      [](HWND window, LPARAM parameter) -> BOOL {
        Search& wanted = *reinterpret_cast<Search*>(parameter);
        char title[100] = "";
        GetWindowText(window, title, sizeof title);
        wanted.isSeen = wanted.title == title && IsWindowVisible(window);
        return !wanted.isSeen;
      },
      reinterpret_cast<LPARAM>(&search));
  return search.isSeen;
}

// Between two of its windows there is nothing to see for a moment.
static bool isAtWork() { return basekit::isHeld(updatingMutex) || isInSight(); }

// Of any channel.
static bool hasFlag(LPCSTR flag) {
  CRegistry components;
  if (!basekit::openKey(components, HKEY_LOCAL_MACHINE, componentsKey)) return false;
  return std::ranges::any_of(basekit::subkeysOf(components), [=](const CString& name) {
    return basekit::readNumber(CString(componentsKey) + "\\" + name, flag) != 0;
  });
}

static bool isHalfInstalled() { return hasFlag("Installing") || hasFlag("UndoWanted"); }

bool isUpdateUnfinished() { return isHalfInstalled() || hasFlag("Downloading"); }

// An update or its undo goes on within seconds after the program has started anew, but one that the
// person has refused waits for days.
void waitForUpdater() {
  constexpr DWORD interval = 1000;
  constexpr int longestPause = 15;  // intervals
  for (int pause = 0; pause < longestPause && (isAtWork() || isHalfInstalled()); ++pause) {
    if (isAtWork()) pause = 0;
    SleepAndDispatch(interval);
  }
}
