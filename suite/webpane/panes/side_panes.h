// The browser's panes in the shell's side bar.
#pragma once

#include "suite/skinframe/skinframe.h"

// Adds those that are missing, as far as the profile has them. How many there are now more.
int addSidePanes(CTabbedControlBar& bar);
void removeSidePane(CTabbedControlBar& bar, CRuntimeClass* pane);
// After a change of the settings: all panes, or none.
void refreshSidePanes();

// In the side bar that the shell gave; null: there is no such pane.
class CFavoritesView* GetFavoritesView();
class CChannelsView* GetOutriderView();
class CSearchView* GetSearchView();
bool isSidePaneShown(CRuntimeClass* pane);
// Brings it to the front; when it is there already, the side bar is hidden or shown.
void toggleSidePane(CRuntimeClass* pane);
