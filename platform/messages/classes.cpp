/*
 * Keeps one list of window classes for the whole program behind a mutex, and serves registration,
 * lookup and queries from it. RegisterClass widens its argument for RegisterClassEx, which checks
 * it and appends a shared record; findClass then resolves a name or atom to that record for window
 * creation and GetClassInfoEx. A window holds its record itself, so GetClassName and GetClassLong
 * read it from there without searching the list. Records leave the list when their module goes,
 * but live on while a window still points at them.
 */
#include "platform/messages/classes.h"

#include "platform/kernel/modules/modules.h"
#include "platform/kernel/system.h"
#include "platform/messages/programs.h"
#include "platform/messages/table.h"

namespace platform {
namespace {

struct ClassTable {
  std::mutex lock;
  std::vector<std::shared_ptr<WindowClass>> classes;
  // Raised before use, so the first class gets 0xC001. Forgetting a class doesn't lower it.
  ATOM lastAtom = 0xC000;

  static ClassTable& instance() {
    // Made on first use and never deleted, because the callback given to onModuleGone keeps the
    // plain pointer.
    static ClassTable& table = [&]() -> ClassTable& {
      auto* const made = new ClassTable;
      onModuleGone([made](HMODULE module) { made->forget(module); });
      return *made;
    }();
    return table;
  }
  // A class can't outlive its code. The program's own and the system's stay until the end.
  void forget(HMODULE module) {
    if (module == GetModuleHandle(nullptr)) return;
    std::lock_guard guard(lock);
    // Either tie is enough: a class registered for the program's instance still goes when its
    // procedure lies in the module that leaves.
    std::erase_if(classes, [module](const auto& each) {
      return each->instance == module ||
             moduleOf(reinterpret_cast<const void*>(each->procedure)) == module;
    });
  }
};

// An atom travels in the pointer itself, as a value below 0x10000, and must not be read as text.
// Real names match without case: "Edit" finds "EDIT".
bool hasName(const WindowClass& windowClass, LPCSTR name) {
  if (IS_INTRESOURCE(name))
    return windowClass.atom == static_cast<ATOM>(reinterpret_cast<std::uintptr_t>(name));
  return lstrcmpi(windowClass.name.c_str(), name) == 0;
}

}  // namespace

// An exact instance match wins at once, wherever it stands in the list. Otherwise the last class
// that qualifies as global is returned: one with CS_GLOBALCLASS, one registered without an
// instance, or any of that name if the caller gives no instance.
std::shared_ptr<WindowClass> findClass(HINSTANCE instance, LPCSTR name) {
  if (!name) return {};
  ClassTable& table = ClassTable::instance();
  std::lock_guard guard(table.lock);
  std::shared_ptr<WindowClass> global;
  for (const auto& each : table.classes) {
    if (!hasName(*each, name)) continue;
    if (each->instance == instance) return each;
    if ((each->style & CS_GLOBALCLASS) || !instance || !each->instance) global = each;
  }
  return global;
}

std::string lowered(LPCSTR text) {
  std::string lower(text ? text : "");
  CharLowerBuff(lower.data(), static_cast<DWORD>(lower.size()));
  return lower;
}

bool readExtra(const std::vector<BYTE>& extra, int index, void* value, std::size_t size) {
  // The sign is tested before the cast: -1 would become the largest size_t, and adding 4 would
  // wrap to 3 and pass. With 8 bytes kept and a size of 4, index 4 is the last one accepted.
  if (index < 0 || static_cast<std::size_t>(index) + size > extra.size()) return false;
  std::memcpy(value, extra.data() + index, size);
  return true;
}

bool writeExtra(std::vector<BYTE>& extra, int index, const void* value, std::size_t size) {
  if (index < 0 || static_cast<std::size_t>(index) + size > extra.size()) return false;
  std::memcpy(extra.data() + index, value, size);
  return true;
}

}  // namespace platform

using namespace platform;

