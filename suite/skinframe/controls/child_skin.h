// What skinned dialogs and pages do with their controls when they open.
#pragma once

#include <memory>
#include <vector>

#include "suite/skinframe/controls/button.h"

using ButtonList = std::vector<std::unique_ptr<CEButton>>;

// Moves the window's controls by `offset` and gives its buttons, check boxes and radio buttons
// the theme's look. The objects that do so are added to `buttons`.
void skinControls(CWnd& window, CSize offset, ButtonList& buttons);
