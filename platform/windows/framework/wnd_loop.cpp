// What happens to messages before they are dispatched, the loop of modal windows, and the tips that
// follow the mouse.
#include "platform/windows/framework/app.h"
#include "platform/windows/framework/controls/controls.h"
#include "platform/windows/framework/idle.h"
#include "platform/windows/framework/thread_state.h"
#include "platform/windows/manager/dialogs/dialog_class.h"
#include "platform/windows/manager/dialogs/interruption.h"
#include "platform/windows/manager/dialogs/modal_watch.h"

using platform::threadState;

// Offers a message to the objects from its window upwards until one takes it. The window given as
// stop still gets its turn, since the comparison comes after the call. With a null stop the walk
// goes on to the last parent.
BOOL CWnd::WalkPreTranslateTree(HWND stop, MSG* message) {
  for (HWND window = message->hwnd; window; window = ::GetParent(window)) {
    CWnd* const object = FromHandlePermanent(window);
    if (object && object->PreTranslateMessage(message)) return TRUE;
    if (window == stop) break;
  }
  return FALSE;
}

// The tips only look on: FALSE lets the message go on to be dispatched. An override that doesn't
// call this one gets no tips from it.
BOOL CWnd::PreTranslateMessage(MSG* message) {
  FilterToolTipMessage(message);
  return FALSE;
}

// IsDialogMessage sees keyboard and mouse messages only. TRUE means that it has already dealt with
// the message, which must then not be dispatched a second time.
BOOL CWnd::PreTranslateInput(MSG* message) {
  const bool isInput = (message->message >= WM_KEYFIRST && message->message <= WM_KEYLAST) ||
                       (message->message >= WM_MOUSEFIRST && message->message <= WM_MOUSELAST);
  return isInput && IsDialogMessage(message);
}

// ---- Modal loop --------------------------------------------------------------------------------

namespace {

// Lets a test see and answer the window as soon as it waits for the person.
class Watch {
 public:
  ~Watch() {
    if (ticket_) platform::modalWatcher()->closed(*ticket_, result);
  }
  // True when the watcher may have done something just now.
  bool tell(const CWnd& window) {
    platform::ModalWatcher* const watcher = platform::modalWatcher();
    // One ticket is taken per watch, so the loop reports its window once, however often it runs
    // out of messages.
    if (!watcher || ticket_) return false;
    platform::ModalOpening what;
    what.window = window.m_hWnd;
    what.owner = GetWindow(window.m_hWnd, GW_OWNER);
    if (const auto dialog = platform::dialogState(window.m_hWnd)) what.number = dialog->number;
    CString title;
    window.GetWindowText(title);
    what.title = title.view();
    ticket_ = watcher->opened(what);
    return true;
  }
  int result = 0;

 private:
  std::optional<int> ticket_;
};

}  // namespace

