// What the user's desktop does for programs: opening documents, the usual folders, shortcut files,
// copying and deleting with questions asked, help files, and a few texts.
#pragma once

#include "platform/shell/file_info.h"
#include "platform/shell/file_operation.h"
#include "platform/shell/folders.h"
#include "platform/shell/help.h"
#include "platform/shell/links.h"
#include "platform/shell/opening.h"
#include "platform/shell/texts.h"
#include "platform/windows/manager/host/application_bars.h"
