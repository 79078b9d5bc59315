/*
 * Compares a local folder with a folder of a site, level by level, and gathers what to copy either
 * way. Compare lists both sides, pairs the entries by folded name and gives pairs of files to
 * CompareItems, pairs of folders to itself and the rest to OnlyLocal or OnlyRemote. Copies are
 * only noted in the two lists for the caller, but extra items are deleted at once, during the
 * walk. A false from any step ends the whole walk and leaves the lists incomplete.
 */
#include "suite/sitedrop/transfer/synchronisation.h"

#include <map>
#include <set>

#include "platform/kernel/files/paths.h"
#include "suite/basekit/basekit.h"
#include "suite/sitedrop/items/path_parts.h"
#include "suite/sitedrop/items/shell_file_op.h"
#include "suite/sitedrop/journal/unfinished_uploads.h"
#include "suite/sitedrop/resource.h"
#include "suite/skinframe/skinframe.h"

namespace {

// Whatever is there by then has come later.
void addNew(CFileDataList& list, const CFileDataList& items) {
  for (CFileData item : items) {
    item.m_toReplace = FileState();
    list.Add(std::move(item));
  }
}

}  // namespace

CSynchronisation::CSynchronisation(CFtpSite& site, const SynchChoices& choices)
    : m_site(site), m_choices(choices), m_sent(CUploadTimes(site.m_values).Read()) {
  // With both directions on, what one side lacks is copied there, so nothing counts as extra.
  if (m_choices.updateLocal && m_choices.updateRemote) m_choices.deleteExtra = FALSE;
}

bool CSynchronisation::MayDelete(const CFileData& item) const {
  if (!m_choices.deleteExtra) return false;
  if (!m_choices.confirmDeletes || item.m_bFolder) return true;
  return EMessageBox("Are you sure you want to delete " + item.m_strPath + "?", "Warning",
                     MB_YESNO | MB_ICONQUESTION) == IDYES;
}

void CSynchronisation::CompareItems(const CFileData& local, const CFileData& remote) {
  const auto here = local.m_time.GetTime(), there = remote.m_time.GetTime();
  // The site's time may be rounded down, so the local file must be later by the full precision.
  // With 60 seconds and 12:00 listed, 12:00:30 here isn't newer, 12:01:00 is.
  bool isNewerHere = here >= there + remote.m_nPrecision, isNewerThere = there > here;
  // Where the server dates what it gets, only a change since then tells which file is newer.
  if (const auto sent = m_sent.find(remote.m_strPath.GetString()); sent != m_sent.end()) {
    // The time on record may be finer than the listed one. With a precision of 60, a record of
    // 12:00:45 and a listed 12:00 give 45: no change. A listed 12:01 gives -15 and 11:59 gives
    // 105: both are changes.
    const std::int64_t later = sent->second.there - there;
    const bool hasChangedHere = here != sent->second.here,
               hasChangedThere = later < 0 || later >= remote.m_nPrecision;
    // When both sides have changed, the plain comparison above still decides; when neither has,
    // nothing is copied.
    if (!hasChangedHere || !hasChangedThere) {
      isNewerHere = hasChangedHere;
      isNewerThere = hasChangedThere;
    }
  }
  // The same file looks an hour older or newer when summer time has begun or ended since.
  const std::int64_t distance = std::abs(here - there);
  // With a precision of 60 seconds, files of one size that lie 3540 to 3660 seconds apart pass as
  // the same.
  const bool isSame = remote.m_nSize == local.m_nSize && remote.m_nDoubt == 60 * 60 &&
                      distance >= remote.m_nDoubt - remote.m_nPrecision &&
                      distance <= remote.m_nDoubt + remote.m_nPrecision;
  if (isSame) return;
  const auto add = [&](CFileDataList& list, CFileData item, const CFileData& other) {
    item.m_bPerhapsOlder = distance <= remote.m_nDoubt;
    item.m_toReplace = {other.m_nSize, other.m_time.GetTime()};
    list.Add(std::move(item));
  };
  if (m_choices.updateLocal && isNewerThere) add(m_downloads, remote, local);
  if (m_choices.updateRemote && isNewerHere) add(m_uploads, local, remote);
}

bool CSynchronisation::ListSite(const CString& folder, CFileDataList& items) {
  if (!m_site.ListOrTell(folder, items)) return false;
  constexpr std::int64_t day = 24 * 60 * 60;
  const bool isUnsure = std::ranges::any_of(
      items, [](const CFileData& item) { return !item.m_bFolder && item.m_nDoubt >= day; });
  // The flag is set by the first unsure list only, so the zone is learned at most once in a
  // synchronisation; later lists are taken as they come.
  if (!isUnsure || std::exchange(m_bKnowsZone, true)) return true;
  LearnZone(folder);
  items = {};
  return m_site.ListOrTell(folder, items);
}

