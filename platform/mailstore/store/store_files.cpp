/*
 * Keeps the folders of a store in an SQLite list, hands out their MailFolder objects and moves
 * messages between them. open() falls back on a copy of the list when the list is damaged or
 * missing, and the constructor completes what an earlier run left: files of removed folders and a
 * noted move. Changes to the list run in transactions, and keepCopy() follows those that add,
 * remove or rename folders. Methods that work on messages get their folder from sharedFolder() and
 * hold its shared pointer, because a later call may drop it from open_.
 */
#include "platform/mailstore/store/store_files.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>

#include "platform/mailstore/store/settling.h"

namespace platform::mail {
namespace {

// sharedFolder() drops one before a ninth comes in; whoever still holds its pointer can go on with
// it.
constexpr std::size_t mostOpenFolders = 8;

// AUTOINCREMENT makes SQLite remember the highest ID it ever gave, so the number of a deleted
// folder isn't chosen again. As BLOBs, paths are compared byte by byte.
constexpr const char* schema = R"(
CREATE TABLE folders(
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  path BLOB NOT NULL UNIQUE,
  user_data BLOB NOT NULL);
-- Gone from the list, their files perhaps not yet.
CREATE TABLE removed(id INTEGER PRIMARY KEY);
PRAGMA user_version=1;
)";

// Replaces all from the last dot on: "mailstore.fdf" and ".old" give "mailstore.old".
std::string withExtension(const std::string& file, const std::string& extension) {
  return file.substr(0, file.rfind('.')) + extension;
}

std::string listFile(const std::string& hostFolder) { return hostFolder + "/mailstore.fdf"; }

std::string copyOf(const std::string& list) { return withExtension(list, ".old"); }

void moveFile(const std::string& from, const std::string& to) {
  if (::rename(from.c_str(), to.c_str()) == 0) return;
  // In open() a missing file here means that neither the list nor its copy is there.
  throw StoreFailure{errno == ENOENT ? MAILSTORE_NO_STORE : resultFromErrno()};
}

// Under a name that is free, so that nothing of it is lost.
void setAside(const std::string& list) {
  // Tries mailstore.bad, then mailstore2.bad, mailstore3.bad and so on.
  std::string name = withExtension(list, ".bad");
  for (int number = 2; ::access(name.c_str(), F_OK) == 0; ++number)
    name = withExtension(list, std::to_string(number) + ".bad");
  moveFile(list, name);
  // SQLite would take a remaining -wal file for a part of the next list with this name.
  removeSideFiles(list);
}

std::string existingList(const std::string& hostFolder) {
  std::string list = listFile(hostFolder);
  // Runs before list_ opens the file, so a missing list is told apart from a damaged one.
  if (::access(list.c_str(), F_OK) != 0) throw StoreFailure{MAILSTORE_NO_STORE};
  return list;
}

}  // namespace

void StoreFiles::create(const std::string& hostFolder) {
  const std::string list = listFile(hostFolder);
  if (::access(list.c_str(), F_OK) == 0) throw StoreFailure{MAILSTORE_STORE_EXISTS};
  // Built under another name and renamed when it is whole, so a kill on the way leaves no
  // half-made store that open() would find.
  const std::string draft = list + ".new";
  removeSideFiles(draft);
  if (!Descriptor(::open(draft.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600)))
    throw StoreFailure{resultFromErrno()};
  {
    Database newList(draft);
    newList.execute(schema);
    // The rename takes no side files along, so all must be in the file itself by then.
    newList.complete();
  }
  removeSideFiles(list);
  if (::rename(draft.c_str(), list.c_str()) != 0) throw StoreFailure{resultFromErrno()};
}

std::unique_ptr<StoreFiles> StoreFiles::open(const std::string& hostFolder) {
  const auto openList = [&] {
    return SpareRoom(hostFolder).use([&] { return std::make_unique<StoreFiles>(hostFolder); });
  };
  const std::string list = listFile(hostFolder);
  try {
    return openList();
  } catch (const StoreFailure& failure) {
    if (failure.result != MAILSTORE_DAMAGED && failure.result != MAILSTORE_NO_STORE) throw;
    // When the failure was MAILSTORE_NO_STORE, there is no list to set aside.
    if (failure.result == MAILSTORE_DAMAGED) setAside(list);
  }
  // The copy itself becomes the list; the constructor makes a new copy once it has checked this
  // one.
  moveFile(copyOf(list), list);
  try {
    auto store = openList();
    store->dropFoldersWithoutFiles();
    store->isRestored_ = true;
    return store;
  } catch (const StoreFailure& failure) {
    if (failure.result != MAILSTORE_DAMAGED) throw;
    // With the bad copy out of the way as well, create() can make a new store here.
    setAside(list);
    throw StoreFailure{MAILSTORE_NO_STORE};
  }
}

