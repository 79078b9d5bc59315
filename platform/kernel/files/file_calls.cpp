// Files and folders by name: deleting, moving, copying, attributes.
#include <fcntl.h>
#include <linux/fs.h>
#include <stdio.h>

#include <cerrno>

#include "platform/kernel/errors.h"
#include "platform/kernel/files/drafts.h"
#include "platform/kernel/files/file_attributes.h"
#include "platform/kernel/files/file_use.h"
#include "platform/kernel/files/open_file.h"
#include "platform/kernel/files/origin.h"
#include "platform/kernel/files/pending_renames.h"
#include "platform/kernel/letters.h"
#include "platform/kernel/processes/session.h"
#include "platform/kernel/system.h"
#include "platform/kernel/unicode.h"

namespace platform {
namespace {

// Turns an error code into the BOOL of the API. The last error is left untouched on success.
bool finish(DWORD error) {
  if (error != ERROR_SUCCESS) SetLastError(error);
  return error == ERROR_SUCCESS;
}

// Opens the file only to have a descriptor that claims can hang on; they last as long as `file`.
// O_NOFOLLOW refuses a link as the last name, and O_NONBLOCK keeps a pipe without a writer from
// blocking the call.
DWORD openForUse(const Place& place, UsedFile& file) {
  file = UsedFile(open(place.host.c_str(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC));
  return file ? ERROR_SUCCESS : errorFromErrno(errno);
}

// The claim is held until the function returns, so nobody who honours share modes can start using
// the file between the check and unlink. What isFile() doesn't accept is unlinked without a claim.
DWORD remove(const Place& place) {
  if (place.drive->writeProtected) return ERROR_WRITE_PROTECT;
  if (place.isFolder() || isReadOnlyFile(place.status)) return ERROR_ACCESS_DENIED;
  UsedFile file;
  if (place.isFile()) {
    if (const DWORD error = openForUse(place, file)) return error;
    if (const DWORD error = claimDeletion(file.number())) return error;
  }
  if (unlink(place.host.c_str()) != 0) return errorFromErrno(errno);
  // The count of links was taken before unlink. With 2, the content lives on under the other name
  // and no space comes free.
  if (place.isFile() && place.status.st_nlink == 1)
    releaseSpace(*place.drive, place.status.st_size);
  return ERROR_SUCCESS;
}

// Compares host paths, not inodes: two hard links to one file are different places.
bool isSamePlace(const Place& first, const Place& second) {
  return first.exists && second.exists && first.host == second.host;
}

// The folder of a place and the name as the caller spells it, for a change of letter case.
std::string respelled(const Place& place, LPCSTR path) {
  // Needs a path that findPlace has already accepted and that isn't a root, for neither the result
  // nor the last part is checked here. If the place is "/data/report.txt" and the caller wrote
  // "REPORT.TXT", the result is "/data/REPORT.TXT".
  const auto full = fullPath(path);
  return place.host.substr(0, place.host.rfind('/') + 1) + cleanUtf8(full->parts.back());
}

// Without `replace` the kernel itself refuses an existing target, so checking and renaming are one
// step wherever the flag is known.
DWORD renamePlace(const std::string& from, const std::string& target, bool replace) {
  const unsigned flags = replace ? 0 : RENAME_NOREPLACE;
  if (renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, target.c_str(), flags) == 0) return ERROR_SUCCESS;
  // Some file systems don't know the flag.
  if (errno == EINVAL && !replace && access(target.c_str(), F_OK) != 0 &&
      rename(from.c_str(), target.c_str()) == 0)
    return ERROR_SUCCESS;
  // A folder can't move into itself.
  return errno == EINVAL ? ERROR_ACCESS_DENIED : errorFromErrno(errno);
}

// A file that is about to be replaced: nobody may use it, and it may not be read-only.
DWORD claimReplacement(const Place& target, UsedFile& file) {
  if (target.isFolder() || isReadOnlyFile(target.status)) return ERROR_ACCESS_DENIED;
  if (const DWORD error = openForUse(target, file)) return error;
  // A target in use is a sharing violation here, though claimDeletion calls it access denied. The
  // claim hangs on `file`, which the caller has to keep until the replacement is done.
  return claimDeletion(file.number()) ? ERROR_SHARING_VIOLATION : ERROR_SUCCESS;
}

// Tells the caller of a copy how far it is, until he wants to hear no more.
class CopyProgress {
 public:
  CopyProgress(LPPROGRESS_ROUTINE routine, LPVOID data, LPBOOL cancel)
      : routine_(routine), data_(data), cancel_(cancel) {}

