// The suite's libraries and programs: loading, starting, and asking which of them run.
#pragma once

#include "platform/classlib/classlib.h"

// Looks in the program's own folder too. Null when the library can't be loaded.
EXPORTED HINSTANCE LoadOHLibraryEx(const char* name);

// Starts exactly the named program. With `wait` it returns after the program's end, and the
// caller's windows stay alive meanwhile; without, the exit code is STILL_ACTIVE.
EXPORTED BOOL CreateOHProcess(const char* program, const char* arguments = nullptr, int wait = 0,
                              DWORD* exitCode = nullptr);
inline BOOL CreateTAProcess(const char* program, const char* arguments = nullptr, int wait = 0,
                            DWORD* exitCode = nullptr) {
  return CreateOHProcess(program, arguments, wait, exitCode);
}

EXPORTED BOOL IsBrambleRunning();  // the shell program
EXPORTED BOOL IsProfileManagerRunning();
EXPORTED BOOL IsUpdateInProgress();
// Whether the text is part of a running program's file name, in any letter case.
EXPORTED BOOL IsProcessRunning(CString name);

// Ask another vendor's program to end, or to start no more on its own.
EXPORTED void DisableAOL();
EXPORTED void DisableAIM();
EXPORTED void DisableEXE(CString name);

// Splits a command line into the program, without quotes, and its arguments. FALSE when there is
// no such program; unless `quiet`, the user is told.
EXPORTED BOOL PathSplitCommandLine(CString& command, CString* arguments, int quiet);
// The setup program's switches: /S<text>, /M0, /M1 and /C. 0, or E_INVALIDARG.
EXPORTED LONG ParseCommandLine(const char* line, CString& text, int* digit, int& cont);
