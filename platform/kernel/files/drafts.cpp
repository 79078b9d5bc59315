/*
 * Makes draft files beside their targets and clears away those whose program is gone. A draft's
 * name carries its owner, packed from process id and start time, and a count that tells the
 * program's own drafts apart; ownerOf and isAlive read the owner back to decide whether a draft
 * may go. makeDraft takes Windows paths and creates the file, while hostDraftOf takes host paths
 * and only names it. Both may sweep the folder first, though not at every call.
 */
#include "platform/kernel/files/drafts.h"

#include <dirent.h>
#include <fcntl.h>

#include <cerrno>
#include <charconv>

#include "platform/kernel/errors.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/files/host_file.h"
#include "platform/kernel/files/paths.h"
#include "platform/kernel/modules/program_table.h"
#include "platform/kernel/processes/processes.h"

namespace platform {
namespace {

constexpr std::string_view nameStart = "qva", nameEnd = ".TMP";
constexpr int base = 36;  // short names: the whole path has a limit
// The id must stay below 2^22, or it would run into the bits of the start time. Id 1000 with start
// time 5 gives 5 * 4194304 + 1000 = 20972520, in base 36 "chii0".
constexpr int bitsOfId = 22, bitsOfStart = 20;

// Another process may have got the same number, but hardly in the same moment.
std::uint64_t ownerNumber(DWORD id, const ProcessStatus& process) {
  return (process.startTime % (1u << bitsOfStart)) << bitsOfId | id;
}

std::string inDigits(std::uint64_t number) {
  // A 64-bit number has at most 13 digits in base 36. No terminator is written; the string is
  // built from the two pointers.
  char digits[16];
  return {digits, std::to_chars(digits, std::end(digits), number, base).ptr};
}

// Tells this program's drafts apart from all others.
std::string nextNumber() {
  // Shared by all threads, so that two drafts made at once get different names.
  static std::atomic<std::uint32_t> made = 0;
  const DWORD self = GetCurrentProcessId();
  const ProcessStatus process = processStatus(self).value_or(ProcessStatus{});
  return inDigits(ownerNumber(self, process)) + "-" + inDigits(++made);
}

// Nothing: no draft.
std::optional<std::uint64_t> ownerOf(std::string_view name) {
  if (name.starts_with(draftPrefix))
    name.remove_prefix(draftPrefix.size());
  else if (name.starts_with(nameStart) && name.ends_with(nameEnd))
    name.remove_prefix(nameStart.size());
  else
    return {};
  std::uint64_t owner = 0;
  const auto [end, error] = std::from_chars(name.begin(), name.end(), owner, base);
  // A dash must follow the digits, and the end is checked before it is read. "qvareport.TMP" has
  // the right start and ending but no dash after "report", so it has no owner and is left alone.
  return error == std::errc() && end != name.end() && *end == '-' ? std::optional(owner)
                                                                  : std::nullopt;
}

bool isAlive(std::uint64_t owner) {
  const auto id = static_cast<DWORD>(owner % (1u << bitsOfId));
  const auto process = processStatus(id);
  // Ids are given out again, so a running process owns the draft only if its start time yields the
  // same number too.
  return process && !process->ended && ownerNumber(id, *process) == owner;
}

using Removal = std::function<void(const std::string& name)>;

// Returns the number of the folder's entries, which may be many.
std::size_t removeAbandoned(const std::string& hostFolder, const Removal& remove) {
  // A folder that can't be opened counts as having no entries.
  const std::unique_ptr<DIR, int (*)(DIR*)> listing(opendir(hostFolder.c_str()), closedir);
  std::size_t entries = 0;
  while (const dirent* entry = listing ? readdir(listing.get()) : nullptr) {
    ++entries;
    const auto owner = ownerOf(entry->d_name);
    if (owner && !isAlive(*owner)) remove(entry->d_name);
  }
  return entries;
}

// Who writes thousands of files into one folder doesn't look through it for each of them.
void removeAbandonedNowAndThen(const std::string& hostFolder, const Removal& remove) {
  constexpr std::size_t cheap = 100;
  thread_local std::size_t last = 0;
  thread_local std::size_t rest = 0;
  const std::size_t folder = std::hash<std::string>()(hostFolder);
  if (last == folder && rest > 0) {
    --rest;
    return;
  }
  // 5000 entries let this thread's next 50 calls for the folder pass without a look; below 100
  // entries rest is 0 and the next call looks again. Another folder in between starts the count
  // anew.
  rest = removeAbandoned(hostFolder, remove) / cheap;
  last = folder;
}

Removal removalFrom(const std::string& folder) {
  // The folder is captured by value because the function outlives this call. Attributes are reset
  // first, since DeleteFile refuses a read-only file.
  return [=](const std::string& name) {
    const std::string draft = folder + "\\" + name;
    SetFileAttributes(draft.c_str(), FILE_ATTRIBUTE_NORMAL);
    DeleteFile(draft.c_str());
  };
}

std::string fail(DWORD error) {
  SetLastError(error);
  return {};
}

}  // namespace

std::string makeDraft(const std::string& target) {
  const std::size_t separator = target.rfind('\\');
  const std::string folder = separator == target.npos ? "." : target.substr(0, separator);
  // For "C:\a.txt" the folder is "C:", which alone would mean the current folder of that drive;
  // the added backslash makes it the root.
  const auto place = findPlace((folder + "\\").c_str());
  if (!place || !place->isFolder()) return fail(ERROR_PATH_NOT_FOUND);
  if (place->drive->writeProtected) return fail(ERROR_WRITE_PROTECT);
  removeAbandonedNowAndThen(place->host, removalFrom(folder));
  // What replaces nothing is as open to others as any new file.
  const auto old = findPlace(target.c_str());
  const mode_t mode = old && old->exists ? 0600 : 0666;
  // O_EXCL checks for a free name and takes it in one step. A name that exists costs another round
  // with the next count; other failures end the loop.
  for (;;) {
    const std::string name = std::string(nameStart) + nextNumber() + std::string(nameEnd);
    const std::string path = folder + "\\" + name;
    const std::string host = place->host + "/" + name;
    if (const Descriptor file(open(host.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, mode));
        file)
      return path;
    if (errno != EEXIST) return fail(errorFromErrno(errno));
  }
}

void removeAbandonedDrafts(const std::string& folder) {
  const auto place = findPlace((folder + "\\").c_str());
  if (place && place->isFolder() && !place->drive->writeProtected)
    removeAbandoned(place->host, removalFrom(folder));
}

std::string hiddenDraftName() { return std::string(draftPrefix) + nextNumber(); }

std::string hostDraftOf(const std::string& hostFile) {
  const std::string folder = hostFile.substr(0, hostFile.rfind('/') + 1);
  // The references held here are good enough, as the sweep is over before this method returns.
  removeAbandonedNowAndThen(folder,
                            [&](const std::string& name) { unlink((folder + name).c_str()); });
  return folder + hiddenDraftName();
}

}  // namespace platform
