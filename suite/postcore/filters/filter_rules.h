// The rules of a profile in their order, and the file that keeps them.
#pragma once

#include <tuple>

#include "suite/postcore/filters/filter_rule.h"

class EXPORTED CFilterRules {
 public:
  using CRuleList = CList<CFilterRule*, CFilterRule*>;

  CFilterRules() = default;
  virtual ~CFilterRules() { ClearRules(); }
  CFilterRules(const CFilterRules&) = delete;
  CFilterRules& operator=(const CFilterRules&) = delete;

  // 0, and the rules as they were, when the file is missing, damaged or another one.
  int Load(CString path);
  // The same for received mail, which comes in thousands.
  int LoadIfChanged(CString path);
  // In one go: the old file stays when the new one can't be written whole.
  [[nodiscard]] int Save(CString path, int overwrite);
  void ClearRules();
  CRuleList& GetRules() { return m_lstRules; }  // which owns them

  // Rules that file mail in this folder are invalid from now on.
  void DisableRulesFor(DWORD folder);
  void ApplyRules(DWORD folder, DWORD message, CMailEngine& engine, DWORD& newFolder);

 private:
  static CCriticalSection& FileLock();

  using TVersion = std::tuple<CString, DWORD, DWORD, DWORD>;  // path, time and size
  TVersion m_version;  // of the file that was loaded last; empty: of none
  CRuleList m_lstRules;
};