StoreFiles::StoreFiles(const std::string& hostFolder)
    : hostFolder_(hostFolder), spareRoom_(hostFolder), list_(existingList(hostFolder)) {
  list_.check();
  // Naming both tables makes SQLite refuse a file that lacks one of them. That counts as damage,
  // so open() turns to the copy.
  list_.query("SELECT count(*) FROM folders, removed").run();  // it may be another file
  clearRemoved();
  // If another program has the turn, the note belongs to a move that is still going on and must be
  // left alone.
  if (MoveJournal journal(hostFolder_, MoveJournal::Turn::onlyIfFree); journal) {
    try {
      finishMove(journal);
    } catch (const StoreFailure&) {
      // On a full disk the journal waits until there is room.
    }
  }
  spareRoom_.keep();
  // Only after the checks above, so that a damaged list never replaces a good copy.
  keepCopy();
}

// The copy may be older than they are gone.
void StoreFiles::dropFoldersWithoutFiles() {
  std::vector<DWORD> gone;
  {
    // The IDs are collected first, so that the query has ended before rows are deleted.
    Query found = list_.query("SELECT id FROM folders");
    while (found.next()) {
      const auto folder = static_cast<DWORD>(found.number(0));
      if (!filesOf(folder).anyExists()) gone.push_back(folder);
    }
  }
  for (const DWORD folder : gone) list_.query("DELETE FROM folders WHERE id=?").bind(folder).run();
}

void StoreFiles::keepCopy() {
  const std::string copy = copyOf(listFile(hostFolder_)), draft = copy + ".new";
  ::unlink(draft.c_str());
  try {
    // Writes the list as one whole file without side files, into a draft. The rename then replaces
    // the last copy in one step, so a kill leaves either the old copy or the new one.
    list_.query("VACUUM INTO ?").bind(draft).run();
  } catch (const StoreFailure&) {
    ::unlink(draft.c_str());  // the last one will do
    return;
  }
  ::rename(draft.c_str(), copy.c_str());
}

// What can't be done now, on a full disk, is done when the store is opened again.
void StoreFiles::clearRemoved() {
  try {
    std::vector<DWORD> removed;
    {
      Query found = list_.query("SELECT id FROM removed");
      while (found.next()) removed.push_back(static_cast<DWORD>(found.number(0)));
    }
    for (const DWORD folder : removed) {
      filesOf(folder).remove();
      // After the files: a kill in between only means that they are removed once more, while the
      // other order could forget them.
      list_.query("DELETE FROM removed WHERE id=?").bind(folder).run();
    }
  } catch (const StoreFailure&) {
  }
}

DWORD StoreFiles::createFolder(std::string_view path, std::string_view userData,
                               DWORD wantedFolder) {
  // Declared before the transaction and so destroyed after it: the commit still waits for the
  // disk.
  const Lasting lasting(list_);
  Transaction change(list_);
  if (list_.query("SELECT id FROM folders WHERE path=?").bindBytes(path).next())
    throw StoreFailure{MAILSTORE_FOLDER_EXISTS};
  DWORD folder = wantedFolder;
  if (!wantedFolder) {
    Query last = list_.query("SELECT seq FROM sqlite_sequence");
    // After 5 as the highest number it tries 6, and 7 if files of 6 are there. A list that never
    // had a folder starts with 1.
    folder = last.next() ? static_cast<DWORD>(last.number(0)) + 1 : 1;
    // Files that the list doesn't know may hold mail all the same.
    while (filesOf(folder).anyExists()) ++folder;
  } else if (list_.query("SELECT id FROM folders WHERE id=?").bind(folder).next()) {
    throw StoreFailure{MAILSTORE_FOLDER_EXISTS};
  }
  const FolderFiles files = filesOf(folder);
  // Files that are already there under a wanted number are repaired and keep their mail; a failure
  // below doesn't remove them either.
  const bool isNew = !files.anyExists();
  try {
    if (isNew) {
      MailFolder::create(files);
    } else {
      MailFolder::repair(files);
    }
    list_.query("INSERT INTO folders VALUES(?, ?, ?)")
        .bind(folder)
        .bindBytes(path)
        .bindBytes(userData)
        .run();
    // Within the try, so that a refused commit also takes the new files away.
    change.commit();
  } catch (const StoreFailure&) {
    if (isNew) files.remove();
    throw;
  }
  keepCopy();
  return folder;
}

