/*
 * Answers which Windows is running and what the user may do there, loads system libraries and ends
 * Windows. The version questions all go back to GetVersionEx, most of them through windows9x,
 * which gives zeros on Windows NT. The questions about rights look at the version first, since
 * Windows 95, 98 and ME have no such rights to check.
 */
#include "suite/basekit/windows_system.h"

#include "platform/kernel/kernel.h"
#include "platform/registry/security.h"
#include "platform/windows/manager/dialogs/dialogs.h"
#include "suite/basekit/files/paths.h"
#include "suite/basekit/programs/bound_library.h"
#include "suite/basekit/registry/stored_value.h"

namespace {

OSVERSIONINFO windowsInfo() {
  OSVERSIONINFO info{};
  info.dwOSVersionInfoSize = sizeof info;
  GetVersionEx(&info);
  return info;
}

// The build of Windows 95, 98 and ME, with their minor version; 0 on all others.
struct Windows9x {
  DWORD minor = 0;
  DWORD build = 0;
  CString release;
};
Windows9x windows9x() {
  const OSVERSIONINFO info = windowsInfo();
  if (info.dwPlatformId != VER_PLATFORM_WIN32_WINDOWS) return {};
  // On these systems the high word of the build number repeats the version, so only the low word
  // can be compared.
  return {info.dwMinorVersion, LOWORD(info.dwBuildNumber), info.szCSDVersion};
}

bool allowed(BOOL allowed, int quiet, LPCSTR refusal) {
  if (!allowed && !quiet) MessageBox(nullptr, refusal, "Quorvanta 5.0", MB_OK | MB_ICONSTOP);
  return allowed;
}

class Token {
 public:
  Token() {
    // A thread that acts for another user is judged by that user's token. The process's token
    // counts only when the thread has none of its own, not after another failure.
    if (!OpenThreadToken(GetCurrentThread(), TOKEN_QUERY, TRUE, &m_token) &&
        GetLastError() == ERROR_NO_TOKEN) {
      OpenProcessToken(GetCurrentProcess(), TOKEN_QUERY, &m_token);
    }
  }
  ~Token() {
    if (m_token) CloseHandle(m_token);
  }
  Token(const Token&) = delete;
  Token& operator=(const Token&) = delete;

  bool isInGroup(PSID group) const {
    // Aligned for the structure that is read from it below.
    alignas(TOKEN_GROUPS) BYTE buffer[1024];
    DWORD needed = 0;
    if (!m_token || !GetTokenInformation(m_token, TokenGroups, buffer, sizeof buffer, &needed)) {
      return false;
    }
    const auto* groups = reinterpret_cast<const TOKEN_GROUPS*>(buffer);
    const SID_AND_ATTRIBUTES* first = groups->Groups;
    return std::any_of(first, first + groups->GroupCount,
                       [&](const auto& entry) { return EqualSid(entry.Sid, group); });
  }

 private:
  HANDLE m_token;
};

bool isAdministrator() {
  const SID_IDENTIFIER_AUTHORITY authority = SECURITY_NT_AUTHORITY;
  PSID administrators = nullptr;
  // Builds the group's SID from two parts, the built-in domain and the administrators' number in
  // it. The group's name differs between language versions of Windows, the SID doesn't. FreeSid
  // has to release it.
  if (!AllocateAndInitializeSid(&authority, 2, SECURITY_BUILTIN_DOMAIN_RID, DOMAIN_ALIAS_RID_ADMINS,
                                0, 0, 0, 0, 0, 0, &administrators)) {
    return false;
  }
  const bool found = Token().isInGroup(administrators);
  FreeSid(administrators);
  return found;
}

bool takeShutdownPrivilege() {
  const BoundLibrary library("Advapi32.dll");
  decltype(OpenProcessToken)* openToken;
  decltype(LookupPrivilegeValue)* lookup;
  decltype(AdjustTokenPrivileges)* adjust;
  if (!library.find("OpenProcessToken", openToken) ||
      !library.find("LookupPrivilegeValueA", lookup) ||
      !library.find("AdjustTokenPrivileges", adjust)) {
    return false;
  }
  HANDLE token;
  if (!openToken(GetCurrentProcess(), TOKEN_ADJUST_PRIVILEGES | TOKEN_QUERY, &token)) return false;
  TOKEN_PRIVILEGES privileges{};
  privileges.PrivilegeCount = 1;
  privileges.Privileges[0].Attributes = SE_PRIVILEGE_ENABLED;
  // AdjustTokenPrivileges succeeds even when it couldn't enable the privilege, and says so only
  // through the last error. That is why the error is cleared here and has to be still clear after
  // the call.
  SetLastError(ERROR_SUCCESS);
  const bool taken = lookup(nullptr, SE_SHUTDOWN_NAME, &privileges.Privileges[0].Luid) &&
                     adjust(token, FALSE, &privileges, 0, nullptr, nullptr) &&
                     GetLastError() == ERROR_SUCCESS;
  CloseHandle(token);
  return taken;
}

}  // namespace

