// Mail is printed in the background, one message after the other, on the default printer.
#pragma once

#include "platform/kernel/types.h"

BOOL QueuePrintJob(DWORD folder, DWORD message);
// When the component ends. What still waits is not printed.
BOOL StopPrintQueueThread();
