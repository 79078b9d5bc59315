/*
 * Implements the "Static" control. Messages arrive in handle(), which keeps the font and picture
 * and paints through draw(); the low bits of the window style choose what is painted. A picture
 * comes either from the template's name at creation or later by message, and both ways run through
 * setPicture(), which also fits the window to it. Erasing is left out, so each kind of control
 * that needs a ground fills it while painting.
 */
#include "platform/windows/manager/control_procedure.h"
#include "platform/windows/manager/dialogs/button_control.h"
#include "platform/windows/manager/dialogs/buttons.h"
#include "platform/windows/manager/dialogs/dialogs.h"
#include "platform/windows/manager/paint.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/manager/system.h"
#include "platform/windows/painting/icons.h"

namespace platform {

namespace {

// A label, picture, frame or filled rectangle.
class Static {
 public:
  explicit Static(HWND window) : window_(window) {}
  LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam);

 private:
  DWORD style() const { return static_cast<DWORD>(GetWindowLong(window_, GWL_STYLE)); }
  // The type is a number in the low bits, not a set of flags, so it has to be compared as a whole.
  DWORD kind() const { return style() & SS_TYPEMASK; }
  bool tells() const { return style() & SS_NOTIFY; }  // its parent of clicks
  bool isPicture() const { return kind() == SS_ICON || kind() == SS_BITMAP; }

  void create(const CREATESTRUCT& create);
  HANDLE setPicture(HANDLE picture);
  void draw(HDC context);
  void drawText(HDC context, RECT area, HBRUSH ground);
  void drawImage(HDC context, const RECT& area);