// The number passes from one table to the other in a single transaction, so even after a kill it
// is known which files must still go. They are removed only after the commit.
void StoreFiles::deleteFolder(DWORD folder) {
  spareRoom_.use([&] {
    const Lasting lasting(list_);
    Transaction change(list_);
    if (!list_.query("SELECT id FROM folders WHERE id=?").bind(folder).next())
      throw StoreFailure{MAILSTORE_NO_FOLDER};
    list_.query("DELETE FROM folders WHERE id=?").bind(folder).run();
    list_.query("INSERT INTO removed VALUES(?)").bind(folder).run();
    change.commit();
  });
  open_.erase(folder);
  clearRemoved();
  // use() may have given the spare room away; the removed files may have made place for it again.
  spareRoom_.keep();
  keepCopy();
}

// With all folders below it, so that nobody ever finds them without their parent.
void StoreFiles::renameFolder(std::string_view oldPath, std::string_view newPath) {
  const Lasting lasting(list_);
  Transaction change(list_);
  if (!list_.query("SELECT id FROM folders WHERE path=?").bindBytes(oldPath).next())
    throw StoreFailure{MAILSTORE_NO_FOLDER};
  // The same path twice is allowed; without this test it would be refused as taken by the folder
  // itself.
  if (oldPath != newPath &&
      list_.query("SELECT id FROM folders WHERE path=?").bindBytes(newPath).next())
    throw StoreFailure{MAILSTORE_FOLDER_EXISTS};
  std::map<DWORD, std::string> renamed;
  {
    Query found = list_.query("SELECT id, path FROM folders");
    while (found.next()) {
      const std::string_view path = found.bytes(1);
      const std::string_view rest = path.substr(std::min(oldPath.size(), path.size()));
      // For the old path "Mail", "Mail\In" leaves "\In" and is renamed, but "Mailbox" leaves "box"
      // and is not.
      if (path.starts_with(oldPath) && (rest.empty() || rest[0] == '\\'))
        renamed[static_cast<DWORD>(found.number(0))] = std::string(newPath).append(rest);
    }
  }
  for (const auto& [folder, path] : renamed)
    list_.query("UPDATE folders SET path=? WHERE id=?").bindBytes(path).bind(folder).run();
  change.commit();
  keepCopy();
}

void StoreFiles::enumerate(MAILSTORE_FOLDER_CALLBACK callback, void* context) {
  struct Entry {
    DWORD id;
    std::string path;
    std::string userData;
  };
  std::vector<Entry> entries;  // the callback may change the list
  {
    Query found = list_.query("SELECT id, path, user_data FROM folders ORDER BY id");
    while (found.next()) {
      entries.push_back({static_cast<DWORD>(found.number(0)), std::string(found.bytes(1)),
                         std::string(found.bytes(2))});
    }
  }
  for (const Entry& entry : entries) {
    const auto* const userData = reinterpret_cast<const BYTE*>(entry.userData.data());
    // A result other than 0 ends the list early and is no failure.
    if (callback(entry.path.c_str(), entry.id, userData, context) != 0) return;
  }
}

std::string StoreFiles::userDataOf(DWORD folder) {
  Query found = list_.query("SELECT user_data FROM folders WHERE id=?");
  if (!found.bind(folder).next()) throw StoreFailure{MAILSTORE_NO_FOLDER};
  return std::string(found.bytes(0));
}

void StoreFiles::setUserData(DWORD folder, std::string_view userData) {
  Transaction change(list_);
  // Only for its failure: an UPDATE of a folder that isn't there would change nothing and not
  // complain.
  userDataOf(folder);
  list_.query("UPDATE folders SET user_data=? WHERE id=?").bindBytes(userData).bind(folder).run();
  // No new copy of the list is made here, so a restored list may have older user data.
  change.commit();
}

void StoreFiles::repairFolder(DWORD folder) {
  userDataOf(folder);
  // With the open object and the mark gone, the next sharedFolder() opens the repaired files and
  // checks them again.
  open_.erase(folder);
  checked_.erase(folder);
  MailFolder::repair(filesOf(folder));
}

void StoreFiles::compactFolder(DWORD folder) {
  const auto own = sharedFolder(folder);
  try {
    own->compact();
  } catch (const StoreFailure& failure) {
    if (failure.result != MAILSTORE_DISK_FULL) throw;
    // Without room to compact, at least the contents of deleted messages are given back to the
    // disk. If that is refused too, the spare room goes, foldLog() runs and it is tried once more.
    spareRoom_.use([&] { own->clearDeleted(); }, [&] { own->foldLog(); });
  }
  spareRoom_.keep();
}

