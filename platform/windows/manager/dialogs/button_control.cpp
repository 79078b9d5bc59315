#include "platform/windows/manager/dialogs/button_control.h"

#include "platform/windows/manager/control_procedure.h"
#include "platform/windows/manager/dialogs/buttons.h"
#include "platform/windows/manager/dialogs/dialogs.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/paint.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/painting/icons.h"

namespace platform {

HBRUSH askColors(HWND control, UINT message, HDC context) {
  const HBRUSH brush(SendMessage(GetParent(control), message, context.number(), control.number()));
  return brush ? brush
               : HBRUSH(DefWindowProc(control, message, context.number(), control.number()));
}

void tellCommand(HWND control, int code) {
  SendMessage(GetParent(control), WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(control), code),
              control.number());
}

void askToDraw(HWND control, UINT type, HDC context, UINT action, UINT state) {
  DRAWITEMSTRUCT draw{};
  draw.CtlType = type;
  draw.CtlID = static_cast<UINT>(GetDlgCtrlID(control));
  draw.itemAction = action;
  draw.itemState = state | (IsWindowEnabled(control) ? 0 : ODS_DISABLED);
  draw.hwndItem = control;
  draw.hDC = context;
  GetClientRect(control, &draw.rcItem);
  SendMessage(GetParent(control), WM_DRAWITEM, draw.CtlID, reinterpret_cast<LPARAM>(&draw));
}

void drawLabel(HDC context, const std::string& text, const RECT& area, UINT format, bool disabled) {
  RECT place = area;
  SetBkMode(context, TRANSPARENT);
  const COLORREF color = GetTextColor(context);
  if (disabled) SetTextColor(context, GetSysColor(COLOR_GRAYTEXT));
  DrawText(context, text.data(), static_cast<int>(text.size()), &place, format);
  SetTextColor(context, color);
}

SIZE pictureSize(HANDLE picture, bool icon) {
  BITMAP bitmap{};
  if (!icon) {
    GetObject(HGDIOBJ(picture), sizeof bitmap, &bitmap);
    return {bitmap.bmWidth, bitmap.bmHeight};
  }
  const QImage image = imageOf(HICON(picture));
  return {image.width(), image.height()};
}

void drawPicture(HDC context, HANDLE picture, bool icon, POINT corner, bool disabled) {
  DrawState(context, nullptr, nullptr, static_cast<LPARAM>(picture.number()), 0, corner.x, corner.y,
            0, 0, (icon ? DST_ICON : DST_BITMAP) | (disabled ? DSS_DISABLED : DSS_NORMAL));
}

namespace {

constexpr int boxSize = 13;
constexpr int boxGap = 3;

class Button {
 public:
  explicit Button(HWND window) : window_(window) {}
  LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam);

 private:
  DWORD style() const { return static_cast<DWORD>(GetWindowLong(window_, GWL_STYLE)); }
  DWORD kind() const { return style() & BS_TYPEMASK; }
  bool isPush() const { return kind() <= BS_DEFPUSHBUTTON || kind() == BS_USERBUTTON; }
  bool isRadio() const { return kind() == BS_RADIOBUTTON || kind() == BS_AUTORADIOBUTTON; }
  bool isOwnerDrawn() const { return kind() == BS_OWNERDRAW; }

  LRESULT dialogCode() const;
  void setPushed(bool pushed);
  void setCheck(UINT check);
  void press();
  void follow(POINT point);
  void release(bool inside);
  void clicked();
  void checkAloneInGroup();
  void redraw(UINT action = ODA_DRAWENTIRE);
  bool contains(POINT point) const;

  void draw(HDC context, UINT action);
  void drawPush(HDC context, RECT area);
  void drawBox(HDC context, const RECT& area);
  void drawGroup(HDC context, const RECT& area);
  void drawContent(HDC context, RECT area, UINT align);
  UINT textFormat(UINT usual) const;

