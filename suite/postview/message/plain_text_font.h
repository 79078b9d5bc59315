// The fonts that the person reads and writes plain text in.
#pragma once

#include "platform/windows/framework/framework.h"

enum EPlainTextUse { plainTextRead, plainTextWritten };

// As the standard format of the edit.
void applyPlainTextFont(CRichEditCtrl& edit, EPlainTextUse use);

// For a page that shows plain text to be read.
CString getPlainTextStyle();
