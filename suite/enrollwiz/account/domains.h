// The domains in which an account may be.
#pragma once

#include "platform/windows/framework/framework.h"

// Fills a dialog's combo box with those of new accounts, or of accounts to be retrieved. Only where
// the install script allows other ones can a domain be typed.
void fillDomains(CWnd& dialog, int comboId, bool retrieving);
// Chooses the domain where it is in the list, and enters it where it may be typed.
void setDomain(CWnd& dialog, int comboId, const CString& domain);
// 0 when the domain is acceptable; else the message says why not.
LONG CheckDomain(CString domain, CString& message);
