// Mutexes, events and shared memory that programs know by name. The desktop keeps
// them: an object goes with its last holder, also when that one is killed, and a mutex whose
// owner died is handed on as abandoned. Those without a name stay inside the program. Waiting and
// closing are in platform/kernel/processes/objects.h.
//
// Names are compared exactly. Creating one that exists opens it; GetLastError then gives
// ERROR_ALREADY_EXISTS, otherwise 0.
#pragma once

#include "platform/kernel/errors.h"
#include "platform/kernel/processes/objects.h"
#include "platform/kernel/types.h"

inline constexpr DWORD MUTEX_ALL_ACCESS = 0x1F0001;

HANDLE CreateMutex(LPSECURITY_ATTRIBUTES security, BOOL ownedByCaller, LPCSTR name);
HANDLE OpenMutex(DWORD access, BOOL inherit, LPCSTR name);
BOOL ReleaseMutex(HANDLE mutex);

HANDLE CreateEvent(LPSECURITY_ATTRIBUTES security, BOOL manualReset, BOOL signalled, LPCSTR name);
BOOL SetEvent(HANDLE event);
BOOL ResetEvent(HANDLE event);

inline constexpr DWORD PAGE_READWRITE = 0x04;
inline constexpr DWORD FILE_MAP_COPY = 0x0001;
inline constexpr DWORD FILE_MAP_WRITE = 0x0002;
inline constexpr DWORD FILE_MAP_READ = 0x0004;
inline constexpr DWORD FILE_MAP_ALL_ACCESS = 0xF001F;

// INVALID_HANDLE_VALUE for the file: memory. A file can be mapped without a name only.
HANDLE CreateFileMapping(HANDLE file, LPSECURITY_ATTRIBUTES security, DWORD protection,
                         DWORD sizeHigh, DWORD sizeLow, LPCSTR name);
HANDLE OpenFileMapping(DWORD access, BOOL inherit, LPCSTR name);
// Size 0: all from the offset on. The view keeps the memory, also after the handle is closed.
LPVOID MapViewOfFile(HANDLE mapping, DWORD access, DWORD offsetHigh, DWORD offsetLow, SIZE_T size);
BOOL UnmapViewOfFile(LPCVOID view);
