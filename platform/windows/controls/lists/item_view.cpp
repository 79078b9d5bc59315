#include "platform/windows/controls/lists/item_view.h"

#include "platform/windows/controls/tooltips.h"
#include "platform/windows/manager/dialogs/dialogs.h"

namespace platform {

namespace {
constexpr UINT_PTR editTimer = 42;
}

ItemView::~ItemView() { dropOwnChecks(); }

void ItemView::editSoon() { SetTimer(window_, editTimer, GetDoubleClickTime(), nullptr); }

void ItemView::stopWaiting() { KillTimer(window_, editTimer); }

void ItemView::makeOwnChecks(int size, bool blankFirst) {
  dropOwnChecks();
  stateImages_ = makeCheckImages(size, size, blankFirst);
  beginsBlank_ = blankFirst;
  ownsStateImages_ = true;
}

void ItemView::dropOwnChecks() {
  if (std::exchange(ownsStateImages_, false))
    ImageList_Destroy(std::exchange(stateImages_, HIMAGELIST()));
}

HIMAGELIST ItemView::setStateImages(HIMAGELIST images) {
  const HIMAGELIST before = stateImages_;
  dropOwnChecks();
  stateImages_ = images;
  return before;
}

HWND ItemView::tips() {
  constexpr int widest = 400;
  if (!tips_.window()) {
    tips_.create(window_);
    SendMessage(tips_.window(), TTM_SETMAXTIPWIDTH, 0, widest);
  }
  return tips_.window();
}

void ItemView::followTips(UINT message, WPARAM wParam, LPARAM lParam) {
  const bool pressed = wParam & (MK_LBUTTON | MK_RBUTTON | MK_MBUTTON);
  if (message == WM_MOUSEMOVE && !pressed && !label_.isOpen()) {
    const Tipped tipped = tippedAt(pointOf(lParam));
    if (!alive()) return;
    if (!IsRectEmpty(&tipped.area)) tips();
    tips_.pointAt(window_, tipped.item, tipped.area);
  }
  tips_.relay(window_, message, wParam, lParam);
}

void ItemView::changeFocus(bool focused) {
  focused_ = focused;
  if (focused) focusFirst();
  if (!alive()) return;
  invalidate();
  notify(focused ? NM_SETFOCUS : NM_KILLFOCUS);
}

LRESULT ItemView::answerView(UINT message, WPARAM wParam, LPARAM lParam) {
  if (message >= WM_MOUSEFIRST && message <= WM_MOUSELAST) {
    followTips(message, wParam, lParam);
    if (!alive()) return 0;
  }
  const POINT point = pointOf(lParam);
  switch (message) {
    case WM_PAINT:
    case WM_PRINTCLIENT:
      layOut();  // bars come and go before the painting begins
      return drawControl(window_, message, wParam, [this](HDC context, const RECT& area) {
        if (!IsRectEmpty(&area)) paintArea(context, area);
      });
    case WM_NOTIFY: {
      auto& notice = *reinterpret_cast<NMHDR*>(lParam);
      if (!tips_.window() || notice.hwndFrom != tips_.window()) break;
      if (notice.code != TTN_NEEDTEXT) return 0;
      tip_ = tipOf(notice.idFrom);
      reinterpret_cast<NMTTDISPINFO&>(notice).lpszText = tip_.data();
      return 0;
    }
    case WM_DESTROY:
      stopWaiting();
      tips_.end();
      return 0;
    case WM_GETDLGCODE:
      return DLGC_WANTARROWS | DLGC_WANTCHARS;
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
      changeFocus(message == WM_SETFOCUS);
      return 0;
    case WM_ENABLE:
      if (!wParam) label_.end(true);
      if (alive()) invalidate();
      return 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
      pressMouse(point, true, message == WM_LBUTTONDBLCLK);
      return 0;
    case WM_RBUTTONDOWN:
    case WM_RBUTTONDBLCLK:
      pressMouse(point, false, message == WM_RBUTTONDBLCLK);
      return 0;
    case WM_MOUSEMOVE:
      moveMouse(point, wParam);
      return 0;
    case WM_MOUSELEAVE:
      leaveMouse();
      return 0;
    case WM_LBUTTONUP:
      releaseMouse(point, true);
      return 0;
    case WM_RBUTTONUP:
      if (releaseMouse(point, false)) return 0;
      break;
    case WM_CAPTURECHANGED:
      if (HWND(lParam) != window_) loseMouse();
      return 0;
    case WM_MOUSEWHEEL:
      turnWheel(static_cast<SHORT>(HIWORD(static_cast<DWORD>(wParam))));
      return 0;
    case WM_TIMER:
      if (wParam != editTimer) break;
      stopWaiting();
      if (GetFocus() == window_) editWaiting();
      return 0;
    case WM_KEYDOWN:
      if (pressKey(static_cast<int>(wParam))) return 0;
      break;
    case WM_CHAR:
      typeLetter(static_cast<char>(wParam));
      return 0;
    case WM_VSCROLL:
    case WM_HSCROLL:
      scrollByCode(message == WM_VSCROLL, LOWORD(static_cast<DWORD>(wParam)));
      return 0;
    case WM_SYSCOLORCHANGE:
      if (ownsStateImages_) makeOwnChecks(imageSize(stateImages_).cx, beginsBlank_);
      invalidate();
      return 0;
    default:
      break;
  }
  return answerUsual(message, wParam, lParam);
}

}  // namespace platform