// Runs until EndModalLoop is called, the window is gone or the program quits. Messages come first;
// when the queue is empty, showing the window, telling the watcher and idle work follow in that
// order. Returns the modal result, or -1 on quitting.
int CWnd::RunModalLoop(DWORD flags) {
  // Kept in a local because a handler may destroy the window and its object. After that the handle
  // can still be tested, while a member can't be read.
  const HWND window = m_hWnd;
  const HWND owner = ::GetParent(window);
  bool toShow = (flags & MLF_SHOWONIDLE) && !(GetStyle() & WS_VISIBLE);
  m_nFlags |= WF_MODALLOOP | WF_CONTINUEMODAL;
  platform::ThreadState& state = threadState();
  // The release below goes back to this mark, so what was lent before this loop began is left
  // alone. That matters when one modal loop runs inside another.
  const std::size_t lentBefore = state.lent.mark();
  platform::IdleTurns turns;
  Watch watch;

  while (ContinueModal()) {
    MSG next;
    // The message is only looked at here and stays in the queue, because AfxPumpMessage fetches it
    // itself.
    if (PeekMessage(&next, nullptr, 0, 0, PM_NOREMOVE)) {
      if (!AfxPumpMessage()) {
        // The loop outside finds it again.
        const CWinThread* const thread = AfxGetThread();
        AfxPostQuitMessage(static_cast<int>(thread ? thread->m_msgCur.wParam : next.wParam));
        m_nFlags &= ~(WF_MODALLOOP | WF_CONTINUEMODAL);
        return -1;
      }
      // Has to come before ContinueModal is called again, since dispatching may have destroyed the
      // window and the object with it.
      if (!IsWindow(window)) break;
      if (platform::startsIdle(next)) turns.begin();
      continue;
    }
    // The window appears once the queue is empty for the first time, so what its start posted is
    // already done by then.
    if (toShow) {
      toShow = false;
      ShowWindow(SW_SHOWNORMAL);
      UpdateWindow();
      continue;
    }
    // The watcher may have posted something in answer, so the queue is looked at again before the
    // loop goes to sleep.
    if (watch.tell(*this)) continue;
    state.lent.release(lentBefore);
    if (!turns.wanted()) {
      // With no idle work left the thread sleeps until a new message arrives.
      WaitMessage();
      continue;
    }
    // The owner hears of the waiting once per round of idle turns, on turn 0, not on each turn.
    if (turns.count() == 0 && !(flags & MLF_NOIDLEMSG) && platform::findWindow(owner))
      ::SendMessage(owner, WM_ENTERIDLE, MSGF_DIALOGBOX, window.number());
    // An answer other than 0 asks for another turn. With MLF_NOKICKIDLE nothing is sent and more
    // is false, which ends the round.
    const bool more = !(flags & MLF_NOKICKIDLE) &&
                      ::SendMessage(window, WM_KICKIDLE, MSGF_DIALOGBOX, turns.count());
    turns.done(more);
    if (!IsWindow(window)) break;
  }
  // The object may have gone with its window.
  if (!IsWindow(window) && !FromHandlePermanent(window)) {
    // m_nModalResult went with the object, so the loop answers as if the window had been
    // cancelled.
    watch.result = IDCANCEL;
    return watch.result;
  }
  m_nFlags &= ~(WF_MODALLOOP | WF_CONTINUEMODAL);
  watch.result = m_nModalResult;
  return m_nModalResult;
}

// The result is stored even when no loop is running. A second call during the same loop replaces
// the first result.
void CWnd::EndModalLoop(int result) {
  m_nModalResult = result;
  if (!(m_nFlags & WF_CONTINUEMODAL)) return;
  m_nFlags &= ~WF_CONTINUEMODAL;
  // The loop may be asleep in WaitMessage. An empty message wakes it to see that the flag is gone.
  PostMessage(WM_NULL);
}

namespace {
// What the manager's own windows wait for is written as everywhere else in the program.
[[maybe_unused]] const bool pumpInstalled = [] {
  platform::setMessagePump([] {
    // Handles one message per call. On quitting, the message has been taken from the queue, so it
    // is posted again with its exit code for the loop outside.
    if (AfxPumpMessage()) return;
    const CWinThread* const thread = AfxGetThread();
    AfxPostQuitMessage(thread ? static_cast<int>(thread->m_msgCur.wParam) : 0);
  });
  return true;
}();
}  // namespace

// ---- Tips --------------------------------------------------------------------------------------

BOOL CWnd::EnableTips(BOOL enable, UINT flag) {
  m_nFlags = enable ? m_nFlags | flag : m_nFlags & ~flag;
  // The tip is shared by the windows of a thread, so it is destroyed only if this window was the
  // last to use it.
  if (!enable && threadState().tipWindow == m_hWnd) DestroyThreadTip();
  return TRUE;
}

CToolTipCtrl* CWnd::GetThreadTip() { return threadState().tip; }

void CWnd::DestroyThreadTip() {
  platform::ThreadState& state = threadState();
  // The pointer leaves the state before the window is destroyed, so code that runs during the
  // destruction finds no tip there. The object itself is deleted at the end of the method.
  const std::unique_ptr<CToolTipCtrl> tip(std::exchange(state.tip, nullptr));
  state.tipWindow = nullptr;
  state.tipHit = -1;
  if (tip) tip->DestroyWindow();
}

void CWnd::CancelToolTips(BOOL) {
  platform::ThreadState& state = threadState();
  if (state.tip) state.tip->Pop();
  // Forgetting the hit makes the next mouse move over the same control count as new, so its tip
  // can come up again.
  state.tipHit = -1;
}

