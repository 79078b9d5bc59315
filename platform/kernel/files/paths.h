// From the text of a Windows path to a place on the host, in two steps: FullPath is the path in
// full, still text; Place is where it lies. Every call that takes a path goes through here.
#pragma once

#include <sys/stat.h>

#include <optional>

#include "platform/kernel/files/drives.h"

namespace platform {

struct FullPath {
  char drive = 'C';
  std::vector<std::string> parts;
  bool closed = false;  // ended with a backslash

  std::string text() const;  // "C:\Temp\x.txt"
  bool isRoot() const { return parts.empty(); }
};

// Completes the path with the current folder and takes "." and ".." out; wildcards may stand in
// it. Nothing: no path of a drive; sets the last error.
std::optional<FullPath> fullPath(std::string_view path);

enum class LastLink { Follow, Keep };

struct Place {
  std::shared_ptr<const DriveTable> table;  // keeps the drive
  const Drive* drive = nullptr;
  std::string host;  // as spelled there, or as it would be made
  bool exists = false;
  bool isRoot = false;  // of a drive or a shown folder
  struct stat status {};

  bool isFolder() const { return exists && S_ISDIR(status.st_mode); }
  bool isFile() const { return exists && S_ISREG(status.st_mode); }
};

// Nothing: the folder is missing, the drive isn't ready, or a link would lead out of the drive;
// sets the last error.
std::optional<Place> findPlace(const FullPath& path, LastLink lastLink = LastLink::Follow);
std::optional<Place> findPlace(LPCSTR path, LastLink lastLink = LastLink::Follow);
// The same for something that must be there.
std::optional<Place> findExisting(LPCSTR path, LastLink lastLink = LastLink::Follow);

// A host's file name as Windows programs see it. Characters that no name may have there become "~"
// and their code; so does the first one of a device's name.
std::string nameForWindows(const std::string& hostName);
std::string nameForHost(const std::string& name);  // the way back
// The same for all names that a disk takes for one: they differ in letter case only, or in how old
// their bytes are.
std::string foldedName(const std::string& name);
DWORD checkName(const std::string& name);  // ERROR_SUCCESS: a file may be called so
bool isDeviceName(std::string_view name);  // "NUL", "com1.txt"

std::string currentFolder();  // without a closing backslash, but for a root

// What "give me a text" calls return: its length, or the needed size when the buffer is small.
DWORD deliverText(const std::string& text, LPSTR buffer, DWORD size);

}  // namespace platform