ATOM RegisterClassEx(const WNDCLASSEX* wanted) {
  // IS_INTRESOURCE also catches a null name. Negative extra sizes must stop here, since
  // CreateWindowEx casts windowExtra to size_t to size a window's bytes.
  if (!wanted || !wanted->lpszClassName || IS_INTRESOURCE(wanted->lpszClassName) ||
      !*wanted->lpszClassName || !wanted->lpfnWndProc || wanted->cbWndExtra < 0 ||
      wanted->cbClsExtra < 0) {
    SetLastError(ERROR_INVALID_PARAMETER);
    return 0;
  }
  ClassTable& table = ClassTable::instance();
  std::lock_guard guard(table.lock);
  // The lock is held from this search to the push_back, so two threads can't both register one
  // name for the same instance. Other instances may reuse the name.
  for (const auto& each : table.classes)
    if (each->instance == wanted->hInstance && hasName(*each, wanted->lpszClassName)) {
      SetLastError(ERROR_CLASS_ALREADY_EXISTS);
      return 0;
    }
  const auto made = std::make_shared<WindowClass>();
  made->name = wanted->lpszClassName;
  made->atom = ++table.lastAtom;
  made->style = wanted->style;
  made->procedure = wanted->lpfnWndProc;
  made->classExtra = wanted->cbClsExtra;
  made->windowExtra = wanted->cbWndExtra;
  made->instance = wanted->hInstance;
  made->icon = wanted->hIcon;
  made->smallIcon = wanted->hIconSm;
  made->cursor = wanted->hCursor;
  made->background = wanted->hbrBackground;
  // A null menu name counts as the number 0. It leaves menuNumber 0 and menuName empty, which
  // GetClassInfoEx turns back into null.
  if (IS_INTRESOURCE(wanted->lpszMenuName))
    made->menuNumber = static_cast<int>(reinterpret_cast<std::uintptr_t>(wanted->lpszMenuName));
  else
    made->menuName = wanted->lpszMenuName;
  table.classes.push_back(made);
  return made->atom;
}

ATOM RegisterClass(const WNDCLASS* wanted) {
  if (!wanted) {
    SetLastError(ERROR_INVALID_PARAMETER);
    return 0;
  }
  const WNDCLASSEX extended{sizeof(WNDCLASSEX),   wanted->style,         wanted->lpfnWndProc,
                            wanted->cbClsExtra,   wanted->cbWndExtra,    wanted->hInstance,
                            wanted->hIcon,        wanted->hCursor,       wanted->hbrBackground,
                            wanted->lpszMenuName, wanted->lpszClassName, {}};
  return RegisterClassEx(&extended);
}

// Reports the caller's instance, not the one that registered the class. The name pointers lead
// into the shared record, so they stay its property and last only as long as it does.
BOOL GetClassInfoEx(HINSTANCE instance, LPCSTR name, WNDCLASSEX* info) {
  const auto found = findClass(instance, name);
  if (!found || !info) {
    SetLastError(ERROR_CLASS_DOES_NOT_EXIST);
    return FALSE;
  }
  *info = {sizeof(WNDCLASSEX),
           found->style,
           found->procedure,
           found->classExtra,
           found->windowExtra,
           instance,
           found->icon,
           found->cursor,
           found->background,
           found->menuNumber         ? MAKEINTRESOURCE(found->menuNumber)
           : found->menuName.empty() ? nullptr
                                     : found->menuName.c_str(),
           found->name.c_str(),
           found->smallIcon};
  return TRUE;
}

BOOL GetClassInfo(HINSTANCE instance, LPCSTR name, WNDCLASS* info) {
  WNDCLASSEX extended;
  if (!info || !GetClassInfoEx(instance, name, &extended)) return FALSE;
  *info = {extended.style,        extended.lpfnWndProc,   extended.cbClsExtra,
           extended.cbWndExtra,   extended.hInstance,     extended.hIcon,
           extended.hCursor,      extended.hbrBackground, extended.lpszMenuName,
           extended.lpszClassName};
  return TRUE;
}

// The size includes the final zero: with 5, "Button" is cut to "Butt" and 4 is returned.
int GetClassName(HWND handle, LPSTR name, int size) {
  if (!name || size <= 0) return 0;
  std::string text;
  if (const WindowPointer window = findWindow(handle)) {
    text = window->windowClass->name;
  } else if (handle == desktopWindow) {
    text = "#32769";
  } else if (const auto foreign = askAboutWindow(handle)) {
    text = foreign->className;
  } else {
    SetLastError(ERROR_INVALID_WINDOW_HANDLE);
    return 0;
  }
  lstrcpyn(name, text.c_str(), size);
  return lstrlen(name);
}

DWORD GetClassLong(HWND handle, int index) {
  std::lock_guard guard(windowLock());
  const WindowPointer window = needWindow(handle);
  if (!window) return 0;
  const WindowClass& record = *window->windowClass;
  switch (index) {
    case GCL_STYLE:
      return record.style;
    case GCL_HICON:
      return static_cast<DWORD>(record.icon.number());
    case GCL_HICONSM:  // an icon also holds its small picture
      return static_cast<DWORD>((record.smallIcon ? record.smallIcon : record.icon).number());
    default:
      // A stored value of 0 also returns 0, but without setting this error.
      SetLastError(ERROR_INVALID_INDEX);
      return 0;
  }
}
