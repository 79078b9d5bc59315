// The settings windows and wizards for profiles and dialing locations, and what other programs ask
// about them. Sign-on, shell and sign-up wizard call these; a program that loads the library by
// name finds them under the same names.
#pragma once

#include "platform/windows/framework/framework.h"
#include "suite/accessbook/accessbook.h"

// How a location wizard run from outside ends, besides IDCANCEL.
inline constexpr int locationWizardFinished = 20;
inline constexpr int locationWizardBack = 21;  // also when the user lacks the rights for it

// What LocationWizard is to do; combined.
enum LocationWizardFlags : int {
  wizardIsStep = 0x01,          // of a larger sequence: Back on the first page leaves it
  wizardWithoutNumbers = 0x02,  // no access numbers for a modem
  wizardBackLeaves = 0x04,      // on any page
  wizardWithLocation = 0x40,    // the caller's location is edited, with its name and device
  wizardDoesNotSave = 0x80,     // the caller gets the location and saves it
};

// What the sign-up wizard is to do with a profile.
enum ManageProfileMode : int {
  manageNewProfile = 1,
  manageDirtyProfile = 2,  // one that must be updated before it can be used here
  manageAccount = 3,
  manageMailbox = 4,
};

extern "C" {

// Once, before any other of these. Always 1.
EXPORTED int InitdialprefsDLL();

// --- Windows ---

// Always 0. With `single` only this profile shows, without its account's changes.
EXPORTED int ProfileSettings(HWND parent, const char* profile, int single);
EXPORTED int ConnectSettings(const char* location);     // always 0
EXPORTED int AddPhoneNumber(const char* location);      // 0: the chosen access numbers were saved
EXPORTED int LocationProperties(const char* location);  // IDOK or IDCANCEL
// `page`: where it opens, and where it was left; -1 opens the last page. Both pointers may be null.
EXPORTED int LocationWizard(int flags, CLocation* location, int* page);

// --- Profiles ---

// The sign-up wizard's result: 0 when it did its job, also without `run`.
EXPORTED int ManageProfile(int mode, HWND window, int run, const char* profile);
// IDYES: update it now, IDNO, or IDCANCEL: remove it.
EXPORTED int PromptDirtyProfile(HWND owner, const char* profile);
EXPORTED int PromptDeleteProfile(HWND owner, const char* profile);  // IDYES or IDNO
// Asks, and removes it from this computer with its mail, addresses and favorites. TRUE: it has
// gone.
EXPORTED int RemoveProfile(HWND owner, const char* profile);
EXPORTED int PromptPassword(HWND owner, const char* profile);  // IDOK: it was the right one
// Has every settings component apply the profile to the system, then start the mail client if
// `launchMail` is set. Always 0.
EXPORTED int ApplyProfileSettings(const char* profile, int mode, const char* commandLine,
                                  int launchMail);
// Tells every settings component of a new or changed profile. Always 0.
EXPORTED int NotifyCfgComponents(const char* profile, int isNew);

// --- Access numbers and devices ---

// The number as it is dialed from the location, for people. 1 without a number.
EXPORTED int GetNumberAsDialed(CLocation* location, CString& text, CPhoneNumber* number);
// Those that can reach the service. Always 0.
EXPORTED int GetAvailableDevices(CArray<CDevice, CDevice&>& devices);
EXPORTED void SetPhoneListUpdateTime();                // to now
EXPORTED void GetPhoneListUpdateTime(CTime& updated);  // unchanged when there was no update yet

}  // extern "C"
