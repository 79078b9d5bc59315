// A message as it goes to the printer: its header above its body, in one page.
#pragma once

#include "suite/postview/attach/message_use.h"

CString buildPrintDocument(const CMessageUse& message);
