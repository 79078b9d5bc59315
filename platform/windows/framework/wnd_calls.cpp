// What a window object does beyond a plain call: texts, styles, relatives, scroll bars, controls.
#include "platform/shell/help.h"
#include "platform/windows/framework/app.h"
#include "platform/windows/framework/controls/controls.h"
#include "platform/windows/framework/frames/frame.h"

// ---- Texts and styles --------------------------------------------------------------------------

void CWnd::GetWindowText(CString& text) const {
  // The length leaves out the terminating null, which is why the next call passes length + 1: a
  // title of 5 characters asks for 6. ReleaseBuffer then lets the string take its length from what
  // was really written.
  const int length = GetWindowTextLength();
  GetWindowText(text.GetBuffer(length), length + 1);
  text.ReleaseBuffer();
}

// Returns the number of characters. The text is emptied first, so an id without a control gives an
// empty string and 0 instead of what the caller had in it before.
int CWnd::GetDlgItemText(int id, CString& text) const {
  text.Empty();
  const HWND control = ::GetDlgItem(m_hWnd, id);
  if (control) FromHandle(control)->GetWindowText(text);
  return text.GetLength();
}

namespace {
// Bits are removed before others are added, so a bit named in both masks ends up set. With 0110
// before, remove 0010 and add 0001 give 0101. The result is false when nothing would change, and
// then the window isn't touched at all.
bool changeStyle(HWND window, int index, DWORD remove, DWORD add, UINT flags) {
  const auto before = static_cast<DWORD>(GetWindowLong(window, index));
  const DWORD after = (before & ~remove) | add;
  if (after == before) return false;
  SetWindowLong(window, index, static_cast<LONG>(after));
  // Some styles show only after the frame is worked out again, which a caller asks for with a flag
  // such as SWP_FRAMECHANGED. Size, place, order and activation are held fixed, so the flags can't
  // move the window by accident.
  if (flags)
    SetWindowPos(window, nullptr, 0, 0, 0, 0,
                 SWP_NOSIZE | SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE | flags);
  return true;
}
}  // namespace

BOOL CWnd::ModifyStyle(HWND window, DWORD remove, DWORD add, UINT flags) {
  return changeStyle(window, GWL_STYLE, remove, add, flags);
}
BOOL CWnd::ModifyStyleEx(HWND window, DWORD remove, DWORD add, UINT flags) {
  return changeStyle(window, GWL_EXSTYLE, remove, add, flags);
}

// ---- Relatives ---------------------------------------------------------------------------------

CWnd* CWnd::GetDlgItem(int id) const { return FromHandle(::GetDlgItem(m_hWnd, id)); }

namespace {
// Searches depth first, beginning with the direct child that has the id. A match further down
// inside that child wins over the child itself.
HWND findDescendant(HWND window, int id, BOOL onlyPermanent) {
  const HWND direct = GetDlgItem(window, id);
  if (direct) {
    const HWND deeper = GetTopWindow(direct) ? findDescendant(direct, id, onlyPermanent) : HWND();
    if (deeper) return deeper;
    // When only permanent objects count, a matching window without one is passed over and the
    // search goes on among the other branches.
    if (!onlyPermanent || CWnd::FromHandlePermanent(direct)) return direct;
  }
  // The id may sit below a child with quite another id, so the search goes through the subtree of
  // one child after another until something is found.
  for (HWND child = GetTopWindow(window); child; child = GetWindow(child, GW_HWNDNEXT))
    if (const HWND found = findDescendant(child, id, onlyPermanent)) return found;
  return nullptr;
}
}  // namespace

CWnd* CWnd::GetDescendantWindow(int id, BOOL onlyPermanent) const {
  return FromHandle(findDescendant(m_hWnd, id, onlyPermanent));
}

// Goes through the children in z-order. With deep set, a child gets the message before its own
// children do.
void CWnd::SendMessageToDescendants(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                                    BOOL deep, BOOL onlyPermanent) {
  for (HWND child = ::GetTopWindow(window); child; child = ::GetWindow(child, GW_HWNDNEXT)) {
    if (!onlyPermanent) {
      ::SendMessage(child, message, wParam, lParam);
    } else if (CWnd* const object = FromHandlePermanent(child)) {
      // Calls the object directly, not through SendMessage. AfxCallWndProc still sets the record
      // that Default() and the reflection of messages depend on. Children without a permanent
      // object are skipped, but the search below them goes on.
      AfxCallWndProc(object, child, message, wParam, lParam);
    }
    if (deep && ::GetTopWindow(child))
      SendMessageToDescendants(child, message, wParam, lParam, deep, onlyPermanent);
  }
}

