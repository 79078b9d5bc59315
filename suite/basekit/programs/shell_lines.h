// For the shell and the Sign On program: what a shell was to open waits until somebody has signed
// on. All programs hand it over in one value of the registry, one after another.
#pragma once

#include "platform/messages/messages.h"
#include "suite/basekit/programs/program_lock.h"
#include "suite/basekit/registry/stored_value.h"

namespace basekit {

inline constexpr char signOnWindow[] = "Quorvanta 5.0 - Sign On";
inline constexpr char shellLineMessage[] = "OHOpenBrambleWithArgument";
inline constexpr char browserKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Browser";
inline constexpr char shellLineValue[] = "Bramble Argument";

// False: no Sign On window has taken it.
inline bool handToSignOn(const CString& commandLine) {
  const ProgramLock turn("Q50_Shell_Line_Mutex");
  const HWND dialog = FindWindow(nullptr, signOnWindow);
  if (!dialog || !writeValue(HKEY_LOCAL_MACHINE, browserKey, shellLineValue, commandLine))
    return false;
  SendMessage(dialog, RegisterWindowMessage(shellLineMessage), 0, 0);
  return !deleteValue(HKEY_LOCAL_MACHINE, browserKey, shellLineValue);
}

}  // namespace basekit
