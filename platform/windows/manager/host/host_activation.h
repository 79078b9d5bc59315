// Who is active: programs wish it for their windows, the host decides it for the whole screen. It
// takes its time to answer and may refuse; in the end its word holds. On the screen thread.
#pragma once

#include <functional>

#include "platform/kernel/types.h"

namespace platform {

void watchHostActivation();
void viewActivated(HWND view);  // the host gave it the keyboard
void viewShown(HWND view);
void viewTyped(HWND view);           // before a key of the view is passed on
HWND hostsActiveView();              // from any thread: the one that has the keyboard now
void activateForOther(HWND window);  // a program thread's window, as another program asked
void actForPerson(const std::function<void()>& action);  // what it makes active comes to the front
bool isForPerson(HWND window);  // on a program thread: he or another program wants it active
void noteLeaving(bool asked);   // from any thread: the windows are asked about a log-out
void awaitActivation();         // from a program thread: until the host has done as wished
void compareActivation();       // from any thread: soon look who is active in truth

}  // namespace platform
