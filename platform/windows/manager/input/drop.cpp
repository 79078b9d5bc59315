#include "platform/windows/manager/input/drop.h"

#include "platform/kernel/files/files.h"
#include "platform/kernel/processes/objects.h"
#include "platform/kernel/system.h"
#include "platform/windows/manager/state.h"

namespace platform {

namespace {

struct DroppedFiles : KernelObject {
  std::vector<std::string> files;
  POINT point{};
  bool inClient = false;
};

HWND receiver(HWND topLevel, POINT screen) {
  return dropReceiver(topLevel, screen, [](const Window&) { return false; });
}

}  // namespace

HWND dropReceiver(HWND topLevel, POINT screen, const std::function<bool(const Window&)>& takes) {
  std::lock_guard guard(windowLock());
  const WindowPointer top = findWindow(topLevel);
  const Window* window = top.get();
  const Window* found = nullptr;
  while (window) {
    if (window->exStyle & WS_EX_ACCEPTFILES || takes(*window)) found = window;
    const Window* next = nullptr;
    for (const WindowPointer& child : window->children)
      if ((child->style & WS_VISIBLE) && contains(child->window, screen)) {
        next = child.get();
        break;
      }
    window = next;
  }
  return found ? found->handle : HWND();
}

bool acceptsFiles(HWND topLevel, POINT screen) {
  return static_cast<bool>(receiver(topLevel, screen));
}

bool dropFiles(HWND window, POINT client, const std::vector<std::string>& paths) {
  if (!window || paths.empty()) return false;
  auto dropped = std::make_shared<DroppedFiles>();
  dropped->files = paths;
  dropped->point = client;
  RECT area{};
  GetClientRect(window, &area);
  dropped->inClient = PtInRect(&area, client);
  const HANDLE handle = addObject(std::move(dropped));
  if (PostMessage(window, WM_DROPFILES, handle.number(), 0)) return true;
  removeObject(handle);
  return false;
}

bool dropHostFiles(HWND topLevel, POINT screen, const std::vector<std::string>& hostPaths) {
  const HWND window = receiver(topLevel, screen);
  std::vector<std::string> paths;
  for (const std::string& path : hostPaths)
    if (std::string own = reachHostFile(path); !own.empty()) paths.push_back(std::move(own));
  ScreenToClient(window, &screen);
  return dropFiles(window, screen, paths);
}

}  // namespace platform

using namespace platform;

void DragAcceptFiles(HWND window, BOOL accept) {
  const auto style = static_cast<DWORD>(GetWindowLong(window, GWL_EXSTYLE));
  SetWindowLong(window, GWL_EXSTYLE,
                static_cast<LONG>(accept ? style | WS_EX_ACCEPTFILES : style & ~WS_EX_ACCEPTFILES));
}

UINT DragQueryFile(HDROP drop, UINT index, LPSTR name, UINT size) {
  const auto dropped = findObject<DroppedFiles>(drop);
  if (!dropped) return 0;
  if (index == 0xFFFFFFFF) return static_cast<UINT>(dropped->files.size());
  if (index >= dropped->files.size()) return 0;
  const std::string& file = dropped->files[index];
  if (!name) return static_cast<UINT>(file.size());
  if (size == 0) return 0;
  lstrcpyn(name, file.c_str(), static_cast<int>(size));
  return static_cast<UINT>(lstrlen(name));
}
BOOL DragQueryPoint(HDROP drop, POINT* point) {
  const auto dropped = findObject<DroppedFiles>(drop);
  if (!dropped) return FALSE;
  *point = dropped->point;
  return dropped->inClient;
}
void DragFinish(HDROP drop) {
  if (findObject<DroppedFiles>(drop)) removeObject(drop);
}
