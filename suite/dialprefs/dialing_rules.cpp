#include "suite/dialprefs/dialing_rules.h"

namespace dialprefs {

void fillCallWaitingCodes(CComboBox& box) {
  for (const char* const code : {"*70", "70#", "1170,"}) box.AddString(code);
  CStringArray names;
  CLocation::GetLocations(names, FALSE);
  for (const CString& name : names) {
    const CString code = CLocation(name).m_entry.m_strCancelCallWaiting;
    if (!code.IsEmpty() && box.FindStringExact(-1, code) < 0) box.AddString(code);
  }
}

CAreaCodeRule alwaysDialRule(const CString& areaCode) {
  CAreaCodeRule rule;
  rule.m_dwFlags = CAreaCodeRule::allPrefixes | CAreaCodeRule::dialAreaCode;
  rule.m_strAreaCodeToCall = areaCode;
  return rule;
}

CAreaCodeRule longDistanceRule(const CString& areaCode) {
  CAreaCodeRule rule = alwaysDialRule(areaCode);
  rule.m_dwFlags |= CAreaCodeRule::dialNumberFirst;
  rule.m_strNumberToDial = "1";
  return rule;
}

}  // namespace dialprefs
