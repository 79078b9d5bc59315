// What the class library keeps for each thread: its object, the message being handled, the object
// that the next window is made for, and the objects that FromHandle lent.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/classlib/object.h"
#include "platform/messages/messages.h"

class CToolTipCtrl;
class CWinThread;
class CWnd;

namespace platform {

// Objects for handles that have none of their own. A modal loop frees those that were made while
// it handled a message, the thread's main loop all.
class LentObjects {
 public:
  ~LentObjects() { release(0); }

  // `make` gives the object, with the handle in it; it is parted from the handle with `part`.
  template <class Object, class Make>
  Object* lend(const CRuntimeClass* kind, DWORD handle, Make make, void (*part)(Object&)) {
    const auto known = places_.find({kind, handle});
    if (known != places_.end()) return static_cast<Object*>(entries_[known->second].object.get());
    std::unique_ptr<Object> made = make();
    Object* const object = made.get();
    places_[{kind, handle}] = entries_.size();
    entries_.push_back(
        {kind, handle, std::move(made), [part](CObject& old) { part(static_cast<Object&>(old)); }});
    return object;
  }
  std::size_t mark() const { return entries_.size(); }
  void release(std::size_t mark);  // all that were made since

 private:
  using Key = std::pair<const CRuntimeClass*, DWORD>;
  struct KeyHash {
    std::size_t operator()(const Key& key) const {
      return std::hash<const void*>()(key.first) * 31 + key.second;
    }
  };
  struct Entry {
    const CRuntimeClass* kind;
    DWORD handle;
    std::unique_ptr<CObject> object;
    std::function<void(CObject&)> part;
  };
  std::vector<Entry> entries_;
  std::unordered_map<Key, std::size_t, KeyHash> places_;
};

struct ThreadState {
  CWinThread* thread = nullptr;
  MSG* message = nullptr;  // the record that Default() passes on
  CWnd* creating = nullptr;
  HHOOK creationHook;
  LentObjects lent;
  int lentLocks = 0;
  std::vector<CWnd*> frames;  // of this thread, updated while it is idle like its main window
  CToolTipCtrl* tip = nullptr;
  HWND tipWindow;
  INT_PTR tipHit = -1;
  std::string className;  // what AfxRegisterWndClass gave last
  bool mainDialogEnded = false;
};
ThreadState& threadState();

// Before the window of a modal dialog goes. As the thread's main window it ends the thread, but
// only once the thread is back in its main loop: boxes that follow the dialog stay.
void leaveMainDialog(const CWnd& dialog);

}  // namespace platform
