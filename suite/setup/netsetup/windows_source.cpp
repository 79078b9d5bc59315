/*
 * Lets Windows install components from the suite's cabinets by changing two things: the source
 * path in the registry and the system's LAYOUT.INF. Redirect first finds all it needs, then keeps
 * the former path and layout, and only then puts the suite's own layout in place. The names under
 * versionKey tell later runs what was kept, so that a second Redirect doesn't take the suite's
 * layout for the system's. Both Redirect and Restore do nothing where the cabinets are on the
 * computer already.
 */
#include "suite/setup/netsetup/windows_source.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/files/folders.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/setup/netsetup/resource.h"
#include "suite/skinframe/skinframe.h"

static constexpr char savedLayoutValue[] = "SavedLINF";
static constexpr char savedSourceValue[] = "SavedMSDH";

static CString ownFolder() {
  char module[MAX_PATH] = "";
  GetModuleFileName(platform::thisModule(), module, MAX_PATH);
  CString folder = module;
  PathCutFileName(folder);
  return folder;
}

static CString savedLayout() {
  return basekit::readText(HKEY_LOCAL_MACHINE, basekit::versionKey, savedLayoutValue);
}

int WindowsSource::Ask(const CString& text, UINT type) const {
  CString title;
  return ::EMessageBox(m_pParent, text, GetApplicationTitle(title, nullptr), type);
}

// Empty for a Windows that the suite has no cabinets of.
CString WindowsSource::Cabinet() const {
  // The version number is the index, so 3 gives QVA950B.CAB, and 5 and 6 share one cabinet. The
  // limit of 7 below must follow the length of this table.
  static constexpr const char* cabinets[] = {
      "", "QVA950.CAB", "QVA950A.CAB", "QVA950B.CAB", "QVA950C.CAB", "QVA98.CAB", "QVA98.CAB"};
  const int version = GetWindowsVersion();
  return version >= 0 && version < 7 ? cabinets[version] : "";
}

bool WindowsSource::FindLayout(CString& path) const {
  for (const char* name : {"INF\\LAYOUT.INF", "OPTIONS\\CABS\\LAYOUT.INF"}) {
    path = pathJoin(basekit::windowsFolder(), name);
    if (FileExists(path)) return true;
  }
  Ask("Unable to find LAYOUT.INF file.", MB_ICONSTOP);
  return false;
}

// Looks in the Config folder of the source first and beside the program second, and asks for the
// CD until the cabinet is found or the user gives up. After false, folder holds the last place
// tried.
bool WindowsSource::FindFolder(const CString& cabinet, CString& folder) {
  while (true) {
    folder = pathJoin(m_setup.GetSourceDir(), "Config");
    char shortName[MAX_PATH] = "";
    // The long path stays when there is no short one, for instance because the folder doesn't
    // exist.
    if (GetShortPathName(folder, shortName, MAX_PATH)) folder = shortName;
    if (FileExists(pathJoin(folder, cabinet))) return true;
    folder = ownFolder();
    if (FileExists(pathJoin(folder, cabinet))) return true;
    CString text;
    text.Format(IDS_INSERT_CD, cabinet.GetString(), "Quorvanta 5.0 Setup");
    if (Ask(text, MB_RETRYCANCEL) != IDRETRY) return false;
  }
}

bool WindowsSource::WriteSourcePath(const CString& folder) {
  const CString key(MAKEINTRESOURCE(IDS_SETUP_KEY)), name(MAKEINTRESOURCE(IDS_SOURCE_PATH));
  CRegistryTransaction change;
  CRegistry registry;
  if (!basekit::openKey(registry, HKEY_LOCAL_MACHINE, key)) return false;
  CString former;
  // Read before the new path overwrites it, as it may have to be kept below.
  registry.GetValue(name, former);
  if (!registry.SetValue(name, folder)) return false;
  // What is kept already is the system's own; what stood there now may be ours.
  if (former != folder &&
      basekit::readText(HKEY_LOCAL_MACHINE, basekit::versionKey, savedSourceValue).IsEmpty())
    basekit::noteValue(HKEY_LOCAL_MACHINE, basekit::versionKey, savedSourceValue, former);
  return change.commit() == 0;
}

// A copy that exists already is the system's own; what stands in its place now may be ours.
bool WindowsSource::SaveLayout(const CString& layout) {
  if (FileExists(savedLayout())) return true;
  char folder[MAX_PATH] = "", temporary[MAX_PATH] = "";
  GetTempPath(MAX_PATH, folder);
  // With 0 as its number, GetTempFileName creates the file under a free name, and the copy then
  // replaces it.
  if (!GetTempFileName(folder, "OH2", 0, temporary)) {
    CString text;
    text.Format("Unable to create temp file '%s'.\nError code = %d", temporary,
                static_cast<int>(GetLastError()));
    Ask(text, MB_ICONSTOP);
    return false;
  }
  // The name is noted only after the copy has succeeded, so a failed copy is never taken for the
  // saved layout.
  return FileCopy(layout, temporary) == 0 &&
         basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, savedLayoutValue,
                             CString(temporary));
}

void WindowsSource::UseOwnLayout(const CString& folder, const CString& cabinet,
                                 const CString& layout) {
  const CString own = pathJoin(folder, "QVA.INF");
  // Without an own layout the system's stays, and Redirect still succeeds with the changed source
  // path.
  if (!FileExists(own) || FileCopy(own, layout) != 0) return;
  // A read-only attribute would keep the tokens from being replaced in the file.
  SetFileAttributes(layout, FILE_ATTRIBUTE_NORMAL);
  CMapStringToString tokens;
  tokens.SetAt("{QVACAB}", cabinet);
  // Windows asks for its medium then.
  static_cast<void>(ReplaceTokensInFile(layout, tokens));
}

bool WindowsSource::Redirect() {
  if (CBootManager().LocalCabFilesExist(m_setup.GetInstallDir())) return true;
  const CString cabinet = Cabinet();
  CString layout, folder;
  // The order matters: the searches change nothing, so a user who cancels leaves the system as it
  // was, and the layout must be saved before UseOwnLayout overwrites it.
  if (!FindLayout(layout) || !FindFolder(cabinet, folder) || !WriteSourcePath(folder) ||
      !SaveLayout(layout))
    return false;
  UseOwnLayout(folder, cabinet, layout);
  // Ordered here already, so that the layout comes back at the next start even if Restore is never
  // reached.
  AddFileToWinInit(layout, savedLayout(), nextStartBySystem);
  return true;
}

void WindowsSource::Restore() {
  if (CBootManager().LocalCabFilesExist(m_setup.GetInstallDir()) || CleanUpTemps()) return;
  CString layout;
  const CString saved = savedLayout();
  if (FileExists(saved) && FindLayout(layout)) AddFileToWinInit(layout, saved, nextStartBySystem);
}
