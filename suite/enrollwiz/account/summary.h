// An account as a text to be kept, made from a template with a token for each value.
#pragma once

#include "platform/windows/framework/framework.h"
#include "suite/profilestore/profile.h"

// The lines, without empty ones. False when there is no template.
bool makeAccountSummary(CWnd& window, const CProfile& profile, CStringArray& lines);

// After the user name, which the registration server may have given.
CString summaryFileName(const CProfile& profile);
// In the temporary folder, under a name that no file has.
CString unusedSummaryFile(const CProfile& profile);
