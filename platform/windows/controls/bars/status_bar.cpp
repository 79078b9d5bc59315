// The class "msctls_statusbar32".
#include "platform/windows/controls/bars/status_bar.h"

#include "platform/windows/controls/common_control.h"
#include "platform/windows/controls/lists/item_tips.h"
#include "platform/windows/controls/tooltips.h"
#include "platform/windows/painting/icons.h"

namespace platform {

namespace {

// Keeps a row of text panes plus one separate pane for simple mode, and paints whichever of the
// two is in force. Window messages enter through handle, which passes those it doesn't know to
// paneMessage, where the SB_ requests read or change the panes. Painting, hit testing and tips
// share areaOf for their geometry, so a pane is found where it was drawn. Owner-drawn panes,
// clicks and notices from controls on the bar go to the receiver, whose code may destroy the
// window; alive() is therefore asked before work goes on.
constexpr int borderTop = 2;
constexpr int between = 2;

class StatusBar : public CommonControl {
 public:
  using CommonControl::CommonControl;
  LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam);

 private:
  LRESULT paneMessage(UINT message, WPARAM wParam, LPARAM lParam);
  struct Part {
    // The right edge in client coordinates; -1 lets the pane reach the edge of the window. The
    // left edge isn't stored, since it follows from the pane before.
    int right = -1;
    std::string text;
    // SBT_ bits only, which lie above the low byte that carries the pane's index in SB_SETTEXT.
    UINT type = 0;
    ULONG_PTR data = 0;  // of an owner-drawn one
    HICON icon;
    std::string tip;
  };
  int height() const;
  bool hasGrip() const;
  RECT gripArea() const;
  Part* part(int index);
  RECT areaOf(int index) const;
  LRESULT setText(int index, UINT type, LPARAM text);
  int partAt(POINT point) const;
  bool needsTip(int index) const;
  void followTips(UINT message, WPARAM wParam, LPARAM lParam);
  void paint(HDC context) override;
  void drawPart(HDC context, const Part& part, int index, RECT area);
  void drawText(HDC context, const std::string& text, RECT area, bool tabs) const;