void CSynchronisation::LearnZone(const CString& folder) {
  CUnfinishedUploads unfinished(m_site.m_values);
  const CString path = newUploadPath(withSlash(folder, '/') + "?");
  // Noted before the client gets the path and struck out only while the connection stands. After a
  // lost connection the note stays, as a file may have been left on the server.
  unfinished.Add(path, {});
  m_site.Run([&](platform::FtpClient& client) {
    client.learnZone(path.GetString());
    return DWORD{0};
  });
  if (m_site.IsConnected()) unfinished.Remove(path);
}

bool CSynchronisation::ListHere(const CString& folder, std::vector<CFileData>& items) const {
  CFileFind search;
  BOOL more = search.FindFile(withSlash(folder, '\\') + "*.*");
  // A folder without entries is no error. Any other failure must end the walk, or all that the
  // site has would seem to be missing here and be downloaded or deleted.
  if (!more && GetLastError() != ERROR_FILE_NOT_FOUND) {
    CString text;
    text.Format(CString(MAKEINTRESOURCE(IDS_FOLDER_NOT_READ)), folder.GetString());
    EMessageBox(text, "Error", MB_OK | MB_ICONEXCLAMATION);
    return false;
  }
  while (more) {
    // FindNextFile loads the entry already found and tells whether another follows, so the last
    // one is handled with more already FALSE.
    more = search.FindNextFile();
    if (search.GetFileName()[0] != '.' && !isPart(search.GetFileName())) items.emplace_back(search);
  }
  return true;
}

bool CSynchronisation::OnlyLocal(const CFileData& item) {
  if (item.m_bFolder && !m_choices.subfolders) return true;
  if (m_choices.updateRemote) {
    CFileDataList tree;
    tree.Add(item);
    if (item.m_bFolder) tree.AddTree(item.m_strPath, "*.*");
    addNew(m_uploads, tree);
  } else if (MayDelete(item)) {
    CShellFileOp operation(nullptr);
    // The shell puts the item into the recycle bin where it can, and doesn't ask, since MayDelete
    // has decided.
    operation.SetFlags(FOF_ALLOWUNDO | FOF_NOCONFIRMATION);
    operation.AddFile(item.m_strPath);
    return operation.Delete() == 0;
  }
  return true;
}

bool CSynchronisation::OnlyRemote(const CFileData& item) {
  if (item.m_bFolder && !m_choices.subfolders) return true;
  if (m_choices.updateLocal) {
    CFileDataList tree;
    tree.Add(item);
    // A link is taken as a single item; what it points to isn't walked.
    const bool isRead = !item.m_bFolder || item.m_bLink || m_site.CollectTree(item.m_strPath, tree);
    addNew(m_downloads, tree);
    return isRead;
  }
  if (!MayDelete(item)) return true;
  CFileDataList extra;
  extra.Add(item);
  return m_site.DeleteItems(extra);
}

bool CSynchronisation::Compare(const CString& localFolder, const CString& remoteFolder) {
  CFileDataList remoteItems;
  std::vector<CFileData> localItems;
  if (!ListSite(remoteFolder, remoteItems) || !ListHere(localFolder, localItems)) return false;
  std::set<std::string> namesHere;
  for (const CFileData& item : localItems)
    namesHere.insert(pathForSite(item.m_strName).GetString());
  // Of several that are one here, the one that is written alike.
  std::map<std::string, const CFileData*> remote;
  for (const CFileData& item : remoteItems) {
    const std::string name = item.m_strName.GetString();
    if (name[0] == '.' || isUpload(item.m_strName)) continue;
    const CFileData*& place = remote[platform::foldedName(name)];
    const bool isAlike = namesHere.contains(name);
    // If the site has Readme.txt and README.TXT and the disk has README.TXT, that one gets the
    // place in whichever order they are listed, and the other is noted as hidden.
    const CFileData* const other = place && !isAlike ? &item : place;
    if (!place || isAlike) place = &item;
    if (other && m_choices.updateLocal) m_downloads.m_hidden.push_back(other->m_strPath);
  }
  for (CFileData& local : localItems) {
    if (m_site.IsCancelled()) return false;
    const auto match = remote.find(platform::foldedName(pathForSite(local.m_strName).GetString()));
    if (match == remote.end()) {
      if (!OnlyLocal(local)) return false;
      continue;
    }
    const CFileData& there = *match->second;
    local.m_strName = pathForDisk(there.m_strName);  // the site's links know it so
    local.m_strPath = withSlash(localFolder, '\\') + local.m_strName;
    // The map only points into remoteItems, so there stays valid. Erasing before the kinds are
    // compared keeps a folder that meets a file of its name from being taken for an item that only
    // the site has.
    remote.erase(match);
    if (local.m_bFolder != there.m_bFolder) continue;
    if (!local.m_bFolder) {
      CompareItems(local, there);
    } else if (m_choices.subfolders && !Compare(local.m_strPath, there.m_strPath)) {
      return false;
    }
  }
  for (const auto& [name, item] : remote)
    if (m_site.IsCancelled() || !OnlyRemote(*item)) return false;
  return true;
}
