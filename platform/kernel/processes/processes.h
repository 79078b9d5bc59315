// Programs: starting them, waiting for them, listing them, and how our own one was started.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/kernel/modules/modules.h"
#include "platform/kernel/processes/objects.h"
#include "platform/kernel/types.h"

// --- The start of a program (tools/build/suite_module.cmake links it in) ---
namespace platform {

using WinMainFunction = int (*)(HINSTANCE instance, HINSTANCE previous, LPSTR commandLine,
                                int showCommand);

// Runs a program with windows and returns its exit code. Without a runner WinMain runs on the
// calling thread. The screen layer sets a runner when it is loaded: it keeps the main thread of
// the host for itself and calls `program` on another.
int runProgram(WinMainFunction winMain);
using ProgramRunner = std::function<int(const std::function<int()>& program)>;
void setProgramRunner(ProgramRunner runner);
// Shows the user why no program can run. Without one it goes to the error output.
void setFaultTeller(std::function<void(const std::string& fault)> tell);

// Makes this program visible to the others as long as it runs, and attaches the modules that it
// is linked with. runProgram does it itself; console programs and tests call it first of all.
void enterProgram();

// A command line cut by the rules for program arguments: blanks separate, double quotes join,
// backslashes before a quote are halved.
std::vector<std::string> splitCommandLine(const std::string& commandLine);

// What GetCurrentProcess() stands for.
std::shared_ptr<KernelObject> currentProcessObject();

}  // namespace platform

struct STARTUPINFO {
  DWORD cb;
  LPSTR lpReserved;
  LPSTR lpDesktop;
  LPSTR lpTitle;
  DWORD dwX, dwY, dwXSize, dwYSize;
  DWORD dwXCountChars, dwYCountChars;
  DWORD dwFillAttribute;
  DWORD dwFlags;
  WORD wShowWindow;
  WORD cbReserved2;
  LPBYTE lpReserved2;
  HANDLE hStdInput, hStdOutput, hStdError;
};
using LPSTARTUPINFO = STARTUPINFO*;
inline constexpr DWORD STARTF_USESHOWWINDOW = 1;

struct PROCESS_INFORMATION {
  HANDLE hProcess;
  HANDLE hThread;
  DWORD dwProcessId;
  DWORD dwThreadId;
};
using LPPROCESS_INFORMATION = PROCESS_INFORMATION*;

inline constexpr DWORD NORMAL_PRIORITY_CLASS = 0x20;
inline constexpr DWORD PROCESS_TERMINATE = 0x1;
inline constexpr DWORD SYNCHRONIZE = 0x100000;

// Without an application name the program is the command line's first word. An unquoted one may
// hold blanks: the text up to each blank is tried in turn, and the child sees it in quotes.
// Searched for in the caller's program folder, its current folder, the system and Windows folders
// and the caller's PATH; ".exe" is added to a name without one. Programs of the host that lie on a
// drive can be started too. No shell is ever involved. The child inherits the caller's environment:
// no other can be given.
BOOL CreateProcess(LPCSTR application, LPCSTR commandLine, LPSECURITY_ATTRIBUTES processSecurity,
                   LPSECURITY_ATTRIBUTES threadSecurity, BOOL inheritHandles, DWORD flags,
                   LPVOID environment, LPCSTR folder, LPSTARTUPINFO startup,
                   LPPROCESS_INFORMATION information);
// Above 31: started. Otherwise an error code, 0 for lack of memory.
UINT WinExec(LPCSTR commandLine, UINT showCommand);
HANDLE OpenProcess(DWORD access, BOOL inherit, DWORD processId);
// STILL_ACTIVE while it runs. Fails for an ended program that was not started by the caller.
BOOL GetExitCodeProcess(HANDLE process, LPDWORD exitCode);
BOOL TerminateProcess(HANDLE process, UINT exitCode);
// Other threads stop where they are; modules are detached.
inline HANDLE GetCurrentProcess() { return HANDLE(0xFFFFFFFFu); }
DWORD GetCurrentProcessId();
// Returns at once: messages to a program that still starts are kept for it.
DWORD WaitForInputIdle(HANDLE process, DWORD milliseconds);

// The raw text, the program's own name included.
LPSTR GetCommandLine();

// --- What runs on this desktop ---
inline constexpr DWORD TH32CS_SNAPPROCESS = 2;
inline constexpr DWORD TH32CS_SNAPTHREAD = 4;
inline constexpr DWORD TH32CS_SNAPMODULE = 8;

struct PROCESSENTRY32 {
  DWORD dwSize;
  DWORD cntUsage;
  DWORD th32ProcessID;
  ULONG_PTR th32DefaultHeapID;
  DWORD th32ModuleID;
  DWORD cntThreads;
  DWORD th32ParentProcessID;
  LONG pcPriClassBase;
  DWORD dwFlags;
  CHAR szExeFile[MAX_PATH];  // the full path on 95, 98 and ME, else the file name alone
};
using LPPROCESSENTRY32 = PROCESSENTRY32*;

struct THREADENTRY32 {
  DWORD dwSize;
  DWORD cntUsage;
  DWORD th32ThreadID;
  DWORD th32OwnerProcessID;
  LONG tpBasePri;
  LONG tpDeltaPri;
  DWORD dwFlags;
};
using LPTHREADENTRY32 = THREADENTRY32*;

inline constexpr int MAX_MODULE_NAME32 = 255;
struct MODULEENTRY32 {
  DWORD dwSize;
  DWORD th32ModuleID;
  DWORD th32ProcessID;
  DWORD GlblcntUsage;
  DWORD ProccntUsage;
  BYTE* modBaseAddr;
  DWORD modBaseSize;
  HMODULE hModule;
  CHAR szModule[MAX_MODULE_NAME32 + 1];
  CHAR szExePath[MAX_PATH];
};
using LPMODULEENTRY32 = MODULEENTRY32*;

// Modules are those of the calling program (process 0 or its own number); of another program only
// the program itself is known. The handle is closed with CloseHandle.
HANDLE CreateToolhelp32Snapshot(DWORD flags, DWORD processId);
BOOL Process32First(HANDLE snapshot, LPPROCESSENTRY32 entry);
BOOL Process32Next(HANDLE snapshot, LPPROCESSENTRY32 entry);
BOOL Thread32First(HANDLE snapshot, LPTHREADENTRY32 entry);
BOOL Thread32Next(HANDLE snapshot, LPTHREADENTRY32 entry);
BOOL Module32First(HANDLE snapshot, LPMODULEENTRY32 entry);
BOOL Module32Next(HANDLE snapshot, LPMODULEENTRY32 entry);

// --- Ending Windows ---
inline constexpr UINT EWX_SHUTDOWN = 1;
inline constexpr UINT EWX_REBOOT = 2;
inline constexpr UINT EWX_FORCE = 4;
inline constexpr UINT EWX_POWEROFF = 8;

// Asks the programs of this desktop to end and records that Windows is to start anew; the host is
// never touched. What comes then is up to tools/nextstart.
BOOL ExitWindowsEx(UINT flags, DWORD reserved);

namespace platform {

// How the layer's messages module ends the other programs: false when one of them refused.
void setSessionEnd(std::function<bool(UINT flags)> endPrograms);
// The flags of an accepted ExitWindowsEx since the last start.
struct RestartRequest {
  bool requested = false;
  UINT flags = 0;
};
RestartRequest restartRequest();
void clearRestartRequest();

// Windows starts: the request is met, but stands again when the start is cut off before its end.
void beginSystemStart();
void endSystemStart();
bool isSystemStartCutOff();

}  // namespace platform