  DWORD report(std::int64_t size, std::int64_t done, DWORD reason) {
    DWORD answer = PROGRESS_CONTINUE;
    if (routine_) {
      LARGE_INTEGER total, transferred;
      total.QuadPart = size;
      transferred.QuadPart = done;
      // The file counts as a single stream, number 1, so the stream's size and progress repeat
      // those of the whole.
      answer = routine_(total, transferred, total, transferred, 1, reason, INVALID_HANDLE_VALUE,
                        INVALID_HANDLE_VALUE, data_);
    }
    // PROGRESS_QUIET silences the routine for good, but the copy goes on and the cancel flag is
    // still looked at on each report.
    if (answer == PROGRESS_QUIET) routine_ = nullptr;
    // The flag outweighs the routine's answer, even PROGRESS_STOP, so a part that would have been
    // kept is then removed.
    return cancel_ && *cancel_ ? PROGRESS_CANCEL : answer;
  }

 private:
  LPPROGRESS_ROUTINE routine_;
  LPVOID data_;
  LPBOOL cancel_;
};

// Reports once before the first byte and again after each chunk; with full reads, a file of
// 150,000 bytes gives reports at 0, 65,536, 131,072 and 150,000. `size` is only passed on to the
// routine: the copy ends when a read returns nothing. `keepPart` becomes true only when the
// routine answered PROGRESS_STOP.
DWORD copyContent(OpenFile& source, OpenFile& target, std::int64_t size, CopyProgress& progress,
                  bool& keepPart) {
  std::vector<char> buffer(64 * 1024);
  std::int64_t copied = 0;
  DWORD reason = CALLBACK_STREAM_SWITCH;
  for (;;) {
    const DWORD answer = progress.report(size, copied, reason);
    keepPart = answer == PROGRESS_STOP;
    if (answer == PROGRESS_CANCEL || answer == PROGRESS_STOP) return ERROR_OPERATION_ABORTED;
    DWORD got = 0, put = 0;
    if (const DWORD error = source.read(buffer.data(), static_cast<DWORD>(buffer.size()), got))
      return error;
    if (got == 0) return ERROR_SUCCESS;
    if (const DWORD error = target.write(buffer.data(), got, put)) return error;
    copied += got;
    reason = CALLBACK_CHUNK_FINISHED;
  }
}

// The copy lies beside the target until it is whole.
DWORD copyIntoPlace(OpenFile& source, const FileFacts& facts, const Place& target, bool replace,
                    CopyProgress progress) {
  // The draft takes the target's name by a rename at the very end, so an error before that leaves
  // an existing target as it was.
  const auto draft = OpenFile::openDraftFor(target);
  if (!draft) return GetLastError();
  bool ignored = false;
  DWORD error =
      copyContent(source, *draft, static_cast<std::int64_t>(facts.size), progress, ignored);
  if (!error) {
    passOrigin(source.host(), draft->host());
    passRightToRun(source.host(), draft->host());
    error = changeAttributes(draft->host(), facts.attributes);
  }
  if (!error) {
    // passPlace looks at the draft's mode and origin, so it runs after the calls that may set
    // them. The pattern is the file being replaced or, for a new name, the source.
    passPlace(target.exists ? target.host : source.host(), draft->host());
    // Copying the content has set a new time of writing, so the source's is put back only now.
    changeTimes(draft->host(), nullptr, nullptr, &facts.written);
    error = renamePlace(draft->host(), target.host, replace);
  }
  if (!error) {
    // The status was taken before the rename and still has the size of the file that was replaced.
    if (target.exists) releaseSpace(*target.drive, target.status.st_size);
    return error;
  }
  struct stat part;
  // The part is removed even after PROGRESS_STOP, because the answer in `ignored` isn't used: a
  // half-finished draft is of no use to the caller. Its size is asked before it goes, to give back
  // the space it took.
  if (fstat(draft->descriptor(), &part) == 0 && unlink(draft->host().c_str()) == 0)
    releaseSpace(*target.drive, part.st_size);
  return error;
}

// Others may read the source during the copy but not write it, so the copy can't mix old and new
// content.
DWORD moveToDrive(const Place& from, LPCSTR fromPath, const Place& to, bool replace) {
  const auto source = OpenFile::open(fromPath, {GENERIC_READ, FILE_SHARE_READ, OPEN_EXISTING, 0});
  if (!source) return GetLastError();
  const FileFacts facts = factsOf(from.host, from.status);
  const DWORD error = copyIntoPlace(*source, facts, to, replace, {nullptr, nullptr, nullptr});
  // copyIntoPlace has already passed the time of writing. Creation and access are added here
  // because a moved file keeps them, while a copied one gets its own.
  if (!error) changeTimes(to.host, &facts.created, &facts.accessed, nullptr);
  return error;
}

// Renames where it can; otherwise, if MOVEFILE_COPY_ALLOWED is set, copies a file to the other
// drive and then deletes the source. Folders are only renamed. The claims on source and target are
// held across the rename.
DWORD move(LPCSTR fromPath, LPCSTR toPath, DWORD flags, LastLink lastLink = LastLink::Keep) {
  const auto from = findExisting(fromPath, LastLink::Keep);
  if (!from) return GetLastError();
  const auto to = findPlace(toPath, lastLink);
  if (!to) return GetLastError();
  if (from->drive->writeProtected || to->drive->writeProtected) return ERROR_WRITE_PROTECT;
  if (from->isRoot || to->isRoot) return ERROR_ACCESS_DENIED;
  // The files of the running desktop stay where they are.
  if (from->isFolder() &&
      (desktopsFolder().starts_with(from->host + "/") || isFolderInUse(from->host)))
    return ERROR_ACCESS_DENIED;

  UsedFile source;
  if (from->isFile()) {
    if (const DWORD error = openForUse(*from, source)) return error;
    // Claims deletion with claimUse and not claimDeletion, so a running program may be renamed
    // though it can't be deleted. Somebody who opened the file without FILE_SHARE_DELETE still
    // prevents it.
    if (const DWORD error = claimUse(source.number(), UseDelete)) return error;
  }
  // Source and target are the same file, perhaps spelled differently, so MOVEFILE_REPLACE_EXISTING
  // isn't asked for. This has to come before the check of `to->exists`, which would refuse a mere
  // change of letter case.
  if (isSamePlace(*from, *to)) return renamePlace(from->host, respelled(*to, toPath), true);

  const bool replace = flags & MOVEFILE_REPLACE_EXISTING;
  UsedFile target;
  if (to->exists) {
    if (!replace) return ERROR_ALREADY_EXISTS;
    if (const DWORD error = claimReplacement(*to, target)) return error;
  }
  // Different drive letters count as different devices even if the host keeps both on one file
  // system.
  DWORD error = from->drive->letter == to->drive->letter
                    ? renamePlace(from->host, to->host, replace)
                    : ERROR_NOT_SAME_DEVICE;
  if (error == ERROR_SUCCESS && to->exists) releaseSpace(*to->drive, to->status.st_size);
  if (error != ERROR_NOT_SAME_DEVICE || !(flags & MOVEFILE_COPY_ALLOWED)) return error;
  if (from->isFolder()) return ERROR_ACCESS_DENIED;

  // The claims must go before the source is opened again: they belong to their own descriptors and
  // would stand against an opening that denies deletion, even within this process.
  source = UsedFile();
  target = UsedFile();
  if (const DWORD failure = moveToDrive(*from, fromPath, *to, replace)) return failure;
  // The source went with us read-only or not; so does its removal.
  if (isReadOnlyFile(from->status)) changeAttributes(from->host, FILE_ATTRIBUTE_NORMAL);
  // Looked up anew because `from` still holds the old status, and remove would refuse a file that
  // was read-only then.
  const auto left = findExisting(fromPath, LastLink::Keep);
  return left ? remove(*left) : GetLastError();
}

// An existing file is replaced through a draft and stays whole until the copy is complete. A new
// file is written under its final name, so the caller can keep a part of it by answering
// PROGRESS_STOP.
DWORD copy(LPCSTR fromPath, LPCSTR toPath, DWORD flags, CopyProgress progress) {
  const auto source = OpenFile::open(
      fromPath, {GENERIC_READ, FILE_SHARE_READ | FILE_SHARE_WRITE, OPEN_EXISTING, 0});
  if (!source) return GetLastError();
  struct stat status;
  if (fstat(source->descriptor(), &status) != 0) return errorFromErrno(errno);
  const FileFacts facts = factsOf(source->host(), status);

  if (const auto old = findPlace(toPath);
      old && old->isFile() && !(flags & COPY_FILE_FAIL_IF_EXISTS)) {
    if (old->drive->writeProtected) return ERROR_WRITE_PROTECT;
    UsedFile claimed;
    if (const DWORD error = claimReplacement(*old, claimed)) return error;
    return copyIntoPlace(*source, facts, *old, true, progress);
  }
  // With COPY_FILE_FAIL_IF_EXISTS the check for an existing file is left to CREATE_NEW, which
  // makes it one step with creating the file.
  const DWORD disposition = flags & COPY_FILE_FAIL_IF_EXISTS ? CREATE_NEW : CREATE_ALWAYS;
  const auto target = OpenFile::open(toPath, {GENERIC_WRITE, 0, disposition, 0});
  if (!target) return GetLastError();
  bool keepPart = false;
  const DWORD error = copyContent(*source, *target, status.st_size, progress, keepPart);
  if (error != ERROR_SUCCESS) {
    // Only PROGRESS_STOP leaves the part in place; a cancelled or failed copy is deleted and its
    // space given back.
    if (keepPart) return error;
    struct stat part;
    if (fstat(target->descriptor(), &part) == 0 && unlink(target->host().c_str()) == 0)
      releaseSpace(*target->drive(), part.st_size);
    return error;
  }
  passOrigin(source->host(), target->host());
  passRightToRun(source->host(), target->host());
  // Follows the last write, which would otherwise set the time anew. The copy keeps its own time
  // of creation.
  changeTimes(target->host(), nullptr, nullptr, &facts.written);
  return changeAttributes(target->host(), facts.attributes);
}

}  // namespace

// The source gets the target's owner and rights before the move, so the file never stands under
// the target's name without them. If there is no target yet, passPlace changes nothing. A link as
// the target is followed, so the file it leads to is replaced and the link stays.
bool replaceFile(const std::string& source, const std::string& target) {
  passPlace(hostPath(target), hostPath(source));
  return finish(move(source.c_str(), target.c_str(),
                     MOVEFILE_REPLACE_EXISTING | MOVEFILE_COPY_ALLOWED, LastLink::Follow));
}

}  // namespace platform

