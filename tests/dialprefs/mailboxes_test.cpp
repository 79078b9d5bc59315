// The Mailboxes page with the provider's registration server.
#include "suite/skinframe/dialogs/progress_object.h"
#include "tests/dialprefs/computer.h"
#include "tests/velt/registration_server.h"

using namespace dialprefs_test;

namespace {

// Opens a profile's settings against a registration server on this machine and fetches the
// account's mailboxes. The constructor registers velt.dll and the progress object, points the
// settings to the server's port and saves a default profile with a dial entry of the same name.
// The test then connects, refreshes the list and cancels the dialog, after which the profile must
// hold both mailboxes.
constexpr char account[] = "ann@quorvanta.example";
constexpr CLSID progressClass = platform::guid("{2B1C5E5F-5B0E-4B57-9D5B-0F0B2E7D7C11}");

class Mailboxes : public DialPrefs {
 protected:
  Mailboxes() {
    const HMODULE library = LoadLibrary(dialtest::programFolder() + "\\velt.dll");
    reinterpret_cast<HRESULT (*)()>(GetProcAddress(library, "DllRegisterServer"))();
    FreeLibrary(library);
    dialtest::setSetting("", "AltRegServer", CString("127.0.0.1"));
    // The member server_ is made before this body runs, so its port is known here.
    dialtest::setSetting("", "AltPortNumber", DWORD{server_.port()});
    static const ClassEntry classes[] = {classEntry<ProgressObject>(progressClass)};
    _Module.Init(classes, GetModuleHandle(nullptr));
    _Module.RegisterClassObjects(CLSCTX_LOCAL_SERVER, REGCLS_MULTIPLEUSE);
    SetProgressCLSID(progressClass);

    CProfile profile;
    profile.SetName(account);
    profile.SetSTR(CProfile::PrimEmailID, "ann");
    profile.SetSTR(CProfile::AccessID, "ann");
    profile.SetSTR(CProfile::Domain, "quorvanta.example");
    profile.SetSTR(CProfile::EmailAddress, account);
    // Full of characters that separate fields in requests and URLs, so a password passed on
    // without escaping could break there.
    profile.SetSTR(CProfile::PW1, "p:a%ss|w@rd/1=2", TRUE);
    profile.SetSTR(CProfile::PW2, "p:a%ss|w@rd/1=2", TRUE);
    profile.SetBOOL(CProfile::SavePW, TRUE);
    profile.Save();
    profile.SetDefault();
    CComPtr<IConnectoid> entries;
    CoCreateInstance(CLSID_Connectoid, CLSCTX_ALL, &entries);
    entries->Create(nullptr, CComBSTR(account), CComBSTR("Atlanta"));
  }
  RegistrationServer server_;
};

TEST_F(Mailboxes, AreFetchedWhileConnected) {
  work(IDD_PROFILE_SETTINGS, [](const Window& window) {
    for (HWND child = GetWindow(window, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
      // Null for a child without a lasting C++ object, and dynamic_cast passes null on, so other
      // windows are skipped.
      auto* const tabs = dynamic_cast<CETabCtrl*>(CWnd::FromHandlePermanent(child));
      if (tabs && IsWindowVisible(child)) tabs->ActivatePage(1);
    }
    EXPECT_FALSE(window.enabled(IDC_REFRESH_MAILBOXES));
    window.press(IDC_CONNECT);
    EXPECT_FALSE(window.enabled(IDC_CONNECT));
    window.press(IDC_REFRESH_MAILBOXES);
    EXPECT_EQ(window.rows(IDC_MAILBOXES), 2);
    window.check("mailboxes");
    EXPECT_TRUE(window.enabled(IDC_ADD_AS_PROFILE));
    window.end(IDCANCEL);
  });
  ProfileSettings(HWND(), account, FALSE);
  // The mailboxes are kept although the dialog was cancelled; the server's session is printed if
  // they aren't.
  EXPECT_EQ(CProfile(account).m_mailboxes.GetCount(), 2) << server_.session(1);
  EXPECT_FALSE(FileExists(CProfile::GetStdArchiveName()));
}

}  // namespace
