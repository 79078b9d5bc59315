#pragma once

#include "platform/kernel/types.h"

// For a program that needs the Internet while the computer isn't connected: Sign On connects it,
// where the person wants that "as needed". True: it is at it; the connection manager tells
// everybody when the line stands.
bool SignOnAsNeeded();
