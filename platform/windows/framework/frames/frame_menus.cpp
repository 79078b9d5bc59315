// A frame's menus, message line, tips and help, and what it does while its
// thread is idle.
#include "platform/kernel/system.h"
#include "platform/shell/help.h"
#include "platform/windows/framework/app.h"
#include "platform/windows/framework/bars/bars.h"
#include "platform/windows/framework/frames/frame.h"

// ---- Menus --------------------------------------------------------------------------------------

namespace {

// The commands of a popup as the person is about to see them.
void updateMenu(CMenu& menu, CCmdTarget& target, BOOL disableIfNoHandler) {
  // One CCmdUI serves the whole popup, and m_nIndexMax is read again after each handler has run,
  // so the loop holds up when handlers change the menu.
  CCmdUI item;
  item.m_pMenu = &menu;
  item.m_nIndexMax = menu.GetMenuItemCount();
  for (item.m_nIndex = 0; item.m_nIndex < item.m_nIndexMax; ++item.m_nIndex) {
    item.m_nID = menu.GetMenuItemID(static_cast<int>(item.m_nIndex));
    // Id 0 is a separator, which has no command to ask about.
    if (item.m_nID == 0) continue;
    item.m_pSubMenu = nullptr;
    // GetMenuItemID gives this value, -1 as a UINT, for an item that opens a popup.
    if (item.m_nID == 0xFFFFFFFF) {
      // A popup is asked about under the number of its first item.
      item.m_pSubMenu = menu.GetSubMenu(static_cast<int>(item.m_nIndex));
      if (!item.m_pSubMenu) continue;
      item.m_nID = item.m_pSubMenu->GetMenuItemID(0);
      if (item.m_nID == 0 || item.m_nID == 0xFFFFFFFF) continue;
      // With FALSE a popup stays enabled even if nobody answers for its first item.
      item.DoUpdate(&target, FALSE);
    } else {
      // Ids from 0xF000 up go to the system or the MDI client and have no handler here, so the
      // lack of one must not grey them.
      item.DoUpdate(&target, disableIfNoHandler && item.m_nID < 0xF000);
    }
    // A handler may have put in or taken out items.
    const UINT count = menu.GetMenuItemCount();
    if (count < item.m_nIndexMax) {
      // Steps back by as many items as were removed. If the item at index 2 of 5 is taken out, the
      // index falls to 1 and the loop goes on at 2, where the next item now lies. The min keeps
      // the unsigned index from wrapping below 0.
      item.m_nIndex -= std::min(item.m_nIndexMax - count, item.m_nIndex);
      while (item.m_nIndex < count &&
             menu.GetMenuItemID(static_cast<int>(item.m_nIndex)) == item.m_nID)
        ++item.m_nIndex;
    }
    item.m_nIndexMax = count;
  }
}

}  // namespace

void CFrameWnd::OnInitMenuPopup(CMenu* menu, UINT, BOOL systemMenu) {
  // Runs just before the popup opens, so the states are fresh. The system menu is left to Windows.
  if (!systemMenu && menu) updateMenu(*menu, *this, m_bAutoMenuEnable);
}

void CFrameWnd::OnUpdateFrameMenu(HMENU alternative) {
  const HMENU wanted = alternative ? alternative : m_hMenuDefault;
  // A child window has no menu bar, and the handle in its place is its control id. The comparison
  // saves the redraw that SetMenu brings even for the same menu.
  if (!(GetStyle() & WS_CHILD) && ::GetMenu(m_hWnd) != wanted) ::SetMenu(m_hWnd, wanted);
}

void CFrameWnd::OnMenuSelect(UINT id, UINT flags, HMENU menu) {
  // Flags of 0xFFFF together with no menu mean that the menu was closed, so the line goes back to
  // its resting text.
  if (flags == 0xFFFF && !menu) {
    m_nIDTracking = AFX_IDS_IDLEMESSAGE;
  } else {
    constexpr UINT silent = MF_SEPARATOR | MF_POPUP | MF_MENUBREAK | MF_MENUBARBREAK;
    // Separators and popups have no text, and 0 makes OnSetMessageString clear the line. The id is
    // also kept for OnCommandHelp, which gives help on the tracked command.
    m_nIDTracking = id == 0 || (flags & silent) ? 0 : id;
  }
  if (m_nIDTracking != m_nIDLastMessage && GetMessageBar())
    SendMessage(WM_SETMESSAGESTRING, m_nIDTracking);
}

void CFrameWnd::OnEnterIdle(UINT, CWnd*) { Default(); }

// ---- Message line -------------------------------------------------------------------------------

CWnd* CFrameWnd::GetMessageBar() { return GetDescendantWindow(AFX_IDW_STATUS_BAR, TRUE); }

void CFrameWnd::SetMessageText(LPCSTR text) {
  // With id 0 the text is shown as it is, and 0 becomes the last message id.
  SendMessage(WM_SETMESSAGESTRING, 0, reinterpret_cast<LPARAM>(text));
}
void CFrameWnd::SetMessageText(UINT id) { SendMessage(WM_SETMESSAGESTRING, id); }

