// The dialogs in which the user makes and changes the toolbar's links. Each gives null when it was
// cancelled.
#pragma once

#include "suite/dockbar/links/link_folder.h"

// A program, document or web address. `target` comes in as the folder to preselect and goes out as
// the chosen one: the root or a folder on it.
std::unique_ptr<CABarLink> makeNewLink(CWnd& owner, CABarLinkFolder& root,
                                       CABarLinkFolder*& target);
std::unique_ptr<CABarLink> makeNewFolder(CWnd& owner);
// A changed copy.
std::unique_ptr<CABarLink> editLink(CWnd& owner, const CABarLink& link,
                                    const CABarLinkFolder& folder);
