// The library's start, and the windows that other programs open.
#include "suite/dialprefs/library.h"

#include "suite/basekit/basekit.h"
#include "suite/dialprefs/dialprefs.h"
#include "suite/dialprefs/locations/manage_locations_dialog.h"
#include "suite/dialprefs/numbers/phone_numbers_dialog.h"
#include "suite/dialprefs/profiles/folder_change.h"
#include "suite/dialprefs/profiles/profile_settings_dialog.h"
#include "suite/dialprefs/properties/location_properties_dialog.h"
#include "suite/dialprefs/wizard/location_wizard.h"
#include "suite/installdata/installdata.h"
#include "suite/profilestore/profilestore.h"
#include "suite/skinframe/skinframe.h"

static AFX_EXTENSION_MODULE extensionModule;

extern "C" BOOL WINAPI DllMain(HINSTANCE module, DWORD reason, LPVOID) {
  if (reason == DLL_PROCESS_ATTACH) {
    if (!AfxInitExtensionModule(extensionModule, module)) return FALSE;
    InitTraceTodialhubWindow();
  }
  if (reason == DLL_PROCESS_DETACH) {
    DestroyTraceTodialhubWindow();
    AfxTermExtensionModule(extensionModule);
  }
  return TRUE;
}

int InitdialprefsDLL() {
  SHOWS_WINDOWS();
  new CDynLinkLibrary(extensionModule);  // goes with the extension module
  AfxEnableControlContainer();
  InitUtilsDLL();
  InitGuiDLL();
  InitSetDataDLL();
  InitPhoneDLL();
  InitProfileDLL();
  dialprefs::settleFolderChange();
  return 1;
}

int ProfileSettings(HWND parent, const char* profile, int single) {
  SHOWS_WINDOWS();
  CProfileSettingsDlg(profile, single != 0, parent ? CWnd::FromHandle(parent) : nullptr).DoModal();
  return 0;
}

int ConnectSettings(const char* location) {
  SHOWS_WINDOWS();
  CManageLocationsDlg(location, nullptr).DoModal();
  return 0;
}

int AddPhoneNumber(const char* location) {
  SHOWS_WINDOWS();
  return CPhoneNumbersDlg(CLocation(location), true, nullptr).DoModal() == IDOK ? 0 : 1;
}

int LocationProperties(const char* location) {
  SHOWS_WINDOWS();
  return static_cast<int>(CLocationPropertiesDlg(CLocation(location), nullptr).DoModal());
}

int LocationWizard(int flags, CLocation* location, int* page) {
  SHOWS_WINDOWS();
  if (!HasAdminRights(FALSE)) return locationWizardBack;
  CLocationWizard wizard(flags, page ? *page : 0, location, nullptr);
  const auto result = static_cast<int>(wizard.DoModal());
  if (page) *page = wizard.GetPage();
  if (location) *location = wizard.GetLocation();
  return result;
}
