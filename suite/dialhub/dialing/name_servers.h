// Windows 95, 98 and ME ask only the name servers of the network settings, whatever a phone-book
// entry says. These keep the entries' servers there. On Windows NT and 2000 they do nothing.
#pragma once

#include "platform/telephony/ras.h"

void mergeNameServers(const RASENTRY& entry);
// For a registration; restoreNameServers undoes it.
void mergeGuestNameServer(const RASENTRY& entry);
void restoreNameServers();
