// Dial-up connections: the user's phone book, dialing, and the connections of all programs.
// Functions return 0, a RAS error (600 to 752) or a system error. A record's first field is its
// size, which the caller sets. Entry names match without regard to letter case.
#pragma once

#include "platform/kernel/errors.h"
#include "platform/kernel/system.h"

namespace handle_kind {
struct RasConnection : Any {};
}  // namespace handle_kind
using HRASCONN = Handle32<handle_kind::RasConnection>;
using LPHRASCONN = HRASCONN*;

inline constexpr int RAS_MaxEntryName = 256;
inline constexpr int RAS_MaxDeviceType = 16;
inline constexpr int RAS_MaxDeviceName = 128;
inline constexpr int RAS_MaxPhoneNumber = 128;
inline constexpr int RAS_MaxCallbackNumber = 128;
inline constexpr int RAS_MaxAreaCode = 10;
inline constexpr int RAS_MaxPadType = 32;
inline constexpr int RAS_MaxX25Address = 200;
inline constexpr int RAS_MaxFacilities = 200;
inline constexpr int RAS_MaxUserData = 200;
inline constexpr int RAS_MaxIpAddress = 15;
inline constexpr int PWLEN = 256;
inline constexpr int DNLEN = 15;

inline constexpr char RASDT_Modem[] = "modem";
inline constexpr char RASDT_Isdn[] = "isdn";
inline constexpr char RASDT_X25[] = "x25";
inline constexpr char RASDT_Vpn[] = "vpn";
inline constexpr char RASDT_Pad[] = "pad";
inline constexpr char RASDT_Generic[] = "GENERIC";
inline constexpr char RASDT_Serial[] = "SERIAL";
inline constexpr char RASDT_FrameRelay[] = "FRAMERELAY";
inline constexpr char RASDT_Atm[] = "ATM";
inline constexpr char RASDT_Sonet[] = "SONET";
inline constexpr char RASDT_SW56[] = "SW56";
inline constexpr char RASDT_Irda[] = "IRDA";
inline constexpr char RASDT_Parallel[] = "PARALLEL";

enum RASCONNSTATE : DWORD {
  RASCS_OpenPort = 0,
  RASCS_PortOpened,
  RASCS_ConnectDevice,
  RASCS_DeviceConnected,
  RASCS_AllDevicesConnected,
  RASCS_Authenticate,
  RASCS_AuthNotify,
  RASCS_AuthRetry,
  RASCS_AuthCallback,
  RASCS_AuthChangePassword,
  RASCS_AuthProject,
  RASCS_AuthLinkSpeed,
  RASCS_AuthAck,
  RASCS_ReAuthenticate,
  RASCS_Authenticated,
  RASCS_PrepareForCallback,
  RASCS_WaitForModemReset,
  RASCS_WaitForCallback,
  RASCS_Projected,
  RASCS_StartAuthentication,
  RASCS_CallbackComplete,
  RASCS_LogonNetwork,
  RASCS_SubEntryConnected,
  RASCS_SubEntryDisconnected,
  RASCS_Interactive = 0x1000,
  RASCS_RetryAuthentication,
  RASCS_CallbackSetByCaller,
  RASCS_PasswordExpired,
  RASCS_Connected = 0x2000,
  RASCS_Disconnected,
};

struct RASCONN {
  DWORD dwSize;
  HRASCONN hrasconn;
  CHAR szEntryName[RAS_MaxEntryName + 1];
  CHAR szDeviceType[RAS_MaxDeviceType + 1];
  CHAR szDeviceName[RAS_MaxDeviceName + 1];
};
static_assert(sizeof(RASCONN) == 412);
using LPRASCONN = RASCONN*;

struct RASCONNSTATUS {
  DWORD dwSize;
  RASCONNSTATE rasconnstate;
  DWORD dwError;
  CHAR szDeviceType[RAS_MaxDeviceType + 1];
  CHAR szDeviceName[RAS_MaxDeviceName + 1];
};
static_assert(sizeof(RASCONNSTATUS) == 160);
using LPRASCONNSTATUS = RASCONNSTATUS*;

