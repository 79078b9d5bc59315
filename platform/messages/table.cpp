/*
 * Keeps the register of this program's windows and answers questions about windows of any program.
 * A map leads from handles to records under its own handleLock, while windowLock() guards the
 * z-order lists and the records. addWindow fills the map alone; removeWindow takes a window out of
 * both. Where both locks are needed, windowLock() comes first and handleLock last. factsOf looks
 * here first, then knows the desktop, and at last asks the other programs.
 */
#include "platform/messages/table.h"

#include "platform/kernel/processes/processes.h"
#include "platform/messages/programs.h"
#include "platform/messages/queue.h"
#include "platform/messages/send.h"

namespace platform {
namespace {

// Lives as long as the process: threads may end while static objects die.
struct Windows {
  // Recursive because descendants() locks it anew at every level.
  std::recursive_mutex lock;            // windowLock()
  std::vector<WindowPointer> topLevel;  // topmost first
  std::vector<WindowPointer> messageOnly;
  // Looking up a handle waits for nobody: other programs' messages come in this way.
  std::mutex handleLock;
  std::unordered_map<HWND, WindowPointer> windows;
  // The next number to give out. Equal to lastHandle, the block is used up, as it is at the start.
  DWORD nextHandle = 0;
  // One past the end: a block that begins at 5000 gives 5000 to 5000 + handleBlockSize - 1.
  DWORD lastHandle = 0;  // of the block that the desktop gave