void CFrameWnd::GetMessageString(UINT id, CString& text) const {
  CString both;  // the text of the line, and behind it that of the tip
  text.Empty();
  // The resource holds both texts with a line break between them. From "Opens a file\nOpen" this
  // takes "Opens a file", and OnToolTipText takes "Open".
  if (both.LoadString(id)) AfxExtractSubString(text, both, 0);
  if (text.IsEmpty() && id == AFX_IDS_IDLEMESSAGE) text = "Ready";
}

LRESULT CFrameWnd::OnSetMessageString(WPARAM id, LPARAM text) {
  // Read first because it is the result: a caller can later restore the message it replaced.
  const UINT before = m_nIDLastMessage;
  if (CWnd* const line = GetMessageBar()) {
    // A click on the tool that the text is of may bring another frame in front, with its own line.
    static thread_local HWND lastLine;
    // Each thread remembers the line it wrote to last. When this message goes to another line, the
    // old one is put back to rest, or it would keep a text that no longer applies.
    const HWND left = std::exchange(lastLine, line->m_hWnd);
    CWnd* const leftLine = left != line->m_hWnd ? CWnd::FromHandlePermanent(left) : nullptr;
    CFrameWnd* const leftFrame = leftLine ? leftLine->GetParentFrame() : nullptr;
    if (leftFrame && leftFrame != this && leftFrame->m_nIDLastMessage != AFX_IDS_IDLEMESSAGE) {
      CString atRest;
      leftFrame->GetMessageString(AFX_IDS_IDLEMESSAGE, atRest);
      leftLine->SetWindowText(atRest);
      leftFrame->m_nIDLastMessage = AFX_IDS_IDLEMESSAGE;
    }
    CString shown(reinterpret_cast<LPCSTR>(text));
    // The line may belong to another frame, which knows what it says at rest.
    CFrameWnd* const owner = line->GetParentFrame();
    const CFrameWnd& frame = owner && id == AFX_IDS_IDLEMESSAGE ? *owner : *this;
    // A given text wins over the id. With neither, shown stays empty and the line is cleared.
    if (!text && id) frame.GetMessageString(static_cast<UINT>(id), shown);
    line->SetWindowText(shown);
    // The owner compares with this id in OnMenuSelect, so it must know what another frame has put
    // on its line.
    if (owner && owner != this) owner->m_nIDLastMessage = static_cast<UINT>(id);
  }
  m_nIDLastMessage = static_cast<UINT>(id);
  m_nIDTracking = static_cast<UINT>(id);
  return before;
}

LRESULT CFrameWnd::OnPopMessageString(WPARAM id, LPARAM text) {
  return SendMessage(WM_SETMESSAGESTRING, id, text);
}

BOOL CFrameWnd::OnToolTipText(UINT, NMHDR* header, LRESULT* result) {
  auto& tip = *reinterpret_cast<NMTTDISPINFO*>(header);
  UINT_PTR id = header->idFrom;
  // With this flag idFrom is a window handle, and the string is looked up by that window's control
  // id instead.
  if (tip.uFlags & TTF_IDISHWND)
    id = LOWORD(static_cast<DWORD>(::GetDlgCtrlID(HWND(static_cast<WPARAM>(id)))));
  CString texts, text;
  if (id && texts.LoadString(static_cast<UINT>(id))) AfxExtractSubString(text, texts, 1);
  // Cuts a long tip to the size of szText, with its closing zero. Without a string the tip is
  // empty, but the notification still counts as handled.
  lstrcpyn(tip.szText, text, sizeof tip.szText);
  *result = 0;
  return TRUE;
}

// ---- While the thread is idle -------------------------------------------------------------------

LRESULT CFrameWnd::OnIdleUpdateCmdUI(WPARAM, LPARAM) {
  if (m_nIdleFlags & idleMenu) OnUpdateFrameMenu(m_hMenuAlt);
  if (m_nIdleFlags & idleTitle) OnUpdateFrameTitle(TRUE);
  // Must come before the layout test, since it may set idleLayout itself. The flags are cleared
  // last, once all of them have been served.
  UpdateBarsForIdle();
  if (m_nIdleFlags & idleLayout) RecalcLayout(m_nIdleFlags & idleNotify);
  m_nIdleFlags = 0;
  return 0;
}

// Bars that are to be shown or hidden, all with one layout.
void CFrameWnd::UpdateBarsForIdle() {
  bool changed = false;
  // Walks a copy, so that the list may change while a bar appears or vanishes. Bars without a
  // window are passed over.
  for (CControlBar* const bar : std::vector<CControlBar*>(m_listControlBars))
    if (bar->m_hWnd && bar->ApplyDelayedShow()) changed = true;
  if (changed) m_nIdleFlags |= idleLayout;
}

void CFrameWnd::OnUpdateControlBarMenu(CCmdUI* item) {
  // An id that is not one of this frame's bars is routed on, so that another target can answer for
  // it.
  if (const CControlBar* const bar = GetControlBar(item->m_nID))
    item->SetCheck(bar->IsVisible());
  else
    item->ContinueRouting();
}

