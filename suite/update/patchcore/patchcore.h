// The update engine: keeps the suite's components up to date in the background.
#pragma once

#include "suite/update/patchcore/manager/update_manager.h"
#include "suite/update/patchcore/update/update.h"
