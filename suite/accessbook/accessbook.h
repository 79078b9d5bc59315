// Access numbers, dialing locations with their devices, and the options for dialing.
#pragma once

#include "suite/accessbook/access_messages.h"
#include "suite/accessbook/access_number.h"
#include "suite/accessbook/access_number_list.h"
#include "suite/accessbook/area_code_rule.h"
#include "suite/accessbook/device.h"
#include "suite/accessbook/dialup_options.h"
#include "suite/accessbook/dsl_service.h"
#include "suite/accessbook/library.h"
#include "suite/accessbook/location.h"
