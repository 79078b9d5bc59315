#include "suite/dialprefs/profiles/folder_change.h"

#include "platform/kernel/kernel.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/stored_value.h"
#include "suite/dialprefs/profiles/profile_files.h"
#include "suite/pathkit/file_system.h"
#include "suite/profilestore/profile.h"

namespace dialprefs {
namespace {

constexpr char lockName[] = "Q50_ProfileFolder_Mutex";
constexpr char noteKey[] = "SOFTWARE\\Quorvanta Network\\5.0\\Dialer\\ProfileChange";
constexpr char goneValue[] = "Gone";  // a profile of this name that is there is a new one

CString read(LPCSTR name) {
  return basekit::readText(HKEY_LOCAL_MACHINE, noteKey, name, CRegistry::permissionRead);
}

bool note(const CString& from, const CString& to) {
  CRegistryTransaction noting;
  return basekit::writeValue(HKEY_LOCAL_MACHINE, noteKey, "From", from) &&
         basekit::writeValue(HKEY_LOCAL_MACHINE, noteKey, "To", to) &&
         noting.commit() == ERROR_SUCCESS;
}

void forgetNote() {
  CRegistry registry;
  if (registry.Connect(HKEY_LOCAL_MACHINE)) registry.DeleteKey(noteKey);
}

// Where that lies meanwhile which was at the new place already: the sign-up wizard makes a folder
// for each new name.
CString asideOf(const CString& folder) { return folder + ".new"; }

// What the profile has itself stays.
bool bringBackAside(const CString& folder) {
  DWORD files = 0, folders = 0;
  const CString aside = asideOf(folder);
  return !PathExists(aside) ||
         (CFileSystem::CopyDirectory(aside, folder, files, folders, nullptr, nullptr) &&
          CFileSystem::DeleteOwnTree(aside));
}

// Where the folder of a removed profile lies until all of it is gone: a new profile of this name
// begins without it.
CString removedOf(const CString& folder) { return folder + ".removed"; }

bool finishRemoval(const CString& profile) {
  const CString folder = GetProfileDir(profile), removed = removedOf(folder);
  const bool isGone = !isProfile(profile) || !read(goneValue).IsEmpty();
  if (isGone) return CFileSystem::DeleteOwnTree(removed);
  // Its mail may have been opened since, which makes a new folder.
  const bool isBack =
      !PathExists(removed) ||
      ((!PathExists(folder) || MoveFile(folder, asideOf(folder))) && MoveFile(removed, folder));
  return isBack && bringBackAside(folder);
}

void moveBack(const CString& from, const CString& to) {
  if (!PathExists(from)) MoveFile(to, from);
  if (!PathExists(to) && PathExists(asideOf(to))) MoveFile(asideOf(to), to);
}

// The registry tells which of the two names the profile has now. What can't be done yet is noted
// until the next start: false.
bool settle() {
  const CString from = read("From"), to = read("To");
  if (!CProfile::IsUsableName(from)) return true;  // it would be another folder
  bool isDone = true;
  if (to.IsEmpty())
    isDone = finishRemoval(from);
  else if (!isProfile(from))
    isDone = bringBackAside(GetProfileDir(to));
  else
    moveBack(GetProfileDir(from), GetProfileDir(to));
  if (isDone) forgetNote();
  return isDone;
}

}  // namespace

FolderChange::FolderChange(const CString& from, const CString& to) : m_lock(lockName) {
  // There is one note only.
  m_ready = settle();
  const CString folder = GetProfileDir(from);
  const CString target = to.IsEmpty() ? removedOf(folder) : GetProfileDir(to);
  if (!m_ready || !PathExists(folder)) return;
  m_ready = note(from, to);
  if (!m_ready) return;
  const bool isFree = to.IsEmpty() ? CFileSystem::DeleteOwnTree(target)
                                   : !PathExists(target) || MoveFile(target, asideOf(target));
  m_ready = isFree && MoveFile(folder, target);
}

FolderChange::~FolderChange() { settle(); }

void FolderChange::ProfileIsGone() {
  const bool hadFolder = !read("From").IsEmpty();
  if (hadFolder) basekit::noteValue(HKEY_LOCAL_MACHINE, noteKey, goneValue, "1");
}

void settleFolderChange() {
  if (read("From").IsEmpty()) return;
  if (const ProgramLock lock(lockName, 0); lock) settle();
}

}  // namespace dialprefs
