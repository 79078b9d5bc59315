// Starts the user's browser and mail program, whoever made them.
#pragma once

#include "platform/classlib/classlib.h"

// Both tell the user when there is no such program. `title` is the message's caption.
bool LaunchBrowser(const CString& title);
bool CheckMail(const CString& title);  // and have it look for mail
// Waits for the window of a mail program that was just started, up to a minute.
void SendAndReceive(const CString& client);
