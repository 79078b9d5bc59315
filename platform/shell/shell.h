// What the user's desktop does for programs: opening documents, the usual folders, shortcut files,
// copying and deleting with questions asked, help files, and a few texts.
#pragma once

#include "platform/shell/fileinfo.h"
#include "platform/shell/fileoperation.h"
#include "platform/shell/folders.h"
#include "platform/shell/help.h"
#include "platform/shell/links.h"
#include "platform/shell/opening.h"
#include "platform/shell/texts.h"
#include "platform/windows/manager/applicationbars.h"