namespace {
// A child window leads to its parent, any other to its owner. GetTopLevelParent thus climbs from a
// control to its dialog and on to the window that owns the dialog.
HWND parentOf(HWND window) {  // an MDI child's frame counts as its parent too
  return GetWindowLong(window, GWL_STYLE) & static_cast<LONG>(WS_CHILD)
             ? GetParent(window)
             : GetWindow(window, GW_OWNER);
}
}  // namespace

CWnd* CWnd::GetTopLevelParent() const {
  HWND window = m_hWnd;
  // Keeps the last handle that wasn't null, so a window with neither parent nor owner is its own
  // top-level parent.
  for (HWND next = window; next; next = parentOf(next)) window = next;
  return FromHandle(window);
}

// Finds the window that a dialog or message box should be owned by. A caller that passes disabled
// must enable the window returned there again when the dialog is done.
HWND CWnd::GetSafeOwner(CWnd* parent, HWND* disabled) {
  const CWnd* const start = parent ? parent : AfxGetMainWnd();
  HWND owner = start ? start->m_hWnd : HWND();
  // A child window can't be an owner, so a control or view passed as parent is exchanged for the
  // first window above it that isn't a child.
  while (owner && (GetWindowLong(owner, GWL_STYLE) & static_cast<LONG>(WS_CHILD)))
    owner = ::GetParent(owner);
  HWND top = owner;
  for (HWND next = owner; next; next = ::GetParent(next)) top = next;
  // Without a given parent the popup used last comes first, so a new box opens above a dialog that
  // is already up, not behind it.
  if (!parent && owner) owner = ::GetLastActivePopup(owner);
  if (disabled) {
    *disabled = top && top != owner && ::IsWindowEnabled(top) ? top : HWND();
    // The topmost window is disabled here only if it differs from the owner and was enabled.
    // Otherwise the caller gets null and has nothing to undo.
    if (*disabled) ::EnableWindow(*disabled, FALSE);
  }
  return owner;
}

// The search starts at the parent, so a frame never gets itself as the answer.
CFrameWnd* CWnd::GetParentFrame() const {
  if (!m_hWnd) return nullptr;
  for (CWnd* window = GetParent(); window; window = window->GetParent())
    if (window->IsFrameWnd()) return static_cast<CFrameWnd*>(window);
  return nullptr;
}

CFrameWnd* CWnd::GetTopLevelFrame() const {
  if (!m_hWnd) return nullptr;
  // Begins with the window itself if it is a frame, then climbs from frame to frame until there is
  // none above. A view in an MDI child therefore ends at the main frame.
  auto* top = IsFrameWnd() ? static_cast<CFrameWnd*>(const_cast<CWnd*>(this)) : GetParentFrame();
  while (CFrameWnd* const next = top ? top->GetParentFrame() : nullptr) top = next;
  return top;
}

// ---- Scroll bars: a window's own, or the control that stands for it ----------------------------

namespace {
// The handle and bar kind to pass to the system's scroll functions, which the methods below get
// from barOf.
struct Bar {
  HWND window;
  int kind;
};
// SB_CTL means that the window is itself a scroll bar. For the other kinds a control from
// GetScrollBarCtrl takes precedence, and the kind becomes SB_CTL because the call then goes to
// that control.
Bar barOf(const CWnd& window, int kind) {
  const CScrollBar* const control = kind == SB_CTL ? nullptr : window.GetScrollBarCtrl(kind);
  return control ? Bar{control->m_hWnd, SB_CTL} : Bar{window.m_hWnd, kind};
}
}  // namespace

