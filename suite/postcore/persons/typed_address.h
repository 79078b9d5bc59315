// Recipients as people type them, and as they copy them from mails, pages and other programs.
#pragma once

#include <vector>

#include "suite/postcore/store/message_info.h"

// "ann@example.org", "Ann Miller <ann@example.org>", "<ann@example.org>", "ann@example.org (Ann)",
// "mailto:ann@example.org". FALSE: it is none that mail can be sent to.
EXPORTED BOOL ParseTypedAddress(const CString& text, TAddress& address);

// Of a name ("\"Miller, Ann\"").
EXPORTED CString WithoutQuotes(const CString& name);

// In a list of them, where the quoted name ends that begins at this place ("Miller, Ann"); without
// one the next place.
EXPORTED int SkipQuotedName(const CString& text, int place);

// All of such a list. FALSE: one of them isn't understood; the others are there.
EXPORTED BOOL ParseTypedAddresses(const CString& list, std::vector<TAddress>& addresses);
