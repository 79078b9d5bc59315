#include "suite/basekit/programs/boot_manager.h"

#include "platform/kernel/kernel.h"
#include "suite/basekit/files/files.h"
#include "suite/basekit/files/folders.h"
#include "suite/basekit/files/paths.h"
#include "suite/basekit/programs/startup_programs.h"
#include "suite/basekit/registry/stored_value.h"

using namespace basekit;

namespace {

constexpr int sameBootTolerance = 5;

CString profileText(LPCSTR file, LPCSTR section, LPCSTR key) {
  char text[300] = "";
  GetPrivateProfileString(section, key, "", text, sizeof text, file);
  return text;
}

}  // namespace

// --- Restarts ---

BOOL CBootManager::SetNumberOfReboots(DWORD count) {
  return writeValue(HKEY_LOCAL_MACHINE, versionKey, "RebootNum", count);
}

DWORD CBootManager::GetNumberOfReboots() { return readNumber(versionKey, "RebootNum"); }
BOOL CBootManager::IsIntermediateReboot() { return GetNumberOfReboots() > 1; }

BOOL CBootManager::DecrementRebootNumber() { return SetNumberOfReboots(GetNumberOfReboots() - 1); }

void CBootManager::WindowsStartTime(CTime& time) {
  time = CTime::GetCurrentTime() - CTimeSpan(std::time_t{GetTickCount() / 1000});
}

BOOL CBootManager::SetRebootTime(CTime& time, const char*) {
  return writeValue(HKEY_LOCAL_MACHINE, versionKey, "RebootTime", time);
}

void CBootManager::SetRebootTime(const char* name) {
  CTime time;
  WindowsStartTime(time);
  SetRebootTime(time, name);
}

BOOL CBootManager::GetRebootTime(CTime& time) {
  return readValue(HKEY_LOCAL_MACHINE, versionKey, "RebootTime", time);
}

BOOL CBootManager::IsSameBoot(int toleranceSeconds) {
  CTime stored, start;
  if (!GetRebootTime(stored)) return FALSE;
  WindowsStartTime(start);
  const CTimeSpan tolerance(std::time_t{toleranceSeconds});
  return stored - tolerance <= start && start <= stored + tolerance;
}

void CBootManager::Cleanup() {
  deleteValue(HKEY_LOCAL_MACHINE, versionKey, "RebootTime");
  deleteValue(HKEY_LOCAL_MACHINE, versionKey, "RebootNum");
}

BOOL CBootManager::IsSilentMode(int expected) {
  const DWORD count = GetNumberOfReboots();
  const auto wanted = static_cast<DWORD>(expected);
  return count == wanted || (IsSameBoot(sameBootTolerance) && count == wanted - 1);
}

BOOL CBootManager::IsDialUpNetworkingInstalling(const char* baseFolder, const char* program,
                                                const char* arguments) {
  CRegistryTransaction change;
  const bool notRestarted = GetNumberOfReboots() == 2 && IsSameBoot(sameBootTolerance);
  if (notRestarted || !IsIntermediateReboot()) {
    Cleanup();
    change.commitIfPossible();
    return FALSE;
  }
  ResetRunOnce("RnaReboot");
  DecrementRebootNumber();
  SetRebootTime("RebootTime");
  CString path = baseFolder;
  QvaPathAppend(path, "Access");
  QvaPathAppend(path, program);
  SetAutoRun(nullptr, path, arguments);
  change.commitIfPossible();
  return TRUE;
}

// --- Where Windows gets its own files from ---

BOOL CBootManager::GetLayoutInfPath(CString& path) {
  for (const LPCSTR place : {"INF\\LAYOUT.INF", "OPTIONS\\CABS\\LAYOUT.INF"}) {
    path = pathJoin(basekit::windowsFolder(), place);
    if (FileExists(path)) return TRUE;
  }
  path.Empty();
  return FALSE;
}

BOOL CBootManager::LocalCabFilesExist(const char* configFolder) {
  CString layout, source;
  if (!GetLayoutInfPath(layout) ||
      !readValue(HKEY_LOCAL_MACHINE, windowsSetupKey, "SourcePath", source)) {
    return FALSE;
  }
  CString config = configFolder;
  QvaPathAppend(config, "config.inf");
  char files[8192] = "";
  if (GetPrivateProfileSection("SourceDiskFiles", files, sizeof files, config) == 0) return FALSE;

  for (const char* file = files; *file; file += std::strlen(file) + 1) {
    const CString place = profileText(layout, "SourceDisksFiles", file);
    if (place.IsEmpty()) return FALSE;
    CString disk, cab;
    GetParamNo(0, place, disk);
    if (disk == "0") continue;
    const CString names = profileText(layout, "SourceDisksNames", disk);
    if (names.IsEmpty()) return FALSE;
    GetParamNo(1, names, cab);
    StripQuotes(cab);
    CString path = source;
    if (!FileExists(QvaPathAppend(path, cab))) return FALSE;
  }
  return TRUE;
}

BOOL CBootManager::SetWindowsSourcePath(const char* source, const char* configFolder) {
  if (LocalCabFilesExist(configFolder)) return TRUE;
  char shortPath[MAX_PATH] = "";
  const DWORD length = GetShortPathName(source, shortPath, sizeof shortPath);
  if (length == 0 || length >= sizeof shortPath) lstrcpyn(shortPath, source, sizeof shortPath);

  CRegistryTransaction change;
  CRegistry setup;
  CString previous, saved;
  if (!openKey(setup, HKEY_LOCAL_MACHINE, windowsSetupKey)) return FALSE;
  setup.GetValue("SourcePath", previous);
  // The path from before the first change is the one to go back to.
  if (!readValue(HKEY_LOCAL_MACHINE, versionKey, "SavedMSDH", saved)) {
    noteValue(HKEY_LOCAL_MACHINE, versionKey, "SavedMSDH", previous);
  }
  setup.SetValue("SourcePath", shortPath);
  return change.commit() == ERROR_SUCCESS;
}

void CBootManager::StripQuotes(CString& text) {
  const int opening = text.Find('"');
  if (opening < 0) return;
  text = text.Mid(opening + 1);
  const int closing = text.Find('"');
  if (closing >= 0) text = text.Left(closing);
}

void CBootManager::GetParamNo(int number, const char* text, CString& field) {
  CString rest = text;
  for (int i = 0; i < number; ++i) rest = rest.Mid(rest.Find(',') + 1);
  const int comma = rest.Find(',');
  field = comma < 0 ? CString() : rest.Left(comma);
}
