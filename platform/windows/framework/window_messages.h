// The entries of message maps for window messages. Each calls the member of that name with the
// message's parts taken apart.
#pragma once

#include "platform/windows/framework/wnd.h"

namespace platform {

// Null for number 0. A window without an object gets a lent one, which idle time may free, so
// handlers must not keep the pointer.
inline CWnd* windowOf(WPARAM number) { return CWnd::FromHandle(HWND(number)); }
inline CWnd* windowOf(LPARAM number) { return CWnd::FromHandle(HWND(number)); }
// For coordinates and sizes, which CPoint takes from the two halves: 0x00C80140 gives 320 here and
// 200 from highNumber.
inline int lowNumber(LPARAM packed) { return CPoint(packed).x; }
inline int highNumber(LPARAM packed) { return CPoint(packed).y; }
// For counts and flags, which have no sign: 0xC01E0001 gives 1 here and 0xC01E from high.
inline UINT low(LPARAM packed) { return LOWORD(static_cast<std::uint64_t>(packed)); }
inline UINT high(LPARAM packed) { return HIWORD(static_cast<std::uint64_t>(packed)); }
// Nothing checks the type: the message must be one that brings such a record. The record stays the
// sender's and holds only while the message is handled.
template <class Record>
Record* recordOf(LPARAM address) {
  return reinterpret_cast<Record*>(address);
}
// Any control may stand behind a scroll message.
inline CScrollBar* scrollBarOf(LPARAM number) {
  // A window's own scroll bars send 0 here, so handlers must expect null.
  return reinterpret_cast<CScrollBar*>(windowOf(number));
}

// A context that a message brings; it stays the sender's.
class LentDC : public CDC {
 public:
  explicit LentDC(HDC context) { Attach(context); }
  // Must part from the context before the destructor of CDC runs, which would delete a context it
  // still held.
  ~LentDC() override { Detach(); }
};

}  // namespace platform

#define WINDOW_MESSAGE(message, ...) \
  MESSAGE_ENTRY(message, 0, 0, 0, using namespace platform; __VA_ARGS__; return TRUE;)

// A result of -1 makes the creation fail, 0 lets it go on.
#define ON_WM_CREATE() \
  WINDOW_MESSAGE(WM_CREATE, call.result = self->OnCreate(recordOf<CREATESTRUCT>(call.lParam)))
// Children still exist at this point; the object is parted from its window only in WM_NCDESTROY.
#define ON_WM_DESTROY() WINDOW_MESSAGE(WM_DESTROY, self->OnDestroy())
#define ON_WM_MOVE() \
  WINDOW_MESSAGE(WM_MOVE, self->OnMove(lowNumber(call.lParam), highNumber(call.lParam)))
// wParam tells the kind, such as SIZE_MINIMIZED; the halves of lParam are the width and height of
// the client area.
#define ON_WM_SIZE()                                                                           \
  WINDOW_MESSAGE(WM_SIZE, self->OnSize(static_cast<UINT>(call.wParam), lowNumber(call.lParam), \
                                       highNumber(call.lParam)))
// The high word is nonzero for a minimized window. The other window may be null.
#define ON_WM_ACTIVATE()                                                                   \
  WINDOW_MESSAGE(WM_ACTIVATE, self->OnActivate(LOWORD(call.wParam), windowOf(call.lParam), \
                                               HIWORD(call.wParam)))
// The window that loses the focus, or null.
#define ON_WM_SETFOCUS() WINDOW_MESSAGE(WM_SETFOCUS, self->OnSetFocus(windowOf(call.wParam)))
// The window that gets the focus, or null.
#define ON_WM_KILLFOCUS() WINDOW_MESSAGE(WM_KILLFOCUS, self->OnKillFocus(windowOf(call.wParam)))
#define ON_WM_ENABLE() WINDOW_MESSAGE(WM_ENABLE, self->OnEnable(static_cast<BOOL>(call.wParam)))
// The handler must validate the window, as BeginPaint does, or WM_PAINT keeps coming.
#define ON_WM_PAINT() WINDOW_MESSAGE(WM_PAINT, self->OnPaint())
// The default handling destroys the window, so a handler that doesn't pass the message on keeps it
// open.
#define ON_WM_CLOSE() WINDOW_MESSAGE(WM_CLOSE, self->OnClose())
// A result of 0 refuses the end of the session.
#define ON_WM_QUERYENDSESSION() \
  WINDOW_MESSAGE(WM_QUERYENDSESSION, call.result = self->OnQueryEndSession())
