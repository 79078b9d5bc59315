/*
 * Runs a drag inside the program from pressed button to drop. DoDragDrop holds the mouse and loops
 * over its thread's messages; after a mouse or key message it finds the window under the pointer
 * and passes the position to a Visit. The Visit turns positions into enter, scroll, over, leave
 * and drop calls on the registered target, made on the thread of the target's window. Windows and
 * targets meet in one table under a lock, which Register fills and Revoke clears. Targets read the
 * data through COleDataObject, which hands out copies.
 */
#include "platform/windows/framework/ole_drop.h"

#include "platform/kernel/memory.h"
#include "platform/messages/window.h"
#include "platform/windows/framework/thread_state.h"

namespace {

HGLOBAL copyOf(HGLOBAL memory) {
  if (!memory) return nullptr;
  const SIZE_T size = GlobalSize(memory);
  const HGLOBAL copy = GlobalAlloc(GMEM_MOVEABLE, size);
  if (!copy) return nullptr;
  std::memcpy(GlobalLock(copy), GlobalLock(memory), size);
  GlobalUnlock(memory);
  GlobalUnlock(copy);
  return copy;
}

// The targets of all windows of this program.
struct Targets {
  std::mutex lock;
  std::unordered_map<HWND, COleDropTarget*> all;
};
Targets& targets() {
  // Never deleted, so that targets destroyed while the program ends can still revoke themselves.
  static auto& known = *new Targets;
  return known;
}

COleDropTarget* targetOf(HWND window) {
  const std::lock_guard guard(targets().lock);
  const auto found = targets().all.find(window);
  return found == targets().all.end() ? nullptr : found->second;
}

// The window at a place, or the next one above it, that takes drops.
HWND targetAt(POINT screen) {
  HWND window = WindowFromPoint(screen);
  // The climb goes no further than a window without WS_CHILD, because GetParent would give the
  // owner there and not an enclosing window.
  while (window && !targetOf(window))
    window =
        GetWindowLong(window, GWL_STYLE) & static_cast<LONG>(WS_CHILD) ? GetParent(window) : HWND();
  return window;
}

// One visit of the mouse at one target. Its handlers run on the thread of its window.
class Visit {
 public:
  Visit(COleDataSource& source, DROPEFFECT allowed) : data_(&source), allowed_(allowed) {}

  DROPEFFECT moveTo(HWND window, POINT screen, DWORD keyState) {
    if (window != window_) {
      // Must come before window_ changes, since leave speaks to the window that window_ names.
      leave();
      window_ = window;
      effect_ = call(screen, [&](COleDropTarget& target, CWnd* object, CPoint point) {
        return target.OnDragEnter(object, &data_, keyState, point);
      });
    } else {
      effect_ = call(screen, [&](COleDropTarget& target, CWnd* object, CPoint point) {
        // A scroll answer takes the place of OnDragOver for this move.
        const DROPEFFECT scrolls = target.OnDragScroll(object, keyState, point);
        return scrolls & DROPEFFECT_SCROLL ? scrolls
                                           : target.OnDragOver(object, &data_, keyState, point);
      });
    }
    // With copy and move allowed (3), a target that wants a link (4) ends up with 0, no drop.
    effect_ = permitted(effect_);
    return effect_;
  }

  void leave() {
    call({}, [](COleDropTarget& target, CWnd* object, CPoint) {
      target.OnDragLeave(object);
      return DROPEFFECT_NONE;
    });
    window_ = nullptr;
  }

  DROPEFFECT drop(POINT screen) {
    // Scrolling alone is no consent to a drop, so the target gets a leave instead.
    if ((effect_ & ~DROPEFFECT_SCROLL) == DROPEFFECT_NONE) {
      leave();
      return DROPEFFECT_NONE;
    }
    return call(screen, [&](COleDropTarget& target, CWnd* object, CPoint point) {
      const DROPEFFECT done = target.OnDropEx(object, &data_, effect_, allowed_, point);
      if (done != static_cast<DROPEFFECT>(-1)) return done;
      return target.OnDrop(object, &data_, effect_, point) ? effect_ : DROPEFFECT_NONE;
    });
  }

