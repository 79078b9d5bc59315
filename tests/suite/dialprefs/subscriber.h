// An account with mailboxes at the provider's registration server.
#pragma once

#include "suite/skinframe/dialogs/progress_object.h"
#include "tests/suite/dialprefs/computer.h"
#include "tests/suite/velt/registration_server.h"

namespace dialprefs_test {

// Prepares a default account whose mailboxes are kept by a registration server on this machine.
// The constructor registers velt.dll, stores the address and port of server_ as those to use,
// offers a progress object under the class id given to SetProgressCLSID, and then saves the
// account with a connection by way of Atlanta. Mailboxes added with AddMailbox are stored with
// that account, and ShowMailboxes turns to the page that lists them.
inline constexpr char account[] = "ann@quorvanta.example";
inline constexpr CLSID subscribersProgressClass =
    platform::guid("{2B1C5E5F-5B0E-4B57-9D5B-0F0B2E7D7C11}");

class SubscriberTest : public DialPrefs {
 protected:
  SubscriberTest() {
    const HMODULE library = LoadLibrary(dialtest::programFolder() + "\\velt.dll");
    reinterpret_cast<HRESULT (*)()>(GetProcAddress(library, "DllRegisterServer"))();
    FreeLibrary(library);
    dialtest::setSetting("", "AltRegServer", CString("127.0.0.1"));
    // Members are constructed before this body runs, so the port is known already.
    dialtest::setSetting("", "AltPortNumber", DWORD{server_.port()});
    // Static, so that the table outlives the constructor that hands it to _Module.
    static const ClassEntry classes[] = {classEntry<ProgressObject>(subscribersProgressClass)};
    _Module.Init(classes, GetModuleHandle(nullptr));
    _Module.RegisterClassObjects(CLSCTX_LOCAL_SERVER, REGCLS_MULTIPLEUSE);
    SetProgressCLSID(subscribersProgressClass);

    CProfile profile;
    profile.SetName(account);
    profile.SetSTR(CProfile::PrimEmailID, "ann");
    profile.SetSTR(CProfile::AccessID, "ann");
    profile.SetSTR(CProfile::Domain, "quorvanta.example");
    profile.SetSTR(CProfile::EmailAddress, account);
    // It contains colon, percent, pipe, at, slash and equals signs, which can break a request that
    // passes them on unescaped.
    profile.SetSTR(CProfile::PW1, "p:a%ss|w@rd/1=2", TRUE);
    profile.SetSTR(CProfile::PW2, "p:a%ss|w@rd/1=2", TRUE);
    profile.SetBOOL(CProfile::SavePW, TRUE);
    profile.Save();
    profile.SetDefault();
    CComPtr<IConnectoid> entries;
    CoCreateInstance(CLSID_Connectoid, CLSCTX_ALL, &entries);
    entries->Create(nullptr, CComBSTR(account), CComBSTR("Atlanta"));
  }
  static void ShowMailboxes(const Window& window) {
    for (HWND child = GetWindow(window, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
      auto* const tabs = dynamic_cast<CETabCtrl*>(CWnd::FromHandlePermanent(child));
      if (tabs && IsWindowVisible(child)) tabs->ActivatePage(1);
    }
  }
  // One that isn't a profile of this computer.
  static void AddMailbox(const char* address, const char* password) {
    CProfile owner(account);
    auto mailbox = std::make_unique<CProfile>();
    mailbox->SetName(address);
    mailbox->SetSTR(CProfile::EmailAddress, address);
    mailbox->SetSTR(CProfile::PrimEmailID, CString(address).SpanExcluding("@"));
    mailbox->SetSTR(CProfile::Domain, "quorvanta.example");
    mailbox->SetSTR(CProfile::PW2, password, TRUE);
    // release gives the pointer to the owner's list. Only the owner is saved, which is why no
    // profile of this name comes to be.
    owner.m_mailboxes.AddTail(mailbox.release());
    owner.Save();
  }
  RegistrationServer server_;
};

}  // namespace dialprefs_test
