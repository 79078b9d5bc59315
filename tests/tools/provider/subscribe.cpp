// Makes this user's desktop that of a subscriber of the provider that tools/provider plays:
//   subscribe SERVICES USER PASSWORD
// SERVICES is the file in which the provider tells where it is. The account comes from its
// registration server, with the addresses of all services and the access numbers.
#include <cstdio>
#include <fstream>

#include "platform/com/com.h"
#include "platform/kernel/kernel.h"
#include "platform/kernel/processes/processes.h"
#include "platform/telephony/devices.h"
#include "suite/accessbook/accessbook.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/programs/bound_library.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/interfaces/registration_client.h"
#include "suite/postprefs/mail.h"
#include "suite/profilestore/profilestore.h"
#include "suite/provider/provider.h"
#include "suite/siteprefs/ftp.h"
#include "suite/webprefs/browser.h"

namespace {

// Thrown by the steps below wherever one can't go on. main catches it, prints the reason and
// returns 1.
struct Failure {
  CString reason;
};

// What stands behind "REGISTRATION=" or the like.
std::string toldIn(const char* services, const std::string& name) {
  // The equals sign is part of the comparison, so "REGISTRATION" doesn't find the line
  // "REGISTRATION_KEY=...". The first line that fits wins. A file that can't be opened gives no
  // lines and ends in the same failure as a missing name.
  std::ifstream file(services);
  for (std::string line; std::getline(file, line);)
    if (line.starts_with(name + "=")) return line.substr(name.size() + 1);
  throw Failure{CString("no registration server is named in ") + services};
}

CString programFolder() {
  CString folder;
  GetModulePath(folder);
  return folder;
}

// What setup does on a subscriber's computer.
void installRegistrationClient() {
  // A folder that is already entered stays as it is.
  if (GetInstallDir().IsEmpty())
    basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::versionKey, "InstallDir", programFolder());
  const HMODULE client = LoadLibrary(programFolder() + "\\velt.dll");
  // Null both when the library doesn't load and when it lacks the function, so one check below
  // covers both. The library is not freed again.
  const auto enter = reinterpret_cast<HRESULT (*)()>(
      client ? GetProcAddress(client, "DllRegisterServer") : nullptr);
  if (!enter || FAILED(enter())) throw Failure{"velt.dll can't be registered"};
}

// The account as the registration server knows it.
CProfile fetchAccount(const char* user, const char* password) {
  // Start isn't given the profile. SerializeEx(0) passes the name and password on beforehand, and
  // SerializeEx(1) fetches the finished account into the same object once the client is done.
  CProfile profile;
  profile.SetSTR(CProfile::PrimEmailID, user);
  profile.SetSTR(CProfile::PW2, password, TRUE);
  profile.SetSTR(CProfile::Domain, provider::domain);
  CComPtr<IVelt> client;
  // The order matters: the client is created only after the profile has been passed on, and
  // started only if it could be created. Comparing with S_OK also turns down success codes such as
  // S_FALSE.
  if (!profile.SerializeEx(0) || FAILED(CoCreateInstance(CLSID_Velt, CLSCTX_ALL, &client)) ||
      client->Start(MT_RETRIEVE_ACCOUNT | MT_FLAG_ENCRYPT, nullptr) != S_OK)
    throw Failure{"the registration client doesn't start"};
  // Starts as a failure, so a result that is never filled in can't pass for success.
  LONG thread = 0, result = veltInternalFailure;
  client->GetThread(&thread);
  // The client works in a thread of its own. This waits for it without a time limit, and only then
  // is the result asked for.
  MsgWaitAndDispatchSingle(HANDLE(thread), INFINITE);
  client->GetResult(&result);
  // A refusal gets its own message, since the user can mend that; other results are told by
  // number.
  if (result == veltServerError) throw Failure{"the server refuses this name or password"};
  if (result != veltDone) {
    CString reason;
    reason.Format("the registration server doesn't answer (%d)", result);
    throw Failure{reason};
  }
  if (!profile.SerializeEx(1) || !profile.Validate()) throw Failure{"the account isn't complete"};
  return profile;
}

// At home with the first modem and the access numbers of the subscriber's own area.
void makeLocation(const CProfile& profile) {
  // A desktop that has a location keeps it unchanged.
  if (CLocation::GetLocationCount(TRUE) > 0) return;
  CLocation location;
  location.m_entry.m_strName = "Home";
  // The area code is the first three characters of the daytime number, so one that begins with 212
  // gives "212". The access numbers are sorted by it below.
  location.m_entry.m_strAreaCode = profile.GetSTR(CProfile::DayNo, TRUE).Left(3);
  location.m_entry.m_dwCountryCode = 1;
  CDevice modem;
  // Takes the first modem only: once the name is set, the test for an empty one fails for those
  // after it.
  for (const platform::Device& device : platform::devices())
    if (device.kind == platform::DeviceKind::modem && modem.Name().IsEmpty())
      modem.SetName(device.name.c_str());
  modem.SetType(CDevice::typeDialUpDevice);
  modem.SetSubType(1);
  location.SetDevice(modem);
  CPhoneList list;
  list.Invoke(FALSE);
  // Numbers of the same area code go to near, the rest to others, and ISDN numbers to neither.
  CLocation::Numbers near, others;
  for (int i = 0; i < list.GetSize(); ++i) {
    if (list[i].m_strSpeed == "ISDN") continue;
    (list[i].m_strAreaCode == location.m_entry.m_strAreaCode ? near : others).Add(list[i]);
  }
  // Without a number in the subscriber's area, the first one from elsewhere serves, so that the
  // location has something to dial.
  if (near.IsEmpty() && !others.IsEmpty()) near.Add(others[0]);
  location.SetPhoneNumbers(near);
  // The location becomes the default only after it has been stored.
  if (location.Save() != 0 || location.SetDefault() != 0)
    throw Failure{"the location can't be stored"};
}

