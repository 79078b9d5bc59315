#include "suite/update/patchcore/update/channel_installation.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/programs/other_programs.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/installdata/installdata.h"
#include "suite/setup/stagerun/stagerun.h"
#include "suite/update/patchcore/library.h"
#include "suite/update/patchcore/manager/closed_programs.h"

namespace {

// Tells install engine and scripts where the files come from.
class UpdateModeScope {
 public:
  explicit UpdateModeScope(void (*set)(int)) : m_set(set) { m_set(TRUE); }
  ~UpdateModeScope() { m_set(FALSE); }
  UpdateModeScope(const UpdateModeScope&) = delete;
  UpdateModeScope& operator=(const UpdateModeScope&) = delete;

 private:
  void (*const m_set)(int);
};

}  // namespace

ChannelInstallation::ChannelInstallation(CUpdate& update, CUpdateMng& manager)
    : m_update(update), m_manager(manager), m_channel(*update.GetChThread()) {}

ChannelInstallation::Result ChannelInstallation::Run(const CString& script,
                                                     const std::vector<CString>& removed) {
  const CMutex inProgress(FALSE, "Q50_Update_In_Prog_Mutex");
  if (m_channel.IsInteractive() && !CloseSuite()) return programsStay;
  CSetupData::SetRebootFlag(0);
  const UpdateModeScope mode(SetUpdateMode);
  const CString capsules = pathJoin(m_channel.GetChannelDir(), "IMeta.cfg");
  if (FileExists(capsules) && !InstallCapsules(capsules)) return failed;
  if (FileExists(script) && !InstallScript(script)) return failed;
  DeleteFiles(removed);
  return installed;
}

// The update's own program stays.
bool ChannelInstallation::CloseSuite() const {
  constexpr LPARAM forUpdate = 0x8888;
  constexpr DWORD untilTheyHaveEnded = 5000;
  noteRunningToolbars();
  if (!basekit::askProgramsToEnd(forUpdate)) return false;
  Sleep(untilTheyHaveEnded);
  DisableEXE("PINGWARD.EXE");
  DisableEXE("dialhub.exe");
  return true;
}

bool ChannelInstallation::InstallScript(const CString& script) const {
  const int mode = installKeepsNewer | (m_channel.IsInteractive() ? 0 : int{installQuiet});
  return ::Install(HWND(), script, mode, &m_update) == 0;
}

// New components that come with the update.
bool ChannelInstallation::InstallCapsules(const CString& list) const {
  const UpdateModeScope mode(SetChannelUpdateMode);
  CSetupCfg meta;
  CEntryList<CCapsuleEntry> capsules;
  if (meta.SetFile(list) != 0 || meta.GetCapsules(capsules) != 0 || capsules.IsEmpty())
    return false;
  for (POSITION position = capsules.GetHeadPosition(); position;)
    if (!InstallCapsule(capsules.GetNext(position).GetScript())) return false;
  return true;
}

bool ChannelInstallation::InstallCapsule(const CString& path) const {
  CSetupCfg script;
  if (script.SetFile(path) != 0) return false;
  const CString name = script.GetUniqueName();
  DWORD type = 0;
  const CString key = CString(componentsKey) + "\\" + name;
  if (basekit::readValue(HKEY_LOCAL_MACHINE, key, "Type", type)) return true;  // it is there
  CSetupData& setup = *script.GetSetupData();
  setup.SetComponentInstalled(name, TRUE);
  setup.RefreshTokens();
  if (setup.GetUserDir().IsEmpty()) setup.SetUserDir(script.GetDefaultInstallDir());
  if (!InstallScript(path)) {
    setup.SetComponentInstalled(name, FALSE);
    return false;
  }
  m_manager.AddNewChannel(name);
  return true;
}

void ChannelInstallation::DeleteFiles(const std::vector<CString>& names) const {
  if (names.empty()) return;
  CString folder = m_channel.GetScript();
  PathCutFileName(folder);
  CStringArray paths;
  for (const CString& name : names) paths.Add(pathJoin(folder, name));
  OH_DeleteFiles(paths);
}