  HWND window_;
  HFONT font_;
  HANDLE picture_;
  UINT check_ = BST_UNCHECKED;
  bool pushed_ = false;
  bool captured_ = false;
  bool byKey_ = false;
};

LRESULT Button::dialogCode() const {
  switch (kind()) {
    case BS_PUSHBUTTON:
    case BS_USERBUTTON:
      return DLGC_BUTTON | DLGC_UNDEFPUSHBUTTON;
    case BS_DEFPUSHBUTTON:
      return DLGC_BUTTON | DLGC_DEFPUSHBUTTON;
    case BS_RADIOBUTTON:
    case BS_AUTORADIOBUTTON:
      return DLGC_BUTTON | DLGC_RADIOBUTTON;
    case BS_GROUPBOX:
      return DLGC_STATIC;
    default:
      return DLGC_BUTTON;
  }
}

bool Button::contains(POINT point) const {
  RECT area;
  GetClientRect(window_, &area);
  return PtInRect(&area, point);
}

void Button::redraw(UINT action) {
  if (!IsWindowVisible(window_)) return;
  if (isOwnerDrawn() && action != ODA_DRAWENTIRE) {
    const HDC context = GetDC(window_);
    draw(context, action);
    ReleaseDC(window_, context);
    return;
  }
  InvalidateRect(window_, nullptr, FALSE);
  UpdateWindow(window_);
}

void Button::setPushed(bool pushed) {
  if (pushed_ == pushed) return;
  pushed_ = pushed;
  redraw(ODA_SELECT);
  if (IsWindow(window_) && (style() & BS_NOTIFY))
    tellCommand(window_, pushed ? BN_PUSHED : BN_UNPUSHED);
}

void Button::setCheck(UINT check) {
  if (isPush() || isOwnerDrawn() || kind() == BS_GROUPBOX) return;
  const UINT most =
      kind() == BS_3STATE || kind() == BS_AUTO3STATE ? BST_INDETERMINATE : BST_CHECKED;
  check = std::min(check, most);
  // The tab key comes to the chosen radio button of a group.
  if (isRadio())
    SetWindowLong(window_, GWL_STYLE,
                  static_cast<LONG>(check ? style() | WS_TABSTOP : style() & ~WS_TABSTOP));
  if (check_ == check) return;
  check_ = check;
  redraw();
}

void Button::press() {
  byKey_ = false;
  SetCapture(window_);
  captured_ = true;
  SetFocus(window_);
  if (IsWindow(window_)) setPushed(true);
}

void Button::follow(POINT point) {
  if (captured_ && !byKey_) setPushed(contains(point));
}

void Button::release(bool inside) {
  if (!captured_) return;
  const bool wasPushed = pushed_;
  captured_ = byKey_ = false;
  setPushed(false);
  if (GetCapture() == window_) ReleaseCapture();
  if (inside && wasPushed && IsWindow(window_)) clicked();
}

void Button::clicked() {
  switch (kind()) {
    case BS_AUTOCHECKBOX:
      setCheck(check_ == BST_CHECKED ? BST_UNCHECKED : BST_CHECKED);
      break;
    case BS_AUTO3STATE:
      setCheck((check_ + 1) % 3);
      break;
    case BS_AUTORADIOBUTTON:
      checkAloneInGroup();
      break;
    default:
      break;
  }
  tellCommand(window_, BN_CLICKED);
}

void Button::checkAloneInGroup() {
  const HWND parent = GetParent(window_);
  const HWND self = window_;
  HWND other = GetNextDlgGroupItem(parent, self, FALSE);
  for (int guard = 0; other && other != self && guard < 1000; ++guard) {
    if (SendMessage(other, WM_GETDLGCODE, 0, 0) & DLGC_RADIOBUTTON)
      SendMessage(other, BM_SETCHECK, BST_UNCHECKED, 0);
    other = GetNextDlgGroupItem(parent, other, FALSE);
  }
  if (IsWindow(self)) setCheck(BST_CHECKED);
}

