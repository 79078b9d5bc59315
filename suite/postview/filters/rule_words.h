// A rule for received mail told in words.
#pragma once

#include <vector>

#include "suite/postcore/filters/filter_rule.h"

// As rules are stored that do nothing.
inline constexpr auto filterDoNothing = static_cast<EFilterAction>(6);

std::vector<CString> buildRuleDescription(const CFilterRule& rule);  // one line each
CString GetFolderName(DWORD folder);                                 // empty when it is gone
