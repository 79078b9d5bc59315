// Recipients as text, for the clipboard and other programs: "Miller, Carl" <carl@example.org>; …
#pragma once

#include "suite/postcore/store/message_info.h"

CString writeRecipient(const TAddress& recipient);
inline constexpr char recipientSeparator[] = "; ";

// Each as it is written there: with a name, an address or both.
void readRecipients(const CString& text, CMailAddressList& recipients);