  // Begins with one pane, and SB_SETPARTS refuses to go below one, so index 0 is valid when
  // WM_CREATE and WM_SETTEXT use it.
  std::vector<Part> parts_{1};
  // Lives outside parts_, so the panes keep their texts while simple mode hides them.
  Part simple_;
  bool isSimple_ = false;
  int minimum_ = 0;
  COLORREF ground_ = CLR_DEFAULT;
  ItemTips tips_;
};

int StatusBar::height() const {
  // With a font 16 high and no minimum this gives max(21, 0) + 2 = 23. A minimum set by the
  // program doesn't include the border at the top, which is added afterwards.
  return std::max(Measure(font()).height() + 5, minimum_) + borderTop;
}

// No window has a corner to pull while it fills the screen.
bool StatusBar::hasGrip() const {
  return has(SBARS_SIZEGRIP) && !IsZoomed(GetAncestor(window_, GA_ROOT));
}

RECT StatusBar::gripArea() const {
  const RECT area = clientArea();
  // A square at the lower right corner: a scroll bar width of 17 gives a side of 15.
  const int size = GetSystemMetrics(SM_CXVSCROLL) - 2;
  return {area.right - size, area.bottom - size, area.right, area.bottom};
}

StatusBar::Part* StatusBar::part(int index) {
  // The simple pane is tested first, as its index 255 would otherwise be looked up among the
  // ordinary ones. An index that fits neither gives null, which callers must check.
  if (index == SB_SIMPLEID) return &simple_;
  return index >= 0 && index < static_cast<int>(parts_.size())
             ? &parts_[static_cast<std::size_t>(index)]
             : nullptr;
}

RECT StatusBar::areaOf(int index) const {
  const RECT all = clientArea();
  // With right edges 100, 200 and -1 in a client area 300 wide, the panes span 0 to 100, 102 to
  // 200 and 202 to 300. The caller must pass an existing index or SB_SIMPLEID, since parts_ is
  // read without a check.
  RECT area{0, borderTop, all.right, all.bottom};
  if (index == SB_SIMPLEID) return area;
  const auto own = static_cast<std::size_t>(index);
  if (index > 0) area.left = parts_[own - 1].right + between;
  if (parts_[own].right >= 0) area.right = parts_[own].right;
  return area;
}

int StatusBar::partAt(POINT point) const {
  for (int i = 0; i < static_cast<int>(parts_.size()); ++i) {
    const RECT area = areaOf(i);
    if (PtInRect(&area, point)) return i;
  }
  // Reached for the gaps between panes, the strip above them and the space after the last one.
  return -1;
}

// A pane whose text can be read needs none.
bool StatusBar::needsTip(int index) const {
  const Part& part = parts_[static_cast<std::size_t>(index)];
  if (part.tip.empty()) return false;
  // The 6 is what drawPart takes from a bordered pane: 1 of border and 2 of margin on both sides.
  // A pane 100 wide with an icon of 16 leaves 100 - 6 - 18 = 76 for the text.
  const int room = widthOf(areaOf(index)) - 6 - (part.icon ? GetSystemMetrics(SM_CXSMICON) + 2 : 0);
  return part.text.empty() || Measure(font()).width(part.text) > room;
}

void StatusBar::followTips(UINT message, WPARAM wParam, LPARAM lParam) {
  if (!tips_.window()) return;
  // In simple mode the panes aren't visible, so none of them may offer its tip.
  const int index = isSimple_ ? -1 : partAt(pointOf(lParam));
  // The tip gets its pane and area before the message is relayed, so that the message meets the
  // present pane. An empty area stands for no tip.
  if (message == WM_MOUSEMOVE)
    tips_.pointAt(window_, static_cast<UINT_PTR>(index),
                  index >= 0 && needsTip(index) ? areaOf(index) : RECT{});
  tips_.relay(window_, message, wParam, lParam);
}

LRESULT StatusBar::setText(int index, UINT type, LPARAM text) {
  Part* const target = part(index);
  if (!target) return FALSE;
  target->type = type;
  if (type & SBT_OWNERDRAW) {
    // For an owner-drawn pane the parameter is a number of the program's and is never read as a
    // string; the old text goes, so that only one of the two is in force.
    target->data = static_cast<ULONG_PTR>(text);
    target->text.clear();
  } else {
    target->data = 0;
    target->text = textFrom(reinterpret_cast<LPCSTR>(text));
  }
  const RECT area = areaOf(index);
  invalidate(&area);
  UpdateWindow(window_);  // seen also while the program is busy
  return TRUE;
}

// Text after a tab is centred, after a second one it stands at the right.
void StatusBar::drawText(HDC context, const std::string& text, RECT area, bool tabs) const {
  std::size_t from = 0;
  // For "A\tB\tC" the rounds take A at the left, B centred and C at the right. An empty piece
  // draws nothing but still moves on, so "\tB" shows B centred. The third round takes all that
  // remains, further tabs included.
  for (const UINT align : {DT_LEFT, DT_CENTER, DT_RIGHT}) {
    std::size_t to = tabs ? text.find('\t', from) : std::string::npos;
    if (align == DT_RIGHT) to = std::string::npos;
    const std::size_t length = (to == std::string::npos ? text.size() : to) - from;
    if (length)
      DrawText(context, text.data() + from, static_cast<int>(length), &area,
               align | DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
    if (to == std::string::npos) return;
    from = to + 1;
  }
}

void StatusBar::drawPart(HDC context, const Part& source, int index, RECT area) {
  if (!(source.type & SBT_NOBORDERS)) {
    RECT line{area.right - 1, area.top + 2, area.right, area.bottom - 2};
    // The line parts a pane from its right neighbour, so the last pane has none. SB_SIMPLEID is
    // 255 and there are at most 256 panes, so the simple pane gets none either.
    if (index + 1 < static_cast<int>(parts_.size()))
      DrawEdge(context, &line, BDR_SUNKENOUTER, BF_LEFT);
    InflateRect(&area, -1, -1);
  }
  const int saved = SaveDC(context);
  // Keeps long text and the owner's drawing out of the neighbouring panes; RestoreDC lifts the
  // clip and undoes whatever the owner selected.
  IntersectClipRect(context, area.left, area.top, area.right, area.bottom);
  if (source.type & SBT_OWNERDRAW) {
    DRAWITEMSTRUCT draw{};
    draw.CtlID = static_cast<UINT>(GetDlgCtrlID(window_));
    draw.itemID = static_cast<UINT>(index);
    draw.hwndItem = window_;
    draw.hDC = context;
    draw.rcItem = area;
    draw.itemData = source.data;
    SendMessage(receiver(), WM_DRAWITEM, draw.CtlID, reinterpret_cast<LPARAM>(&draw));
  } else {
    area.left += 2;
    area.right -= 2;
    // Only a pane that reaches under the grip becomes narrower; for the others the minimum changes
    // nothing.
    if (hasGrip()) area.right = std::min(area.right, gripArea().left);
    if (source.icon) {
      // The icon is centred in height: in an area 20 high an icon of 16 starts 2 below the top.
      // The text then begins 2 to the right of it.
      const int size = GetSystemMetrics(SM_CXSMICON);
      DrawIconEx(context, area.left, area.top + (heightOf(area) - size) / 2, source.icon, size,
                 size, 0, nullptr, DI_NORMAL);
      area.left += size + 2;
    }
    drawText(context, source.text, area, !(source.type & SBT_NOTABPARSING));
  }
  RestoreDC(context, saved);
}

void StatusBar::paint(HDC context) {
  fillRect(context, clientArea(), ground_ == CLR_DEFAULT ? GetSysColor(COLOR_3DFACE) : ground_);
  const HGDIOBJ old = SelectObject(context, font());
  SetBkMode(context, TRANSPARENT);
  SetTextColor(context, GetSysColor(COLOR_BTNTEXT));
  if (isSimple_) {
    drawPart(context, Part(simple_), SB_SIMPLEID, areaOf(SB_SIMPLEID));
  } else {
    // The handler of WM_DRAWITEM may destroy the window or send SB_SETPARTS. So alive() and the
    // size are read anew in each round, and drawPart gets a copy instead of a reference into the
    // vector.
    for (std::size_t i = 0; alive() && i < parts_.size(); ++i) {
      const RECT area = areaOf(static_cast<int>(i));
      if (area.right > area.left && RectVisible(context, &area))
        drawPart(context, Part(parts_[i]), static_cast<int>(i), area);
    }
  }
  // Comes after the panes, because the last one usually covers the same corner; the ground is
  // filled again to clear what it drew there.
  if (alive() && hasGrip()) {
    RECT grip = gripArea();
    RECT ground = grip;
    InflateRect(&ground, -1, -1);
    fillRect(context, ground, ground_ == CLR_DEFAULT ? GetSysColor(COLOR_3DFACE) : ground_);
    DrawFrameControl(context, &grip, DFC_SCROLL, DFCS_SCROLLSIZEGRIP);
  }
  SelectObject(context, old);
}

LRESULT StatusBar::paneMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  const int index = static_cast<int>(wParam);
  switch (message) {
    case SB_SETTEXT:
      // One word holds index and type: 0x1002 means pane 2, owner-drawn, and 0x1FF the simple pane
      // without borders.
      return setText(index & 0xFF, static_cast<UINT>(wParam) & 0xFF00, lParam);
    case SB_GETTEXT:
    case SB_GETTEXTLENGTH: {
      const Part* const source = part(index);
      if (!source) return 0;
      if (message == SB_GETTEXT && lParam) {
        if (source->type & SBT_OWNERDRAW) return static_cast<LRESULT>(source->data);
        // The message carries no buffer size, so the caller must offer the length plus one for the
        // closing null, as learnt from SB_GETTEXTLENGTH.
        std::copy_n(source->text.c_str(), source->text.size() + 1, reinterpret_cast<char*>(lParam));
      }
      // Length in the low word, type in the high one: "Ready" without borders gives 0x01000005.
      return MAKELPARAM(static_cast<int>(source->text.size()), static_cast<int>(source->type));
    }
    case SB_SETPARTS: {
      if (index < 1 || index > 256 || !lParam) return FALSE;
      const int* const rights = reinterpret_cast<const int*>(lParam);
      // Panes that remain keep text, icon and tip, and added ones start empty. The caller's array
      // must hold wParam numbers.
      parts_.resize(wParam);
      for (std::size_t i = 0; i < parts_.size(); ++i) parts_[i].right = rights[i];
      invalidate();
      return TRUE;
    }
    case SB_GETPARTS:
      // Copies no more than the caller has room for, yet returns the full count, so a null pointer
      // serves to ask for the number.
      for (std::size_t i = 0; lParam && i < wParam && i < parts_.size(); ++i)
        reinterpret_cast<int*>(lParam)[i] = parts_[i].right;
      return static_cast<LRESULT>(parts_.size());
    case SB_GETBORDERS: {
      int* const borders = reinterpret_cast<int*>(lParam);
      borders[0] = 0;
      borders[1] = borderTop;
      borders[2] = between;
      return TRUE;
    }
    case SB_SETMINHEIGHT:
      // Only stored here; the bar takes the new height at the next WM_SIZE or WM_SETFONT.
      minimum_ = index;
      return 0;
    case SB_SIMPLE:
      // Asking for the mode already in force causes neither a repaint nor a notice.
      if (isSimple_ == (wParam != 0)) return 0;
      isSimple_ = wParam != 0;
      invalidate();
      notify(SBN_SIMPLEMODECHANGE);
      return 0;
    case SB_ISSIMPLE:
      return isSimple_;
    case SB_GETRECT:
      if (!part(index)) return FALSE;
      *reinterpret_cast<RECT*>(lParam) = areaOf(index);
      return TRUE;
    case SB_SETICON: {
      // A negative index, such as -1, means the simple pane.
      Part* const target = part(index < 0 ? SB_SIMPLEID : index);
      if (!target) return FALSE;
      target->icon = HICON(lParam);
      invalidate();
      return TRUE;
    }
    case SB_GETICON:
      return part(index) ? part(index)->icon.number() : 0;
    case SB_SETTIPTEXT:
      if (Part* const target = part(index))
        target->tip = textFrom(reinterpret_cast<LPCSTR>(lParam));
      return 0;
    case SB_GETTIPTEXT:
      // The low word is the pane, the high word the size of the caller's buffer.
      if (const Part* const source = part(LOWORD(static_cast<DWORD>(wParam))))
        copyText(source->tip, reinterpret_cast<LPSTR>(lParam), HIWORD(static_cast<DWORD>(wParam)));
      return 0;
    case SB_SETBKCOLOR:
      invalidate();
      // Answers with the former colour; CLR_DEFAULT makes paint use the system's face colour
      // again.
      return static_cast<LRESULT>(std::exchange(ground_, static_cast<COLORREF>(lParam)));
    default:
      return answerUsual(message, wParam, lParam);
  }
}

LRESULT StatusBar::handle(UINT message, WPARAM wParam, LPARAM lParam) {
  const POINT point = pointOf(lParam);
  // Runs before the switch, so tips learn of clicks too, also where a case below returns early.
  if (message >= WM_MOUSEFIRST && message <= WM_MOUSELAST) followTips(message, wParam, lParam);
  switch (message) {
    case WM_CREATE:
      // Without another wish a status bar lies at the bottom.
      if (!(style() & CCS_BOTTOM)) changeStyle(0, CCS_BOTTOM);
      alignBar(height());
      // The caption given at creation becomes the text of the first pane.
      parts_[0].text = windowText(window_);
      if (has(SBARS_TOOLTIPS)) tips_.create(window_);
      return 0;
    case WM_DESTROY:
      tips_.end();
      return 0;
    case WM_SIZE:
      alignBar(height());
      invalidate();
      return 0;
    case WM_SETFONT:
      font_ = HFONT(wParam);
      alignBar(height());
      invalidate();
      return 0;
    case WM_SETTEXT:
      // The window keeps its own copy of the caption as well, while setText shows it in pane 0
      // with type 0, which also ends an owner-drawn state.
      DefWindowProc(window_, message, wParam, lParam);
      return setText(0, 0, lParam);
    case WM_SETCURSOR:
    case WM_LBUTTONDOWN: {
      // WM_SETCURSOR carries no position in lParam, so the pointer is asked for; a button press
      // uses the point in its message.
      POINT at;
      GetCursorPos(&at);
      POINT client = at;
      ScreenToClient(window_, &client);
      const RECT grip = gripArea();
      const bool onGrip = hasGrip() && PtInRect(&grip, message == WM_LBUTTONDOWN ? point : client);
      if (!onGrip) break;
      if (message == WM_SETCURSOR) {
        SetCursor(LoadCursor(nullptr, IDC_SIZENWSE));
        return TRUE;
      }
      // The frame is told that its lower right border was pressed, which starts the system's own
      // sizing. That message expects screen coordinates, hence at and not point.
      SendMessage(GetAncestor(window_, GA_ROOT), WM_NCLBUTTONDOWN, HTBOTTOMRIGHT,
                  MAKELPARAM(at.x, at.y));
      return 0;
    }
    case WM_LBUTTONUP:
    case WM_LBUTTONDBLCLK:
    case WM_RBUTTONUP:
    case WM_RBUTTONDBLCLK: {
      NMMOUSE told{};
      told.dwItemSpec = static_cast<DWORD_PTR>(partAt(point));
      told.pt = point;
      const UINT code = message == WM_LBUTTONUP       ? NM_CLICK
                        : message == WM_LBUTTONDBLCLK ? NM_DBLCLK
                        : message == WM_RBUTTONUP     ? NM_RCLICK
                                                      : NM_RDBLCLK;
      // A nonzero answer means the receiver has dealt with the click; otherwise the usual handling
      // follows, if the window still exists.
      if (notify(code, told) || !alive()) return 0;
      break;
    }
    case WM_NOTIFY: {
      auto& notice = *reinterpret_cast<NMHDR*>(lParam);
      // Notices that don't come from the bar's own tips belong to controls placed on it and go on
      // to the receiver.
      if (!tips_.window() || notice.hwndFrom != tips_.window())
        return SendMessage(receiver(), message, wParam, lParam);
      // wParam is the number that followTips gave to pointAt, the index of the pane. The tip
      // receives a pointer into the pane's own string, not a copy, so that string must stay in
      // place while the tip reads it.
      Part* const pointed = notice.code == TTN_NEEDTEXT ? part(static_cast<int>(wParam)) : nullptr;
      if (pointed) reinterpret_cast<NMTTDISPINFO&>(notice).lpszText = pointed->tip.data();
      return 0;
    }
    case WM_COMMAND:
    case WM_DRAWITEM:
      // Controls that stand on a pane belong to the frame.
      return SendMessage(receiver(), message, wParam, lParam);
    default:
      return paneMessage(message, wParam, lParam);
  }
  return answerUsual(message, wParam, lParam);
}

}  // namespace

void registerStatusBar() { registerControl<StatusBar>(STATUSCLASSNAME); }

}  // namespace platform