// Whether a letter has gone out is one of them.
void StoreFiles::setFlags(DWORD folder, DWORD message, DWORD flags) {
  const auto source = sharedFolder(folder);
  spareRoom_.use([&] { source->setFlags(message, flags); }, [&] { source->foldLog(); });
}

void StoreFiles::removeMessages(DWORD folder, std::span<const DWORD> messages) {
  const auto source = sharedFolder(folder);
  spareRoom_.use([&] { source->remove(messages); }, [&] { source->foldLog(); });
  spareRoom_.keep();
}

// Of a program that was killed, or that met a full disk. The copies stand in the order of their
// originals, at most a few that others added among them.
void StoreFiles::finishMove(MoveJournal& journal) {
  const auto move = journal.read();
  if (!move) return;
  try {
    const auto source = sharedFolder(move->source), target = sharedFolder(move->target);
    // With behind 100 and 3 messages the end is 106: the copies would be 101 to 103, or a little
    // further if others added some. The search for an original gives up at an ID from 106 on that
    // isn't its copy.
    const std::size_t end = move->behind + 2 * move->messages.size();
    std::vector<DWORD> moved;
    DWORD last = move->behind;
    for (const DWORD original : move->messages) {
      DWORD copy = target->next(last, false);
      while (copy && !target->hasCopyOf(*source, original, copy))
        copy = copy < end ? target->next(copy, false) : 0;
      // This original was never copied and stays in the source. `last` stays too, so the next one
      // is looked for from the same place.
      if (!copy) continue;
      moved.push_back(original);
      last = copy;
    }
    // The copies may be the work of another program, which this one's list of unsettled files
    // doesn't know, so the target itself is settled before originals go.
    if (!moved.empty()) target->settle();
    source->remove(moved);
  } catch (const StoreFailure& failure) {
    // Leaves before clear(), so the note remains for a later try.
    if (failure.result == MAILSTORE_DISK_FULL) throw;
    // A folder is gone or damaged: what is in both stays there.
  }
  journal.clear();
}

std::vector<DWORD> StoreFiles::moveMessages(DWORD from, std::span<const DWORD> messages, DWORD to,
                                            bool keepTimes) {
  const auto source = sharedFolder(from), target = sharedFolder(to);
  MoveJournal journal(hostFolder_, MoveJournal::Turn::wait);
  // write() would replace a note that a killed program left, so that move is finished first.
  finishMove(journal);
  // Noted before the first copy is made. lastId() is the limit behind which finishMove() looks for
  // the copies.
  journal.write({from, to, target->lastId(), {messages.begin(), messages.end()}});
  std::vector<DWORD> copies, moved, added;
  try {
    copies = target->addCopies(*source, messages, keepTimes);
    for (std::size_t i = 0; i < copies.size(); ++i) {
      if (!copies[i]) continue;
      moved.push_back(messages[i]);
      added.push_back(copies[i]);
    }
    // From here on the originals go, so the copies must be on the disk.
    if (!settleAdditions()) throw StoreFailure{MAILSTORE_FAILED};
    spareRoom_.use([&] { source->remove(moved); }, [&] { source->foldLog(); });
  } catch (const StoreFailure&) {
    // All originals go at once. When they have gone, the copies are all that is left of them.
    if (moved.empty() || source->holds(moved.front())) {
      // The first original is still there, so none has gone and the copies are taken back. If
      // addCopies() threw, `added` is empty.
      target->remove(added);  // if that fails too, the journal tells of them
      journal.clear();
      throw;
    }
  }
  journal.clear();
  return copies;
}

std::shared_ptr<MailFolder> StoreFiles::sharedFolder(DWORD folder) {
  if (const auto found = open_.find(folder); found != open_.end()) {
    if (found->second->isCurrent()) return found->second;
    // The file of this object is no longer the folder's, so it is opened anew below.
    open_.erase(found);
  }
  // Only for its failure, before files are opened for a number that isn't in the list.
  userDataOf(folder);
  auto opened = spareRoom_.use([&] { return std::make_shared<MailFolder>(filesOf(folder)); });
  // Done once for each folder. It is marked only after it has passed, so a damaged one is checked
  // again at the next call.
  if (!checked_.contains(folder)) opened->check();
  checked_.insert(folder);
  if (open_.size() >= mostOpenFolders) open_.erase(open_.begin());
  return open_[folder] = std::move(opened);
}

}  // namespace platform::mail
