// The theme as frame windows and their bars see it.
#pragma once

#include "suite/skinframe/dialogs/dialog_frame.h"

const CEDlgFrame* currentTheme();  // null: none could be loaded
COLORREF themeFaceColor();         // without a theme the system's
