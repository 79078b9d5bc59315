// The current dialing location while the registration server is called.
#include "suite/accessbook/accessbook.h"
#include "suite/basekit/basekit.h"
#include "suite/enrollwiz/application.h"
#include "suite/interfaces/enrollwiz.h"

namespace {

// Calls to a toll-free number's area have to dial it in whole.
constexpr DWORD registrationPrefix = 792;

CString changedLocation;
bool wasPrefixAdded = false;  // else the last entry is the user's own

bool endsWithPrefix(const CDWordArray& prefixes) {
  return !prefixes.IsEmpty() && prefixes[prefixes.GetSize() - 1] == registrationPrefix;
}

void prepareLocation() {
  const CString name = CLocation::GetDefault();
  if (wasPrefixAdded && name == changedLocation) return;  // for another try
  changedLocation = name;
  wasPrefixAdded = false;
  CLocation location;
  location.Load(name);
  location.SetDefault();
  if (!IsAreaCodeRequired(location.m_entry.m_dwCountryID) ||
      !IsTollFree(location.m_entry.m_strAreaCode))
    return;
  location.m_entry.m_arTollPrefixes.Add(registrationPrefix);
  wasPrefixAdded = location.Save() == 0;
}

void restoreLocation() {
  const CString name = std::exchange(changedLocation, CString());
  if (!std::exchange(wasPrefixAdded, false) || name.IsEmpty()) return;
  CLocation location;
  location.Load(name);
  CDWordArray& prefixes = location.m_entry.m_arTollPrefixes;
  if (!endsWithPrefix(prefixes)) return;
  prefixes.RemoveAt(prefixes.GetSize() - 1);
  location.Save();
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
