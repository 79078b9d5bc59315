// The suite's core utility library: registry and settings, paths and files, sign-up data and
// what programs hand each other.
#pragma once

#include "suite/basekit/compose_mail.h"
#include "suite/basekit/files.h"
#include "suite/basekit/install_log.h"
#include "suite/basekit/library.h"
#include "suite/basekit/mail_body.h"
#include "suite/basekit/paths.h"
#include "suite/basekit/products.h"
#include "suite/basekit/profile_settings.h"
#include "suite/basekit/registry.h"
#include "suite/basekit/registry_archive.h"
#include "suite/basekit/registry_import.h"
#include "suite/basekit/signup_fields.h"
#include "suite/basekit/text.h"
#include "suite/basekit/tokens.h"
