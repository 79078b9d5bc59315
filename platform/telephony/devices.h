// The computer's modems and network adapters, and the addresses they have. The devices stand in
// "C:\WINDOWS\LINES.INI" (see lines.h), which a user may edit; a test sets them. Modems that say
// themselves what they are need not stand there.
#pragma once

#include <ctime>
#include <string>
#include <vector>

#include "platform/kernel/types.h"

namespace platform {

enum class DeviceKind { modem, cableModem, isdn, pppoe, networkCard, dialUpAdapter };

inline constexpr char usualDslAdapter[] = "iVasion PPPoE Adapter";

struct Device {
  DeviceKind kind = DeviceKind::modem;
  std::string name = {};
  std::string address = {};  // of an adapter that is on line: "192.168.0.7"; empty: it isn't
  std::string mask = "255.255.255.0";
  std::string gateway = {};
  bool hasTcpIp = true;  // adapters only
  // Of a modem "/dev/ttyS0", of a DSL line its network card, "enp3s0". Without one a line is played.
  std::string port = {};
  bool isFound = false;  // it needs no entry
};
std::vector<Device> devices();
// For all programs of this desktop, from now on.
void setDevices(const std::vector<Device>& devices);

// Whether this computer's own network counts as the network card's, so that a computer that is on
// line anyway is connected here too. On unless it was switched off, here or with the environment
// variable QUORVANTA_HOST_NETWORK=0, which the tests set.
bool usesHostNetwork();
void setHostNetwork(bool use);
// Whether modems are found by themselves, as they are unless the environment variable
// QUORVANTA_HOST_MODEMS is 0. Tests set it, and so does a provider that only plays, whose numbers
// must not be called.
bool findsHostModems();

}  // namespace platform

// --- Device tree (SETUPAPI) ---

using HDEVINFO = HANDLE;
struct SP_DEVINFO_DATA {
  DWORD cbSize;
  GUID ClassGuid;
  DWORD DevInst;
  ULONG_PTR Reserved;
};
using PSP_DEVINFO_DATA = SP_DEVINFO_DATA*;

inline constexpr GUID GUID_DEVCLASS_MODEM{
    0x4D36E96D, 0xE325, 0x11CE, {0xBF, 0xC1, 0x08, 0x00, 0x2B, 0xE1, 0x03, 0x18}};
inline constexpr GUID GUID_DEVCLASS_NET{
    0x4D36E972, 0xE325, 0x11CE, {0xBF, 0xC1, 0x08, 0x00, 0x2B, 0xE1, 0x03, 0x18}};
inline constexpr DWORD DIGCF_PRESENT = 0x2;
inline constexpr DWORD DIGCF_ALLCLASSES = 0x4;

inline constexpr DWORD SPDRP_DEVICEDESC = 0;
inline constexpr DWORD SPDRP_HARDWAREID = 1;
inline constexpr DWORD SPDRP_CLASS = 7;
inline constexpr DWORD SPDRP_DRIVER = 9;
inline constexpr DWORD SPDRP_FRIENDLYNAME = 12;
// Values of the device's own keys, which callers here ask for in the same way. All are texts.
inline constexpr DWORD SPDRP_REGISTRY_SUBKEY = 257;
inline constexpr DWORD SPDRP_DEVICE_TYPE = 258;  // modems: "1"
inline constexpr DWORD SPDRP_HARDWARE_REVISION = 259;
inline constexpr DWORD SPDRP_DEVICE_ID = 260;  // "*PNP8387" is the dial-up adapter
inline constexpr DWORD SPDRP_HAS_EXTRA_CONFIG = 261;
inline constexpr DWORD SPDRP_HAS_TCPIP = 262;
inline constexpr DWORD SPDRP_IS_CABLE_MODEM = 263;
inline constexpr DWORD SPDRP_NOT_IN_ROOT = 265;
// Below HKEY_LOCAL_MACHINE: the adapter's TCP/IP binding and the adapter itself.
inline constexpr DWORD SPDRP_NET_TRANS_KEY = 266;
inline constexpr DWORD SPDRP_NET_KEY = 267;

// A list of the devices of one class, or of all with DIGCF_ALLCLASSES and no class.
HDEVINFO SetupDiGetClassDevs(const GUID* deviceClass, LPCSTR enumerator, HWND owner, DWORD flags);
// FALSE and ERROR_NO_MORE_ITEMS behind the last one.
BOOL SetupDiEnumDeviceInfo(HDEVINFO list, DWORD index, PSP_DEVINFO_DATA device);
// FALSE with ERROR_INVALID_DATA when the device lacks it, with ERROR_INSUFFICIENT_BUFFER and the
// needed size when the buffer is too small.
BOOL SetupDiGetDeviceRegistryProperty(HDEVINFO list, PSP_DEVINFO_DATA device, DWORD property,
                                      LPDWORD type, LPBYTE buffer, DWORD size, LPDWORD needed);
BOOL SetupDiDestroyDeviceInfoList(HDEVINFO list);

// --- Addresses (IPHLPAPI) ---

struct IP_ADDRESS_STRING {
  char String[16];
};
using IP_MASK_STRING = IP_ADDRESS_STRING;
struct IP_ADDR_STRING {
  IP_ADDR_STRING* Next;
  IP_ADDRESS_STRING IpAddress;
  IP_MASK_STRING IpMask;
  DWORD Context;
};
using PIP_ADDR_STRING = IP_ADDR_STRING*;

inline constexpr UINT MIB_IF_TYPE_ETHERNET = 6;
inline constexpr UINT MIB_IF_TYPE_PPP = 23;
struct IP_ADAPTER_INFO {
  IP_ADAPTER_INFO* Next;
  DWORD ComboIndex;
  char AdapterName[260];
  char Description[132];
  UINT AddressLength;
  BYTE Address[8];
  DWORD Index;
  UINT Type;
  UINT DhcpEnabled;
  PIP_ADDR_STRING CurrentIpAddress;
  IP_ADDR_STRING IpAddressList;
  IP_ADDR_STRING GatewayList;
  IP_ADDR_STRING DhcpServer;
  BOOL HaveWins;
  IP_ADDR_STRING PrimaryWinsServer;
  IP_ADDR_STRING SecondaryWinsServer;
  std::time_t LeaseObtained;
  std::time_t LeaseExpires;
};
using PIP_ADAPTER_INFO = IP_ADAPTER_INFO*;

inline constexpr DWORD ERROR_BUFFER_OVERFLOW = 111;
inline constexpr DWORD ERROR_NO_DATA = 232;

// Network cards, and dial-up connections while they stand. An adapter that isn't on line has the
// address "0.0.0.0". ERROR_BUFFER_OVERFLOW tells the needed size, ERROR_NO_DATA that there is none.
DWORD GetAdaptersInfo(PIP_ADAPTER_INFO adapters, LPDWORD size);
