/*
 * Keeps the last error separately for each thread, ERROR_SUCCESS at first.
 */
#include "platform/kernel/errors.h"

namespace {
thread_local DWORD lastError = ERROR_SUCCESS;
}

DWORD GetLastError() { return lastError; }
void SetLastError(DWORD code) { lastError = code; }
