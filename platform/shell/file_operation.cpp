/*
 * Copies, moves, renames and deletes files and whole folders for SHFileOperation. An Operation
 * expands wildcards when it is built, then run takes the files one by one and stops at the first
 * error or refusal; what was done before stays done. copy and remove go down into folders by
 * calling themselves, and move falls back on both where a plain rename isn't enough. Deleting with
 * FOF_ALLOWUNDO is a move into the Trash, which writes its note before the file goes there.
 */
#include "platform/shell/file_operation.h"

#include <stdlib.h>

#include <ctime>
#include <filesystem>
#include <fstream>
#include <vector>

#include "platform/kernel/errors.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/files/folder_links.h"
#include "platform/kernel/files/folder_tools.h"
#include "platform/kernel/files/paths.h"
#include "platform/kernel/files/pending_renames.h"
#include "platform/kernel/letters.h"
#include "platform/kernel/modules/module_object.h"
#include "platform/kernel/system.h"
#include "platform/windows/manager/dialogs/dialogs.h"

namespace platform {
namespace {

// Passed up like an error when the user says no; run turns it into success with
// fAnyOperationsAborted set.
constexpr DWORD cancelled = ERROR_CANCELLED;

std::vector<std::string> listOf(LPCSTR texts) {
  std::vector<std::string> list;
  // Each text ends in a zero and an empty one ends the list: a\0b\0\0 gives a and b. The caller's
  // list therefore needs that second zero.
  for (; texts && *texts; texts += list.back().size() + 1) list.emplace_back(texts);
  return list;
}

std::vector<std::string> filesIn(const std::string& folder, const std::string& pattern) {
  std::vector<std::string> files;
  WIN32_FIND_DATA data;
  const HANDLE find = FindFirstFile((folder + "\\" + pattern).c_str(), &data);
  if (find == INVALID_HANDLE_VALUE) return files;
  do {
    const std::string name = data.cFileName;
    // All names are gathered before the caller touches a file, so deleting or adding files can't
    // disturb the search.
    if (name != "." && name != "..") files.push_back(folder + "\\" + name);
  } while (FindNextFile(find, &data));
  FindClose(find);
  return files;
}

std::vector<std::string> expanded(const std::vector<std::string>& names) {
  std::vector<std::string> files;
  for (const std::string& name : names) {
    if (fileNameOf(name).find_first_of("*?") == std::string::npos) {
      files.push_back(name);
      continue;
    }
    // A pattern that matches nothing adds nothing, while a plain name is kept unseen and, if
    // missing, fails when its turn comes.
    const auto found = filesIn(folderOf(name), fileNameOf(name));
    files.insert(files.end(), found.begin(), found.end());
  }
  return files;
}

bool exists(const std::string& path) {
  return GetFileAttributes(path.c_str()) != INVALID_FILE_ATTRIBUTES;
}
// What a link of the host leads to is not part of the folder that holds it.
bool isLink(const std::string& path) {
  const auto place = findExisting(path.c_str(), LastLink::Keep);
  return place && S_ISLNK(place->status.st_mode);
}
bool isInside(const std::string& folder, const std::string& path) {
  // The added backslashes keep C:\ab from counting as inside C:\a; a folder does count as inside
  // itself.
  return upperCase(path + "\\").starts_with(upperCase(folder + "\\"));
}

// A place in the trash of the host, noted there as its other programs expect it. The trash must lie
// on a drive, as the home folder does, so that files in use stay protected.
class Trash {
 public:
  // Where the file is to go; empty when there is no trash.
  static std::string placeFor(const std::string& path) {
    const std::string folder = trashFolder();
    if (folder.empty()) return {};
    std::string name = fileNameOf(path);
    // A taken name gets a number at its end: a.txt, then a.txt.2, then a.txt.3.
    for (int number = 2; exists(folder + "\\files\\" + name); ++number)
      name = fileNameOf(path) + "." + std::to_string(number);
    return writeNote(noteFor(folder + "\\files\\" + name), path) ? folder + "\\files\\" + name
                                                                 : std::string();
  }
  static void forget(const std::string& place) { DeleteFile(noteFor(place).c_str()); }

