// Who may do what, as far as programs ask: identifiers of users and groups, access lists for keys,
// and the rights of the running program. Lists are kept and refuse nothing; the user is an
// administrator unless the session says otherwise.
#pragma once

#include "platform/kernel/memory.h"
#include "platform/kernel/types.h"
#include "platform/registry/registry.h"

namespace platform {

// For all programs of the desktop.
void setAdministrator(bool administrator);

}  // namespace platform

using PSID = void*;
struct SID_IDENTIFIER_AUTHORITY {
  BYTE Value[6];
};
struct SID {
  BYTE Revision;
  BYTE SubAuthorityCount;
  SID_IDENTIFIER_AUTHORITY IdentifierAuthority;
  DWORD SubAuthority[8];  // as many as the count says
};
static_assert(sizeof(SID) == 40);
#define SECURITY_WORLD_SID_AUTHORITY \
  {                                  \
    { 0, 0, 0, 0, 0, 1 }             \
  }
#define SECURITY_NT_AUTHORITY \
  {                           \
    { 0, 0, 0, 0, 0, 5 }      \
  }
inline constexpr DWORD SECURITY_WORLD_RID = 0;
inline constexpr DWORD SECURITY_BUILTIN_DOMAIN_RID = 32;
inline constexpr DWORD DOMAIN_ALIAS_RID_ADMINS = 544;
inline constexpr DWORD DOMAIN_ALIAS_RID_USERS = 545;

// Freed with FreeSid.
BOOL AllocateAndInitializeSid(const SID_IDENTIFIER_AUTHORITY* authority, BYTE count, DWORD first,
                              DWORD second, DWORD third, DWORD fourth, DWORD fifth, DWORD sixth,
                              DWORD seventh, DWORD eighth, PSID* sid);
PVOID FreeSid(PSID sid);
BOOL EqualSid(PSID first, PSID second);

// --- Access lists ---
struct ACL {
  BYTE AclRevision;
  BYTE Sbz1;
  WORD AclSize;
  WORD AceCount;
  WORD Sbz2;
};
static_assert(sizeof(ACL) == 8);
using PACL = ACL*;

enum ACCESS_MODE { NOT_USED_ACCESS, GRANT_ACCESS, SET_ACCESS, DENY_ACCESS, REVOKE_ACCESS };
enum TRUSTEE_FORM { TRUSTEE_IS_SID, TRUSTEE_IS_NAME };
enum TRUSTEE_TYPE {
  TRUSTEE_IS_UNKNOWN,
  TRUSTEE_IS_USER,
  TRUSTEE_IS_GROUP,
  TRUSTEE_IS_DOMAIN,
  TRUSTEE_IS_ALIAS,
  TRUSTEE_IS_WELL_KNOWN_GROUP
};
struct TRUSTEE {
  TRUSTEE* pMultipleTrustee;
  DWORD MultipleTrusteeOperation;
  TRUSTEE_FORM TrusteeForm;
  TRUSTEE_TYPE TrusteeType;
  LPSTR ptstrName;  // or the SID
};
struct EXPLICIT_ACCESS {
  DWORD grfAccessPermissions;
  ACCESS_MODE grfAccessMode;
  DWORD grfInheritance;
  TRUSTEE Trustee;
};
inline constexpr DWORD SUB_CONTAINERS_AND_OBJECTS_INHERIT = 3;
// Makes a list of the entries, each for a SID; an old list isn't taken over. Freed with LocalFree.
DWORD SetEntriesInAcl(ULONG count, EXPLICIT_ACCESS* entries, PACL oldList, PACL* newList);

struct SECURITY_DESCRIPTOR {
  BYTE Revision;
  BYTE Sbz1;
  WORD Control;
  PSID Owner;
  PSID Group;
  PACL Sacl;
  PACL Dacl;
};
inline constexpr DWORD SECURITY_DESCRIPTOR_REVISION = 1;
BOOL InitializeSecurityDescriptor(PSECURITY_DESCRIPTOR descriptor, DWORD revision);
BOOL SetSecurityDescriptorDacl(PSECURITY_DESCRIPTOR descriptor, BOOL present, PACL list,
                               BOOL defaulted);

// --- The running program's rights ---
inline constexpr DWORD ERROR_NO_TOKEN = 1008;
inline constexpr DWORD TOKEN_QUERY = 0x8;
inline constexpr DWORD TOKEN_ADJUST_PRIVILEGES = 0x20;
struct SID_AND_ATTRIBUTES {
  PSID Sid;
  DWORD Attributes;
};
struct TOKEN_GROUPS {
  DWORD GroupCount;
  SID_AND_ATTRIBUTES Groups[1];  // as many as the count says
};
enum TOKEN_INFORMATION_CLASS { TokenUser = 1, TokenGroups = 2 };
BOOL OpenProcessToken(HANDLE process, DWORD access, HANDLE* token);
// No thread has rights of its own: always ERROR_NO_TOKEN.
BOOL OpenThreadToken(HANDLE thread, DWORD access, BOOL asSelf, HANDLE* token);
// Only the groups.
BOOL GetTokenInformation(HANDLE token, TOKEN_INFORMATION_CLASS what, LPVOID buffer, DWORD size,
                         LPDWORD needed);

struct LUID {
  DWORD LowPart;
  LONG HighPart;
};
struct LUID_AND_ATTRIBUTES {
  LUID Luid;
  DWORD Attributes;
};
struct TOKEN_PRIVILEGES {
  DWORD PrivilegeCount;
  LUID_AND_ATTRIBUTES Privileges[1];
};
inline constexpr DWORD SE_PRIVILEGE_ENABLED = 2;
inline constexpr LPCSTR SE_SHUTDOWN_NAME = "SeShutdownPrivilege";
// Knows SE_SHUTDOWN_NAME, which every user has.
BOOL LookupPrivilegeValue(LPCSTR system, LPCSTR name, LUID* privilege);
BOOL AdjustTokenPrivileges(HANDLE token, BOOL disableAll, TOKEN_PRIVILEGES* wanted, DWORD size,
                           TOKEN_PRIVILEGES* previous, LPDWORD needed);
