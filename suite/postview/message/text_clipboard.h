// Plain text on the clipboard.
#pragma once

#include "platform/windows/framework/framework.h"

void PutTextOnClipboard(CWnd& owner, const CString& text);
CString GetTextFromClipboard(CWnd& owner);  // empty without text
