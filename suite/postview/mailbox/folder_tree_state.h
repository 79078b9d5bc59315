// Which branches of the folder tree are open, kept in the default profile from one time to the
// next. Nothing is restored when folders were added or removed elsewhere meanwhile.
#pragma once

#include "platform/windows/framework/framework.h"

void SaveExpansionState(CTreeCtrl& tree);
void RestoreExpansionState(CTreeCtrl& tree);
