#pragma once

#include "platform/kernel/types.h"

class CComboBoxEx;
class CWnd;

// What a provider, a modem or a script has to say may be longer than a dialog expects: the text
// gets the height that it needs, as far as the screen goes, and what is below it moves down.
// Without a text it moves up.
EXPORTED void makeRoomForText(CWnd& dialog, int textId);
// The list opens as wide as its longest entry: the end may be all that tells two places apart.
EXPORTED void makeRoomForEntries(CComboBoxEx& list);
