// Tips for the controls of dialogs and pages.
#pragma once

#include "platform/windows/framework/framework.h"

namespace skinframe {

bool showsTips();  // the user's wish
// The number of the control that a tip window asks about; 0 when it asks about something else.
int controlOfTip(const NMHDR& notice);
// False without a text. The text must last until the next request.
bool giveTip(NMHDR& notice, CString& text);

}  // namespace skinframe