using namespace platform;

BOOL DeleteFile(LPCSTR name) {
  const auto place = findExisting(name, LastLink::Keep);
  return place && finish(remove(*place));
}

BOOL MoveFile(LPCSTR from, LPCSTR to) { return finish(move(from, to, MOVEFILE_COPY_ALLOWED)); }

// A delayed move is only queued, but its source has to exist now. Without the delay a null target
// is an invalid parameter; with it, the rename is queued with an empty target.
BOOL MoveFileEx(LPCSTR from, LPCSTR to, DWORD flags) {
  if (isWindows9x()) return finish(ERROR_CALL_NOT_IMPLEMENTED);
  if (!(flags & MOVEFILE_DELAY_UNTIL_REBOOT)) {
    return to ? finish(move(from, to, flags)) : finish(ERROR_INVALID_PARAMETER);
  }
  if (!findExisting(from, LastLink::Keep)) return FALSE;
  const auto source = fullPath(from);
  // The empty FullPath only keeps a null `to` from looking like a path that couldn't be parsed.
  const auto target = to ? fullPath(to) : std::optional<FullPath>(FullPath{});
  if (!target) return FALSE;
  return queueRename(source->text(), to ? target->text() : "");
}

BOOL CopyFile(LPCSTR from, LPCSTR to, BOOL failIfExists) {
  return CopyFileEx(from, to, nullptr, nullptr, nullptr,
                    failIfExists ? COPY_FILE_FAIL_IF_EXISTS : 0);
}

