#include "suite/dialprefs/location_names.h"

#include "platform/kernel/processes/processes.h"
#include "suite/basekit/basekit.h"
#include "suite/installdata/setup_data.h"

namespace dialprefs {

CString findLocation(const CString& name) {
  CStringArray names;
  CLocation::GetLocations(names, FALSE);
  const auto found = std::ranges::find_if(
      names, [&](const CString& each) { return each.CompareNoCase(name) == 0; });
  return found == names.end() ? CString() : *found;
}

bool isUsableLocationName(const CString& name) { return !name.IsEmpty() && name.Find('\\') < 0; }

bool renameLocation(CLocation& location, const CString& name) {
  const CString oldName = location.m_entry.m_strName;
  const bool wasDefault = CLocation::GetDefault() == oldName;
  CLocation renamed = location;
  renamed.m_entry.m_strName = name;
  renamed.m_entry.m_dwPermanentLocationID = CLocation().m_entry.m_dwPermanentLocationID;
  {
    CRegistryTransaction renaming;
    if (location.Delete(oldName) != 0 || renamed.Save() != 0) return false;
    if (wasDefault && renamed.SetDefault() != 0) return false;
    if (renaming.commit() != ERROR_SUCCESS) return false;
  }
  location = renamed;
  return true;
}

void restartIfDue() {
  constexpr DWORD whenWindowCloses = 2;
  if (CSetupData::GetRebootFlag() != whenWindowCloses) return;
  CSetupData::SetRebootFlag(0);
  QVAExitWindowsEx(EWX_REBOOT);
}

}  // namespace dialprefs
