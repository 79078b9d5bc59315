// The suite's install and configuration scripts, and the state of its installation.
#pragma once

#include "suite/installdata/application_title.h"
#include "suite/installdata/cfg_version.h"
#include "suite/installdata/library.h"
#include "suite/installdata/resource.h"
#include "suite/installdata/script_entries.h"
#include "suite/installdata/setup_cfg.h"
#include "suite/installdata/setup_data.h"
