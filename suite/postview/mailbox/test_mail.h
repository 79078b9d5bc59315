// For those who try the mail client with real mail: Ctrl+Alt+F12 in the message list takes message
// files in, Ctrl+Alt+F11 writes out the attachments of the selected message.
#pragma once

#include "platform/windows/framework/framework.h"

// All files of the test folder, or one that the person picks. The list shows that folder.
void importTestMail(DWORD folder, CWnd& list);
void saveTestAttachments(DWORD folder, DWORD message);
