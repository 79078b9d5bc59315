#include "suite/setup/broadbandsetup/pppoe_driver.h"

#include "platform/windows/framework/framework.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/installdata/installdata.h"

static constexpr char driverKey[] = "SOFTWARE\\iVasion\\WinPPPoverEthernet";

static CString besideProgram(const char* name) {
  CString path = CSetupData().GetRunDir();
  QvaPathAppend(path, name);
  return path;
}

static CString latestBuild() {
  CSetupData data;
  CString path = data.GetSourceDir();
  QvaPathAppend(path, "Access\\SETUP.CFG");
  if (!FileExists(path)) path = data.GetSetupCfgPath();
  CSetupCfgEx script;
  script.SetFile(path);
  return script.GetRWLatestBuild();
}

PppoeDriver::PppoeDriver()
    : m_strLatestBuild(latestBuild()), m_library(besideProgram("WrSetupUtils.dll").GetString()) {}

PppoeDriver::~PppoeDriver() {
  if (m_pAdapters) m_functions.remove(m_pAdapters);
}

// The last three are never called, but a library without them is another one.
bool PppoeDriver::Bind() {
  void (*unused)() = nullptr;
  return m_library.find("ha_create_object", m_functions.create) &&
         m_library.find("ha_execute", m_functions.execute) &&
         m_library.find("ha_remove_object", m_functions.remove) &&
         m_library.find("ha_get_network_adapter_count", m_functions.count) &&
         m_library.find("ha_start_enumerate_adapter_info", m_functions.start) &&
         m_library.find("ha_get_next_adapter_info", m_functions.next) &&
         m_library.find("ha_end_enumerate_adapter_info", m_functions.end) &&
         m_library.find("ha_find_pptp_adapter", m_functions.findVpn) &&
         m_library.find("ha_save", unused) &&
         m_library.find("reg_set_binary_multi_word_value", unused) &&
         m_library.find("reg_set_multi_string_value", unused);
}

bool PppoeDriver::Initialize() {
  if (m_pAdapters) return true;
  void* adapters = nullptr;
  if (!Bind() || m_functions.create(&adapters) != 0) return false;
  m_pAdapters = adapters;
  if (m_functions.execute(adapters) == 0) return true;
  m_functions.remove(std::exchange(m_pAdapters, nullptr));
  return false;
}

template <class Visit>
bool PppoeDriver::FindAdapter(Visit&& visit) {
  int count = 0;
  if (m_functions.count(m_pAdapters, &count) != 0 || count == 0 ||
      m_functions.start(m_pAdapters) != 0)
    return false;
  bool found = false;
  while (!found) {
    NetworkAdapter adapter;
    auto& texts = adapter.texts;
    if (m_functions.next(m_pAdapters, &adapter.kind, texts[0], texts[1], texts[2], texts[3],
                         texts[4], texts[5], texts[6], texts[7], texts[8]) != 0)
      break;
    found = visit(adapter);
  }
  m_functions.end(m_pAdapters);
  return found;
}

bool PppoeDriver::HasNetworkCard() {
  return FindAdapter(
      [](const NetworkAdapter& adapter) { return adapter.kind == NetworkAdapter::networkCard; });
}

// Windows 95 needs an adapter for virtual private networks beside the one for dialing.
bool PppoeDriver::HasDialUpNetworking() {
  int needed = 1, found = TRUE;
  if (!IsWin98() && !WindowsNT()) {
    needed = 2;
    char name[100] = "";
    if (m_functions.findVpn(m_pAdapters, &found, name) != 0) {
      AfxMessageBox("DUN 1.3 not installed");
      return false;
    }
  }
  int usable = 0;
  FindAdapter([&](const NetworkAdapter& adapter) {
    usable +=
        lstrcmpi(adapter.Description(), "Microsoft Virtual Private Networking Adapter") == 0 ||
        (adapter.kind == NetworkAdapter::dialUpAdapter && adapter.IsBound());
    return false;
  });
  return usable >= needed && found;
}

CString PppoeDriver::InstalledBuild() const {
  return basekit::readText(HKEY_LOCAL_MACHINE, driverKey, "BuildInfo", CRegistry::permissionRead);
}

bool PppoeDriver::IsCurrent() const {
  CRegistry registry;
  return basekit::openKey(registry, HKEY_LOCAL_MACHINE, driverKey, CRegistry::permissionRead) &&
         InstalledBuild().Compare(m_strLatestBuild) >= 0;
}

bool PppoeDriver::IsOlder() const {
  const CString build = InstalledBuild();
  return !build.IsEmpty() && build.Compare(m_strLatestBuild) < 0;
}

bool PppoeDriver::Uninstall() {
  const BoundLibrary library(besideProgram("WinPPPoverEthernetUninstall.dll").GetString());
  if (!library) {
    AfxMessageBox("WinPPPoverEthernetUninstall.dll could not be loaded!");
    return false;
  }
  int (*stopService)() = nullptr;
  int (*removeAdapter)() = nullptr;
  if (!library.find("stop_winpppoverethernet_service", stopService) ||
      !library.find("remove_ivasion_9x_adapter", removeAdapter)) {
    AfxMessageBox("Uninstall GetProcInstance Failed");
    return false;
  }
  stopService();
  return removeAdapter() == 0;
}
