// The subscriber's accounts, and what signs them on to the provider's web mail.
#pragma once

#include "suite/profilestore/library.h"
#include "suite/profilestore/profile.h"
#include "suite/profilestore/webmail_cookies.h"
