/*
 * Removes and renames profiles, whose parts lie in the registry, in a folder and in the phone
 * book. Both ways start with a FolderChange, which moves the folder and at its end moves it back
 * if the registry still has the old name. A rename either renames the registry key or moves its
 * sections into a key that already exists.
 */
#include "suite/dialprefs/profiles/profile_files.h"

#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/subkeys.h"
#include "suite/dialprefs/phone_book.h"
#include "suite/dialprefs/profiles/folder_change.h"
#include "suite/profilestore/profile.h"
#include "suite/profilestore/webmail_cookies.h"

namespace dialprefs {
namespace {

CString keyOf(const CString& profile) { return CProfile::m_sRegistryKey + "\\" + profile; }

// What the sign-up wizard doesn't keep itself: the settings of mail, browser and the like.
bool moveSettings(const CString& from, const CString& to) {
  CRegistry registry;
  if (!basekit::openKey(registry, HKEY_LOCAL_MACHINE, keyOf(from))) return false;
  for (const CString& section : basekit::subkeysOf(registry)) {
    if (section.CompareNoCase("Mailboxes") == 0) continue;
    const CString target = keyOf(to) + "\\" + section;
    // Cleared first, so that the old profile's section replaces the one there and doesn't mix with
    // it.
    registry.DeleteKey(target);
    if (!registry.OpenKey(keyOf(from) + "\\" + section) || !registry.CopyRegistryKey(target, FALSE))
      return false;
  }
  return registry.DeleteKey(keyOf(from)) != 0;
}

bool renameKey(const CString& from, const CString& to) {
  CRegistry registry;
  return basekit::openKey(registry, HKEY_LOCAL_MACHINE, keyOf(from)) &&
         registry.RenameRegistryKey(keyOf(to));
}

// Somebody must be able to change settings.
void freeLastProfile() {
  const std::vector<CString> profiles = allProfiles();
  if (profiles.size() != 1) return;
  CProfile last(profiles.front());
  last.SetBOOL(CProfile::RestrictCfg, FALSE);
  static_cast<void>(last.Save());  // else its page shows that it is still restricted
}

}  // namespace

std::vector<CString> allProfiles() {
  CStringArray names;
  CProfile::GetProfiles(names);
  return {names.begin(), names.end()};
}

bool isProfile(const CString& name) {
  return std::ranges::any_of(allProfiles(),
                             [&](const CString& each) { return each.CompareNoCase(name) == 0; });
}

bool removeProfile(const CString& name) {
  // What isn't there counts as removed, so callers needn't ask first.
  if (!CProfile::IsUsableName(name) || !isProfile(name)) return true;
  const FolderChange folder(name, CString());
  if (!folder) return false;
  deletePhoneBookEntry(name);
  if (QvaCookieFound(name, TRUE)) RemoveQvaMailCookies();  // they sign on with its password
  if (CProfile().Delete(name) != 0) return false;
  // Has to come after the deletion has succeeded and before `folder` ends.
  FolderChange::ProfileIsGone();
  freeLastProfile();
  return true;
}

bool renameProfile(const CString& oldName, const CString& newName, bool intoNew) {
  if (!CProfile::IsUsableName(oldName) || !CProfile::IsUsableName(newName)) return false;
  const bool sameKey = oldName.CompareNoCase(newName) == 0;
  if (sameKey) return true;
  if (isProfile(newName) != intoNew) return false;
  const bool wasDefault = CProfile::GetDefault().CompareNoCase(oldName) == 0;
  {
    // Declared before the transaction and therefore destroyed after it: when this object looks at
    // the registry, the renaming is already committed or dropped.
    const FolderChange folder(oldName, newName);
    if (!folder) return false;
    CRegistryTransaction renaming;
    if (!(intoNew ? moveSettings(oldName, newName) : renameKey(oldName, newName))) return false;
    if (wasDefault && CProfile::SetDefault(newName) != 0) return false;
    if (renaming.commit() != ERROR_SUCCESS) return false;
  }
  // Waits until the rename holds; the failures above leave the entry in place.
  deletePhoneBookEntry(oldName);
  return true;
}

}  // namespace dialprefs
