// Files that are dropped onto windows from the host's file manager.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/kernel/types.h"

void DragAcceptFiles(HWND window, BOOL accept);
// With index 0xFFFFFFFF: the number of files. Without a buffer: the length of the name.
UINT DragQueryFile(HDROP drop, UINT index, LPSTR name, UINT size);
BOOL DragQueryPoint(HDROP drop, POINT* point);  // FALSE outside the client area
void DragFinish(HDROP drop);

namespace platform {

struct Window;

// The innermost window under the point, or one around it, that takes files or, as `takes` says,
// all.
HWND dropReceiver(HWND topLevel, POINT screen, const std::function<bool(const Window&)>& takes);
bool acceptsFiles(HWND topLevel, POINT screen);
bool dropHostFiles(HWND topLevel, POINT screen, const std::vector<std::string>& hostPaths);
// The same with the program's own paths; for tests.
bool dropFiles(HWND window, POINT client, const std::vector<std::string>& paths);

}  // namespace platform
