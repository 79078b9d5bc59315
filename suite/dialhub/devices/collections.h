// Fill lists with what the computer has for going on line. Results that are failures have been
// reported; what was added before stays.
#pragma once

#include "suite/dialhub/devices/enum_data_in.h"

HRESULT collectRasDevices(COHEnumDataIn& list);
HRESULT collectModems(COHEnumDataIn& list);
HRESULT collectNetworkAdapters(COHEnumDataIn& list);
// Modems, other dial-up devices, network adapters.
HRESULT collectAccessDevices(COHEnumDataIn& list);
HRESULT collectConnections(COHEnumDataIn& list);
HRESULT collectPhoneBook(COHEnumDataIn& list);
