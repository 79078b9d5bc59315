// How the toolbar's links are kept in the registry, and how setup and updates add to them.
#pragma once

#include "suite/dockbar/links/link_folder.h"

inline constexpr char toolBarKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\ToolBar";
inline constexpr char toolBarUpdateKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\ToolBar\\Update";
inline constexpr char toolBarStatusKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\ToolBar\\Status";

// Reads the links into an empty root, or with `onlyUpdates` leaves those that are there, and takes
// over what waits under the Update key: an added link that is there already is dropped. All of it
// is stored at once. How many links and folders came in.
int LoadLinks(CABarLinkFolder& root, BOOL onlyUpdates);
// After a kill all links are there as before, or all as now.
BOOL SaveLinks(const CABarLinkFolder& root);

// Takes the shortcuts from the folder "Toolbar" of the program's folder into the Update key. One
// whose command is on the toolbar already is only deleted.
void ImportToolbarShortcuts(CWnd* owner, const CString& programFolder);
// Takes "ToolBar.up" over into the Update key and the tips of the day, then deletes it.
void ProcessUpdateFile(const CString& programFolder);
