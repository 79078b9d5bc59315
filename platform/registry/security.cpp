/*
 * Implements the API's security calls: identifiers, access lists, descriptors, and a token that
 * tells which groups the user is in. Programs build a list and a descriptor in memory;
 * RegSetKeySecurity packs them into one block for the key's row, and RegGetKeySecurity hands that
 * block back. Nothing here weighs a descriptor against a user. The one setting behind it, changed
 * by setAdministrator, decides whether a token names the administrators' group.
 */
#include "platform/registry/security.h"

#include <cstdlib>
#include <utility>

#include "platform/kernel/letters.h"
#include "platform/kernel/system.h"
#include "platform/registry/keys.h"

using namespace platform::registry;

namespace {

// Stated as a negative, so that a missing or empty setting means an administrator.
constexpr LPCSTR administratorSetting = "NoAdministrator";
constexpr LUID shutdownPrivilege = {19, 0};

// Holds nothing: its type alone lets findObject tell a token's handle from other handles.
struct Token : platform::KernelObject {};

// The head of an entry in an access list. The identifier follows directly behind it, and `size`
// counts both.
struct AccessEntry {
  BYTE type;  // 0: allows, 1: denies
  BYTE flags;
  WORD size;
  DWORD mask;
};
// Entries are copied as raw bytes, so padding would shift what follows.
static_assert(sizeof(AccessEntry) == 8);

// Counts only the parts in use: with two of them, 8 + 2 * 4 = 16 bytes.
std::size_t sizeOf(const SID& sid) {
  return offsetof(SID, SubAuthority) + sid.SubAuthorityCount * sizeof(DWORD);
}

// Lets a caller set the last error and return FALSE in one statement.
bool failed(DWORD error) {
  SetLastError(error);
  return false;
}

std::vector<SID> groups() {
  std::vector<SID> all = {
      {1, 1, SECURITY_WORLD_SID_AUTHORITY, {SECURITY_WORLD_RID}},
      {1, 2, SECURITY_NT_AUTHORITY, {SECURITY_BUILTIN_DOMAIN_RID, DOMAIN_ALIAS_RID_USERS}}};
  // Read anew at each call, so a changed setting shows in tokens that are already open.
  if (platform::desktopSetting(administratorSetting).empty()) {
    all.push_back(
        {1, 2, SECURITY_NT_AUTHORITY, {SECURITY_BUILTIN_DOMAIN_RID, DOMAIN_ALIAS_RID_ADMINS}});
  }
  return all;
}

// A descriptor in one piece: this head, then the access list.
struct KeptDescriptor {
  BYTE revision = SECURITY_DESCRIPTOR_REVISION;
  BYTE unused = 0;
  WORD control = 0x8000;                                 // in one piece
  DWORD owner = 0, group = 0, systemList = 0, list = 0;  // distances from the head
};
// The head is stored as it lies in memory: 1 + 1 + 2 + 4 * 4 = 20 bytes, without padding.
static_assert(sizeof(KeptDescriptor) == 20);
constexpr WORD hasList = 0x4;

// Pointers mean nothing once stored, so the list is put behind the head and named by its distance.
// A list of 28 bytes begins at 20 and makes 48 in all. Owner, group and system list aren't taken
// over; their distances stay 0.
std::vector<BYTE> inOnePiece(const SECURITY_DESCRIPTOR& descriptor) {
  KeptDescriptor head;
  std::span<const BYTE> list;
  if (descriptor.Control & hasList) {
    // A list that is present but null keeps this bit with distance 0, which differs from having no
    // list.
    head.control |= hasList;
    if (descriptor.Dacl) {
      head.list = sizeof head;
      list = {reinterpret_cast<const BYTE*>(descriptor.Dacl), descriptor.Dacl->AclSize};
    }
  }
  const auto* const bytes = reinterpret_cast<const BYTE*>(&head);
  std::vector<BYTE> result(bytes, bytes + sizeof head);
  result.insert(result.end(), list.begin(), list.end());
  return result;
}

}  // namespace

void platform::setAdministrator(bool administrator) {
  setDesktopSetting(administratorSetting, administrator ? "" : "1");
}

BOOL AllocateAndInitializeSid(const SID_IDENTIFIER_AUTHORITY* authority, BYTE count, DWORD first,
                              DWORD second, DWORD third, DWORD fourth, DWORD fifth, DWORD sixth,
                              DWORD seventh, DWORD eighth, PSID* sid) {
  // A SID has room for eight parts. All eight are stored, but `count` says how many belong to it.
  // The caller owns the result and gives it back with FreeSid.
  if (!authority || !sid || count > 8) return failed(ERROR_INVALID_PARAMETER);
  *sid =
      new SID{1, count, *authority, {first, second, third, fourth, fifth, sixth, seventh, eighth}};
  return TRUE;
}