struct RASDIALPARAMS {
  DWORD dwSize;
  CHAR szEntryName[RAS_MaxEntryName + 1];
  CHAR szPhoneNumber[RAS_MaxPhoneNumber + 1];
  CHAR szCallbackNumber[RAS_MaxCallbackNumber + 1];
  CHAR szUserName[UNLEN + 1];
  CHAR szPassword[PWLEN + 1];
  CHAR szDomain[DNLEN + 1];
};
static_assert(sizeof(RASDIALPARAMS) == 1052);
static_assert(offsetof(RASDIALPARAMS, szUserName) == 519);
static_assert(offsetof(RASDIALPARAMS, szPassword) == 776);
using LPRASDIALPARAMS = RASDIALPARAMS*;

struct RASENTRYNAME {
  DWORD dwSize;
  CHAR szEntryName[RAS_MaxEntryName + 1];
};
static_assert(sizeof(RASENTRYNAME) == 264);
using LPRASENTRYNAME = RASENTRYNAME*;

struct RASDEVINFO {
  DWORD dwSize;
  CHAR szDeviceType[RAS_MaxDeviceType + 1];
  CHAR szDeviceName[RAS_MaxDeviceName + 1];
};
static_assert(sizeof(RASDEVINFO) == 152);
using LPRASDEVINFO = RASDEVINFO*;

// The bytes in the order in which the address is written.
struct RASIPADDR {
  BYTE a;
  BYTE b;
  BYTE c;
  BYTE d;
};

struct RASENTRY {
  DWORD dwSize;
  DWORD dwfOptions;
  DWORD dwCountryID;
  DWORD dwCountryCode;
  CHAR szAreaCode[RAS_MaxAreaCode + 1];
  CHAR szLocalPhoneNumber[RAS_MaxPhoneNumber + 1];
  DWORD dwAlternateOffset;
  RASIPADDR ipaddr;
  RASIPADDR ipaddrDns;
  RASIPADDR ipaddrDnsAlt;
  RASIPADDR ipaddrWins;
  RASIPADDR ipaddrWinsAlt;
  DWORD dwFrameSize;
  DWORD dwfNetProtocols;
  DWORD dwFramingProtocol;
  CHAR szScript[MAX_PATH];
  CHAR szAutodialDll[MAX_PATH];
  CHAR szAutodialFunc[MAX_PATH];
  CHAR szDeviceType[RAS_MaxDeviceType + 1];
  CHAR szDeviceName[RAS_MaxDeviceName + 1];
  CHAR szX25PadType[RAS_MaxPadType + 1];
  CHAR szX25Address[RAS_MaxX25Address + 1];
  CHAR szX25Facilities[RAS_MaxFacilities + 1];
  CHAR szX25UserData[RAS_MaxUserData + 1];
  DWORD dwChannels;
  DWORD dwReserved1;
  DWORD dwReserved2;
};
static_assert(sizeof(RASENTRY) == 1768);
static_assert(offsetof(RASENTRY, ipaddr) == 160);
static_assert(offsetof(RASENTRY, dwfNetProtocols) == 184);
static_assert(offsetof(RASENTRY, szScript) == 192);
static_assert(offsetof(RASENTRY, szDeviceType) == 972);
static_assert(offsetof(RASENTRY, szDeviceName) == 989);
using LPRASENTRY = RASENTRY*;

// RASENTRY::dwfOptions
inline constexpr DWORD RASEO_UseCountryAndAreaCodes = 0x1;
inline constexpr DWORD RASEO_SpecificNameServers = 0x4;
inline constexpr DWORD RASEO_IpHeaderCompression = 0x8;
inline constexpr DWORD RASEO_RemoteDefaultGateway = 0x10;
inline constexpr DWORD RASEO_SwCompression = 0x200;
// RASENTRY::dwfNetProtocols
inline constexpr DWORD RASNP_Ip = 0x4;
// RASENTRY::dwFramingProtocol
inline constexpr DWORD RASFP_Ppp = 0x1;

