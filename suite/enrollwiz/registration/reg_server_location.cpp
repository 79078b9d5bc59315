// The current dialing location while the registration server is called.
#include "suite/accessbook/accessbook.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/enrollwiz/application.h"
#include "suite/interfaces/enrollwiz.h"

namespace {

// Calls to a toll-free number's area have to dial it in whole.
constexpr DWORD registrationPrefix = 792;
// Names the location whose list ends with that prefix now; any other one is the user's own. It is
// stored, so that the prefix goes even if the program died during its call.
constexpr char preparedLocation[] = "PreparedLocation";

CString getPreparedLocation() {
  return basekit::readText(HKEY_LOCAL_MACHINE, basekit::versionKey, preparedLocation);
}

void restoreLocation() {
  const CString name = getPreparedLocation();
  if (name.IsEmpty()) return;
  CRegistryTransaction transaction;
  CLocation location;
  location.Load(name);
  CDWordArray& prefixes = location.m_entry.m_arTollPrefixes;
  if (const auto last = prefixes.GetSize() - 1; last >= 0 && prefixes[last] == registrationPrefix) {
    prefixes.RemoveAt(last);
    if (location.Save() != 0) return;  // the next time tries again
  }
  basekit::deleteValue(HKEY_LOCAL_MACHINE, basekit::versionKey, preparedLocation);
  transaction.commitIfPossible();
}

void prepareLocation() {
  const CString name = CLocation::GetDefault();
  if (name == getPreparedLocation()) return;  // for another try
  restoreLocation();
  CLocation location;
  location.Load(name);
  location.SetDefault();
  if (!IsAreaCodeRequired(location.m_entry.m_dwCountryID) ||
      !IsTollFree(location.m_entry.m_strAreaCode))
    return;
  CRegistryTransaction transaction;
  location.m_entry.m_arTollPrefixes.Add(registrationPrefix);
  if (location.Save() == 0 &&
      basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, preparedLocation, name))
    transaction.commitIfPossible();
}

}  // namespace

LONG WINAPI InitRegServerLocation(BOOL prepare) {
  AFX_MANAGE_STATE(AfxGetStaticModuleState());
  if (prepare)
    prepareLocation();
  else
    restoreLocation();
  return 0;
}
