/*
 * Settles which folder the local pane begins with. getSiteFolder first has getOwnFolder find or
 * assign the profile's own folder, then prefers the one that was chosen, if it still exists. Both
 * are kept in the profile's settings, whereas the owner of the common first folder is noted once
 * for the whole machine, so that profiles don't end up with the same one.
 */
#include "suite/sitedrop/window/site_folder.h"

#include "suite/basekit/basekit.h"
#include "suite/basekit/registry/subkeys.h"
#include "suite/sitedrop/items/path_parts.h"
#include "suite/sitedrop/items/shell_file_op.h"
#include "suite/siteprefs/ftp.h"

namespace {

constexpr char section[] = "sitedrop", chosenEntry[] = "LocalFolder", ownEntry[] = "SiteFolder";
constexpr char firstEntry[] = "Owner Of First Folder";

CString firstFolder() { return withSlash(GetMyDocumentsPath(), '\\') + "Quorvanta WebSpace"; }

std::vector<CString> allProfiles() {
  CStringArray names;
  CProfile::GetProfiles(names);
  return {names.begin(), names.end()};
}

bool hasPublished(const CString& profile) {
  CFtp settings;
  settings.Load(profile);
  return !basekit::subkeysOf(HKEY_LOCAL_MACHINE, settings.GetTransferKey() + "\\Unfinished")
              .empty();
}

// All profiles once had the first folder in common. It stays with the one that has published what
// is there, also when that one is removed and comes back.
CString ownerOfFirstFolder() {
  const CString key = CString(basekit::versionKey) + "\\" + section;
  CString owner = basekit::readText(HKEY_LOCAL_MACHINE, key, firstEntry);
  const std::vector<CString> profiles = allProfiles();
  // An owner that was noted stays, even if no such profile exists now. Without profiles nothing is
  // noted, so the question stays open for a later call.
  if (!owner.IsEmpty() || profiles.empty()) return owner;
  const auto publisher = std::ranges::find_if(profiles, hasPublished);
  // If no profile has published, the first in the list gets the folder.
  owner = publisher == profiles.end() ? profiles.front() : *publisher;
  basekit::noteValue(HKEY_LOCAL_MACHINE, key, firstEntry, owner);
  return owner;
}

// A profile that was renamed takes its folder along.
bool isOfAnother(const CString& folder, const CString& profile) {
  return std::ranges::any_of(allProfiles(), [&](const CString& each) {
    return each.CompareNoCase(profile) != 0 &&
           CProfileReg(each).GetProfileString(section, ownEntry, "").CompareNoCase(folder) == 0;
  });
}

CString chooseOwnFolder(const CString& profile) {
  const CString first = firstFolder();
  if (ownerOfFirstFolder().CompareNoCase(profile) == 0 && !isOfAnother(first, profile))
    return first;
  const CString named = first + " - " + profile;
  CString folder = named;
  // For a profile "Work" the first folder's name gets " - Work" added, and if another profile has
  // that, " - Work (2)", then " - Work (3)".
  for (int number = 2; isOfAnother(folder, profile); ++number)
    folder.Format("%s (%d)", named.GetString(), number);
  return folder;
}

bool isWithin(const CString& path, const CString& folder) {
  // The backslash at the end keeps names apart that merely begin alike: "C:\Web" and "C:\Web\a"
  // lie within "C:\Web", but "C:\Web2" doesn't.
  return withSlash(path, '\\').Left(folder.GetLength() + 1).CompareNoCase(folder + "\\") == 0;
}

// Once for each profile. Who had only looked around in another's folder has not chosen it.
CString getOwnFolder(const CString& profile) {
  CProfileReg settings(profile);
  CString own = settings.GetProfileString(section, ownEntry, "");
  // Without a profile name nothing is assigned or written, and the result is empty.
  if (!own.IsEmpty() || profile.IsEmpty()) return own;
  own = chooseOwnFolder(profile);
  settings.WriteProfileString(section, ownEntry, own);
  const CString first = firstFolder();
  if (own != first && isWithin(settings.GetProfileString(section, chosenEntry, ""), first))
    settings.WriteProfileString(section, chosenEntry, "");
  return own;
}

}  // namespace

CString getSiteFolder() {
  // Comes before the chosen folder is read, because getOwnFolder may clear that entry.
  const CString own = getOwnFolder(CProfileReg::GetDefaultProfileName());
  const CString chosen = CProfileReg().GetProfileString(section, chosenEntry, "");
  if (!chosen.IsEmpty() && PathExists(chosen)) return chosen;
  CreateDirectory(own, nullptr);
  // CreateDirectory also fails when the folder is there already, so its result says little; what
  // counts is whether the folder exists now.
  return PathExists(own) ? own : GetMyDocumentsPath();
}

void keepSiteFolder(const CString& folder) {
  CProfileReg().WriteProfileString(section, chosenEntry, folder);
}
