// How numbers of one area code are dialed from a location.
#pragma once

#include "platform/classlib/classlib.h"

class EXPORTED CAreaCodeRule : public CObject {
 public:
  enum RuleFlags : DWORD { allPrefixes = 1, dialAreaCode = 2, dialNumberFirst = 4 };

  CAreaCodeRule() = default;
  CAreaCodeRule(const CAreaCodeRule& other) = default;
  CAreaCodeRule& operator=(const CAreaCodeRule& other) = default;
  ~CAreaCodeRule() override = default;
  bool operator==(const CAreaCodeRule& other) const;

  DWORD m_dwFlags = allPrefixes;
  CString m_strAreaCodeToCall;
  CString m_strNumberToDial;
  CStringArray m_prefixes;
};
