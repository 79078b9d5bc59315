// The computer's browsers and mail programs, and what the suite leaves in them.
#pragma once

#include "platform/classlib/classlib.h"

// The command that opens a web address; empty when there is none.
EXPORTED CString GetDefaultBrowser();
// With `checkOnly` it only says whether there is one.
EXPORTED BOOL LaunchDefaultBrowser(BOOL checkOnly);
EXPORTED BOOL IsQ5browserDefault();
EXPORTED BOOL IsQ5mailclientDefault();
// Saves the default values of these keys of HKEY_LOCAL_MACHINE as a registry script, so that
// importing it brings the previous programs back.
EXPORTED BOOL CreateDefBrowserReg(const char* file, CStringArray& keys);

enum InstalledComponent {
  componentInternetExplorer5 = 0x8001,
  componentCommunicator45 = 0x8002,
  componentCommunicator40 = 0x8003,
  componentOutlookExpress5 = 0xA001,
};
EXPORTED BOOL IsComponentInstalled(int id);
// The digits of its parts side by side: 5.50.4522.1800 gives 0x05504522. 0 when unknown.
EXPORTED DWORD GetIEVersion();

inline constexpr DWORD selectNetscape = 0x1;
inline constexpr DWORD selectInternetExplorer = 0x10;
// Sets the installed browsers of the selection up for the subscriber's account. 0, or E_FAIL when
// the install engine is missing.
extern "C" EXPORTED LONG ReconfigureBrowsers(BOOL ask, DWORD selection);

// The address that the cookies for the web mail belong to; empty when the provider has none.
EXPORTED CString getWebMailAddress();
// Removes the cookies that sign the user on to the web mail, from every browser.
EXPORTED void RemoveQvaMailCookies();
// The cookie files of all Netscape users, whether they exist or not.
EXPORTED void getNetscapeCookieFiles(CStringArray& files);
// Makes Netscape 6 look for its components anew.
EXPORTED void DeleteNS6ComponentDotReg();
