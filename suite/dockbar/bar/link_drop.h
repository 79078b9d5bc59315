// What happens when a button is dropped elsewhere on the toolbar.
#pragma once

#include "suite/dockbar/bar/button_holder.h"

// Moves the link to where the point lies: another place, another folder, or into the folder whose
// button is there. Folders stay on the bar itself. Nowhere on the toolbar: nothing changes.
void dropLink(CWndBtnHolder& source, int position, CPoint screen);
