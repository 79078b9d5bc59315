// What this build of the suite knows of its provider's dial-up network.
#pragma once

#include "platform/telephony/ras.h"

namespace provider {

// The toll-free number for registrations. Their user name and password are settings of the dialer
// ("AltRegUserName", "AltRegPassword").
inline constexpr char registrationAreaCode[] = "800";
inline constexpr char registrationExchange[] = "555";
inline constexpr char registrationNumber[] = "0100";

// For accounts that name no servers of their own.
inline constexpr RASIPADDR nameServer{192, 0, 2, 53};
inline constexpr RASIPADDR secondNameServer{192, 0, 2, 54};
// Registrations reach one private network only.
inline constexpr RASIPADDR registrationNameServer{192, 168, 0, 1};

}  // namespace provider
