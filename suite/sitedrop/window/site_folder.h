// The folder on this computer that the person's pages lie in.
#pragma once

#include "platform/classlib/classlib.h"

// What the local pane begins with: the folder that the person has chosen, else one of his own, as
// all that lies there can be published at once.
CString getSiteFolder();
void keepSiteFolder(const CString& folder);  // the person has chosen it