BOOL CFrameWnd::OnBarCheck(UINT id) {
  CControlBar* const bar = GetControlBar(id);
  // FALSE leaves the command unhandled, so the search for a handler goes on.
  if (!bar) return FALSE;
  ShowControlBar(bar, !bar->IsVisible(), FALSE);
  return TRUE;
}

void CFrameWnd::OnUpdateKeyIndicator(CCmdUI* item) {
  const int key = item->m_nID == ID_INDICATOR_CAPS  ? VK_CAPITAL
                  : item->m_nID == ID_INDICATOR_NUM ? VK_NUMLOCK
                                                    : VK_SCROLL;
  // The low bit of GetKeyState tells whether the key is toggled on; whether it is held down is in
  // the high bit.
  item->Enable(::GetKeyState(key) & 1);
}

// ---- Help ---------------------------------------------------------------------------------------

LRESULT CFrameWnd::OnCommandHelp(WPARAM, LPARAM lParam) {
  // A number that came with the message is used first, then the command being tracked in a menu,
  // then the frame's own help id. With none of them the answer is FALSE, and the caller can try
  // elsewhere.
  if (!lParam) {
    if (IsTracking())
      lParam = static_cast<LPARAM>(HID_BASE_COMMAND + m_nIDTracking);
    else if (m_nIDHelp)
      lParam = static_cast<LPARAM>(HID_BASE_RESOURCE + m_nIDHelp);
  }
  if (!lParam) return FALSE;
  if (CWinApp* const app = AfxGetApp()) app->WinHelp(static_cast<DWORD_PTR>(lParam));
  return TRUE;
}

LRESULT CFrameWnd::OnHelpHitTest(WPARAM, LPARAM) {
  // Answers the question that ProcessHelpMsg sends; 0 makes it go on to the parent window.
  return m_nIDHelp ? static_cast<LRESULT>(HID_BASE_RESOURCE + m_nIDHelp) : 0;
}

void CFrameWnd::OnHelp() {
  if (CWinApp* const app = AfxGetApp()) app->OnHelp();
}

void CFrameWnd::OnUpdateContextHelp(CCmdUI* item) {
  item->Enable(AfxGetApp() != nullptr);
  item->SetCheck(m_bHelpMode);
}

// The help number of what lies under the mouse; nonzero: the click is used up.
BOOL CFrameWnd::ProcessHelpMsg(MSG& message, DWORD* context) {
  if (message.message != WM_LBUTTONDOWN && message.message != WM_NCLBUTTONDOWN) return FALSE;
  const LPARAM place = MAKELPARAM(message.pt.x, message.pt.y);
  // Climbs from the innermost window until one gives a number. If none does, context is 0 and the
  // click is still used up.
  for (HWND window = ::WindowFromPoint(message.pt); window; window = ::GetParent(window)) {
    *context = static_cast<DWORD>(::SendMessage(window, WM_HELPHITTEST, 0, place));
    if (*context) break;
  }
  return TRUE;
}

void CFrameWnd::OnContextHelp() {
  CFrameWnd* const top = GetTopLevelFrame();
  // The mode is kept in the top-level frame, so a frame inside it passes the command up.
  if (top != this) return top->OnContextHelp();
  // The command may come again through the loop below. This clears m_bHelpMode, and the loop then
  // ends at its condition.
  if (m_bHelpMode) return ExitHelpMode();
  m_bHelpMode = TRUE;
  // A dispatched message may destroy the frame and its object with it. The handle is kept outside
  // the object, so that the test after the dispatch needs no member.
  const HWND window = m_hWnd;
  const HCURSOR cursor = ::LoadCursor(nullptr, IDC_HELP);
  SetMessageText(AFX_IDS_HELPMODEMESSAGE);
  SetCapture();
  DWORD context = 0;
  MSG message;
  while (m_bHelpMode && ::GetMessage(&message, nullptr, 0, 0) > 0) {
    ::SetCursor(cursor);
    const bool escape = message.message == WM_KEYDOWN && message.wParam == VK_ESCAPE;
    if (escape || ProcessHelpMsg(message, &context)) break;
    // Kept from the windows below, which would otherwise set their own cursor or react to the
    // release of a button.
    if (message.message == WM_MOUSEMOVE || message.message == WM_LBUTTONUP) continue;
    ::TranslateMessage(&message);
    ::DispatchMessage(&message);
    if (!::IsWindow(window)) return;
  }
  ::ReleaseCapture();
  ExitHelpMode();
  // Sent after the mode has ended and the line is at rest. Escape leaves context at 0, so no help
  // opens.
  if (context) SendMessage(WM_COMMANDHELP, 0, static_cast<LPARAM>(context));
}

void CFrameWnd::ExitHelpMode() {
  // May be called twice, by the repeated command and again after the loop; the second call finds
  // the flag cleared and does nothing.
  if (!std::exchange(m_bHelpMode, FALSE)) return;
  SetMessageText(AFX_IDS_IDLEMESSAGE);
}