int CWnd::GetScrollPos(int bar) const {
  const Bar it = barOf(*this, bar);
  return ::GetScrollPos(it.window, it.kind);
}
int CWnd::SetScrollPos(int bar, int position, BOOL redraw) {
  const Bar it = barOf(*this, bar);
  return ::SetScrollPos(it.window, it.kind, position, redraw);
}
void CWnd::GetScrollRange(int bar, int* minimum, int* maximum) const {
  const Bar it = barOf(*this, bar);
  ::GetScrollRange(it.window, it.kind, minimum, maximum);
}
void CWnd::SetScrollRange(int bar, int minimum, int maximum, BOOL redraw) {
  const Bar it = barOf(*this, bar);
  ::SetScrollRange(it.window, it.kind, minimum, maximum, redraw);
}
BOOL CWnd::SetScrollInfo(int bar, SCROLLINFO* info, BOOL redraw) {
  const Bar it = barOf(*this, bar);
  // The size is filled in here, so callers needn't set it. They still have to set fMask and the
  // fields it names.
  info->cbSize = sizeof *info;
  ::SetScrollInfo(it.window, it.kind, info, redraw);
  return TRUE;
}
BOOL CWnd::GetScrollInfo(int bar, SCROLLINFO* info, UINT mask) {
  const Bar it = barOf(*this, bar);
  info->cbSize = sizeof *info;
  info->fMask = mask;
  return ::GetScrollInfo(it.window, it.kind, info);
}
// Gives the highest position the thumb can reach, which is less than the maximum of the range once
// there is a page size. With a range of 0 to 100 and a page of 10 it is 100 - 9 = 91.
int CWnd::GetScrollLimit(int bar) {
  int minimum = 0, maximum = 0;
  GetScrollRange(bar, &minimum, &maximum);
  SCROLLINFO info{};
  // A page of 0 would give -1 and raise the limit, hence the lower bound of 0. If the call fails,
  // the plain maximum stands.
  if (GetScrollInfo(bar, &info, SIF_PAGE)) maximum -= std::max(static_cast<int>(info.nPage) - 1, 0);
  return maximum;
}

// ---- Controls in a dialog ----------------------------------------------------------------------

int CWnd::GetCheckedRadioButton(int first, int last) const {
  // Both ends belong to the group, and its ids must be consecutive. If several are checked, the
  // lowest id wins, and 0 means none.
  for (int id = first; id <= last; ++id)
    if (IsDlgButtonChecked(id)) return id;
  return 0;
}

BOOL CWnd::ExecuteDlgInit(LPCSTR) { return TRUE; }  // our templates hold no such data

// Gives one child after another the chance to update itself: first by its own reflected handler,
// then by this window's map, and last through target.
void CWnd::UpdateDialogControls(CCmdTarget* target, BOOL disableIfNoHandler) {
  for (HWND child = ::GetTopWindow(m_hWnd); child; child = ::GetWindow(child, GW_HWNDNEXT)) {
    CCmdUI item;
    item.m_nID = LOWORD(static_cast<DWORD>(::GetDlgCtrlID(child)));
    item.m_pOther = FromHandle(child);
    CWnd* const object = FromHandlePermanent(child);
    constexpr int reflected = static_cast<int>(WM_COMMAND + WM_REFLECT_BASE);
    // The code has the form that ReflectChildNotify uses for commands, with the notification in
    // the low word and the reflected message in the high one. A control that handles it is
    // finished.
    if (object && object->OnCmdMsg(0, MAKELONG(0xFFFF, reflected), &item, nullptr)) continue;
    // The qualified call bypasses overrides of OnCmdMsg, so a derived class doesn't send the
    // command along its wider route here. That is left to DoUpdate with target.
    if (item.m_nID && CWnd::OnCmdMsg(item.m_nID, CN_UPDATE_COMMAND_UI, &item, nullptr)) continue;
    // Of the controls without a handler only push buttons stand for commands.
    const DWORD kind = item.m_pOther->GetStyle() & BS_TYPEMASK;
    const bool isPush = (item.m_pOther->SendMessage(WM_GETDLGCODE) & DLGC_BUTTON) &&
                        (kind == BS_PUSHBUTTON || kind == BS_DEFPUSHBUTTON || kind == BS_OWNERDRAW);
    item.DoUpdate(target, disableIfNoHandler && isPush);
  }
}

// ---- Help --------------------------------------------------------------------------------------

void CWnd::WinHelp(DWORD data, UINT command) {
  CWinApp* const app = AfxGetApp();
  // The path of the help file belongs to the application object, so without one there is nothing
  // to open.
  if (!app) return;
  const CWaitCursor wait;
  CWnd* const main = GetTopLevelParent();
  ::WinHelp(main ? main->m_hWnd : m_hWnd, app->m_pszHelpFilePath, command, data);
}

namespace {
constexpr const char* helpIdProperty = "ContextHelpId";
}