  HWND window_;
  // Only borrowed: WM_SETFONT stores the handle, and nothing here deletes it.
  HFONT font_;
  // An icon or a bitmap, as kind() tells. It belongs to whoever set it, unless it is still
  // loaded_.
  HANDLE picture_;
  HBITMAP loaded_;  // by the control itself; whoever replaces it gets it
};

// The picture of a template is named by a number, as "#32".
void Static::create(const CREATESTRUCT& create) {
  // The edge has to be there before a picture is set, because setPicture() reads the extended
  // style to work out the window's size. SWP_FRAMECHANGED makes the client area be measured again
  // with the new edge.
  if (style() & SS_SUNKEN) {
    SetWindowLong(window_, GWL_EXSTYLE,
                  GetWindowLong(window_, GWL_EXSTYLE) | static_cast<LONG>(WS_EX_STATICEDGE));
    SetWindowPos(window_, nullptr, 0, 0, 0, 0,
                 SWP_FRAMECHANGED | SWP_NOSIZE | SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
  }
  if (!isPicture() || !create.lpszName) return;
  LPCSTR name = create.lpszName;
  if (!IS_INTRESOURCE(name)) {
    // An empty name loads nothing; the picture may still come by STM_SETICON or STM_SETIMAGE.
    if (!*name) return;
    if (*name == '#') name = MAKEINTRESOURCE(std::atoi(name + 1));
  }
  if (kind() == SS_BITMAP) {
    loaded_ = LoadBitmap(create.hInstance, name);
    setPicture(loaded_);
    return;
  }
  // The program's own icon comes first. Only a number can fall back to the system's icons: 32512
  // gives IDI_APPLICATION if the module has no icon of that number.
  const HICON own = LoadIcon(create.hInstance, name);
  setPicture(own || !IS_INTRESOURCE(name) ? own : LoadIcon(nullptr, name));  // a system icon
}

// Returns the former picture, which the STM_ messages hand back to their sender. Without
// SS_CENTERIMAGE or SS_REALSIZEIMAGE the window takes the picture's size plus its border: a 32 by
// 32 icon with a static edge of 1 makes it 34 by 34. A null picture leaves the size as it is.
HANDLE Static::setPicture(HANDLE picture) {
  const HANDLE before = std::exchange(picture_, picture);
  if (picture && !(style() & (SS_CENTERIMAGE | SS_REALSIZEIMAGE))) {
    const SIZE size = pictureSize(picture, kind() == SS_ICON);
    RECT area{0, 0, size.cx, size.cy};
    AdjustWindowRectEx(&area, style() & ~WS_CAPTION, FALSE,
                       static_cast<DWORD>(GetWindowLong(window_, GWL_EXSTYLE)));
    SetWindowPos(window_, nullptr, 0, 0, widthOf(area), heightOf(area),
                 SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
  }
  InvalidateRect(window_, nullptr, TRUE);
  return before;
}

void Static::drawText(HDC context, RECT area, HBRUSH ground) {
  FillRect(context, &area, ground);
  const std::string text = windowText(window_);
  // A word wider than the label is broken rather than cut.
  constexpr UINT wrapped = DT_WORDBREAK | DT_EDITCONTROL;
  UINT format = DT_EXPANDTABS;
  switch (kind()) {
    case SS_CENTER:
      format |= DT_CENTER | wrapped;
      break;
    case SS_RIGHT:
      format |= DT_RIGHT | wrapped;
      break;
    case SS_SIMPLE:
      format |= DT_SINGLELINE;
      break;
    // Breaks at the text's own line ends only; a long line is cut at the edge.
    case SS_LEFTNOWORDWRAP:
      break;
    default:
      format |= wrapped;
      break;
  }
  if (style() & SS_NOPREFIX) format |= DT_NOPREFIX;
  // Two bits that hold one of three values, so they are compared and not tested singly. An
  // ellipsis needs a single line, which is why word breaking is taken out again.
  if (const DWORD ellipsis = style() & SS_ELLIPSISMASK) {
    format = (format & ~DT_WORDBREAK) | DT_SINGLELINE |
             (ellipsis == SS_ENDELLIPSIS    ? DT_END_ELLIPSIS
              : ellipsis == SS_PATHELLIPSIS ? DT_PATH_ELLIPSIS
                                            : DT_WORD_ELLIPSIS);
  }
  // DT_VCENTER works only together with DT_SINGLELINE, so a text with line breaks stays at the
  // top.
  if ((style() & SS_CENTERIMAGE) && text.find('\n') == std::string::npos)
    format = (format & ~DT_WORDBREAK) | DT_SINGLELINE | DT_VCENTER;
  drawLabel(context, text, area, format, !IsWindowEnabled(window_));
}

void Static::drawImage(HDC context, const RECT& area) {
  if (!picture_) return;
  POINT corner{area.left, area.top};
  if (style() & SS_CENTERIMAGE) {
    const SIZE size = pictureSize(picture_, kind() == SS_ICON);
    // In an area 100 wide a picture of 32 starts at 34. One that is larger than the area gets a
    // corner outside it and is cut on both sides alike.
    corner = {(area.left + area.right - size.cx) / 2, (area.top + area.bottom - size.cy) / 2};
  }
  drawPicture(context, picture_, kind() == SS_ICON, corner, false);
}

void Static::draw(HDC context) {
  RECT area;
  GetClientRect(window_, &area);
  const HGDIOBJ oldFont = font_ ? SelectObject(context, font_) : HGDIOBJ();
  // Asked before anything is drawn, since whoever answers WM_CTLCOLORSTATIC may also set the text
  // colours in this context.
  const HBRUSH ground = askColors(window_, WM_CTLCOLORSTATIC, context);
  switch (kind()) {
    case SS_ICON:
    case SS_BITMAP:
      FillRect(context, &area, ground);
      drawImage(context, area);
      break;
    case SS_BLACKRECT:
      FillRect(context, &area, GetSysColorBrush(COLOR_3DDKSHADOW));
      break;
    case SS_GRAYRECT:
      FillRect(context, &area, GetSysColorBrush(COLOR_3DSHADOW));
      break;
    case SS_WHITERECT:
      FillRect(context, &area, GetSysColorBrush(COLOR_3DHIGHLIGHT));
      break;
    case SS_BLACKFRAME:
      FrameRect(context, &area, GetSysColorBrush(COLOR_3DDKSHADOW));
      break;
    case SS_GRAYFRAME:
      FrameRect(context, &area, GetSysColorBrush(COLOR_3DSHADOW));
      break;
    case SS_WHITEFRAME:
      FrameRect(context, &area, GetSysColorBrush(COLOR_3DHIGHLIGHT));
      break;
    case SS_ETCHEDHORZ:
      DrawEdge(context, &area, EDGE_ETCHED, BF_TOP);
      break;
    case SS_ETCHEDVERT:
      DrawEdge(context, &area, EDGE_ETCHED, BF_LEFT);
      break;
    case SS_ETCHEDFRAME:
      DrawEdge(context, &area, EDGE_ETCHED, BF_RECT);
      break;
    case SS_OWNERDRAW:
      askToDraw(window_, ODT_STATIC, context, ODA_DRAWENTIRE, 0);
      break;
    default:
      drawText(context, area, ground);
      break;
  }
  // The context may outlive this call, so it must not keep the control's font selected.
  if (oldFont) SelectObject(context, oldFont);
}

LRESULT Static::handle(UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case WM_CREATE:
      create(*reinterpret_cast<const CREATESTRUCT*>(lParam));
      return 0;
    case WM_DESTROY:
      // Deleted only while it is still shown. Once another picture has replaced it, setPicture()
      // has given it away and it is no longer the control's to delete.
      if (loaded_ && picture_ == HANDLE(loaded_)) DeleteObject(loaded_);
      picture_ = nullptr;
      return 0;
    case WM_GETDLGCODE:
      return DLGC_STATIC;
    case WM_NCHITTEST:
      // HTTRANSPARENT passes the mouse on to the window below, so a label that does not notify
      // never blocks clicks on what it covers.
      return tells() ? DefWindowProc(window_, message, wParam, lParam) : HTTRANSPARENT;
    case WM_ERASEBKGND:
      // Claims the ground is erased; draw() fills it in the same pass as the content, without a
      // flash in between.
      return 1;
    case WM_PAINT:
    case WM_PRINTCLIENT:
      return drawControl(window_, message, wParam,
                         [this](HDC context, const RECT&) { draw(context); });
    case WM_SETTEXT: {
      // The new text must be stored before the repaint, because drawText() reads it back from the
      // window.
      const LRESULT result = DefWindowProc(window_, message, wParam, lParam);
      InvalidateRect(window_, nullptr, TRUE);
      return result;
    }
    case WM_SETFONT:
      font_ = HFONT(wParam);
      if (lParam) InvalidateRect(window_, nullptr, TRUE);
      return 0;
    case WM_GETFONT:
      return font_.number();
    case WM_ENABLE:
      if (tells()) tellCommand(window_, wParam ? STN_ENABLE : STN_DISABLE);
      InvalidateRect(window_, nullptr, TRUE);
      return 0;
    case WM_LBUTTONDOWN:
      if (tells()) tellCommand(window_, STN_CLICKED);
      return 0;
    case WM_LBUTTONDBLCLK:
      if (tells()) tellCommand(window_, STN_DBLCLK);
      return 0;
    case STM_SETICON:
      return setPicture(HANDLE(wParam)).number();
    case STM_GETICON:
    case STM_GETIMAGE:
      return picture_.number();
    // The image type in wParam is not looked at: the style decides whether the handle is drawn as
    // an icon or a bitmap.
    case STM_SETIMAGE:
      return setPicture(HANDLE(lParam)).number();
    default:
      return DefWindowProc(window_, message, wParam, lParam);
  }
}

}  // namespace

void registerStatic() {
  // Without CS_DBLCLKS no WM_LBUTTONDBLCLK would arrive and STN_DBLCLK would never be sent. The
  // redraw styles repaint everything on a new size, which centred text and frames need.
  registerControl<Static>("Static", CS_DBLCLKS | CS_PARENTDC | CS_HREDRAW | CS_VREDRAW);
}

}  // namespace platform
