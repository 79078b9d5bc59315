// What a drag from another program of the host brings, as files for the window below it.
#pragma once

#include <string>
#include <vector>

class QMimeData;

namespace platform {

// False also for files that lie outside of all drives.
bool bringsFiles(const QMimeData& data);
// Their paths on the host. The address of a page becomes an internet shortcut in the temporary
// folder.
std::vector<std::string> takeFiles(const QMimeData& data);

}  // namespace platform
