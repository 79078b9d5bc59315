// Plain text on the clipboard.
#pragma once

#include "platform/windows/framework/framework.h"

void putTextOnClipboard(CWnd& owner, const CString& text);
CString getTextFromClipboard(CWnd& owner);  // empty without text