UINT Button::textFormat(UINT usual) const {
  UINT format = style() & BS_MULTILINE ? DT_WORDBREAK : DT_SINGLELINE;
  switch (style() & BS_CENTER) {
    case BS_LEFT:
      format |= DT_LEFT;
      break;
    case BS_RIGHT:
      format |= DT_RIGHT;
      break;
    case BS_CENTER:
      format |= DT_CENTER;
      break;
    default:
      format |= usual;
      break;
  }
  return format;
}

// Text or picture, placed by the style.
void Button::drawContent(HDC context, RECT area, UINT align) {
  const bool disabled = !IsWindowEnabled(window_);
  const DWORD picture = style() & (BS_ICON | BS_BITMAP);
  const std::string text = windowText(window_);
  const UINT format = textFormat(align);
  SIZE size{};
  if (picture && picture_) {
    size = pictureSize(picture_, picture == BS_ICON);
  } else {
    RECT needed{0, 0, widthOf(area), 0};
    DrawText(context, text.data(), static_cast<int>(text.size()), &needed, format | DT_CALCRECT);
    size = {widthOf(needed), heightOf(needed)};
  }
  const DWORD vertical = style() & BS_VCENTER;
  if (vertical == BS_BOTTOM)
    area.top = area.bottom - size.cy;
  else if (vertical != BS_TOP)
    area.top += (heightOf(area) - size.cy) / 2;
  if (picture && picture_) {
    const int left = format & DT_RIGHT    ? area.right - size.cx
                     : format & DT_CENTER ? (area.left + area.right - size.cx) / 2
                                          : area.left;
    drawPicture(context, picture_, picture == BS_ICON, {left, area.top}, disabled);
    return;
  }
  drawLabel(context, text, area, format, disabled);
  if (GetFocus() != window_ || isPush() || (style() & BS_PUSHLIKE) || text.empty()) return;
  const int left = format & DT_RIGHT    ? area.right - size.cx
                   : format & DT_CENTER ? (area.left + area.right - size.cx) / 2
                                        : area.left;
  RECT frame{left - 1, area.top - 1, left + size.cx + 1, area.top + size.cy + 1};
  RECT whole;
  GetClientRect(window_, &whole);
  IntersectRect(&frame, &frame, &whole);
  FrameRect(context, &frame, GetSysColorBrush(COLOR_HIGHLIGHT));
}

// Over the line of a push button, which has round corners.
static void drawOutline(HDC context, const RECT& area) {
  const RECT sides[] = {{area.left + 1, area.top, area.right - 1, area.top + 1},
                        {area.left + 1, area.bottom - 1, area.right - 1, area.bottom},
                        {area.left, area.top + 1, area.left + 1, area.bottom - 1},
                        {area.right - 1, area.top + 1, area.right, area.bottom - 1}};
  for (const RECT& side : sides) FillRect(context, &side, GetSysColorBrush(COLOR_HIGHLIGHT));
}

void Button::drawPush(HDC context, RECT area) {
  const bool focused = GetFocus() == window_;
  const bool down = pushed_ || check_ == BST_CHECKED;
  DrawFrameControl(context, &area, DFC_BUTTON,
                   DFCS_BUTTONPUSH | (pushed_ ? DFCS_PUSHED : 0u) |
                       (check_ == BST_CHECKED ? DFCS_CHECKED : 0u) |
                       (style() & BS_FLAT ? DFCS_FLAT : 0u));
  RECT content = area;
  InflateRect(&content, -3, -3);
  if (down) OffsetRect(&content, 1, 1);
  SetTextColor(context, GetSysColor(COLOR_BTNTEXT));
  drawContent(context, content, DT_CENTER);
  if (focused || kind() == BS_DEFPUSHBUTTON) drawOutline(context, area);
  if (focused) {
    InflateRect(&area, -1, -1);  // the line gets thicker
    FrameRect(context, &area, GetSysColorBrush(COLOR_HIGHLIGHT));
  }
}

