// Everything that programs get from the system without a window. Texts are 8-bit, and the functions
// bear their plain names: MoveFile, not MoveFileA.
#pragma once

#include "platform/kernel/errors.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/memory.h"
#include "platform/kernel/modules/modules.h"
#include "platform/kernel/modules/resources.h"
#include "platform/kernel/processes/objects.h"
#include "platform/kernel/processes/processes.h"
#include "platform/kernel/processes/threads.h"
#include "platform/kernel/profile.h"
#include "platform/kernel/system.h"
#include "platform/kernel/types.h"
