// Links of messages.
#pragma once

#include "platform/windows/framework/framework.h"

// Opens an address of the web or of a file server in the browser, and a new message to a mail
// address. Anything else could start a program and does nothing.
void openLink(const CString& address, CWnd* owner);
// Whether it is one of those, with something behind the scheme.
bool isLinkAddress(const CString& address);