void Button::drawBox(HDC context, const RECT& area) {
  const bool right = style() & BS_RIGHTBUTTON;
  const DWORD vertical = style() & BS_VCENTER;
  const int top = vertical == BS_TOP      ? area.top
                  : vertical == BS_BOTTOM ? area.bottom - boxSize
                                          : area.top + (heightOf(area) - boxSize) / 2;
  const int left = right ? area.right - boxSize : area.left;
  RECT box{left, top, left + boxSize, top + boxSize};
  const UINT picture = isRadio()                     ? DFCS_BUTTONRADIO
                       : check_ == BST_INDETERMINATE ? DFCS_BUTTON3STATE
                                                     : DFCS_BUTTONCHECK;
  DrawFrameControl(context, &box, DFC_BUTTON,
                   picture | (check_ ? DFCS_CHECKED : 0u) | (pushed_ ? DFCS_PUSHED : 0u) |
                       (IsWindowEnabled(window_) ? 0u : DFCS_INACTIVE) |
                       (style() & BS_FLAT ? DFCS_FLAT : 0u));
  RECT content = area;
  (right ? content.right : content.left) += right ? -(boxSize + boxGap + 1) : boxSize + boxGap + 1;
  drawContent(context, content, DT_LEFT);
}

void Button::drawGroup(HDC context, const RECT& area) {
  const std::string text = windowText(window_);
  SIZE size{};
  GetTextExtentPoint32(context, text.empty() ? "X" : text.data(),
                       text.empty() ? 1 : static_cast<int>(text.size()), &size);
  RECT frame = area;
  frame.top += size.cy / 2 - 1;
  DrawEdge(context, &frame, EDGE_ETCHED, BF_RECT | (style() & BS_FLAT ? BF_FLAT : 0u));
  if (text.empty()) return;
  RECT words{area.left + 9, area.top, area.right - 9, area.top + size.cy};
  RECT needed = words;
  DrawText(context, text.data(), static_cast<int>(text.size()), &needed,
           DT_SINGLELINE | DT_CALCRECT);
  const DWORD side = style() & BS_CENTER;
  const int width = std::min(widthOf(needed), widthOf(words));
  if (side == BS_CENTER) words.left += (widthOf(words) - width) / 2;
  if (side == BS_RIGHT) words.left = words.right - width;
  words.right = words.left + width;
  RECT ground = words;
  InflateRect(&ground, 2, 0);
  FillRect(context, &ground, askColors(window_, WM_CTLCOLORSTATIC, context));
  drawLabel(context, text, words, DT_SINGLELINE, !IsWindowEnabled(window_));
}

void Button::draw(HDC context, UINT action) {
  RECT area;
  GetClientRect(window_, &area);
  const HGDIOBJ oldFont = font_ ? SelectObject(context, font_) : HGDIOBJ();
  if (isOwnerDrawn()) {
    askColors(window_, WM_CTLCOLORBTN, context);
    askToDraw(window_, ODT_BUTTON, context, action,
              (pushed_ ? ODS_SELECTED : 0) | (GetFocus() == window_ ? ODS_FOCUS : 0));
  } else if (kind() == BS_GROUPBOX) {
    drawGroup(context, area);
  } else if (isPush() || (style() & BS_PUSHLIKE)) {
    FillRect(context, &area, askColors(window_, WM_CTLCOLORBTN, context));
    drawPush(context, area);
  } else {
    FillRect(context, &area, askColors(window_, WM_CTLCOLORSTATIC, context));
    drawBox(context, area);
  }
  if (oldFont) SelectObject(context, oldFont);
}

