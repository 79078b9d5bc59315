// Where files are from, and which of them may run. What strangers have sent, by download, web space
// or mail, is marked, and so are its copies: opening such a program asks first (ShellExecute), and
// its code is never loaded.
#pragma once

#include <string>

namespace platform {

// For the suite, by Windows paths. A file that comes in is marked before it gets its place.
void markFileFromOutside(const std::string& path);
bool isFileFromOutside(const std::string& path);
// Windows knows no permission to run, but the host does. Only an installation gives it, to the
// programs that it brings.
void allowFileToRun(const std::string& path);

// All other paths are the host's.
void markAsFromOutside(const std::string& host);
bool isFromOutside(const std::string& host);
// The person vouches for it, or an installation.
void trustFile(const std::string& host);
void passOrigin(const std::string& fromHost, const std::string& toHost);
// What takes the content or the place of a program may be run like it.
void passRightToRun(const std::string& fromHost, const std::string& toHost);

}  // namespace platform