enum RASPROJECTION : DWORD { RASP_PppNbf = 0x803F, RASP_PppIpx = 0x802B, RASP_PppIp = 0x8021 };
struct RASPPPIP {
  DWORD dwSize;
  DWORD dwError;
  CHAR szIpAddress[RAS_MaxIpAddress + 1];
  CHAR szServerIpAddress[RAS_MaxIpAddress + 1];
};
static_assert(sizeof(RASPPPIP) == 40);

struct RAS_STATS {
  DWORD dwSize;
  DWORD dwBytesXmited;
  DWORD dwBytesRcved;
  DWORD dwFramesXmited;
  DWORD dwFramesRcved;
  DWORD dwCrcErr;
  DWORD dwTimeoutErr;
  DWORD dwAlignmentErr;
  DWORD dwHardwareOverrunErr;
  DWORD dwFramingErr;
  DWORD dwBufferOverrunErr;
  DWORD dwCompressionRatioIn;
  DWORD dwCompressionRatioOut;
  DWORD dwBps;
  DWORD dwConnectDuration;  // milliseconds
};
static_assert(sizeof(RAS_STATS) == 60);

inline constexpr UINT WM_RASDIALEVENT = 0xCCCD;
using RASDIALFUNC1 = void(CALLBACK*)(HRASCONN connection, UINT message, RASCONNSTATE state,
                                     DWORD error, DWORD extendedError);
inline constexpr DWORD RASNOTIFIER_RasDialFunc1 = 1;

// --- Dialing ---

// With a notifier (only type 1 is known) it returns at once, and the notifier is called on a thread
// of its own with each state, until the connection stands or has failed. Without one it returns
// when that is so. A connection that failed keeps its handle until it is hung up; all that a
// program dialed are hung up when it ends. An empty phone number takes the entry's; a text of an
// unknown entry gives 623, a device in use 633.
DWORD RasDial(LPVOID extensions, LPCSTR phoneBook, LPRASDIALPARAMS parameters, DWORD notifierType,
              LPVOID notifier, LPHRASCONN connection);
inline DWORD RasDial(LPVOID extensions, LPCSTR phoneBook, LPRASDIALPARAMS parameters,
                     DWORD notifierType, RASDIALFUNC1 notifier, LPHRASCONN connection) {
  return RasDial(extensions, phoneBook, parameters, notifierType,
                 reinterpret_cast<LPVOID>(notifier), connection);
}
DWORD RasHangUp(HRASCONN connection);
// ERROR_INVALID_HANDLE once the connection is gone.
DWORD RasGetConnectStatus(HRASCONN connection, LPRASCONNSTATUS status);
DWORD RasGetConnectionStatistics(HRASCONN connection, RAS_STATS* statistics);
// Only of IP; a connection that doesn't stand yet gives ERROR_PROJECTION_NOT_COMPLETE.
DWORD RasGetProjectionInfo(HRASCONN connection, RASPROJECTION projection, LPVOID result,
                           LPDWORD size);
// The text for a RAS error; other codes give ERROR_INVALID_PARAMETER.
DWORD RasGetErrorString(UINT error, LPSTR text, DWORD size);

// --- Lists: too small a buffer gives ERROR_BUFFER_TOO_SMALL and the needed size ---

DWORD RasEnumConnections(LPRASCONN connections, LPDWORD size, LPDWORD count);
DWORD RasEnumEntries(LPCSTR reserved, LPCSTR phoneBook, LPRASENTRYNAME names, LPDWORD size,
                     LPDWORD count);
DWORD RasEnumDevices(LPRASDEVINFO devices, LPDWORD size, LPDWORD count);

// --- Phone book: there is one for each user, its file can't be chosen ---

// ERROR_INVALID_NAME for a name that no entry can have, 183 when an entry has it.
DWORD RasValidateEntryName(LPCSTR phoneBook, LPCSTR entry);
// Without a record it tells the size. Entries keep no block of settings for their device: its size
// is always 0.
DWORD RasGetEntryProperties(LPCSTR phoneBook, LPCSTR entry, LPRASENTRY properties, LPDWORD size,
                            LPBYTE deviceInfo, LPDWORD deviceInfoSize);