 private:
  static std::string trashFolder() {
    const char* data = getenv("XDG_DATA_HOME");
    const char* home = getenv("HOME");
    const std::filesystem::path host =
        std::filesystem::path(data && *data ? data
                                            : std::string(home ? home : "") + "/.local/share") /
        "Trash";
    std::error_code failure;
    std::filesystem::create_directories(host / "files", failure);
    std::filesystem::create_directories(host / "info", failure);
    return failure ? std::string() : windowsPath(host.string());
  }
  static std::string noteFor(const std::string& place) {
    // Goes up two levels: D:\T\files\a.txt has its note in D:\T\info\a.txt.trashinfo.
    return folderOf(folderOf(place)) + "\\info\\" + fileNameOf(place) + ".trashinfo";
  }
  static bool writeNote(const std::string& note, const std::string& path) {
    std::string where;
    for (const char character : hostPath(path)) {
      // Unsigned, since isalnum doesn't accept negative characters and %02X would print more than
      // two digits for one. A blank becomes %20.
      const auto byte = static_cast<unsigned char>(character);
      const bool plain = std::isalnum(byte) || std::strchr("/-_.~", character);
      char code[4];
      std::snprintf(code, sizeof code, "%%%02X", byte);
      where += plain ? std::string(1, character) : code;
    }
    char time[32];
    const std::time_t now = std::time(nullptr);
    std::tm local;
    std::strftime(time, sizeof time, "%Y-%m-%dT%H:%M:%S", localtime_r(&now, &local));
    std::ofstream out(hostPath(note));
    out << "[Trash Info]\nPath=" << where << "\nDeletionDate=" << time << '\n';
    return out.good();
  }
};

class Operation {
 public:
  explicit Operation(SHFILEOPSTRUCT& request)
      : request_(request), from_(expanded(listOf(request.pFrom))), to_(listOf(request.pTo)) {}

  DWORD run() {
    request_.fAnyOperationsAborted = FALSE;
    if (from_.empty() || (request_.wFunc != FO_DELETE && to_.empty()))
      return ERROR_INVALID_PARAMETER;
    // Asked once for the whole list; copying and moving ask for each file, and only where
    // something would be replaced.
    if (request_.wFunc == FO_DELETE && !confirmed(deleteQuestion())) return refused();
    for (std::size_t i = 0; i < from_.size(); ++i) {
      const DWORD error = one(from_[i], targetFor(i));
      if (error == ERROR_SUCCESS) continue;
      if (error != cancelled) complain(from_[i], error);
      return error == cancelled ? refused() : error;
    }
    return ERROR_SUCCESS;
  }

 private:
  bool has(WORD flag) const { return request_.fFlags & flag; }
  DWORD refused() {
    request_.fAnyOperationsAborted = TRUE;
    return ERROR_SUCCESS;
  }

  // One target for each file, a folder for all of them, or the new name of a single one.
  std::string targetFor(std::size_t i) const {
    if (request_.wFunc == FO_DELETE) return {};
    if (has(FOF_MULTIDESTFILES)) return i < to_.size() ? to_[i] : to_.back();
    // Several files always go into the target; a single one does so only if that folder exists.
    // C:\a.txt copied to D:\b becomes D:\b\a.txt when D:\b is a folder, else D:\b itself.
    // FO_RENAME takes the target as it is.
    const bool intoFolder = from_.size() > 1 || isFolder(to_[0]);
    if (request_.wFunc == FO_RENAME || !intoFolder) return to_[0];
    return to_[0] + (to_[0].ends_with('\\') ? "" : "\\") + fileNameOf(from_[i]);
  }

  DWORD one(const std::string& from, const std::string& to) {
    switch (request_.wFunc) {
      case FO_DELETE:
        return has(FOF_ALLOWUNDO) ? throwAway(from) : remove(from);
      case FO_COPY:
        return copy(from, to);
      case FO_MOVE:
      case FO_RENAME:
        return move(from, to);
      default:
        return ERROR_INVALID_PARAMETER;
    }
  }

  DWORD throwAway(const std::string& path) {
    const std::string place = Trash::placeFor(path);
    if (place.empty()) return ERROR_PATH_NOT_FOUND;
    const DWORD error = move(path, place);
    // The note was written before the move, so a failed move must take it back, or the trash would
    // list a file it doesn't hold.
    if (error != ERROR_SUCCESS) Trash::forget(place);
    return error;
  }