LRESULT Button::handle(UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case WM_GETDLGCODE:
      return dialogCode();
    case WM_ERASEBKGND:
      return 1;
    case WM_PAINT:
    case WM_PRINTCLIENT:
      return drawControl(window_, message, wParam,
                         [this](HDC context, const RECT&) { draw(context, ODA_DRAWENTIRE); });
    case WM_NCHITTEST:
      if (kind() == BS_GROUPBOX) return HTTRANSPARENT;
      break;
    case WM_SETTEXT: {
      const LRESULT result = DefWindowProc(window_, message, wParam, lParam);
      if (kind() == BS_GROUPBOX && IsWindowVisible(window_)) {
        // What the old title covered is the parent's ground.
        RECT area;
        GetWindowRect(window_, &area);
        MapWindowPoints(nullptr, GetParent(window_), &area);
        InvalidateRect(GetParent(window_), &area, TRUE);
      }
      InvalidateRect(window_, nullptr, FALSE);
      return result;
    }
    case WM_SETFONT:
      font_ = HFONT(wParam);
      if (lParam) InvalidateRect(window_, nullptr, FALSE);
      return 0;
    case WM_GETFONT:
      return font_.number();
    case WM_ENABLE:
      if (!wParam) release(false);
      InvalidateRect(window_, nullptr, FALSE);
      return 0;
    case WM_LBUTTONDBLCLK:
      if ((style() & BS_NOTIFY) || isRadio() || isOwnerDrawn()) {
        tellCommand(window_, BN_DOUBLECLICKED);
        return 0;
      }
      [[fallthrough]];
    case WM_LBUTTONDOWN:
      press();
      return 0;
    case WM_MOUSEMOVE:
      if (wParam & MK_LBUTTON) follow(pointOf(lParam));
      break;
    case WM_LBUTTONUP:
      release(contains(pointOf(lParam)));
      return 0;
    case WM_CAPTURECHANGED:
      if (captured_ && !byKey_) {
        captured_ = false;
        setPushed(false);
      }
      return 0;
    case WM_KEYDOWN:
      if (wParam != VK_SPACE || (lParam & (1 << 30))) break;
      byKey_ = captured_ = true;
      setPushed(true);
      return 0;
    case WM_KEYUP:
      if (wParam != VK_SPACE || !byKey_) break;
      release(true);
      return 0;
    case WM_SETFOCUS:
      redraw(ODA_FOCUS);
      if (IsWindow(window_) && (style() & BS_NOTIFY)) tellCommand(window_, BN_SETFOCUS);
      return 0;
    case WM_KILLFOCUS:
      if (byKey_) release(false);
      redraw(ODA_FOCUS);
      if (IsWindow(window_) && (style() & BS_NOTIFY)) tellCommand(window_, BN_KILLFOCUS);
      return 0;
    case BM_CLICK: {
      // As a press of the mouse, so that a subclassed button sees it.
      const HWND self = window_;
      SendMessage(self, WM_LBUTTONDOWN, MK_LBUTTON, 0);
      if (IsWindow(self)) SendMessage(self, WM_LBUTTONUP, 0, 0);
      return 0;
    }
    case BM_GETCHECK:
      return check_;
    case BM_SETCHECK:
      setCheck(static_cast<UINT>(wParam));
      return 0;
    case BM_GETSTATE:
      return check_ | (pushed_ ? BST_PUSHED : 0) | (GetFocus() == window_ ? BST_FOCUS : 0);
    case BM_SETSTATE:
      setPushed(wParam != 0);
      return 0;
    case BM_SETSTYLE:
      SetWindowLong(window_, GWL_STYLE,
                    static_cast<LONG>((style() & 0xFFFF0000) | (wParam & 0xFFFF)));
      if (lParam) InvalidateRect(window_, nullptr, FALSE);
      return 0;
    case BM_GETIMAGE:
      return picture_.number();
    case BM_SETIMAGE: {
      const HANDLE before = std::exchange(picture_, HANDLE(lParam));
      InvalidateRect(window_, nullptr, FALSE);
      return before.number();
    }
    default:
      break;
  }
  return DefWindowProc(window_, message, wParam, lParam);
}

}  // namespace

void registerButton() {
  registerControl<Button>("Button", CS_DBLCLKS | CS_PARENTDC | CS_HREDRAW | CS_VREDRAW);
}

}  // namespace platform
