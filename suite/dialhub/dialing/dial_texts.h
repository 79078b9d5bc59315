// What clients show of a dial's states and errors, as numbers of strings.
#pragma once

#include "platform/kernel/types.h"

// 0: nothing is shown for this state. PPPoE "logs in" where a modem "dials".
int stateText(DWORD state, bool isPPPOE, bool isRegistration);
// 0 for an error without a text of its own.
int errorText(DWORD rasError);
