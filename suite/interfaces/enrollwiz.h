// The wizard with which a person becomes a member, retrieves an account onto this computer or
// changes it. Other programs load the library by name and find these functions by name or number.
#pragma once

#include "platform/kernel/types.h"

class CWnd;

// What CreateProfile is to do.
enum WizardMode : int {
  wizardFirstInstallation = 0,
  wizardAddProfile = 1,
  wizardRetrieve = 2,
  wizardChangeAccount = 3,
  wizardChangeMailbox = 4,  // the profile comes through the standard archive
  wizardInstallation = 5,
  wizardPreinstalled = 6,
  wizardNewAccount = 7,
  wizardNewMailbox = 8,
  wizardFirstInstallationAgain = 9,  // the same as the first
  wizardTutorial = 10,
  wizardSoftware = 11,
};

extern "C" {

// 0: done, or the computer has to restart first; S_FALSE: cancelled; E_ABORT: the network couldn't
// be set up. `launched`: the launcher wants the tutorial or the software only. `profile` may be
// null.
LONG WINAPI CreateProfile(int mode, CWnd* parent, BOOL launched, const char* profile);
// Around a call to the registration server: makes the current location reach it, and back. Always
// 0.
LONG WINAPI InitRegServerLocation(BOOL prepare);
// Carries links, shortcuts and settings of the product's previous generation over.
void WINAPI ReconfigOldOH();

}  // extern "C"