// Makes the entry or overwrites its properties; the stored dial parameters stay.
DWORD RasSetEntryProperties(LPCSTR phoneBook, LPCSTR entry, LPRASENTRY properties, DWORD size,
                            LPBYTE deviceInfo, DWORD deviceInfoSize);
// Refused with ERROR_ACCESS_DENIED while a connection uses the entry.
DWORD RasDeleteEntry(LPCSTR phoneBook, LPCSTR entry);
DWORD RasDeleteEntryW(LPCWSTR phoneBook, LPCWSTR entry);
DWORD RasRenameEntry(LPCSTR phoneBook, LPCSTR oldName, LPCSTR newName);
// `hasPassword`: whether a password was stored. It is kept enciphered.
DWORD RasGetEntryDialParams(LPCSTR phoneBook, LPRASDIALPARAMS parameters, LPBOOL hasPassword);
DWORD RasSetEntryDialParams(LPCSTR phoneBook, LPRASDIALPARAMS parameters, BOOL removePassword);

// --- Errors ---

inline constexpr DWORD RASBASE = 600;
inline constexpr DWORD ERROR_PORT_ALREADY_OPEN = 602;
inline constexpr DWORD ERROR_BUFFER_TOO_SMALL = 603;
inline constexpr DWORD ERROR_DEVICE_DOES_NOT_EXIST = 608;
inline constexpr DWORD ERROR_BUFFER_INVALID = 610;
inline constexpr DWORD ERROR_PORT_NOT_FOUND = 615;
inline constexpr DWORD ERROR_PORT_NOT_OPEN = 618;
inline constexpr DWORD ERROR_PORT_DISCONNECTED = 619;
inline constexpr DWORD ERROR_CANNOT_FIND_PHONEBOOK_ENTRY = 623;
inline constexpr DWORD ERROR_CANNOT_WRITE_PHONEBOOK = 624;
inline constexpr DWORD ERROR_REMOTE_DISCONNECTION = 629;
inline constexpr DWORD ERROR_HARDWARE_FAILURE = 630;
inline constexpr DWORD ERROR_USER_DISCONNECTION = 631;
inline constexpr DWORD ERROR_INVALID_SIZE = 632;
inline constexpr DWORD ERROR_PORT_NOT_AVAILABLE = 633;
inline constexpr DWORD ERROR_REQUEST_TIMEOUT = 638;
inline constexpr DWORD ERROR_FROM_DEVICE = 651;
inline constexpr DWORD ERROR_PORT_NOT_CONFIGURED = 665;
inline constexpr DWORD ERROR_DEVICE_NOT_READY = 666;
inline constexpr DWORD ERROR_NO_CONNECTION = 668;
inline constexpr DWORD ERROR_LINE_BUSY = 676;
inline constexpr DWORD ERROR_VOICE_ANSWER = 677;
inline constexpr DWORD ERROR_NO_ANSWER = 678;
inline constexpr DWORD ERROR_NO_CARRIER = 679;
inline constexpr DWORD ERROR_NO_DIALTONE = 680;
inline constexpr DWORD ERROR_AUTHENTICATION_FAILURE = 691;
inline constexpr DWORD ERROR_STATE_MACHINES_NOT_STARTED = 695;  // pppd is missing
inline constexpr DWORD ERROR_RASMAN_CANNOT_INITIALIZE = 711;    // the user may not call
inline constexpr DWORD ERROR_PPP_TIMEOUT = 718;
inline constexpr DWORD ERROR_PPP_NO_PROTOCOLS_CONFIGURED = 720;
inline constexpr DWORD ERROR_NO_IP_RAS_ADAPTER = 728;
inline constexpr DWORD ERROR_PROJECTION_NOT_COMPLETE = 730;
inline constexpr DWORD ERROR_PROTOCOL_NOT_CONFIGURED = 731;
inline constexpr DWORD ERROR_PPP_LOOPBACK_DETECTED = 737;
inline constexpr DWORD ERROR_BAD_PHONE_NUMBER = 749;
inline constexpr DWORD RASBASEEND = 752;
