// An entry of the phone book for a test, and whatever it dialed.
#pragma once

#include <string>

#include "platform/telephony/devices.h"
#include "platform/telephony/lines.h"
#include "platform/telephony/ras.h"

inline RASENTRY modemEntry(const std::string& number) {
  RASENTRY entry{};
  entry.dwSize = sizeof entry;
  entry.dwfNetProtocols = RASNP_Ip;
  entry.dwFramingProtocol = RASFP_Ppp;
  // std::string::copy writes no terminating null. The zeroed structure supplies it, because each
  // limit is one less than the size of its field; a longer text is cut.
  number.copy(entry.szLocalPhoneNumber, RAS_MaxPhoneNumber);
  std::string(RASDT_Modem).copy(entry.szDeviceType, RAS_MaxDeviceType);
  std::string("Standard 56000 bps Modem").copy(entry.szDeviceName, RAS_MaxDeviceName);
  return entry;
}

inline void makeEntry(const std::string& name, const std::string& number) {
  RASENTRY entry = modemEntry(number);
  // ASSERT_EQ leaves just this function, which must return void for it. After a failure the
  // calling test goes on without the entry.
  ASSERT_EQ(RasSetEntryProperties(nullptr, name.c_str(), &entry, sizeof entry, nullptr, 0), 0u);
}

inline RASDIALPARAMS dialParameters(const std::string& entry, const std::string& user = "",
                                    const std::string& password = "") {
  RASDIALPARAMS parameters{};
  parameters.dwSize = sizeof parameters;
  entry.copy(parameters.szEntryName, RAS_MaxEntryName);
  user.copy(parameters.szUserName, UNLEN);
  password.copy(parameters.szPassword, PWLEN);
  return parameters;
}

// Waits until it stands or has failed.
inline DWORD dial(const std::string& entry, HRASCONN& connection) {
  RASDIALPARAMS parameters = dialParameters(entry);
  // Without a notifier RasDial returns once the dial is over, so its result is the outcome. The
  // handle is set after a failure too and must be hung up.
  return RasDial(nullptr, nullptr, &parameters, 0, static_cast<LPVOID>(nullptr), &connection);
}

// Returns the result of the query, not the error of the call: 0 means that the handle is still
// known, even if its dial failed.
inline DWORD statusOf(HRASCONN connection) {
  RASCONNSTATUS status{};
  status.dwSize = sizeof status;
  return RasGetConnectStatus(connection, &status);
}
