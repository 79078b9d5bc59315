// Whether the person is writing, in whatever program of the desktop. Who writes looks at what he
// writes: until he pauses, clicks or gives a command, no window that comes by itself may take his
// keys.
#pragma once

#include "platform/kernel/types.h"

namespace platform {

void noteWriting(int virtualKey);  // on the screen thread, before the key is passed on
// On a program thread: he has clicked into a text, or a new one has opened for him. He is about to
// write there.
void noteTurningToText();
void noteOtherDeed();  // he has clicked, or went to another program
// On a program thread: what it handles now was a command, not text. True when the person gave it.
bool noteCommand();
bool isWriting();         // there was no pause yet
bool hasWrittenLately();  // and done nothing else since
// A window that becomes active now does so by itself, and he writes in another one.
bool interruptsWriting();

}  // namespace platform
