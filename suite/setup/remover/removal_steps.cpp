/*
 * Holds the steps around a removal that don't depend on the suite: reading the command line,
 * finding the title, dropping the uninstall entry and preparing the run after the restart. The
 * command line that goOnAfterRestart builds is the one that pathFrom takes apart in the copy, so
 * the two must change together.
 */
#include "suite/setup/remover/removal_steps.h"

#include "platform/kernel/kernel.h"
#include "suite/basekit/files/files.h"
#include "suite/basekit/files/paths.h"
#include "suite/basekit/programs/startup_programs.h"
#include "suite/basekit/registry/shared_keys.h"

static constexpr char uninstallKey[] = "SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\";

static CString withoutQuotes(CString text) {
  text.Trim();
  const int last = text.GetLength() - 1;
  // A lone quote stays as it is, since last is 0 then. "C:\X" in quotes has last = 5, and Mid(1,
  // 4) gives C:\X.
  return last > 0 && text[0] == '"' && text[last] == '"' ? text.Mid(1, last - 1) : text;
}

CString removal::pathFrom(const char* commandLine) {
  const CString text = withoutQuotes(commandLine);
  const char first = text[0], letter = text.Mid(1, 1).MakeUpper()[0];
  const bool isSwitch = first == '/' || first == '-' || first == '\\';
  // Quotes may stand around the whole argument or only around the path after the switch, so they
  // are cut twice.
  return isSwitch && letter == 'U' ? withoutQuotes(text.Mid(2)) : CString();
}

static CString titleIn(const CString& script) {
  char title[256] = "";
  GetPrivateProfileString("Misc Values", "Title", "", title, sizeof title, script);
  return title;
}

CString removal::titleOf(const CString& script) {
  const CString title = titleIn(script);
  if (!title.IsEmpty()) return title;
  const int dot = script.ReverseFind('.');
  // For C:\X\SETUP.CFG the second place to look is C:\X\SETUPmisc.CFG.
  return dot < 0 ? CString() : titleIn(script.Left(dot) + "misc" + script.Mid(dot));
}

void removal::forgetUninstallEntry(const CString& title) {
  // A backslash in the title would lead to a key deeper than the product's own entry.
  if (!title.IsEmpty() && title.FindOneOf("\\/") < 0)
    QVARegDeleteKey(HKEY_LOCAL_MACHINE, uninstallKey + title);
}

bool removal::isFolderOfItsOwn(const CString& folder) {
  constexpr int rootLength = 3;
  return folder.GetLength() > rootLength && folder[1] == ':' && folder[2] == '\\';
}

CString removal::ownPath() {
  char path[MAX_PATH] = "";
  GetModuleFileName(nullptr, path, sizeof path);
  return path;
}

bool removal::isTemporaryCopy() {
  CString folder = ownPath(), temporary;
  PathCutFileName(folder);
  GetWindowsTempDir(temporary);
  PathCutSlash(temporary);
  return folder.CompareNoCase(temporary) == 0;
}

// A copy that an earlier removal left is deleted at the next start, before this one would run.
static CString freeNameInTemp(const CString& program) {
  CString folder, name = program, path;
  PathCutPath(name);
  GetWindowsTempDir(folder);
  path = folder;
  QvaPathAppend(path, name);
  // If REMOVER.EXE is taken, 2REMOVER.EXE is tried, then 3REMOVER.EXE.
  for (int number = 2; FileExists(path); ++number) {
    path = folder;
    CString numbered;
    numbered.Format("%d%s", number, name);
    QvaPathAppend(path, numbered);
  }
  return path;
}

bool removal::goOnAfterRestart(const CString& folder) {
  if (folder.IsEmpty()) return false;
  const CString copy = freeNameInTemp(ownPath());
  // The folder needs no quotes, as pathFrom takes everything after the switch.
  return CopyFile(ownPath(), copy, FALSE) && SetRunOnce(copy + " /U" + folder, "OHUninstall");
}