 private:
  DROPEFFECT permitted(DROPEFFECT wanted) const { return wanted & (allowed_ | DROPEFFECT_SCROLL); }
  template <class Job>
  DROPEFFECT call(POINT screen, Job job) {
    const platform::WindowPointer record = window_ ? platform::findWindow(window_) : nullptr;
    DROPEFFECT answer = DROPEFFECT_NONE;
    if (!record) return answer;
    // The job uses this frame's variables by reference, so runOnOwner has to finish it before
    // returning.
    platform::runOnOwner(record, [&] {
      // Looked up again on the owner's thread, as the target may have been revoked since the
      // window was chosen.
      COleDropTarget* const target = targetOf(window_);
      if (!target) return;
      POINT client = screen;
      ScreenToClient(window_, &client);
      answer = job(*target, CWnd::FromHandle(window_), client);
    });
    return answer;
  }

  COleDataObject data_;
  DROPEFFECT allowed_;
  HWND window_;
  DROPEFFECT effect_ = DROPEFFECT_NONE;
};

// By the messages that the thread has taken: on a busy machine the button may be up again before
// the drag begins, and the pointer elsewhere before it ends.
DWORD heldKeys() {
  constexpr struct {
    int key;
    DWORD bit;
  } keys[] = {{VK_LBUTTON, MK_LBUTTON}, {VK_RBUTTON, MK_RBUTTON}, {VK_MBUTTON, MK_MBUTTON},
              {VK_SHIFT, MK_SHIFT},     {VK_CONTROL, MK_CONTROL}, {VK_MENU, MK_ALT}};
  DWORD state = 0;
  for (const auto& key : keys)
    if (GetKeyState(key.key) < 0) state |= key.bit;
  return state;
}

constexpr DWORD anyButton = MK_LBUTTON | MK_RBUTTON | MK_MBUTTON;

bool steersDrag(const MSG& message) {
  return (message.message >= WM_MOUSEFIRST && message.message <= WM_MOUSELAST) ||
         (message.message >= WM_KEYFIRST && message.message <= WM_KEYLAST);
}

// A window of this thread that gets the mouse while it drags.
class MouseHold {
 public:
  MouseHold()
      : window_(CreateWindowEx(0, "Static", nullptr, WS_POPUP, 0, 0, 0, 0, nullptr, nullptr,
                               nullptr, nullptr)) {
    SetCapture(window_);
  }
  ~MouseHold() {
    // Another window may have taken the capture meanwhile; then it is not ours to release.
    if (GetCapture() == window_) ReleaseCapture();
    DestroyWindow(window_);
  }
  MouseHold(const MouseHold&) = delete;
  MouseHold& operator=(const MouseHold&) = delete;
  bool lost() const { return GetCapture() != window_; }

 private:
  HWND window_;
};

}  // namespace

// ---- Source ------------------------------------------------------------------------------------

COleDataSource::~COleDataSource() { Empty(); }

void COleDataSource::Empty() {
  for (const auto& [format, memory] : data_)
    if (memory) GlobalFree(memory);
  data_.clear();
}

void COleDataSource::CacheGlobalData(UINT format, HGLOBAL memory) {
  HGLOBAL& kept = data_[format];
  // The same handle given twice must not be freed, as it is still kept.
  if (kept && kept != memory) GlobalFree(kept);
  // A null kept here still lists the format; Render asks for its memory when it is wanted.
  kept = memory;
}

HGLOBAL COleDataSource::Render(UINT format) {
  const auto found = data_.find(format);
  if (found == data_.end()) return nullptr;
  // Memory rendered once is kept for later calls. A failed attempt is reset to null, whatever the
  // handler wrote, so the next call asks again.
  if (!found->second && !OnRenderGlobalData(format, &found->second)) found->second = nullptr;
  return found->second;
}

