// Help from the suite's help files: a dialog's topic, and the small texts about its controls.
#pragma once

#include "platform/classlib/classlib.h"
#include "platform/windows/manager/dialogs/dialogs.h"

// Set everything to 0 first. Without a help file nothing happens.
struct _STDHELPSTRUCT {
  HWND hwndOwner;
  POINT ptPosition;  // on the screen
  const char* pszHelpFile;
  DWORD dwContextId;
};

// All give 0 when no help was shown.
EXPORTED int StdHelpFromDialog(_STDHELPSTRUCT* help);
EXPORTED int StdHelpFromMessageBox(_STDHELPSTRUCT* help);
// Offers "What's This?" for the control under the point, or for the focused one at (-1, -1). The
// dialog's topic answers for a control without a text of its own.
EXPORTED int StdHelpContextMenu(_STDHELPSTRUCT* help);
EXPORTED int StdHelpWhatsThis(_STDHELPSTRUCT* help, HELPINFO* request);

EXPORTED DWORD GetCtrlHelpId(int controlId);
// The dialog's control under the point on the screen, disabled ones too; 0 when there is none.
EXPORTED int GetCtrlId(HWND dialog, POINT& point);
