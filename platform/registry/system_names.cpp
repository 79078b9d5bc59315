// The names by which programs look these functions up, since not every Windows has them all.
#include "platform/kernel/modules/modules.h"
#include "platform/registry/security.h"

namespace platform {
namespace {

// The variable is there for its initializer, which registers the functions before main() as one of
// the static objects. Code that runs from static objects of other files can't count on it, since
// the order between files is open. Functions that take texts carry the "A" of the Windows export
// in their name here, though not in C++; those without texts, such as RegCloseKey, have one name
// for both. The text must match what programs ask for, letter by letter.
const bool advapiRegistered = registerSystemLibrary(
    "ADVAPI32", {systemExport("RegConnectRegistryA", RegConnectRegistry),
                 systemExport("RegOpenKeyExA", RegOpenKeyEx),
                 systemExport("RegCreateKeyExA", RegCreateKeyEx),
                 systemExport("RegCloseKey", RegCloseKey),
                 systemExport("RegDeleteKeyA", RegDeleteKey),
                 systemExport("RegDeleteValueA", RegDeleteValue),
                 systemExport("RegEnumKeyExA", RegEnumKeyEx),
                 systemExport("RegEnumValueA", RegEnumValue),
                 systemExport("RegQueryInfoKeyA", RegQueryInfoKey),
                 systemExport("RegQueryValueExA", RegQueryValueEx),
                 systemExport("RegSetValueExA", RegSetValueEx),
                 systemExport("RegNotifyChangeKeyValue", RegNotifyChangeKeyValue),
                 systemExport("RegGetKeySecurity", RegGetKeySecurity),
                 systemExport("RegSetKeySecurity", RegSetKeySecurity),
                 systemExport("AllocateAndInitializeSid", AllocateAndInitializeSid),
                 systemExport("FreeSid", FreeSid),
                 systemExport("EqualSid", EqualSid),
                 systemExport("SetEntriesInAclA", SetEntriesInAcl),
                 systemExport("InitializeSecurityDescriptor", InitializeSecurityDescriptor),
                 systemExport("SetSecurityDescriptorDacl", SetSecurityDescriptorDacl),
                 systemExport("OpenProcessToken", OpenProcessToken),
                 systemExport("OpenThreadToken", OpenThreadToken),
                 systemExport("GetTokenInformation", GetTokenInformation),
                 systemExport("LookupPrivilegeValueA", LookupPrivilegeValue),
                 systemExport("AdjustTokenPrivileges", AdjustTokenPrivileges)});

// Registered apart, because on Windows SHDeleteKeyA belongs to SHLWAPI and programs look for it
// there.
const bool shlwapiRegistered =
    registerSystemLibrary("SHLWAPI", {systemExport("SHDeleteKeyA", SHDeleteKey)});

}  // namespace
}  // namespace platform