DROPEFFECT COleDataSource::DoDragDrop(DWORD allowed, LPCRECT start, COleDropSource* source) {
  COleDropSource usual;
  if (!source) source = &usual;
  if (!(heldKeys() & anyButton)) return DROPEFFECT_NONE;
  const MouseHold mouse;
  Visit visit(*this, allowed);
  bool begun = !start || ::IsRectEmpty(start);
  for (;;) {
    const DWORD place = GetMessagePos();
    // Signed halves, because screens to the left of or above the main one have negative positions.
    const POINT at{static_cast<short>(LOWORD(place)), static_cast<short>(HIWORD(place))};
    const DWORD keyState = heldKeys();
    const COleDropSource::Decision decision =
        mouse.lost() ? COleDropSource::cancel
                     : source->QueryContinueDrag(GetKeyState(VK_ESCAPE) < 0, keyState);
    // A null start has already set begun, so PtInRect never sees it. Once true, begun stays true
    // even if the pointer comes back.
    begun = begun || !::PtInRect(start, at);
    if (decision == COleDropSource::cancel || (!begun && decision == COleDropSource::drop)) {
      visit.leave();
      return DROPEFFECT_NONE;
    }
    // Runs before a drop too, so that the target answers for the final place.
    if (begun) source->GiveFeedback(visit.moveTo(targetAt(at), at, keyState));
    if (decision == COleDropSource::drop) return visit.drop(at) & ~DROPEFFECT_SCROLL;

    MSG message;
    do {
      if (GetMessage(&message, nullptr, 0, 0) <= 0) {
        // WM_QUIT was meant for the outer loop, so it is posted again with its exit code.
        PostQuitMessage(static_cast<int>(message.wParam));
        visit.leave();
        return DROPEFFECT_NONE;
      }
      // Painting, timers and the like go on during the drag; mouse and key messages are consumed
      // here.
      if (!steersDrag(message)) DispatchMessage(&message);
    } while (!steersDrag(message));
  }
}

COleDropSource::Decision COleDropSource::QueryContinueDrag(BOOL escapePressed, DWORD keyState) {
  if (escapePressed) return cancel;
  return keyState & anyButton ? proceed : drop;
}
void COleDropSource::GiveFeedback(DROPEFFECT effect) {
  SetCursor(LoadCursor(nullptr, effect & ~DROPEFFECT_SCROLL ? IDC_ARROW : IDC_NO));
}

// ---- Data as the target sees it ----------------------------------------------------------------

BOOL COleDataObject::IsDataAvailable(UINT format) const { return source_->data_.contains(format); }

HGLOBAL COleDataObject::GetGlobalData(UINT format) const { return copyOf(source_->Render(format)); }

// ---- Target ------------------------------------------------------------------------------------

COleDropTarget::~COleDropTarget() { COleDropTarget::Revoke(); }

BOOL COleDropTarget::Register(CWnd* window) {
  const std::lock_guard guard(targets().lock);
  // One target for a window and one window for a target; the test and the entry share one lock, so
  // two threads can't both win the same window.
  if (m_hWnd || targets().all.contains(window->m_hWnd)) return FALSE;
  m_hWnd = window->m_hWnd;
  targets().all[m_hWnd] = this;
  window->m_pDropTarget = this;
  return TRUE;
}

void COleDropTarget::Revoke() {
  // Cleared first, so a second Revoke, such as the destructor's, does nothing.
  const HWND window = std::exchange(m_hWnd, HWND());
  if (!window) return;
  {
    const std::lock_guard guard(targets().lock);
    targets().all.erase(window);
  }
  CWnd* const object = CWnd::FromHandlePermanent(window);
  if (object && object->m_pDropTarget == this) object->m_pDropTarget = nullptr;
}

DROPEFFECT COleDropTarget::OnDragEnter(CWnd*, COleDataObject*, DWORD, CPoint) {
  return DROPEFFECT_NONE;
}
DROPEFFECT COleDropTarget::OnDragOver(CWnd*, COleDataObject*, DWORD, CPoint) {
  return DROPEFFECT_NONE;
}
void COleDropTarget::OnDragLeave(CWnd*) {}
BOOL COleDropTarget::OnDrop(CWnd*, COleDataObject*, DROPEFFECT, CPoint) { return FALSE; }
DROPEFFECT COleDropTarget::OnDropEx(CWnd*, COleDataObject*, DROPEFFECT, DROPEFFECT, CPoint) {
  return static_cast<DROPEFFECT>(-1);
}
DROPEFFECT COleDropTarget::OnDragScroll(CWnd*, DWORD, CPoint) { return DROPEFFECT_NONE; }

DROPEFFECT platform::dropData(HWND window, COleDataSource& data, POINT client, DWORD keyState,
                              DROPEFFECT allowed) {
  POINT screen = client;
  ClientToScreen(window, &screen);
  Visit visit(data, allowed);
  visit.moveTo(window, screen, keyState);
  // The first move only enters; the second, on the same window, asks OnDragScroll and OnDragOver.
  visit.moveTo(window, screen, keyState);
  return visit.drop(screen);
}
