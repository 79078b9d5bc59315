// Lets the user choose a folder.
#pragma once

#include "platform/windows/framework/framework.h"

// Begins at `folder` and leaves the choice there. 0: a folder was chosen; 1: none, and `folder` is
// as before. `text` replaces the prompt when it is an existing folder.
EXPORTED int FolderBrowser(CWnd* parent, CString& folder, const char* text);
