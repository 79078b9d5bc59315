// Where this user's desktop lives on the host: drives, registry, sockets. Everything below
// the folder is private to the user. The environment variable QUORVANTA_DESKTOP chooses
// another, fully separate desktop: a name, or the absolute path of its folder.
#pragma once

#include <string>

namespace platform {

// Host path without a closing slash; made with mode 0700 at the first call.
// Inside it: "drives/c" (drive C:), "registry.sqlite", "run" (sockets and locks).
const std::string& sessionFolder();
std::string sessionFile(const std::string& relativePath);

// Whether this is the desktop that the person works with, which may change what the host keeps for
// him. One that QUORVANTA_DESKTOP chooses, as every test does, leaves it alone, unless
// QUORVANTA_HOST_PLACES is "1".
bool isPersonsDesktop();
// A file or folder of the person's settings on the host, and one of his data.
std::string hostSettings(const std::string& relativePath);
std::string hostData(const std::string& relativePath);

// Where the files of the user's desktops lie, without links. No program may touch those of a
// running desktop, so drives that contain this folder, such as the user's home, don't show it.
const std::string& desktopsFolder();

}  // namespace platform
