#include "suite/dialprefs/profiles/profile_files.h"

#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/dialprefs/phone_book.h"
#include "suite/pathkit/file_system.h"
#include "suite/profilestore/profile.h"

namespace dialprefs {
namespace {

CString keyOf(const CString& profile) { return CProfile::m_sRegistryKey + "\\" + profile; }

void deleteFolder(const CString& folder) {
  DWORD files = 0, folders = 0, bytes = 0;
  if (PathExists(folder)) CFileSystem::DelTree(folder, files, folders, bytes, TRUE);
}

// The folder under its new name, and back again unless everything else went well, too.
class MovedFolder {
 public:
  MovedFolder(const CString& from, const CString& to) : m_from(from), m_to(to) {
    if (!PathExists(from) || from.CompareNoCase(to) == 0) return;
    if (PathExists(to) && !MoveAway(to)) return;
    m_moved = MoveFile(from, to) != 0;
    m_failed = !m_moved;
  }
  ~MovedFolder() {
    if (m_kept) {
      if (!m_aside.IsEmpty()) BringBack();
      return;
    }
    if (m_moved) MoveFile(m_to, m_from);
    if (!m_aside.IsEmpty()) MoveFile(m_aside, m_to);
  }
  MovedFolder(const MovedFolder&) = delete;
  MovedFolder& operator=(const MovedFolder&) = delete;
  bool failed() const { return m_failed; }
  void keep() { m_kept = true; }

 private:
  // A folder that was just made there; what it holds already is added afterwards.
  bool MoveAway(const CString& folder) {
    const CString aside = folder + ".new";
    m_failed = !MoveFile(folder, aside);
    if (!m_failed) m_aside = aside;
    return !m_failed;
  }
  void BringBack() {
    DWORD files = 0, folders = 0;
    if (CFileSystem::CopyDirectory(m_aside, m_to, files, folders, nullptr, nullptr))
      deleteFolder(m_aside);
  }

  const CString m_from, m_to;
  CString m_aside;
  bool m_moved = false;
  bool m_failed = false;
  bool m_kept = false;
};

// What the sign-up wizard doesn't keep itself: the settings of mail, browser and the like.
bool moveSettings(const CString& from, const CString& to) {
  CRegistry registry;
  if (!basekit::openKey(registry, HKEY_LOCAL_MACHINE, keyOf(from))) return false;
  std::vector<CString> sections;
  CString name, className;
  for (DWORD index = 0; registry.EnumerateKeys(index, name, className); ++index)
    if (name.CompareNoCase("Mailboxes") != 0) sections.push_back(name);
  for (const CString& section : sections) {
    const CString target = keyOf(to) + "\\" + section;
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

void removeProfile(const CString& name) {
  if (!CProfile::IsUsableName(name) || !isProfile(name)) return;
  deletePhoneBookEntry(name);
  CProfile().Delete(name);
  deleteFolder(GetProfileDir(name));
}

bool renameProfile(const CString& oldName, const CString& newName, bool intoNew) {
  if (!CProfile::IsUsableName(oldName) || !CProfile::IsUsableName(newName)) return false;
  const bool sameKey = oldName.CompareNoCase(newName) == 0;
  if (sameKey) return true;
  if (isProfile(newName) != intoNew) return false;
  const bool wasDefault = CProfile::GetDefault().CompareNoCase(oldName) == 0;
  MovedFolder folder(GetProfileDir(oldName), GetProfileDir(newName));
  if (folder.failed()) return false;
  CRegistryTransaction renaming;
  if (!(intoNew ? moveSettings(oldName, newName) : renameKey(oldName, newName))) return false;
  if (wasDefault && CProfile::SetDefault(newName) != 0) return false;
  if (renaming.commit() != ERROR_SUCCESS) return false;
  folder.keep();
  deletePhoneBookEntry(oldName);
  return true;
}

}  // namespace dialprefs
