#pragma once

#include "platform/com/guid.h"

// Names the web-space program in the suite's shell and its settings in the settings window alike.
inline constexpr GUID webSpaceComponent = platform::guid("{F1678323-E792-11D2-8596-0050041B9D8E}");