// FALSE means that the session goes on after all.
#define ON_WM_ENDSESSION() \
  WINDOW_MESSAGE(WM_ENDSESSION, self->OnEndSession(static_cast<BOOL>(call.wParam)))
// A nonzero result says that the background is done. The context is parted again as the entry
// returns.
#define ON_WM_ERASEBKGND()                                        \
  WINDOW_MESSAGE(WM_ERASEBKGND, LentDC context(HDC(call.wParam)); \
                 call.result = self->OnEraseBkgnd(&context))
#define ON_WM_QUERYDRAGICON() \
  WINDOW_MESSAGE(WM_QUERYDRAGICON, call.result = self->OnQueryDragIcon().number())
// The second value is 0 when a call of ShowWindow is the cause.
#define ON_WM_SHOWWINDOW()                                                         \
  WINDOW_MESSAGE(WM_SHOWWINDOW, self->OnShowWindow(static_cast<BOOL>(call.wParam), \
                                                   static_cast<UINT>(call.lParam)))
// All kinds of WM_CTLCOLOR* come as this one message.
#define ON_WM_CTLCOLOR()                                                             \
  WINDOW_MESSAGE(                                                                    \
      WM_CTLCOLOR, const AFX_CTLCOLOR& asked = *recordOf<AFX_CTLCOLOR>(call.lParam); \
      LentDC context(asked.hDC);                                                     \
      call.result =                                                                  \
          self->OnCtlColor(&context, CWnd::FromHandle(asked.hWnd), asked.nCtlType).number())
#define ON_WM_SYSCOLORCHANGE() WINDOW_MESSAGE(WM_SYSCOLORCHANGE, self->OnSysColorChange())
// The text names the changed section and may be null.
#define ON_WM_SETTINGCHANGE()                                                            \
  WINDOW_MESSAGE(WM_SETTINGCHANGE, self->OnSettingChange(static_cast<UINT>(call.wParam), \
                                                         recordOf<const char>(call.lParam)))
#define ON_WM_WININICHANGE() \
  WINDOW_MESSAGE(WM_WININICHANGE, self->OnWinIniChange(recordOf<const char>(call.lParam)))
#define ON_WM_CANCELMODE() WINDOW_MESSAGE(WM_CANCELMODE, self->OnCancelMode())
// wParam is the window under the pointer, which may be a child. The low half is the hit-test code,
// the high half the mouse message; a nonzero result stops further handling.
#define ON_WM_SETCURSOR()                                       \
  WINDOW_MESSAGE(WM_SETCURSOR, call.result = self->OnSetCursor( \
                                   windowOf(call.wParam),       \
                                   static_cast<UINT>(lowNumber(call.lParam)), high(call.lParam)))
// The window is the top-level parent of the one clicked. The result is an MA_ code, which also
// decides whether the click is dropped.
#define ON_WM_MOUSEACTIVATE()              \
  WINDOW_MESSAGE(                          \
      WM_MOUSEACTIVATE,                    \
      call.result = self->OnMouseActivate( \
          windowOf(call.wParam), static_cast<UINT>(lowNumber(call.lParam)), high(call.lParam)))
// The handler answers by changing the record in place.
#define ON_WM_GETMINMAXINFO() \
  WINDOW_MESSAGE(WM_GETMINMAXINFO, self->OnGetMinMaxInfo(recordOf<MINMAXINFO>(call.lParam)))
// Changes to the record take effect, since the window has not moved yet.
#define ON_WM_WINDOWPOSCHANGING() \
  WINDOW_MESSAGE(WM_WINDOWPOSCHANGING, self->OnWindowPosChanging(recordOf<WINDOWPOS>(call.lParam)))
// The default handling makes WM_SIZE and WM_MOVE out of this message, so a handler that doesn't
// pass it on gets neither.
#define ON_WM_WINDOWPOSCHANGED() \
  WINDOW_MESSAGE(WM_WINDOWPOSCHANGED, self->OnWindowPosChanged(recordOf<WINDOWPOS>(call.lParam)))
#define ON_WM_HELPINFO() \
  WINDOW_MESSAGE(WM_HELP, call.result = self->OnHelpInfo(recordOf<HELPINFO>(call.lParam)))