  DWORD remove(const std::string& path) {
    if (isLink(path)) {
      // Only the link goes, not what it leads to. Which call fits depends on the kind of link, so
      // both are tried.
      return RemoveDirectory(path.c_str()) || DeleteFile(path.c_str()) ? ERROR_SUCCESS
                                                                       : GetLastError();
    }
    if (!isFolder(path)) {
      // DeleteFile refuses a read-only file, so the attribute is cleared first.
      SetFileAttributes(path.c_str(), FILE_ATTRIBUTE_NORMAL);
      return DeleteFile(path.c_str()) ? ERROR_SUCCESS : GetLastError();
    }
    for (const std::string& inner : filesIn(path, "*")) {
      if (const DWORD error = remove(inner)) return error;
    }
    // Links that lead off the drive don't show in the listing.
    for (const std::string& link : linksIn(path)) DeleteFile((path + "\\" + link).c_str());
    SetFileAttributes(path.c_str(), FILE_ATTRIBUTE_NORMAL);
    return RemoveDirectory(path.c_str()) ? ERROR_SUCCESS : GetLastError();
  }

  DWORD copy(const std::string& from, const std::string& to) {
    if (!isFolder(from)) {
      if (compareIgnoringCase(from, to) != 0 && !mayReplace(to)) return cancelled;
      createFolders(folderOf(to));
      return CopyFile(from.c_str(), to.c_str(), FALSE) ? ERROR_SUCCESS : GetLastError();
    }
    // Copying C:\a to C:\a\b would find b in its own listing and go on without end.
    if (isInside(from, to)) return ERROR_ACCESS_DENIED;
    createFolders(folderOf(to));
    if (!isFolder(to) && !CreateDirectory(to.c_str(), nullptr)) return GetLastError();
    for (const std::string& inner : filesIn(from, "*")) {
      if (isFolder(inner) && (has(FOF_FILESONLY) || isLink(inner))) continue;
      if (const DWORD error = copy(inner, to + "\\" + fileNameOf(inner))) return error;
    }
    return ERROR_SUCCESS;
  }

  DWORD move(const std::string& from, const std::string& to) {
    const bool sameFile = compareIgnoringCase(from, to) == 0;
    // A folder that exists needs no question here: when folders are merged, copy asks about each
    // file in them. Nor does a.txt to A.txt, where the target found is the source itself.
    if (!sameFile && !isFolder(to) && !mayReplace(to)) return cancelled;
    createFolders(folderOf(to));
    // A rename is tried unless two different folders have to be merged.
    if (!isFolder(from) || !isFolder(to) || sameFile) {
      if (replaceFile(from, to)) return ERROR_SUCCESS;
      // For a file this error is final. A folder is copied instead, except into itself.
      if (!isFolder(from) || isInside(from, to)) return GetLastError();
    }
    // Into a folder that is there, or to another drive: file by file.
    if (const DWORD error = copy(from, to)) return error;
    // Reached only when copy has succeeded; an error or a refusal in it leaves the source in
    // place.
    return remove(from);
  }

  // --- The user ---

  std::string deleteQuestion() const {
    const std::string what = from_.size() == 1 ? "'" + fileNameOf(from_[0]) + "'"
                                               : "these " + std::to_string(from_.size()) + " items";
    return has(FOF_ALLOWUNDO) ? "Are you sure you want to send " + what + " to the Recycle Bin?"
                              : "Are you sure you want to delete " + what + "?";
  }
  bool mayReplace(const std::string& path) const {
    return !exists(path) || confirmed("This folder already contains a file named '" +
                                      fileNameOf(path) + "'.\n\nWould you like to replace it?");
  }
  bool confirmed(const std::string& question) const {
    // Any answer but Yes counts as a refusal.
    return has(FOF_NOCONFIRMATION) ||
           MessageBox(request_.hwnd, question.c_str(), "Confirm File Operation",
                      MB_YESNO | MB_ICONQUESTION) == IDYES;
  }
  void complain(const std::string& path, DWORD error) const {
    if (has(FOF_NOERRORUI)) return;
    char reason[256] = "";
    // System texts may hold places such as %1; without FORMAT_MESSAGE_IGNORE_INSERTS they would
    // need arguments that aren't given here.
    FormatMessage(FORMAT_MESSAGE_FROM_SYSTEM | FORMAT_MESSAGE_IGNORE_INSERTS, nullptr, error, 0,
                  reason, sizeof reason, nullptr);
    MessageBox(request_.hwnd, ("'" + fileNameOf(path) + "':\n\n" + reason).c_str(),
               "Error in File Operation", MB_OK | MB_ICONSTOP);
  }

  SHFILEOPSTRUCT& request_;
  std::vector<std::string> from_;
  std::vector<std::string> to_;
};

}  // namespace
}  // namespace platform

int SHFileOperation(SHFILEOPSTRUCT* operation) {
  // The result is 0 also when the user refused: only fAnyOperationsAborted tells that apart.
  return static_cast<int>(platform::Operation(*operation).run());
}
