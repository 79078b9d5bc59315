// What programs ask the connection manager: whether the computer is on line, and its lists of
// devices, connections and phone-book entries. Each program and library that links this has its own
// copy with its own remembered answers.
#pragma once

#include "suite/connclient/connection_helper.h"
#include "suite/connclient/enum_data.h"
#include "suite/connclient/manager_patience.h"
#include "suite/connclient/sign_on.h"
#include "suite/connclient/start_manager.h"
#include "suite/interfaces/connection_manager.h"
