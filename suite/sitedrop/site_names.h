// Numbers and names that the component's windows share.
#pragma once

#include "suite/sitedrop/resource.h"

// Places in IDB_SITE_IMAGES
enum SiteImage { imageClosed, imageOpen, imageSite };

// The list's view style of a command: small icons and lists have their styles in a row.
inline unsigned styleOfViewCommand(unsigned command) {
  return command == ID_VIEW_ICONS ? 0 : command == ID_VIEW_DETAILS ? 1 : command - 9025;
}

inline constexpr char webSpaceSiteName[] = "My Quorvanta WebSpace";
