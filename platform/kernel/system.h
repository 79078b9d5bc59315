// The clock, the computer, the Windows version, environment variables and 8-bit text.
#pragma once

#include <optional>
#include <string>

#include "platform/kernel/letters.h"
#include "platform/kernel/types.h"

namespace platform {

// --- What tests and the session may set; it holds for every program of the desktop ---

void setTickCount(DWORD milliseconds);      // goes on counting from there
void setSystemTime(const SYSTEMTIME& utc);  // goes on from there; the tick count stays
void useHostClock();
// A new start of Windows: the tick count begins at 0.
void restartTickCount();

enum class WindowsVersion { Windows95, Windows98, WindowsMe, Nt4, Windows2000 };
// For this process and those it starts. Without it the environment variable QUORVANTA_WINDOWS
// ("95", "98", "ME", "NT4", "2000") decides, then the desktop's setting, then Windows 2000.
void setWindowsVersion(WindowsVersion version);
// For all programs of the desktop that have no setting of their own.
void setDesktopWindowsVersion(WindowsVersion version);
WindowsVersion windowsVersion();
inline bool isWindows9x() { return windowsVersion() <= WindowsVersion::WindowsMe; }

// The time zone by its name in the host's data ("Europe/Berlin", "UTC"), for this process and
// those it starts.
void setTimeZone(const std::string& name);

// Settings that all programs of the desktop share. Empty text: not set.
std::string desktopSetting(const std::string& name);
void setDesktopSetting(const std::string& name, const std::string& value);

}  // namespace platform

// --- Clock ---
inline constexpr DWORD TIME_ZONE_ID_UNKNOWN = 0;
inline constexpr DWORD TIME_ZONE_ID_STANDARD = 1;
inline constexpr DWORD TIME_ZONE_ID_DAYLIGHT = 2;
struct TIME_ZONE_INFORMATION {
  LONG Bias;  // minutes: UTC = local time + bias
  WCHAR StandardName[32];
  SYSTEMTIME StandardDate;  // wDay is the week of the month, 5 the last one
  LONG StandardBias;
  WCHAR DaylightName[32];
  SYSTEMTIME DaylightDate;
  LONG DaylightBias;
};
static_assert(sizeof(TIME_ZONE_INFORMATION) == 172);

DWORD GetTickCount();  // milliseconds since Windows started; wraps
void GetSystemTime(SYSTEMTIME* time);
void GetLocalTime(SYSTEMTIME* time);
void GetSystemTimeAsFileTime(FILETIME* time);
DWORD GetTimeZoneInformation(TIME_ZONE_INFORMATION* zone);
BOOL SystemTimeToFileTime(const SYSTEMTIME* time, FILETIME* fileTime);
BOOL FileTimeToSystemTime(const FILETIME* fileTime, SYSTEMTIME* time);
// With the difference of the date itself. Only for the current zone: pass null.
LONG CompareFileTime(const FILETIME* first, const FILETIME* second);

// Texts of the English (United States) locale.
inline constexpr LCID LOCALE_USER_DEFAULT = 0x400;
inline constexpr DWORD DATE_SHORTDATE = 1;
inline constexpr DWORD DATE_LONGDATE = 2;
inline constexpr DWORD TIME_NOMINUTESORSECONDS = 1;
inline constexpr DWORD TIME_NOSECONDS = 2;
inline constexpr DWORD TIME_NOTIMEMARKER = 4;
inline constexpr DWORD TIME_FORCE24HOURFORMAT = 8;
// The time is local; null: now. With size 0 the result is the needed size.
int GetDateFormat(LCID locale, DWORD flags, const SYSTEMTIME* date, LPCSTR format, LPSTR buffer,
                  int size);
int GetTimeFormat(LCID locale, DWORD flags, const SYSTEMTIME* time, LPCSTR format, LPSTR buffer,
                  int size);