BOOL CopyFileEx(LPCSTR from, LPCSTR to, LPPROGRESS_ROUTINE progress, LPVOID data, LPBOOL cancel,
                DWORD flags) {
  return finish(copy(from, to, flags, {progress, data, cancel}));
}

BOOL CreateDirectory(LPCSTR name, LPSECURITY_ATTRIBUTES) {
  const auto place = findPlace(name);
  if (!place) return FALSE;
  if (place->exists) return finish(ERROR_ALREADY_EXISTS);
  if (place->drive->writeProtected) return finish(ERROR_WRITE_PROTECT);
  return finish(mkdir(place->host.c_str(), 0777) == 0 ? ERROR_SUCCESS : errorFromErrno(errno));
}

BOOL RemoveDirectory(LPCSTR name) {
  const auto place = findExisting(name, LastLink::Keep);
  if (!place) return FALSE;
  if (place->drive->writeProtected) return finish(ERROR_WRITE_PROTECT);
  if (place->isRoot) return finish(ERROR_ACCESS_DENIED);
  struct stat target;
  // A link to a folder is removed itself, never what it leads to.
  if (S_ISLNK(place->status.st_mode) && stat(place->host.c_str(), &target) == 0 &&
      S_ISDIR(target.st_mode))
    return finish(unlink(place->host.c_str()) == 0 ? ERROR_SUCCESS : errorFromErrno(errno));
  if (!place->isFolder()) return finish(ERROR_DIRECTORY);
  // A folder's read-only is just a mark in its note, which the host knows nothing of, so rmdir
  // alone wouldn't honour it.
  if (factsOf(place->host, place->status).attributes & FILE_ATTRIBUTE_READONLY)
    return finish(ERROR_ACCESS_DENIED);
  return finish(rmdir(place->host.c_str()) == 0 ? ERROR_SUCCESS : errorFromErrno(errno));
}