// The point is in screen coordinates, and (-1,-1) when the keyboard asked for the menu.
#define ON_WM_CONTEXTMENU() \
  WINDOW_MESSAGE(WM_CONTEXTMENU, self->OnContextMenu(windowOf(call.wParam), CPoint(call.lParam)))
// The number is the control's id, or 0 for a menu. The result is set after the call because the
// member returns none.
#define ON_WM_DRAWITEM()                                                               \
  WINDOW_MESSAGE(WM_DRAWITEM, self->OnDrawItem(static_cast<int>(call.wParam),          \
                                               recordOf<DRAWITEMSTRUCT>(call.lParam)); \
                 call.result = TRUE)
// The handler writes the item's size into the record.
#define ON_WM_MEASUREITEM()                                                                     \
  WINDOW_MESSAGE(WM_MEASUREITEM, self->OnMeasureItem(static_cast<int>(call.wParam),             \
                                                     recordOf<MEASUREITEMSTRUCT>(call.lParam)); \
                 call.result = TRUE)
#define ON_WM_DELETEITEM()                                                                   \
  WINDOW_MESSAGE(WM_DELETEITEM, self->OnDeleteItem(static_cast<int>(call.wParam),            \
                                                   recordOf<DELETEITEMSTRUCT>(call.lParam)); \
                 call.result = TRUE)
// The result orders two items: -1, 0 or 1 for before, equal or after.
#define ON_WM_COMPAREITEM()                                                       \
  WINDOW_MESSAGE(WM_COMPAREITEM,                                                  \
                 call.result = self->OnCompareItem(static_cast<int>(call.wParam), \
                                                   recordOf<COMPAREITEMSTRUCT>(call.lParam)))
// The words are the key and the caret's position. A result of -1 asks for the default action, -2
// for none, and 0 or more for the default action on that item.
#define ON_WM_CHARTOITEM()                                                                    \
  WINDOW_MESSAGE(WM_CHARTOITEM,                                                               \
                 call.result = self->OnCharToItem(                                            \
                     LOWORD(call.wParam), reinterpret_cast<CListBox*>(windowOf(call.lParam)), \
                     HIWORD(call.wParam)))
// Same results as for WM_CHARTOITEM, but the key is a virtual key code.
#define ON_WM_VKEYTOITEM()                                                                    \
  WINDOW_MESSAGE(WM_VKEYTOITEM,                                                               \
                 call.result = self->OnVKeyToItem(                                            \
                     LOWORD(call.wParam), reinterpret_cast<CListBox*>(windowOf(call.lParam)), \
                     HIWORD(call.wParam)))
// wParam goes on whole: its low word is the event, and the high word depends on that event.
#define ON_WM_PARENTNOTIFY() \
  WINDOW_MESSAGE(WM_PARENTNOTIFY, self->OnParentNotify(static_cast<UINT>(call.wParam), call.lParam))
// The position has only 16 bits: 70000 arrives as 4464. Handlers with larger ranges must ask the
// scroll bar itself.
#define ON_WM_HSCROLL()                                                                \
  WINDOW_MESSAGE(WM_HSCROLL, self->OnHScroll(LOWORD(call.wParam), HIWORD(call.wParam), \
                                             scrollBarOf(call.lParam)))
#define ON_WM_VSCROLL()                                                                \
  WINDOW_MESSAGE(WM_VSCROLL, self->OnVScroll(LOWORD(call.wParam), HIWORD(call.wParam), \
                                             scrollBarOf(call.lParam)))

// A result of FALSE stops the creation before WM_CREATE.
#define ON_WM_NCCREATE() \
  WINDOW_MESSAGE(WM_NCCREATE, call.result = self->OnNcCreate(recordOf<CREATESTRUCT>(call.lParam)))
// Nothing may touch self after the call, since the object may delete itself in PostNcDestroy.
#define ON_WM_NCDESTROY() WINDOW_MESSAGE(WM_NCDESTROY, self->OnNcDestroy())
// Only with wParam TRUE is there a full record; with FALSE lParam points to a single RECT, which
// is the first of the record's rectangles.
#define ON_WM_NCCALCSIZE()                                                         \
  WINDOW_MESSAGE(WM_NCCALCSIZE, self->OnNcCalcSize(static_cast<BOOL>(call.wParam), \
                                                   recordOf<NCCALCSIZE_PARAMS>(call.lParam)))
// The point is in screen coordinates; the result is a hit-test code such as HTCLIENT.
#define ON_WM_NCHITTEST() \
  WINDOW_MESSAGE(WM_NCHITTEST, call.result = self->OnNcHitTest(CPoint(call.lParam)))
