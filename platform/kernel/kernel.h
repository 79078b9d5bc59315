// Everything that programs get from the system without a window. Texts are 8-bit, and the functions
// bear their plain names: MoveFile, not MoveFileA.
#pragma once

#include "platform/kernel/errors.h"
#include "platform/kernel/files.h"
#include "platform/kernel/memory.h"
#include "platform/kernel/modules.h"
#include "platform/kernel/objects.h"
#include "platform/kernel/processes.h"
#include "platform/kernel/profile.h"
#include "platform/kernel/resources.h"
#include "platform/kernel/system.h"
#include "platform/kernel/threads.h"
#include "platform/kernel/types.h"
