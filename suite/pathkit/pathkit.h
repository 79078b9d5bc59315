// Helpers that mail, browser, web space and settings share: paths, addresses, texts, the log,
// folder trees, and what the shell knows about programs.
#pragma once

#include "suite/pathkit/application_registration.h"
#include "suite/pathkit/display_utility.h"
#include "suite/pathkit/file_system.h"
#include "suite/pathkit/log_trace.h"
#include "suite/pathkit/path_parser.h"
#include "suite/pathkit/resource_util.h"
#include "suite/pathkit/shell_helper.h"
#include "suite/pathkit/string_convert.h"
#include "suite/pathkit/string_parser.h"
#include "suite/pathkit/url.h"
