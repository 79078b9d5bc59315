// How the toolbar's links are kept in the registry, and how setup and updates add to them.
#pragma once

#include "suite/basekit/registry/registry.h"
#include "suite/dockbar/links/link_folder.h"

inline constexpr char toolBarKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\ToolBar";
inline constexpr char toolBarUpdateKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\ToolBar\\Update";
inline constexpr char toolBarStatusKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\ToolBar\\Status";

// False once the suite has been removed: what the toolbar stores then would stay for ever.
bool isSuiteThere();

inline constexpr int linksUnreadable = -1;

// Reads the links into an empty root, or with `onlyUpdates` leaves those that are there, and takes
// over what waits under the Update key: an added link that is there already is dropped, one without
// room goes on waiting. All of it is stored at once. How many links and folders came in; or
// linksUnreadable: to save the root now would delete them.
int loadLinks(CABarLinkFolder& root, BOOL onlyUpdates);
// The texts among a key's values, with their names, in the order in which they were written.
std::vector<std::pair<CString, CString>> readTexts(CRegistry& key);
// After a kill all links are there as before, or all as now.
[[nodiscard]] bool saveLinks(const CABarLinkFolder& root);

// Takes the shortcuts from the folder "Toolbar" of the program's folder into the Update key. One
// whose command is on the toolbar already is only deleted. What can't be opened stays there and is
// named in `unreadable`.
void ImportToolbarShortcuts(const CString& programFolder, CStringArray& unreadable);
// Takes "ToolBar.up" over into the Update key and the tips of the day, then deletes it.
void ProcessUpdateFile(const CString& programFolder);
