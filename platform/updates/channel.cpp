/*
 * Keeps an update channel on disk: the folder that programs install from and, in a ".kept" folder
 * beside it, contents found by hash, the places of installed files and a history. The front of the
 * history is the version that belongs in the folder. deliver() and undo() first write the history
 * and then have settle() bring the folder and the installed files in line with it, so that a later
 * settle() can finish what was interrupted. The history is read from disk when needed and not
 * cached in the object.
 */
#include "platform/updates/channel.h"

#include <fcntl.h>
#include <sys/file.h>

#include "platform/kernel/files/origin.h"
#include "platform/kernel/kernel.h"
#include "platform/updates/files.h"
#include "platform/updates/signature.h"
#include "platform/updates/trouble.h"
#include "platform/updates/trust.h"

namespace updates {

// The name is what follows the last backslash, and accepts() compares it with the list's
// Component. Members are initialized in the order of their declaration, so kept_ has to be
// declared before those that are built from it.
Channel::Channel(const std::string& folder)
    : name_(folder.substr(folder.rfind('\\') + 1)),
      folder_(folder),
      kept_(folder + ".kept"),
      contents_(kept_ + "\\contents"),
      locations_(kept_ + "\\locations.txt"),
      historyFile_(kept_ + "\\history.txt") {
  makeFolders(folder);
  makeFolders(kept_);
}

// Tries for the lock every 200 ms. Each call opens the file anew, and flock() belongs to that open
// file, so two holds within one process exclude each other too. An exception from whileWaiting
// ends the waiting.
Channel::Hold Channel::hold(const std::function<void()>& whileWaiting) const {
  constexpr DWORD pause = 200;
  const auto lock = std::make_shared<platform::Descriptor>(
      open(platform::hostPath(kept_ + "\\lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600));
  if (!*lock) {
    SetLastError(platform::errorFromErrno(errno));
    failToWrite();
  }
  while (flock(lock->number(), LOCK_EX | LOCK_NB) != 0) {
    whileWaiting();
    Sleep(pause);
  }
  return lock;
}

std::optional<SignedList> Channel::versionFrom(const History::Version& version) const {
  SignedList made{contents_.text(version.list), contents_.text(version.signature), {}, {}};
  Signer signer;
  // The version that keepInstalled() makes from local files has no signature, so there is none to
  // check and its certificate stays empty. For the others a nonzero result means failure.
  if (!version.signature.empty() &&
      checkSignature(made.text, made.signature, currentTrust().authority, Dates::Passed, signer))
    return {};
  made.certificate = signer.certificate;
  auto list = ChannelList::read(made.text);
  if (!list) return {};
  made.list = std::move(*list);
  return made;
}

std::optional<SignedList> Channel::current() const {
  const History past = history();
  return past.versions.empty() ? std::nullopt : versionFrom(past.versions.front());
}

std::vector<std::string> Channel::filesGoneFrom(const ChannelList& list) const {
  // An undo that was broken off has dropped the installed version from the history.
  std::set<std::string> lists{installedVersion()};
  const History past = history();
  for (const History::Version& version : past.versions) lists.insert(version.list);
  std::set<std::string, platform::IgnoringCase> names;
  if (past.versions.empty())  // all that is here came with the suite's setup
    for (const auto& [name, place] : locations_.all())
      if (!list.find(name)) names.insert(name);
  // A hash whose text can't be read as a list adds no names. The set merges names that differ only
  // in case.
  for (const std::string& hash : lists)
    if (const auto earlier = ChannelList::read(contents_.text(hash)))
      for (const ChannelFile& file : earlier->files)
        if (!list.find(file.name)) names.insert(file.name);
  return {names.begin(), names.end()};
}

// An equal serial number is accepted, so a version can come again. undo() leaves highestSerial
// alone: after going back from 7 to 5, 7 is still accepted and 6 is not.
bool Channel::accepts(const ChannelList& list) const {
  const auto component = list.properties.find("Component");
  return component != list.properties.end() &&
         platform::equalIgnoringCase(component->second, name_) &&
         list.serial >= history().highestSerial;
}

static bool isScript(const ChannelFile& file) {
  const std::size_t dot = file.name.rfind('.');
  return dot != std::string::npos && platform::equalIgnoringCase(file.name.substr(dot), ".cfg");
}

bool Channel::isInstalled(const ChannelList& list) const {
  const History past = history();
  // The newest version was delivered, but something else is installed.
  if (!past.versions.empty() && past.versions.front().list != installedVersion()) return false;
  const Locations::Places places = locations_.all();
  bool hasScript = false;
  for (const ChannelFile& file : list.files) {
    const auto place = places.find(file.name);
    if (place == places.end()) continue;
    if (!hasContent(place->second, file.size, file.hash)) return false;
    hasScript = hasScript || isScript(file);
  }
  // Matching files alone don't suffice. At least one script must have a known place and the right
  // content, because files without a place were skipped above.
  return hasScript;
}

std::int64_t Channel::sizeHere(const ChannelList& list) const {
  Locations::Places places = locations_.all();
  std::int64_t sum = 0;
  for (const ChannelFile& file : list.files) {
    // The lookup with [] adds an empty place for an unknown name, which is why it works on a copy.
    // A file of 100 bytes that is here and 40 bytes of another one's part make 140.
    const bool isHere = contents_.has(file) || hasContent(places[file.name], file.size, file.hash);
    sum += isHere ? file.size : contents_.sizeOfPart(file);
  }
  return sum;
}

void Channel::setLocation(const std::string& name, const std::string& place) const {
  const History past = history();
  locations_.set(name, place, past.versions.empty() ? "" : past.versions.front().list);
}

// Whatever the history doesn't lead to is dropped. The undone list has to stay, since settle()
// reads it to know which installed files to put back.
void Channel::keepNeededContents(const History& past) const {
  std::set<std::string> needed{past.undone, installedVersion()};
  for (const History::Version& version : past.versions) {
    needed.insert({version.list, version.signature});
    if (const auto list = ChannelList::read(contents_.text(version.list)))
      for (const ChannelFile& file : list->files) needed.insert(file.hash);
  }
  contents_.keepOnly(needed);
}

// Files that are missing or can't be adopted are left out. textOf() gives the list the serial
// number 0, so outdateInstalledFiles() sets no script time from it.
std::optional<History::Version> Channel::keepInstalled() const {
  std::vector<ChannelFile> files;
  for (const auto& [name, place] : locations_.all()) {
    const ChannelFile installed{name, hashOf(place), sizeOf(place)};
    if (installed.size >= 0 && (contents_.has(installed) || contents_.adopt(installed, place)))
      files.push_back(installed);
  }
  if (files.empty()) return {};
  return History::Version{contents_.keep(ChannelList::textOf(files)), {}};
}

void Channel::deliver(const SignedList& version) const {
  History past = history();
  // Before the first update the installed files become a version of their own, so that undo() has
  // something to go back to.
  if (past.versions.empty())
    if (const auto installed = keepInstalled()) past.versions.push_back(*installed);
  // Texts are stored before the history that names their hashes is written, and contents are only
  // cleaned up after settle() has used them.
  past.add({contents_.keep(version.text), contents_.keep(version.signature)}, installedVersion());
  past.highestSerial = std::max(past.highestSerial, version.list.serial);
  past.write(historyFile_);
  settle();
  keepNeededContents(past);
}

void Channel::markHandedOver() const {
  History past = history();
  past.isHandedOver = true;
  past.write(historyFile_);
}

// Works in two stages, each recorded in the history once it is done: fill the folder, then put
// installed files back after an undo. A stage that was interrupted is simply repeated. The folder
// is filled before outdateInstalledFiles(), which sets times on the files in it.
void Channel::settle() const {
  History past = history();
  const auto version = current();
  if (!version) throw Trouble{updateSignatureBad};
  if (!past.isInFolder) {
    folder_.fill(*version, contents_);
    outdateInstalledFiles(version->list);
    past.isInFolder = true;
    past.write(historyFile_);
  }
  if (past.undone.empty()) return;
  if (const auto undone = ChannelList::read(contents_.text(past.undone)))
    putInstalledFilesBack(*undone, version->list);
  // Until now the installed version is one that the history has lost, by which isUndoBrokenOff()
  // knows an unfinished undo. If the program ends before the last write, the repeated stage skips
  // files already replaced, as they no longer match the undone list.
  locations_.setVersion(past.versions.front().list);
  past.undone.clear();
  past.write(historyFile_);
}

bool Channel::isSound(bool mustHaveFiles) const {
  if (history().versions.empty()) return !folder_.hasFiles();
  const auto version = current();
  if (!version) return false;
  const auto content = folder_.check(*version);
  // An installation empties the folder, so no files at all is fine unless the caller needs them.
  return content == ChannelFolder::Content::Everything ||
         (content == ChannelFolder::Content::Nothing && !mustHaveFiles);
}

// An installation leaves newer files alone. Theirs may have come while the clock was wrong. The
// script tells how old the release is, also when it is the same as before: its list has the time
// for a serial number.
void Channel::outdateInstalledFiles(const ChannelList& list) const {
  for (const auto& [name, place] : locations_.all()) {
    const ChannelFile* const file = list.find(name);
    if (!file) continue;
    const std::string path = folder_.path() + "\\" + file->name;
    if (isScript(*file) && list.serial > 0) setTime(path, list.serial);
    // An installed file that already has this content needs no replacing, so its copy in the
    // folder keeps its time.
    if (!hasContent(place, file->size, file->hash)) makeNewer(path, place);
  }
}

void Channel::refill() const {
  const auto version = current();
  if (!version) throw Trouble{updateAnswerDamaged};
  // What has been moved to its place needn't come back, since the disk may be full. Scripts stay.
  Locations::Places places = locations_.all();
  folder_.complete(*version, contents_, [&](const ChannelFile& file) {
    return isScript(file) || !hasContent(places[file.name], file.size, file.hash);
  });
  outdateInstalledFiles(version->list);
}

// Marks the folder as filled although only the list and its companions are there, which keeps
// settle() from copying files. highestSerial survives even when the versions are cleared, so
// accepts() goes on refusing older lists.
void Channel::repair() const {
  History past = history();
  const auto version = current();
  if (version) {
    folder_.fillWithoutFiles(*version);
    past.isInFolder = true;
    past.isHandedOver = false;
  } else {
    folder_.clear();
    past.versions.clear();
  }
  past.write(historyFile_);
}

void Channel::drop() const {
  contents_.dropParts();
  History past = history();
  if (!past.versions.empty() && past.versions.front().list != installedVersion())
    past.versions.erase(past.versions.begin());
  past.isHandedOver = past.isInFolder = true;
  past.write(historyFile_);
  // current() reads the history from disk, so it has to be written before this.
  if (const auto version = current()) {
    folder_.fillWithoutFiles(*version);
  } else {
    folder_.clear();
  }
}

// The installed version is forgotten, but the one before it was never installed.
bool Channel::isUndoBrokenOff(const History& past) const {
  const std::string installed = installedVersion();
  return !installed.empty() && std::ranges::none_of(past.versions, [&](const auto& version) {
    return version.list == installed;
  });
}

bool Channel::canUndo() const {
  const History past = history();
  // After a broken undo the front is already the version to go back to; otherwise it is the one
  // behind the front.
  const std::size_t wanted = isUndoBrokenOff(past) ? 0 : 1;
  if (past.versions.size() <= wanted) return false;
  const auto before = versionFrom(past.versions[wanted]);
  return before && std::ranges::all_of(before->list.files,
                                       [&](const auto& file) { return contents_.has(file); });
}

// Needs canUndo() to be true, since it takes the front of the history without asking whether there
// is one.
void Channel::undo(bool alsoInstalledFiles) const {
  const History before = history();
  History past = before;
  const bool goesOn = isUndoBrokenOff(past);
  // When an undo goes on, the history no longer has the undone version, and only the installed
  // version still tells which it was.
  if (alsoInstalledFiles) past.undone = goesOn ? installedVersion() : past.versions.front().list;
  if (!goesOn) past.versions.erase(past.versions.begin());
  past.isInFolder = false;
  past.isHandedOver = true;
  past.write(historyFile_);
  try {
    settle();
  } catch (const Trouble&) {
    // If the folder wasn't filled, the old history comes back. If it was, the failure came while
    // putting installed files back, and the history keeps that open for the next settle().
    if (!history().isInFolder) giveUpUndo(before);
    throw;
  }
}

// The disk is full, and has room for the history once the folder is empty.
void Channel::giveUpUndo(const History& before) const {
  folder_.clear();
  before.write(historyFile_);
  if (const auto version = current()) folder_.fillWithoutFiles(*version);
}

// A file that isn't as the channel had it was made or changed on this computer and stays.
void Channel::putInstalledFilesBack(const ChannelList& from, const ChannelList& to) const {
  for (const auto& [name, place] : locations_.all()) {
    const ChannelFile* const undone = from.find(name);
    if (!undone || !hasContent(place, undone->size, undone->hash)) continue;
    const ChannelFile* const before = to.find(name);
    if (before && before->hash == undone->hash) continue;
    // The draft lies beside its target, so that replacing is a mere rename and a failed copy
    // leaves the installed file whole.
    const std::string draft = place + ".undo";
    if (before) {
      contents_.copyTo(*before, draft);
      platform::allowFileToRun(draft);
    }
    // A file that the earlier version didn't have is deleted. For a delayed move, a null target
    // means deletion at the restart.
    const char* const source = before ? draft.c_str() : place.c_str();
    const char* const target = before ? place.c_str() : nullptr;
    // One that is in use gets its turn at the next start.
    if (target ? MoveFileEx(source, target, MOVEFILE_REPLACE_EXISTING) : DeleteFile(source))
      continue;
    if (!MoveFileEx(source, target, MOVEFILE_REPLACE_EXISTING | MOVEFILE_DELAY_UNTIL_REBOOT))
      failToWrite();
  }
}

}  // namespace updates