// --- Windows and the computer ---
inline constexpr DWORD VER_PLATFORM_WIN32s = 0;
inline constexpr DWORD VER_PLATFORM_WIN32_WINDOWS = 1;
inline constexpr DWORD VER_PLATFORM_WIN32_NT = 2;
struct OSVERSIONINFO {
  DWORD dwOSVersionInfoSize;
  DWORD dwMajorVersion;
  DWORD dwMinorVersion;
  DWORD dwBuildNumber;
  DWORD dwPlatformId;
  CHAR szCSDVersion[128];
};
static_assert(sizeof(OSVERSIONINFO) == 148);
using LPOSVERSIONINFO = OSVERSIONINFO*;
BOOL GetVersionEx(LPOSVERSIONINFO information);

inline constexpr DWORD MAX_COMPUTERNAME_LENGTH = 15;
inline constexpr DWORD UNLEN = 256;
BOOL GetComputerName(LPSTR buffer, LPDWORD size);
BOOL GetUserName(LPSTR buffer, LPDWORD size);

// Sizes that don't fit are given as the largest that does.
struct MEMORYSTATUS {
  DWORD dwLength;
  DWORD dwMemoryLoad;
  DWORD dwTotalPhys;
  DWORD dwAvailPhys;
  DWORD dwTotalPageFile;
  DWORD dwAvailPageFile;
  DWORD dwTotalVirtual;
  DWORD dwAvailVirtual;
};
static_assert(sizeof(MEMORYSTATUS) == 32);
using LPMEMORYSTATUS = MEMORYSTATUS*;
void GlobalMemoryStatus(LPMEMORYSTATUS status);

// --- The system's texts for error codes (errors.h) ---
inline constexpr DWORD FORMAT_MESSAGE_IGNORE_INSERTS = 0x200;
inline constexpr DWORD FORMAT_MESSAGE_FROM_HMODULE = 0x800;
inline constexpr DWORD FORMAT_MESSAGE_FROM_SYSTEM = 0x1000;
inline constexpr DWORD FORMAT_MESSAGE_MAX_WIDTH_MASK = 0xFF;
// The text ends with a line end, unless the flags hold the width mask. 0: there is none. With both
// sources the module's own text comes first. The caller brings the buffer.
DWORD FormatMessage(DWORD flags, HMODULE source, DWORD code, DWORD language, LPSTR buffer,
                    DWORD size, void* arguments);

// --- Environment variables; their names match without regard to case ---
DWORD GetEnvironmentVariable(LPCSTR name, LPSTR buffer, DWORD size);
BOOL SetEnvironmentVariable(LPCSTR name, LPCSTR value);
// Returns the needed size with the closing zero; a small buffer stays without a usable text.
DWORD ExpandEnvironmentStrings(LPCSTR text, LPSTR buffer, DWORD size);

// --- 8-bit text (UTF-8) ---
inline constexpr UINT CP_ACP = 0;
inline constexpr UINT CP_OEMCP = 1;
inline constexpr UINT CP_UTF8 = 65001;
inline constexpr DWORD MB_ERR_INVALID_CHARS = 8;
UINT GetACP();
// Length -1: up to and with the closing zero. Size 0: returns the needed size. Also knows 1252.
int MultiByteToWideChar(UINT codePage, DWORD flags, LPCSTR text, int length, LPWSTR buffer,
                        int size);
int WideCharToMultiByte(UINT codePage, DWORD flags, LPCWSTR text, int length, LPSTR buffer,
                        int size, LPCSTR replacement, LPBOOL replaced);

int lstrlen(LPCSTR text);                               // null: 0
LPSTR lstrcpyn(LPSTR target, LPCSTR source, int size);  // ends with a zero, and between letters
int lstrcmpi(LPCSTR first, LPCSTR second);
int _stricmp(const char* first, const char* second);
// A text, changed in place, or a single character of ASCII in place of the pointer.
DWORD CharUpperBuff(LPSTR text, DWORD length);
DWORD CharLowerBuff(LPSTR text, DWORD length);
// Every byte beyond ASCII counts as part of a letter.
BOOL IsCharAlpha(CHAR character);
BOOL IsCharAlphaNumeric(CHAR character);

// Rounds half away from zero; -1 for a division by 0 or a result that doesn't fit.
int MulDiv(int number, int numerator, int denominator);
