#pragma once

#include "platform/com/guid.h"

// Names the mail client in the suite's shell and its settings in the settings window alike.
inline constexpr GUID mailComponent = platform::guid("{F1678322-E792-11D2-8596-0050041B9D8E}");
