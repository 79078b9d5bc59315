// The registry: one tree of keys and values for each user, seen by every program of the user at
// once. Names match without regard to case and keep their spelling; keys and values enumerate
// in the order in which they were made. HKEY_CLASSES_ROOT is HKLM\SOFTWARE\Classes.
#pragma once

#include "platform/kernel/errors.h"
#include "platform/kernel/types.h"

using PHKEY = HKEY*;
using REGSAM = DWORD;
using SECURITY_INFORMATION = DWORD;
using PSECURITY_DESCRIPTOR = void*;

// Usable wherever an open key is.
inline constexpr HKEY HKEY_CLASSES_ROOT{0x80000000u};
inline constexpr HKEY HKEY_CURRENT_USER{0x80000001u};
inline constexpr HKEY HKEY_LOCAL_MACHINE{0x80000002u};
inline constexpr HKEY HKEY_USERS{0x80000003u};
inline constexpr HKEY HKEY_PERFORMANCE_DATA{0x80000004u};
inline constexpr HKEY HKEY_CURRENT_CONFIG{0x80000005u};
inline constexpr HKEY HKEY_DYN_DATA{0x80000006u};

inline constexpr REGSAM KEY_QUERY_VALUE = 0x0001;
inline constexpr REGSAM KEY_SET_VALUE = 0x0002;
inline constexpr REGSAM KEY_CREATE_SUB_KEY = 0x0004;
inline constexpr REGSAM KEY_ENUMERATE_SUB_KEYS = 0x0008;
inline constexpr REGSAM KEY_READ = 0x20019;
inline constexpr REGSAM KEY_WRITE = 0x20006;
inline constexpr REGSAM KEY_ALL_ACCESS = 0xF003F;

inline constexpr DWORD REG_NONE = 0;
inline constexpr DWORD REG_SZ = 1;
inline constexpr DWORD REG_EXPAND_SZ = 2;
inline constexpr DWORD REG_BINARY = 3;
inline constexpr DWORD REG_DWORD = 4;
inline constexpr DWORD REG_MULTI_SZ = 7;

inline constexpr DWORD REG_OPTION_NON_VOLATILE = 0;
inline constexpr DWORD REG_CREATED_NEW_KEY = 1;
inline constexpr DWORD REG_OPENED_EXISTING_KEY = 2;

inline constexpr DWORD REG_NOTIFY_CHANGE_NAME = 1;
inline constexpr DWORD REG_NOTIFY_CHANGE_ATTRIBUTES = 2;
inline constexpr DWORD REG_NOTIFY_CHANGE_LAST_SET = 4;
inline constexpr DWORD REG_NOTIFY_CHANGE_SECURITY = 8;

inline constexpr SECURITY_INFORMATION DACL_SECURITY_INFORMATION = 4;

// All return 0 (ERROR_SUCCESS) or the error's code. A path with an empty part (two
// backslashes together, or one at an end) gives ERROR_BAD_PATHNAME: it never means the key above.
inline constexpr DWORD ERROR_BAD_PATHNAME = 161;

// Only this computer has a registry; another one's name gives ERROR_BAD_NETPATH.
LONG RegConnectRegistry(LPCSTR machine, HKEY root, PHKEY result);
LONG RegOpenKeyEx(HKEY key, LPCSTR subKey, DWORD options, REGSAM access, PHKEY result);
LONG RegOpenKey(HKEY key, LPCSTR subKey, PHKEY result);
// Makes every missing key of the path. A volatile key is an ordinary one here.
LONG RegCreateKeyEx(HKEY key, LPCSTR subKey, DWORD reserved, LPCSTR className, DWORD options,
                    REGSAM access, LPSECURITY_ATTRIBUTES security, PHKEY result,
                    LPDWORD disposition);
LONG RegCreateKey(HKEY key, LPCSTR subKey, PHKEY result);
LONG RegCloseKey(HKEY key);
LONG RegFlushKey(HKEY key);

// Refuses a key that has sub keys, except where the reported system is 95, 98 or ME.
LONG RegDeleteKey(HKEY key, LPCSTR subKey);
// The sub key with everything below it.
LONG SHDeleteKey(HKEY key, LPCSTR subKey);
LONG RegDeleteValue(HKEY key, LPCSTR name);

// Sizes of names count characters without the closing zero on return and with it on entry.
LONG RegEnumKeyEx(HKEY key, DWORD index, LPSTR name, LPDWORD nameSize, LPDWORD reserved,
                  LPSTR className, LPDWORD classSize, FILETIME* lastWrite);
LONG RegEnumKey(HKEY key, DWORD index, LPSTR name, DWORD nameSize);
LONG RegEnumValue(HKEY key, DWORD index, LPSTR name, LPDWORD nameSize, LPDWORD reserved,
                  LPDWORD type, LPBYTE data, LPDWORD dataSize);
LONG RegQueryInfoKey(HKEY key, LPSTR className, LPDWORD classSize, LPDWORD reserved,
                     LPDWORD subKeys, LPDWORD longestSubKey, LPDWORD longestClass, LPDWORD values,
                     LPDWORD longestValueName, LPDWORD longestValueData, LPDWORD securitySize,
                     FILETIME* lastWrite);

// An empty or missing name is the key's default value.
LONG RegQueryValueEx(HKEY key, LPCSTR name, LPDWORD reserved, LPDWORD type, LPBYTE data,
                     LPDWORD dataSize);
LONG RegSetValueEx(HKEY key, LPCSTR name, DWORD reserved, DWORD type, const BYTE* data,
                   DWORD dataSize);
// The default value of a sub key, as text.
LONG RegQueryValue(HKEY key, LPCSTR subKey, LPSTR data, LPLONG dataSize);
LONG RegSetValue(HKEY key, LPCSTR subKey, DWORD type, LPCSTR data, DWORD dataSize);

// Signals an event without a name at the next change that the filter names, by whatever program,
// once.
// Without `async` the call itself waits for the change.
LONG RegNotifyChangeKeyValue(HKEY key, BOOL watchSubtree, DWORD filter, HANDLE event, BOOL async);

// A descriptor is kept as it was given and refuses nothing.
LONG RegGetKeySecurity(HKEY key, SECURITY_INFORMATION parts, PSECURITY_DESCRIPTOR descriptor,
                       LPDWORD size);
LONG RegSetKeySecurity(HKEY key, SECURITY_INFORMATION parts, PSECURITY_DESCRIPTOR descriptor);

// Whole branches in files of their own: no program here needs them, and each answers
// ERROR_CALL_NOT_IMPLEMENTED.
LONG RegLoadKey(HKEY key, LPCSTR subKey, LPCSTR file);
LONG RegUnLoadKey(HKEY key, LPCSTR subKey);
LONG RegSaveKey(HKEY key, LPCSTR file, LPSECURITY_ATTRIBUTES security);
LONG RegRestoreKey(HKEY key, LPCSTR file, DWORD flags);
LONG RegReplaceKey(HKEY key, LPCSTR subKey, LPCSTR newFile, LPCSTR oldFile);

namespace platform {

// Makes a key and all below it refuse writing (ERROR_ACCESS_DENIED at opening with a right to
// write), as for a user without administrator rights; false lifts it again.
LONG setRegistryReadOnly(HKEY root, LPCSTR subKey, bool readOnly);

}  // namespace platform