// Gives the id of the child under the point, or -1 for no tool. A child whose own id is -1
// therefore counts as none.
INT_PTR CWnd::OnToolHitTest(CPoint point, TOOLINFO* info) const {
  const HWND child = ChildWindowFromPointEx(m_hWnd, point, CWP_SKIPINVISIBLE);
  // Where no child lies at the point, the system returns the window itself, or null for a point
  // outside it.
  if (!child || child == m_hWnd) return -1;
  if (info) {
    info->hwnd = m_hWnd;
    // With TTF_IDISHWND the tool is known by its window handle, not by a number. The text is asked
    // for when the tip is about to show.
    info->uId = child.number();
    info->uFlags |= TTF_IDISHWND;
    info->lpszText = LPSTR_TEXTCALLBACK;
    if (!(::SendMessage(child, WM_GETDLGCODE, 0, 0) & DLGC_BUTTON)) info->uFlags |= TTF_CENTERTIP;
  }
  return ::GetDlgCtrlID(child);
}

namespace {

bool isMouseMove(const MSG& message) {
  return message.message == WM_MOUSEMOVE || message.message == WM_NCMOUSEMOVE;
}
bool isPress(UINT message) {
  return message == WM_LBUTTONDOWN || message == WM_RBUTTONDOWN || message == WM_MBUTTONDOWN ||
         message == WM_NCLBUTTONDOWN || message == WM_NCRBUTTONDOWN || message == WM_KEYDOWN ||
         message == WM_SYSKEYDOWN;
}
bool anyButtonDown() {
  return GetKeyState(VK_LBUTTON) < 0 || GetKeyState(VK_RBUTTON) < 0 || GetKeyState(VK_MBUTTON) < 0;
}

}  // namespace

// Follows the mouse for windows with tips turned on. A press of a key or button hides the tip, and
// moves with a button held are ignored, so none appears while dragging.
void CWnd::FilterToolTipMessage(MSG* message) {
  if (!(m_nFlags & (WF_TOOLTIPS | WF_TRACKINGTOOLTIPS))) return;
  if (isPress(message->message)) return CancelToolTips();
  if (!isMouseMove(*message) || anyButtonDown()) return;

  platform::ThreadState& state = threadState();
  CWnd* const owner = GetTopLevelParent();
  // A tip belongs to the top-level window it was created for. When the mouse comes to a window
  // under another one, the old tip is dropped and a new one made below.
  if (state.tip && ::GetWindow(state.tip->m_hWnd, GW_OWNER) != owner->m_hWnd) DestroyThreadTip();
  // The screen position is used because client and non-client moves give their coordinates in
  // lParam differently.
  CPoint point = message->pt;
  ScreenToClient(&point);
  TOOLINFO tool{};
  tool.cbSize = sizeof tool;
  const INT_PTR hit = OnToolHitTest(point, &tool);
  // As long as the mouse stays on the same tool of the same window, the tool isn't registered
  // again and the move is just passed on.
  if (hit != state.tipHit || state.tipWindow != m_hWnd) {
    if (state.tip) state.tip->Pop();
    state.tipHit = hit;
    state.tipWindow = m_hWnd;
    if (hit != -1) {
      if (!state.tip) {
        auto made = std::make_unique<CToolTipCtrl>();
        // Until creation succeeds the pointer owns the object, so a failure deletes it. The hit is
        // already recorded by then, so the next attempt comes when the mouse reaches another tool.
        if (!made->Create(owner, TTS_ALWAYSTIP)) return;
        state.tip = made.release();
      }
      // The tool may be registered from an earlier visit. Deleting it first keeps it from being in
      // the list twice.
      state.tip->SendMessage(TTM_DELTOOL, 0, reinterpret_cast<LPARAM>(&tool));
      state.tip->SendMessage(TTM_ADDTOOL, 0, reinterpret_cast<LPARAM>(&tool));
      state.tip->Activate(TRUE);
    }
  }
  if (hit != -1 && state.tip) {
    // Frames may have tips, too.
    MSG relayed = *message;
    // A non-client move is passed on as a plain one with client coordinates, which are what the
    // tip compares with its tools.
    relayed.message = WM_MOUSEMOVE;
    relayed.wParam = 0;
    relayed.lParam = MAKELPARAM(point.x, point.y);
    state.tip->RelayEvent(&relayed);
  }
}
