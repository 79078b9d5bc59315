// Layer-internal: the windows that show help.
#pragma once

#include "platform/kernel/types.h"
#include "platform/shell/help_file.h"

namespace platform::shell {

// A small text that goes at the next click or key, below the middle of what it explains.
void showHelpPopup(HWND owner, const HelpTopic& topic, POINT middle);
// In the thread's help window, which stands by itself until the user closes it.
void showHelpTopic(const std::string& file, const HelpTopic& topic);

}  // namespace platform::shell
