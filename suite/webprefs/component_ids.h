#pragma once

#include "platform/com/guid.h"

// Names the browser in the suite's shell and its settings in the settings window alike.
inline constexpr GUID browserComponent = platform::guid("{F1678321-E792-11D2-8596-0050041B9D8E}");
