// The settings that several programs of the suite share, one function each. A missing setting
// reads as its default; numbers come as they are stored.
#pragma once

#include "platform/classlib/classlib.h"

EXPORTED void SetOfflineMode(int on);
EXPORTED int GetOfflineMode();
EXPORTED DWORD GetDebugLevel();
// Not 0: there is a connection already, nothing needs to be dialed.
EXPORTED int GetByPassDialing();
EXPORTED int GetAutoPlay();  // TRUE when missing
EXPORTED LONG SetAutoPlay(int on);
EXPORTED int GetDisableMedia();
EXPORTED LONG SetDisableMedia(int on);

EXPORTED void SetSetupMode(int on);
EXPORTED int IsSetupMode();
EXPORTED void SetUpdateMode(int on);
EXPORTED int IsUpdateMode();
EXPORTED void SetChannelUpdateMode(int on);
EXPORTED int IsChannelUpdateMode();
EXPORTED void SetSetupCfgProcessed(int on);
EXPORTED int IsSetupCfgProcessed();

EXPORTED CString GetInstallDir();
// The folder of a profile's files; it need not exist. Empty for null.
EXPORTED CString GetProfileDir(const char* profile);
// The theme library's file name, "SK001.DLL" when none was chosen.
EXPORTED CString GetCurrentTheme();
// 0 on success, else 1.
EXPORTED LONG SetCurrentTheme(CString& file);

EXPORTED CString GetInstalledProductString();
// Major version in the high word, minor in the low one; 0x20000 stands for the previous
// generation of the suite, 0 for none.
EXPORTED DWORD GetQuorvantaInstalledVer();

// The class of the progress display that the calling program uses. FALSE for the null GUID.
EXPORTED int SetProgressCLSID(const GUID& clsid);
EXPORTED GUID GetProgressCLSID();

// Whether a telephone prefix is one of those that cost the caller nothing.
EXPORTED BOOL IsTollFree(const char* prefix);
EXPORTED void GetTollFreeList(CStringArray& prefixes);
