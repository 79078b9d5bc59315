// The names by which programs look these functions up, since not every Windows has them all.
#include "platform/kernel/modules/modules.h"
#include "platform/telephony/devices.h"
#include "platform/telephony/ras.h"
#include "platform/telephony/tapi.h"

namespace platform {
namespace {

using Dial = DWORD (*)(LPVOID, LPCSTR, LPRASDIALPARAMS, DWORD, LPVOID, LPHRASCONN);

// Builds a fresh list at each call, because the same functions are registered under two library
// names below. A function added here appears under both.
std::vector<ModuleExport> phoneBookFunctions() {
  // The strings are what programs ask for, so their spelling counts, with the ending A for the
  // functions that take narrow texts. The functions behind them mostly go without that ending;
  // RasDeleteEntryW has its own.
  return {systemExport("RasGetEntryPropertiesA", RasGetEntryProperties),
          systemExport("RasSetEntryPropertiesA", RasSetEntryProperties),
          systemExport("RasDeleteEntryA", RasDeleteEntry),
          systemExport("RasDeleteEntryW", RasDeleteEntryW),
          systemExport("RasRenameEntryA", RasRenameEntry),
          systemExport("RasValidateEntryNameA", RasValidateEntryName),
          systemExport("RasEnumDevicesA", RasEnumDevices)};
}

// Registration happens while this constant is initialized, before anyone asks for it by name.
// Nothing outside can refer to these constants, so this object must be linked in for its own sake.
// The cast fixes which signature of RasDial is meant, should the name be overloaded.
const bool rasRegistered = registerSystemLibrary(
    "RASAPI32",
    {systemExport("RasDialA", static_cast<Dial>(RasDial)), systemExport("RasHangUpA", RasHangUp),
     systemExport("RasGetConnectStatusA", RasGetConnectStatus),
     systemExport("RasGetConnectionStatistics", RasGetConnectionStatistics),
     systemExport("RasGetProjectionInfoA", RasGetProjectionInfo),
     systemExport("RasGetErrorStringA", RasGetErrorString),
     systemExport("RasEnumConnectionsA", RasEnumConnections),
     systemExport("RasEnumEntriesA", RasEnumEntries),
     systemExport("RasGetEntryDialParamsA", RasGetEntryDialParams),
     systemExport("RasSetEntryDialParamsA", RasSetEntryDialParams)});
// Constants in one source file are initialized from top to bottom, so this second call for
// RASAPI32 follows the one above.
const bool phoneBookRegistered = registerSystemLibrary("RASAPI32", phoneBookFunctions());
const bool oldPhoneBookRegistered = registerSystemLibrary("RNAPH", phoneBookFunctions());

// These names are registered without the ending A, even where the function takes narrow texts.
const bool tapiRegistered =
    registerSystemLibrary("TAPI32", {systemExport("lineInitialize", lineInitialize),
                                     systemExport("lineShutdown", lineShutdown),
                                     systemExport("lineGetCountry", lineGetCountry),
                                     systemExport("lineGetTranslateCaps", lineGetTranslateCaps),
                                     systemExport("lineSetCurrentLocation", lineSetCurrentLocation),
                                     systemExport("lineTranslateAddress", lineTranslateAddress),
                                     systemExport("lineTranslateDialog", lineTranslateDialog)});

const bool deviceTreeRegistered = registerSystemLibrary(
    "SETUPAPI",
    {systemExport("SetupDiGetClassDevsA", SetupDiGetClassDevs),
     systemExport("SetupDiEnumDeviceInfo", SetupDiEnumDeviceInfo),
     systemExport("SetupDiGetDeviceRegistryPropertyA", SetupDiGetDeviceRegistryProperty),
     systemExport("SetupDiDestroyDeviceInfoList", SetupDiDestroyDeviceInfoList)});

const bool addressesRegistered =
    registerSystemLibrary("IPHLPAPI", {systemExport("GetAdaptersInfo", GetAdaptersInfo)});

}  // namespace
}  // namespace platform
