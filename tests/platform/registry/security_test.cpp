/*
 * Checks the security calls that programs use around the registry: whether the user counts as an
 * administrator, whether a key gives back the access list that was set on it, and whether the
 * functions can be found by name in their libraries. The group test reads the process token anew
 * on each call, so it follows a change of the session's setting.
 */
#include "platform/registry/security.h"

#include "platform/kernel/modules/modules.h"
#include "platform/kernel/processes/objects.h"
#include "tests/platform/registry/registry_helpers.h"

namespace {

bool isAdministrator() {
  HANDLE token;
  // The call fills this with a TOKEN_GROUPS structure, which bytes alone would not be aligned for.
  alignas(TOKEN_GROUPS) BYTE buffer[1024];
  DWORD needed = 0;
  EXPECT_TRUE(OpenProcessToken(HANDLE(), TOKEN_QUERY, &token));
  EXPECT_TRUE(GetTokenInformation(token, TokenGroups, buffer, sizeof buffer, &needed));
  CloseHandle(token);
  const SID_IDENTIFIER_AUTHORITY authority = SECURITY_NT_AUTHORITY;
  PSID administrators;
  // Two parts follow the authority, 32 and 544, which makes S-1-5-32-544, the local
  // administrators.
  AllocateAndInitializeSid(&authority, 2, SECURITY_BUILTIN_DOMAIN_RID, DOMAIN_ALIAS_RID_ADMINS, 0,
                           0, 0, 0, 0, 0, &administrators);
  const auto* const groups = reinterpret_cast<const TOKEN_GROUPS*>(buffer);
  const std::span all(groups->Groups, groups->GroupCount);
  const bool found = std::any_of(all.begin(), all.end(), [&](const SID_AND_ATTRIBUTES& group) {
    // EqualSid compares the contents; the two pointers are never the same.
    return EqualSid(group.Sid, administrators);
  });
  FreeSid(administrators);
  return found;
}

}  // namespace

TEST(Security, TheUserIsAnAdministratorUnlessTheSessionSaysOtherwise) {
  EXPECT_TRUE(isAdministrator());
  platform::setAdministrator(false);
  EXPECT_FALSE(isAdministrator());
}

TEST(Security, AKeyKeepsTheAccessListThatItGot) {
  const SID_IDENTIFIER_AUTHORITY world = SECURITY_WORLD_SID_AUTHORITY;
  PSID everyone;
  AllocateAndInitializeSid(&world, 1, SECURITY_WORLD_RID, 0, 0, 0, 0, 0, 0, 0, &everyone);
  EXPLICIT_ACCESS access{
      KEY_ALL_ACCESS,
      GRANT_ACCESS,
      SUB_CONTAINERS_AND_OBJECTS_INHERIT,
      {nullptr, 0, TRUSTEE_IS_SID, TRUSTEE_IS_WELL_KNOWN_GROUP, static_cast<LPSTR>(everyone)}};
  PACL list;
  // There is no old list to merge with, so the new one has this single entry. The call allocates
  // it, and LocalFree releases it below.
  ASSERT_EQ(SetEntriesInAcl(1, &access, nullptr, &list), ERROR_SUCCESS);
  SECURITY_DESCRIPTOR descriptor;
  InitializeSecurityDescriptor(&descriptor, SECURITY_DESCRIPTOR_REVISION);
  // The descriptor only points to the list, so the list must not be freed before the key has been
  // given it.
  SetSecurityDescriptorDacl(&descriptor, TRUE, list, FALSE);
  const HKEY key = made(HKEY_LOCAL_MACHINE, "SOFTWARE\\Common");
  EXPECT_EQ(RegSetKeySecurity(key, DACL_SECURITY_INFORMATION, &descriptor), ERROR_SUCCESS);

  DWORD size = 0;
  // Without a buffer the call fails but stores the size it needs, which the second call then has
  // room for.
  EXPECT_EQ(RegGetKeySecurity(key, DACL_SECURITY_INFORMATION, nullptr, &size),
            LONG{ERROR_INSUFFICIENT_BUFFER});
  std::vector<BYTE> kept(size);
  EXPECT_EQ(RegGetKeySecurity(key, DACL_SECURITY_INFORMATION, kept.data(), &size), ERROR_SUCCESS);
  // The result is one block: a head of 20 bytes, made of 4 bytes and four offsets of 4 bytes each,
  // and then the list. Owner and groups were not asked for and add nothing.
  ASSERT_EQ(size, 20u + list->AclSize);
  EXPECT_EQ(std::memcmp(kept.data() + 20, list, list->AclSize), 0);
  LocalFree(list);
  FreeSid(everyone);
}

TEST(Security, ProgramsFindTheFunctionsByName) {
  const HMODULE shell = LoadLibrary("Shlwapi.dll");
  // The libraries export the variants for 8-bit text under names that end in A; the plain name is
  // just a macro in the Windows headers.
  const auto remove =
      reinterpret_cast<decltype(&SHDeleteKey)>(GetProcAddress(shell, "SHDeleteKeyA"));
  ASSERT_TRUE(remove);
  made(HKEY_CURRENT_USER, "Software\\A\\B");
  EXPECT_EQ(remove(HKEY_CURRENT_USER, "Software\\A"), ERROR_SUCCESS);
  EXPECT_TRUE(GetProcAddress(LoadLibrary("Advapi32.dll"), "SetEntriesInAclA"));
}