// --- Version ---

BOOL WindowsNT() { return windowsInfo().dwPlatformId == VER_PLATFORM_WIN32_NT; }
// Windows 98 has build 1998, its second edition 2222 and ME 3000, while 95 starts at 950.
BOOL IsWin98() { return windows9x().build >= 1998; }
// Whatever is neither NT nor build 1998 or later counts as 95.
BOOL IsWin95() { return !WindowsNT() && !IsWin98(); }
BOOL IsAnyWindows95() { return IsWin95(); }

BOOL IsWindows98() {
  const Windows9x windows = windows9x();
  // Both editions of 98 have the minor version 10; the build tells them apart.
  return windows.minor == 10 && windows.build < 2222;
}

BOOL IsWindows98SE() {
  const Windows9x windows = windows9x();
  return windows.minor == 10 && windows.build >= 2222;
}

BOOL IsWindowsMe() { return windows9x().minor == 90; }

int GetWindowsVersion() {
  if (WindowsNT()) return 0;
  const Windows9x windows = windows9x();
  if (windows.minor == 90) return 6;
  if (windows.minor == 10) return 5;
  if (windows.minor != 0) return 0;
  CString release = windows.release;
  // Windows 95 puts its release letter into the service pack text, with a space before it: " B" is
  // trimmed to 'B' and gives 2 + 1 = 3. Without a letter from A to C the result is 1.
  const char letter = release.Trim().MakeUpper()[0];
  return letter >= 'A' && letter <= 'C' ? 2 + letter - 'A' : 1;
}

// --- Libraries ---

HINSTANCE LoadSystemDLL(const char* name) {
  char folder[MAX_PATH] = "";
  GetSystemDirectory(folder, sizeof folder);
  // With a full path LoadLibrary doesn't search, so a library of the same name beside the program
  // isn't taken instead.
  CString path = folder;
  QvaPathAppend(path, name);
  return LoadLibrary(path);
}

HINSTANCE LoadRasapi32Library() {
  return WindowsNT() ? LoadSystemDLL("RASAPI32.DLL") : LoadLibrary("RASAPI32.DLL");
}

// --- Rights ---

BOOL HasAdminRights(int quiet) {
  return allowed(!WindowsNT() || isAdministrator(), quiet,
                 "You do not currently have administrative privileges on this computer. To use "
                 "this feature of the Quorvanta software you must be logged in as an "
                 "administrator.");
}

BOOL HasAccessRights(int quiet) {
  CRegistry registry;
  // The right is found out by trying to open the key.
  return allowed(!WindowsNT() || basekit::openKey(registry, HKEY_LOCAL_MACHINE, "Software"), quiet,
                 "You do not currently have sufficient access rights to run this portion of the "
                 "Quorvanta software, please check with your system administrator if you have any "
                 "questions.");
}

BOOL QVAExitWindowsEx(UINT flags, DWORD) {
  // NT refuses to end for a process that hasn't enabled this privilege, even if the user holds it.
  if (WindowsNT() && !takeShutdownPrivilege()) return FALSE;
  return ExitWindowsEx(flags, 0);
}