  static Windows& instance() {
    static Windows& table = *new Windows;
    return table;
  }
};

auto& installed = *new std::unique_ptr<WindowSystem>;  // threads outlive static objects

}  // namespace

std::recursive_mutex& windowLock() { return Windows::instance().lock; }

// Deletes the system installed before, so pointers got from windowSystem() earlier end with it.
void installWindowSystem(std::unique_ptr<WindowSystem> system) { installed = std::move(system); }
WindowSystem* windowSystem() { return installed.get(); }

WindowPointer findWindow(HWND handle) {
  // Most questions are about the window that asks them. Only its own thread destroys it.
  if (const WindowPointer* own = handlingWindow(handle); own && !(*own)->destroyed) return *own;
  Windows& table = Windows::instance();
  std::lock_guard guard(table.handleLock);
  const auto found = table.windows.find(handle);
  // The pointer is copied under the lock, so the record outlives a removal by another thread.
  // Callers that let other code run have to look at `destroyed` again.
  return found == table.windows.end() ? nullptr : found->second;
}

WindowPointer needWindow(HWND handle) {
  WindowPointer window = findWindow(handle);
  if (!window) SetLastError(ERROR_INVALID_WINDOW_HANDLE);
  return window;
}

std::vector<WindowPointer> topLevelWindows() {
  std::lock_guard guard(windowLock());
  // A copy, so that callers can walk it without the lock while windows come, go and change order.
  return Windows::instance().topLevel;
}

std::vector<WindowPointer> messageOnlyWindows() {
  std::lock_guard guard(windowLock());
  return Windows::instance().messageOnly;
}

bool isOwnThread(const WindowPointer& window) { return window->queue->isCurrent(); }

bool isVisible(const Window& window) {
  // A child with WS_VISIBLE in a hidden parent is not visible. Owners play no part.
  for (const Window* each = &window; each; each = each->parent.get())
    if (!(each->style & WS_VISIBLE)) return false;
  return true;
}

HWND newWindowHandle() {
  Windows& table = Windows::instance();
  for (;;) {
    {
      std::lock_guard guard(table.handleLock);
      if (table.nextHandle != table.lastHandle) return HWND(table.nextHandle++);
    }
    // Asked without handleLock, so that lookups go on meanwhile.
    const DWORD block = newHandleBlock();
    std::lock_guard guard(table.handleLock);
    // Another thread has brought a block in the meantime. That one is used, and the numbers of
    // this one are given up.
    if (table.nextHandle != table.lastHandle) continue;
    table.nextHandle = block;
    table.lastHandle = block + handleBlockSize;
  }
}

void addWindow(const WindowPointer& window) {
  Windows& table = Windows::instance();
  std::lock_guard guard(table.handleLock);
  // Gives the window no place among its siblings. A handle already in the map would keep its old
  // record.
  table.windows.emplace(window->handle, window);
}

// `window` must be the caller's own pointer, not a reference into a sibling list or the map,
// because both entries are erased here. Its parent and messageOnly must still be as they were when
// it was listed, or siblingsOf picks the wrong list.
void removeWindow(const WindowPointer& window) {
  std::lock_guard guard(windowLock());
  window->destroyed = true;
  std::erase(siblingsOf(*window), window);
  Windows& table = Windows::instance();
  std::lock_guard handles(table.handleLock);
  table.windows.erase(window->handle);
}

std::vector<WindowPointer>& siblingsOf(const Window& window) {
  if (window.parent) return window.parent->children;
  Windows& table = Windows::instance();
  return window.messageOnly ? table.messageOnly : table.topLevel;
}

std::vector<WindowPointer> descendants(const WindowPointer& window) {
  std::lock_guard guard(windowLock());
  std::vector<WindowPointer> all;
  // Each child is followed at once by all that is inside it: A holding A1, and B behind A, give A,
  // A1, B.
  for (const WindowPointer& child : window->children) {
    all.push_back(child);
    const auto below = descendants(child);
    all.insert(all.end(), below.begin(), below.end());
  }
  return all;
}

namespace {

// The one that was active last. A window that a dialog keeps disabled stands back behind it, also
// when nobody kept record.
HWND lastActivePopupOf(const Window& window) {
  constexpr DWORD usable = WS_VISIBLE, states = WS_VISIBLE | WS_DISABLED;
  const WindowPointer last = findWindow(window.lastActivePopup);
  // The remembered window counts only while it is visible and enabled. Otherwise a disabled window
  // looks for the topmost usable one that it owns, directly or through other owners.
  if (last && (last->style & states) == usable) return last->handle;
  if (window.style & WS_DISABLED)
    for (const WindowPointer& other : Windows::instance().topLevel)
      for (const Window* owner = other->owner.get(); owner; owner = owner->owner.get())
        if (owner == &window && (other->style & states) == usable) return other->handle;
  return window.handle;
}

}  // namespace

WindowFacts describe(const Window& window) {
  // Filled on the first call and kept for the whole process.
  static const DWORD process = GetCurrentProcessId();  // asking the host each time is slow
  WindowFacts facts;
  facts.style = window.style;
  facts.exStyle = window.exStyle;
  facts.window = window.window;
  facts.client = window.client;
  if (window.parent) facts.parent = window.parent->handle;
  facts.owner = window.owner ? window.owner->handle : window.foreignOwner;
  facts.lastActivePopup = lastActivePopupOf(window);
  facts.id = static_cast<LONG>(window.id);
  facts.thread = window.queue->threadId();
  facts.process = process;
  facts.visible = isVisible(window);
  return facts;
}

std::optional<WindowFacts> factsOf(HWND handle) {
  {
    std::lock_guard guard(windowLock());
    // The lock ends with this block, so it is not held while another program is asked below.
    if (const WindowPointer window = findWindow(handle)) return describe(*window);
  }
  // The desktop has no record. Its thread, process and handles of parent and owner stay empty.
  if (handle == desktopWindow) {
    WindowFacts facts;
    facts.style = WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN;
    facts.window = windowSystem() ? windowSystem()->screenArea() : RECT{0, 0, 1024, 768};
    facts.client = facts.window;
    facts.lastActivePopup = handle;
    facts.visible = true;
    return facts;
  }
  if (const auto foreign = askAboutWindow(handle)) return foreign->facts;
  SetLastError(ERROR_INVALID_WINDOW_HANDLE);
  return {};
}

// The thread can take no messages any more: its windows go without any.
void destroyWindowsOfThread(const ThreadQueue& queue) {
  std::vector<WindowPointer> own;
  {
    Windows& table = Windows::instance();
    // Only collected here: removeWindow erases from this map, and it takes windowLock() before
    // handleLock.
    std::lock_guard guard(table.handleLock);
    for (const auto& [handle, window] : table.windows)
      if (window->queue.get() == &queue) own.push_back(window);
  }
  for (const WindowPointer& window : own) {
    removeWindow(window);
    if (windowSystem()) windowSystem()->destroying(window);
    withdrawWindow(*window);
  }
}

}  // namespace platform