// A new subscriber uses the suite's own browser and mail client.
void chooseTools(const CString& profile) {
  // Load returns something other than 0 when the profile has no settings of this kind yet. Only
  // then is a client chosen, so an earlier choice by the user survives another run.
  CBrowser browser;
  if (browser.Load(profile) != 0) {
    browser.SetClient("Quorvanta Browser");
    browser.Save(profile);
  }
  CMail mail;
  if (mail.Load(profile) != 0) {
    mail.SetClient("Quorvanta MailBox");
    mail.Save(profile);
  }
  for (const char* const library : {"webprefs.dll", "postprefs.dll", "siteprefs.dll"}) {
    const BoundLibrary settings((programFolder() + "\\" + library).GetString());
    LONG (*prepare)(const char*) = nullptr;
    // A library without NewProfile is passed over. The call happens inside the loop, while the
    // library object that the pointer came from still exists.
    if (settings.find("NewProfile", prepare)) prepare(profile);
  }
}

// What the tools took from the account, after the provider has moved.
void followProvider(const CProfile& before, const CString& name) {
  // Must run after the new account is stored: CProfile(name) reads the new values, while before
  // still holds the old ones. The home page is replaced only if it is the old account's own, so a
  // page that the user picked stays.
  CBrowser browser;
  if (browser.Load(name) == 0 && browser.GetHomePage() == before.GetSTR(CProfile::Homepage)) {
    browser.SetHomePage(CProfile(name).GetSTR(CProfile::Homepage));
    browser.Save();
  }
  CMail mail;
  if (mail.Load(name) == 0) {
    mail.SetDefaultMail();
    mail.Save();
  }
  // The server and web space are set again from the profile's present values, replacing what the
  // settings held.
  CFtp space;
  if (space.Load(name) == 0) {
    space.SetFTPServer(space.GetSTR(CProfile::FtpServer));
    space.SetWebspaceURL(space.GetSTR(CProfile::Webspace));
    space.Save();
  }
}

// Else Sign On offers a location for each of them.
void noteDevices() {
  CStringArray known;
  if (GetKnownDeviceNames(known) == 0) return;
  for (const platform::Device& device : platform::devices()) known.Add(device.name.c_str());
  SetKnownDeviceNames(known);
}

// Finds the registration server, points the client to it, fetches the account, stores it as the
// default profile and then fits the tools, location and devices to it. A failure leaves the steps
// already done in place; another run goes through them again.
void subscribe(const char* services, const char* user, const char* password) {
  const std::string place = toldIn(services, "REGISTRATION");
  // The last colon parts host from port: "host:8080" gives "host" and 8080.
  const std::size_t colon = place.rfind(':');
  const CString host(place.substr(0, colon)), key(toldIn(services, "REGISTRATION_KEY"));
  const auto port = static_cast<DWORD>(std::atoi(place.c_str() + colon + 1));
  installRegistrationClient();
  // These settings must be in the registry before fetchAccount starts the client, which is told of
  // no server in the call itself.
  basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::dialerKey, "AltRegServer", host);
  basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::dialerKey, "AltPortNumber", port);
  basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::dialerKey, "AltRegServerKey", key);
  // Any name may call this provider to register.
  for (const char* const setting : {"AltRegUserName", "AltRegPassword"})
    basekit::writeValue(HKEY_LOCAL_MACHINE, basekit::dialerKey, setting, CString("guest"));
  CProfile profile = fetchAccount(user, password);
  profile.SetName(nullptr);
  profile.SetBOOL(CProfile::SavePW, TRUE);
  // Reads the profile stored under the same name before Save overwrites it, as followProvider
  // needs the old home page for its comparison.
  const CProfile before(profile.GetName());
  if (profile.Save() != 0 || profile.SetDefault() != 0)
    throw Failure{"the profile can't be stored"};
  // Comes before chooseTools, so that it only touches settings left from an earlier run and not
  // those just made.
  followProvider(before, profile.GetName());
  chooseTools(profile.GetName());
  makeLocation(profile);
  noteDevices();
  // Only the profile's name goes to standard output; errors go to standard error, so a caller can
  // read the name directly.
  std::printf("%s\n", profile.GetName().GetString());
}

}  // namespace

// Returns 0 when the account is stored, 1 when a step failed and 2 when the arguments are wrong.
int main(int argc, char** argv) {
  platform::enterProgram();
  if (argc != 4) {
    std::fprintf(stderr, "usage: subscribe SERVICES USER PASSWORD\n");
    return 2;
  }
  // Has to come before the registration client is created, which is a COM object.
  CoInitialize(nullptr);
  try {
    subscribe(argv[1], argv[2], argv[3]);
  } catch (const Failure& failure) {
    std::fprintf(stderr, "subscribe: %s\n", failure.reason.GetString());
    return 1;
  }
  return 0;
}
