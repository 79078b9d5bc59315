// The theme as frame windows and their bars see it.
#pragma once

#include "suite/skinframe/dialogs/dialog_frame.h"

const CEDlgFrame* CurrentTheme();  // null: none could be loaded
COLORREF ThemeFaceColor();         // without a theme the system's