#define ON_WM_NCPAINT() WINDOW_MESSAGE(WM_NCPAINT, self->OnNcPaint())
// For a window that becomes inactive, a result of FALSE refuses the change.
#define ON_WM_NCACTIVATE() \
  WINDOW_MESSAGE(WM_NCACTIVATE, call.result = self->OnNcActivate(static_cast<BOOL>(call.wParam)))

// Mouse and keyboard: three shapes.
#define MOUSE_MESSAGE(message, member) \
  WINDOW_MESSAGE(message, self->member(static_cast<UINT>(call.wParam), CPoint(call.lParam)))
// The low half of lParam is the repeat count, the high half scan code and flags: 0x401E0001 gives
// 1 and 0x401E, where 0x4000 says that the key was already down.
#define KEY_MESSAGE(message, member) \
  WINDOW_MESSAGE(                    \
      message, self->member(static_cast<UINT>(call.wParam), low(call.lParam), high(call.lParam)))
// In the messages of the non-client area the first value is a hit-test code and the point is in
// screen coordinates.
#define ON_WM_NCLBUTTONDOWN() MOUSE_MESSAGE(WM_NCLBUTTONDOWN, OnNcLButtonDown)
#define ON_WM_NCLBUTTONDBLCLK() MOUSE_MESSAGE(WM_NCLBUTTONDBLCLK, OnNcLButtonDblClk)
#define ON_WM_NCRBUTTONDOWN() MOUSE_MESSAGE(WM_NCRBUTTONDOWN, OnNcRButtonDown)
// Here the first value holds MK_ flags and the point is in client coordinates.
#define ON_WM_MOUSEMOVE() MOUSE_MESSAGE(WM_MOUSEMOVE, OnMouseMove)
#define ON_WM_LBUTTONDOWN() MOUSE_MESSAGE(WM_LBUTTONDOWN, OnLButtonDown)
#define ON_WM_LBUTTONUP() MOUSE_MESSAGE(WM_LBUTTONUP, OnLButtonUp)
// Comes only to window classes with CS_DBLCLKS, which the default class of CWnd::PreCreateWindow
// has.
#define ON_WM_LBUTTONDBLCLK() MOUSE_MESSAGE(WM_LBUTTONDBLCLK, OnLButtonDblClk)
#define ON_WM_RBUTTONDOWN() MOUSE_MESSAGE(WM_RBUTTONDOWN, OnRButtonDown)
#define ON_WM_RBUTTONDBLCLK() MOUSE_MESSAGE(WM_RBUTTONDBLCLK, OnRButtonDblClk)
// Comes only after a request with TrackMouseEvent, once for each request.
#define ON_WM_MOUSELEAVE() WINDOW_MESSAGE(WM_MOUSELEAVE, self->OnMouseLeave())
// The distance has a sign: 0xFF88 becomes -120, one notch towards the user. The point is in screen
// coordinates.
#define ON_WM_MOUSEWHEEL()                                                                        \
  WINDOW_MESSAGE(WM_MOUSEWHEEL, call.result = self->OnMouseWheel(                                 \
                                    LOWORD(call.wParam), static_cast<SHORT>(HIWORD(call.wParam)), \
                                    CPoint(call.lParam)))
// The window that gains the capture, or null when it is merely released.
#define ON_WM_CAPTURECHANGED() \
  WINDOW_MESSAGE(WM_CAPTURECHANGED, self->OnCaptureChanged(windowOf(call.lParam)))
// The DLGC_ flags say which keys the control wants for itself in a dialog.
#define ON_WM_GETDLGCODE() WINDOW_MESSAGE(WM_GETDLGCODE, call.result = self->OnGetDlgCode())
#define ON_WM_KEYDOWN() KEY_MESSAGE(WM_KEYDOWN, OnKeyDown)
// Carries a character, made from a key message by TranslateMessage in the message pump.
#define ON_WM_CHAR() KEY_MESSAGE(WM_CHAR, OnChar)
// The handler must free the drop handle with DragFinish.
#define ON_WM_DROPFILES() WINDOW_MESSAGE(WM_DROPFILES, self->OnDropFiles(HDROP(call.wParam)))