PVOID FreeSid(PSID sid) {
  // Only for what AllocateAndInitializeSid made; identifiers from GetTokenInformation lie inside
  // the caller's buffer.
  delete static_cast<SID*>(sid);
  return nullptr;
}

BOOL EqualSid(PSID first, PSID second) {
  const SID& one = *static_cast<const SID*>(first);
  const SID& other = *static_cast<const SID*>(second);
  // The counts must agree first, so that memcmp compares equal lengths. Parts beyond the count
  // don't matter.
  return one.SubAuthorityCount == other.SubAuthorityCount &&
         std::memcmp(&one, &other, sizeOf(one)) == 0;
}

DWORD SetEntriesInAcl(ULONG count, EXPLICIT_ACCESS* entries, PACL, PACL* newList) {
  // Leaves room for the head, which is filled in last, when count and size are known. One entry
  // for an identifier with one part gives 8 + 8 + 12 = 28 bytes.
  std::vector<BYTE> list(sizeof(ACL));
  ACL head{2, 0, 0, 0, 0};
  for (const EXPLICIT_ACCESS& entry : std::span(entries, count)) {
    // Revoking adds no entry.
    if (entry.grfAccessMode == REVOKE_ACCESS) continue;
    // With this form, ptstrName points to a SID and not to a text.
    if (entry.Trustee.TrusteeForm != TRUSTEE_IS_SID || !entry.Trustee.ptstrName) {
      return ERROR_INVALID_PARAMETER;
    }
    const auto* const sid = reinterpret_cast<const BYTE*>(entry.Trustee.ptstrName);
    const std::size_t sidSize = sizeOf(*reinterpret_cast<const SID*>(sid));
    const AccessEntry access{static_cast<BYTE>(entry.grfAccessMode == DENY_ACCESS),
                             static_cast<BYTE>(entry.grfInheritance),
                             static_cast<WORD>(sizeof(AccessEntry) + sidSize),
                             entry.grfAccessPermissions};
    const auto* const bytes = reinterpret_cast<const BYTE*>(&access);
    list.insert(list.end(), bytes, bytes + sizeof access);
    list.insert(list.end(), sid, sid + sidSize);
    ++head.AceCount;
  }
  // AclSize is a WORD and couldn't hold more.
  if (list.size() > 0xFFFF) return ERROR_INVALID_PARAMETER;
  head.AclSize = static_cast<WORD>(list.size());
  std::memcpy(list.data(), &head, sizeof head);
  *newList = static_cast<PACL>(std::malloc(list.size()));
  if (!*newList) return ERROR_NOT_ENOUGH_MEMORY;
  std::memcpy(*newList, list.data(), list.size());
  return ERROR_SUCCESS;
}

BOOL InitializeSecurityDescriptor(PSECURITY_DESCRIPTOR descriptor, DWORD revision) {
  if (!descriptor || revision != SECURITY_DESCRIPTOR_REVISION) {
    return failed(ERROR_INVALID_PARAMETER);
  }
  *static_cast<SECURITY_DESCRIPTOR*>(descriptor) = {
      SECURITY_DESCRIPTOR_REVISION, 0, 0, nullptr, nullptr, nullptr, nullptr};
  return TRUE;
}

BOOL SetSecurityDescriptorDacl(PSECURITY_DESCRIPTOR descriptor, BOOL present, PACL list, BOOL) {
  if (!descriptor) return failed(ERROR_INVALID_PARAMETER);
  auto& target = *static_cast<SECURITY_DESCRIPTOR*>(descriptor);
  // The bit tells a null list that was set from no list at all, as the pointer is null in both
  // cases.
  target.Control =
      static_cast<WORD>(present ? target.Control | hasList : target.Control & ~hasList);
  target.Dacl = present ? list : nullptr;
  return TRUE;
}

LONG RegSetKeySecurity(HKEY key, SECURITY_INFORMATION, PSECURITY_DESCRIPTOR descriptor) {
  if (!descriptor) return ERROR_INVALID_PARAMETER;
  // Packed before the database is locked, so the lock is held for the update alone.
  const std::vector<BYTE> kept = inOnePiece(*static_cast<const SECURITY_DESCRIPTOR*>(descriptor));
  return answer([&](Database& database) {
    const auto open = keyOf(database, key);
    Transaction change(database);
    requireExisting(database, *open);
    database.query("UPDATE keys SET security = ?, other_changes = other_changes + 1 WHERE id = ?")
        .bind(std::span<const BYTE>(kept))
        .bind(open->id)
        .run();
    change.commit();
  });
}