DWORD GetFileAttributes(LPCSTR name) {
  const auto place = findExisting(name);
  return place ? factsOf(place->host, place->status).attributes : INVALID_FILE_ATTRIBUTES;
}

BOOL SetFileAttributes(LPCSTR name, DWORD attributes) {
  const auto place = findExisting(name);
  if (!place) return FALSE;
  if (place->drive->writeProtected) return finish(ERROR_WRITE_PROTECT);
  return finish(changeAttributes(place->host, attributes));
}

BOOL GetFileAttributesEx(LPCSTR name, GET_FILEEX_INFO_LEVELS, LPVOID data) {
  const auto place = findExisting(name);
  if (!place) return FALSE;
  // The level is ignored and `data` is always filled as WIN32_FILE_ATTRIBUTE_DATA. The size is
  // split in two: 5,368,709,120 bytes give 1 in the high part and 1,073,741,824 in the low one.
  const FileFacts facts = factsOf(place->host, place->status);
  *static_cast<WIN32_FILE_ATTRIBUTE_DATA*>(data) = {facts.attributes,
                                                    facts.created,
                                                    facts.accessed,
                                                    facts.written,
                                                    static_cast<DWORD>(facts.size >> 32),
                                                    static_cast<DWORD>(facts.size)};
  return TRUE;
}
