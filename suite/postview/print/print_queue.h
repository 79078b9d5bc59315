// Mail is printed in the background, one message after the other, on the default printer.
#pragma once

#include "platform/kernel/types.h"

bool QueuePrintJob(DWORD folder, DWORD message);
// When the component ends. What still waits is not printed.
bool StopPrintQueueThread();
