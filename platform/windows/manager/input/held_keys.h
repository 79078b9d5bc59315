// Who writes needs a moment to see that a window has opened by itself. What he types until then is
// meant for the place where he wrote: it is kept, and goes there once that window has closed.
#pragma once

#include <QString>

#include "platform/kernel/types.h"

namespace platform {

void beginHoldingKeys();  // a window opens now
void endHoldingKeys();    // it has closed: the person goes on where he wrote
// On the screen thread. True: the key is kept.
bool holdKey(int virtualKey, bool down, bool repeated, const QString& text);
// The same for a word that an input method helps to write. True, for each of its keys: it is one of
// those that are kept. It is kept whole once it is finished, however long that takes.
bool isWordHeld();
bool holdWord(const QString& text);
HWND heldWindow();                               // where he wrote, while keys are kept for it
void heldWindowShown();                          // from now on he can see it
void heldWindowNoted();                          // he has clicked: he knows where he types
void heldWindowLeft(HWND window, bool byClick);  // he has turned to this one
// A key that another program kept for this window.
bool handleHeldKey(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

}  // namespace platform