#define ON_WM_TIMER() WINDOW_MESSAGE(WM_TIMER, self->OnTimer(call.wParam))
// The system uses the low four bits of the command, so handlers compare after masking: 0xF012 &
// 0xFFF0 is 0xF010, SC_MOVE.
#define ON_WM_SYSCOMMAND() \
  WINDOW_MESSAGE(WM_SYSCOMMAND, self->OnSysCommand(static_cast<UINT>(call.wParam), call.lParam))
// The low half is the position of the item that opens the menu; the high half is nonzero for the
// window menu.
#define ON_WM_INITMENUPOPUP()                                                                   \
  WINDOW_MESSAGE(WM_INITMENUPOPUP,                                                              \
                 self->OnInitMenuPopup(CMenu::FromHandle(HMENU(call.wParam)), low(call.lParam), \
                                       static_cast<BOOL>(high(call.lParam))))
// Flags of 0xFFFF with a null menu mean that the menu was closed.
#define ON_WM_MENUSELECT()      \
  WINDOW_MESSAGE(WM_MENUSELECT, \
                 self->OnMenuSelect(LOWORD(call.wParam), HIWORD(call.wParam), HMENU(call.lParam)))
#define ON_WM_ENTERIDLE()      \
  WINDOW_MESSAGE(WM_ENTERIDLE, \
                 self->OnEnterIdle(static_cast<UINT>(call.wParam), windowOf(call.lParam)))
// The handler may change the rectangle in place; TRUE says that the message was dealt with.
#define ON_WM_SIZING()                                                                        \
  WINDOW_MESSAGE(WM_SIZING,                                                                   \
                 self->OnSizing(static_cast<UINT>(call.wParam), recordOf<RECT>(call.lParam)); \
                 call.result = TRUE)
#define ON_WM_MOVING()                                                                        \
  WINDOW_MESSAGE(WM_MOVING,                                                                   \
                 self->OnMoving(static_cast<UINT>(call.wParam), recordOf<RECT>(call.lParam)); \
                 call.result = TRUE)
#define ON_WM_POWERBROADCAST()                                            \
  WINDOW_MESSAGE(WM_POWERBROADCAST, call.result = self->OnPowerBroadcast( \
                                        static_cast<UINT>(call.wParam), call.lParam))
// For an MDI child: is it the one that becomes active; the new and the old one.
#define ON_WM_MDIACTIVATE()                                                                    \
  WINDOW_MESSAGE(WM_MDIACTIVATE,                                                               \
                 self->OnMDIActivate(HWND(call.lParam) == self->m_hWnd, windowOf(call.lParam), \
                                     windowOf(call.wParam)))
#define ON_WM_QUERYNEWPALETTE() \
  WINDOW_MESSAGE(WM_QUERYNEWPALETTE, call.result = self->OnQueryNewPalette())
// The window is the one that changed the palette. A handler must leave its own changes alone, or
// it would answer itself without end.
#define ON_WM_PALETTECHANGED() \
  WINDOW_MESSAGE(WM_PALETTECHANGED, self->OnPaletteChanged(windowOf(call.wParam)))

// What a control gets back from its parent.
// HBRUSH CtlColor(CDC*, UINT): null leaves the colours to the parent.
#define ON_WM_CTLCOLOR_REFLECT()                                                                   \
  MESSAGE_ENTRY(                                                                                   \
      WM_CTLCOLOR + WM_REFLECT_BASE, 0, 0, 0, using namespace platform;                            \
      const AFX_CTLCOLOR& asked = *recordOf<AFX_CTLCOLOR>(call.lParam); LentDC context(asked.hDC); \
      call.result = self->CtlColor(&context, asked.nCtlType).number(); return call.result != 0;)
// The added base keeps a message returned by the parent apart from the same message sent to the
// control as a parent.
#define REFLECTED_MESSAGE(message, ...)                                                      \
  MESSAGE_ENTRY((message) + WM_REFLECT_BASE, 0, 0, 0, using namespace platform; __VA_ARGS__; \
                return TRUE;)
// No id is passed, as the control draws its own item.
#define ON_WM_DRAWITEM_REFLECT()                                                        \
  REFLECTED_MESSAGE(WM_DRAWITEM, self->DrawItem(recordOf<DRAWITEMSTRUCT>(call.lParam)); \
                    call.result = TRUE)
#define ON_WM_MEASUREITEM_REFLECT()                                                              \
  REFLECTED_MESSAGE(WM_MEASUREITEM, self->MeasureItem(recordOf<MEASUREITEMSTRUCT>(call.lParam)); \
                    call.result = TRUE)