LONG RegGetKeySecurity(HKEY key, SECURITY_INFORMATION, PSECURITY_DESCRIPTOR descriptor,
                       LPDWORD size) {
  if (!size) return ERROR_INVALID_PARAMETER;
  return answer([&](Database& database) {
    const auto open = keyOf(database, key);
    Query row = database.query("SELECT security FROM keys WHERE id = ?");
    if (!row.bind(open->id).next()) throw Failure{ERROR_KEY_DELETED};
    // Stands for a key that never got a descriptor: a head without a list. It is declared out here
    // because `kept` may point to it until the copying is done.
    const KeptDescriptor none;
    std::span<const BYTE> kept = row.data(0);
    if (kept.empty()) kept = {reinterpret_cast<const BYTE*>(&none), sizeof none};
    // The needed size is reported even on failure, so a caller can ask first and call again. With
    // room for 10 bytes and 20 kept, *size becomes 20 and the call fails.
    const DWORD room = std::exchange(*size, static_cast<DWORD>(kept.size()));
    if (!descriptor || room < kept.size()) throw Failure{ERROR_INSUFFICIENT_BUFFER};
    std::copy(kept.begin(), kept.end(), static_cast<BYTE*>(descriptor));
  });
}

BOOL OpenProcessToken(HANDLE, DWORD, HANDLE* token) {
  *token = platform::addObject(std::make_shared<Token>());
  return TRUE;
}

// No thread has a token of its own; programs commonly ask for the process's token after this
// error.
BOOL OpenThreadToken(HANDLE, DWORD, BOOL, HANDLE*) { return failed(ERROR_NO_TOKEN); }

BOOL GetTokenInformation(HANDLE token, TOKEN_INFORMATION_CLASS what, LPVOID buffer, DWORD size,
                         LPDWORD needed) {
  if (!platform::findObject<Token>(token)) return failed(ERROR_INVALID_HANDLE);
  if (what != TokenGroups) return failed(ERROR_INVALID_PARAMETER);
  const std::vector<SID> all = groups();
  // The buffer gets the count, then the table of entries, then the identifiers that the entries
  // point to, each at its full size.
  const std::size_t tableSize =
      offsetof(TOKEN_GROUPS, Groups) + all.size() * sizeof(SID_AND_ATTRIBUTES);
  const std::size_t wholeSize = tableSize + all.size() * sizeof(SID);
  // Set before the size is checked, so that a first call without a buffer learns what to allocate.
  if (needed) *needed = static_cast<DWORD>(wholeSize);
  if (!buffer || size < wholeSize) return failed(ERROR_INSUFFICIENT_BUFFER);
  auto* const bytes = static_cast<BYTE*>(buffer);
  const DWORD count = static_cast<DWORD>(all.size());
  std::memcpy(bytes, &count, sizeof count);
  for (std::size_t i = 0; i < all.size(); ++i) {
    BYTE* const sid = bytes + tableSize + i * sizeof(SID);
    std::memcpy(sid, &all[i], sizeof(SID));
    // The entry points into the caller's own buffer, so a copy of that buffer would still refer to
    // the original.
    const SID_AND_ATTRIBUTES entry{sid, 7};
    std::memcpy(bytes + offsetof(TOKEN_GROUPS, Groups) + i * sizeof entry, &entry, sizeof entry);
  }
  return TRUE;
}

BOOL LookupPrivilegeValue(LPCSTR, LPCSTR name, LUID* privilege) {
  if (!platform::equalIgnoringCase(name, SE_SHUTDOWN_NAME)) return failed(1313);  // no such one
  *privilege = shutdownPrivilege;
  return TRUE;
}

BOOL AdjustTokenPrivileges(HANDLE token, BOOL, TOKEN_PRIVILEGES*, DWORD, TOKEN_PRIVILEGES*,
                           LPDWORD) {
  if (!platform::findObject<Token>(token)) return failed(ERROR_INVALID_HANDLE);
  // Callers look at the last error even after TRUE, since that is how this call reports privileges
  // it didn't assign. An older error must not be left there.
  SetLastError(ERROR_SUCCESS);
  return TRUE;
}
