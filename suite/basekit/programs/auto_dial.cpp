#include "suite/basekit/programs/auto_dial.h"

#include "platform/desktop/objects.h"
#include "suite/basekit/files/paths.h"
#include "suite/basekit/programs/waiting.h"
#include "suite/basekit/registry/subkeys.h"
#include "suite/basekit/windows_system.h"

using namespace basekit;

namespace {

constexpr char internetKey[] = "Software\\Microsoft\\Windows\\CurrentVersion\\Internet Settings";
constexpr char hardwareProfileKey[] =
    "Config\\0001\\Software\\Microsoft\\Windows\\CurrentVersion\\Internet Settings";
constexpr char remoteAccessKey[] = "RemoteAccess";

HANDLE autoDialMutex;

class AutoDialLock {
 public:
  AutoDialLock() { LockAutoDial(); }
  ~AutoDialLock() { UnlockAutoDial(); }
  AutoDialLock(const AutoDialLock&) = delete;
  AutoDialLock& operator=(const AutoDialLock&) = delete;
};

CByteArray bytesOf(int number) {
  CByteArray bytes;
  bytes.SetSize(sizeof number);
  std::memcpy(bytes.GetData(), &number, sizeof number);
  return bytes;
}

// Windows keeps the switch as bytes or as a number; it stays what it was.
bool writeSwitch(CRegistry& key, bool asBytes, int on) {
  bool written = true;
  for (const LPCSTR name : {"EnableAutoDial", "NoNetAutodial"}) {
    written &= (asBytes ? key.SetValue(name, bytesOf(on)) : key.SetValue(name, on)) != FALSE;
  }
  return written;
}

}  // namespace

bool basekit::openAutoDialMutex() {
  autoDialMutex = CreateMutex(nullptr, FALSE, "basekitAutoDialMutex");
  return static_cast<bool>(autoDialMutex);
}

void basekit::closeAutoDialMutex() { CloseHandle(std::exchange(autoDialMutex, HANDLE())); }

int LockAutoDial() {
  MsgWaitAndDispatchSingle(autoDialMutex, INFINITE);
  return 0;
}

int UnlockAutoDial() {
  ReleaseMutex(autoDialMutex);
  return 0;
}

int GetAutoDial() {
  const AutoDialLock lock;
  CRegistry key;
  if (!openKey(key, HKEY_CURRENT_USER, internetKey, CRegistry::permissionQueryValue)) return FALSE;
  CByteArray bytes;
  if (key.GetValue("EnableAutoDial", bytes)) {
    for (int i = 0; i < bytes.GetSize() && i < 4; ++i) {
      if (bytes.GetAt(i)) return TRUE;
    }
    return FALSE;
  }
  DWORD number = 0;
  return key.GetValue("EnableAutoDial", number) && number != 0;
}

LONG SetAutoDial(int on) {
  const AutoDialLock lock;
  CRegistryTransaction setting;
  CRegistry user, machine;
  constexpr auto access = static_cast<CRegistry::CreatePermissions>(
      CRegistry::permissionWrite | CRegistry::permissionQueryValue);
  if (!openKey(user, HKEY_CURRENT_USER, internetKey, access)) return 1;
  CByteArray bytes;
  const bool asBytes = user.GetValue("EnableAutoDial", bytes);
  bool written = writeSwitch(user, asBytes, on);
  user.FlushRegistry();
  if (!WindowsNT()) {
    written &= createKey(machine, HKEY_LOCAL_MACHINE, hardwareProfileKey) &&
               writeSwitch(machine, asBytes, on);
    machine.FlushRegistry();
  }
  return !written || setting.commit() != ERROR_SUCCESS;
}

LONG RegisterAutoDialDLL() {
  const CString profiles = CString(remoteAccessKey) + "\\Profile";
  CRegistryTransaction registering;
  CRegistry registry;
  if (!openKey(registry, HKEY_CURRENT_USER, profiles, CRegistry::permissionEnumerateKeys)) return 0;

  CString library;
  GetModulePath(library);
  QvaPathAppend(library, "dialauto.DLL");
  for (const CString& entry : subkeysOf(registry)) {
    if (!registry.CreateKey(profiles + "\\" + entry)) continue;
    registry.SetValue("AutodialDllName", library);
    registry.SetValue("AutodialFcnName", "AutoDial");
  }
  registering.commitIfPossible();
  return 0;
}

void SetAutoDialCancelTime(DWORD time) {
  noteValue(HKEY_LOCAL_MACHINE, dialerKey, "CancelTime", time);
}

int GetAutoDialCancelTime(DWORD& time) {
  time = 0;
  return readValue(HKEY_LOCAL_MACHINE, dialerKey, "CancelTime", time);
}

void ResetAutoDialCancelTime() { deleteValue(HKEY_LOCAL_MACHINE, dialerKey, "CancelTime"); }

const char* GetDefaultConnectoid(CString& entry) {
  entry =
      readText(HKEY_CURRENT_USER, remoteAccessKey, "InternetProfile", CRegistry::permissionRead);
  return entry;
}

void SetDefaultConnectoid(const char* entry) {
  if (!entry || !*entry) return;
  noteValue(HKEY_CURRENT_USER, remoteAccessKey, "InternetProfile", CString(entry));
}
