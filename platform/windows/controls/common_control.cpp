#include "platform/windows/controls/common_control.h"

#include "platform/kernel/characters.h"
#include "platform/kernel/system.h"
#include "platform/windows/painting/icons.h"

namespace platform {

void CommonControl::changeStyle(DWORD remove, DWORD add) {
  SetWindowLong(window_, GWL_STYLE, static_cast<LONG>((style() & ~remove) | add));
}

HWND CommonControl::receiver() const {
  if (receiver_) return receiver_;
  std::lock_guard guard(windowLock());
  return record_->parent  ? record_->parent->handle
         : record_->owner ? record_->owner->handle
                          : record_->foreignOwner;
}

RECT CommonControl::clientArea() const {
  std::lock_guard guard(windowLock());
  return {0, 0, widthOf(record_->client), heightOf(record_->client)};
}

HFONT CommonControl::font() const {
  return font_ ? font_ : HFONT(GetStockObject(DEFAULT_GUI_FONT));
}

LRESULT CommonControl::notifyDraw(HDC context, DWORD stage, DWORD_PTR item, const RECT& area,
                                  UINT state) const {
  NMCUSTOMDRAW draw{};
  draw.dwDrawStage = stage;
  draw.hdc = context;
  draw.rc = area;
  draw.dwItemSpec = item;
  draw.uItemState = state;
  return notify(NM_CUSTOMDRAW, draw);
}

void CommonControl::alignBar(int height) {
  const DWORD bits = style();
  const HWND parent = GetParent(window_);
  if ((bits & CCS_NORESIZE) || !parent) return;
  RECT around, own;
  GetClientRect(parent, &around);
  GetWindowRect(window_, &own);
  MapWindowPoints(nullptr, parent, &own);
  RECT place{around.left, own.top, around.right, own.top + height};
  if (bits & CCS_NOPARENTALIGN) {
    place.left = own.left;
    place.right = own.right;
  } else if ((bits & CCS_BOTTOM) == CCS_BOTTOM) {
    place.top = around.bottom - height;
  } else if (!(bits & CCS_NOMOVEY) || (bits & CCS_BOTTOM) == CCS_TOP) {
    place.top = around.top;
  }
  place.bottom = place.top + height;
  if (EqualRect(&place, &own)) return;
  SetWindowPos(window_, nullptr, place.left, place.top, widthOf(place), height,
               SWP_NOZORDER | SWP_NOACTIVATE);
}

LRESULT CommonControl::answerUsual(UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case WM_ERASEBKGND:
      return 1;  // painting covers everything
    case WM_PAINT:
    case WM_PRINTCLIENT:
      return drawControl(window_, message, wParam,
                         [this](HDC context, const RECT&) { paint(context); });
    case WM_SETFONT:
      font_ = HFONT(wParam);
      if (lParam) invalidate(nullptr, true);
      return 0;
    case WM_GETFONT:
      return font_.number();
    case WM_NOTIFYFORMAT:
      return NFR_ANSI;
    case CCM_GETVERSION:
      return 5;
    case CCM_SETVERSION:
    case CCM_SETUNICODEFORMAT:
    case CCM_GETUNICODEFORMAT:
      return 0;
    default:
      return DefWindowProc(window_, message, wParam, lParam);
  }
}

Measure::Measure(HFONT font) : context_(GetDC(nullptr)), old_(SelectObject(context_, font)) {}

Measure::~Measure() {
  SelectObject(context_, old_);
  ReleaseDC(nullptr, context_);
}

int Measure::width(std::string_view text) const {
  SIZE size{};
  GetTextExtentPoint32(context_, text.data(), static_cast<int>(text.size()), &size);
  return size.cx;
}

TEXTMETRIC Measure::metrics() const {
  TEXTMETRIC metrics{};
  GetTextMetrics(context_, &metrics);
  return metrics;
}

int copyText(std::string_view text, LPSTR buffer, int size) {
  return static_cast<int>(copyToBuffer(text, buffer, static_cast<std::size_t>(std::max(0, size))));
}

SIZE imageSize(HIMAGELIST list) {
  int width = 0, height = 0;
  if (list) ImageList_GetIconSize(list, &width, &height);
  return {width, height};
}

void fillRect(HDC context, const RECT& area, COLORREF color) {
  if (IsRectEmpty(&area)) return;
  const HBRUSH brush = CreateSolidBrush(color);
  FillRect(context, &area, brush);
  DeleteObject(brush);
}

void fillDots(HDC context, const RECT& area) {
  static constexpr WORD rows[] = {0x5555, 0xAAAA, 0x5555, 0xAAAA, 0x5555, 0xAAAA, 0x5555, 0xAAAA};
  const HBITMAP dots = CreateBitmap(8, 8, 1, 1, rows);
  const HBRUSH brush = CreatePatternBrush(dots);
  const COLORREF text = SetTextColor(context, GetSysColor(COLOR_3DFACE));
  const COLORREF ground = SetBkColor(context, GetSysColor(COLOR_3DHIGHLIGHT));
  FillRect(context, &area, brush);
  SetTextColor(context, text);
  SetBkColor(context, ground);
  DeleteObject(brush);
  DeleteObject(dots);
}

// The dots keep their places on the screen, so lines that meet fit together.
void drawDottedLine(HDC context, POINT from, POINT to, COLORREF color) {
  RECT clip{};
  GetClipBox(context, &clip);
  const int dx = to.x > from.x, dy = to.y > from.y;
  POINT point = from;
  if (dy && point.y < clip.top) point.y = clip.top;
  if (dx && point.x < clip.left) point.x = clip.left;
  for (; dx ? point.x < std::min(to.x, clip.right) : point.y < std::min(to.y, clip.bottom);
       point.x += dx, point.y += dy)
    if (((point.x + point.y) & 1) == 0) SetPixelV(context, point.x, point.y, color);
}

HIMAGELIST makeDragImage(HIMAGELIST images, int image, const std::string& label, HFONT font) {
  const Measure measure(font);
  const SIZE picture = image >= 0 ? imageSize(images) : SIZE{};
  const int gap = picture.cx ? 2 : 0;
  const int width = std::max(1, picture.cx + gap + measure.width(label));
  const int height = std::max(std::max(1, static_cast<int>(picture.cy)), measure.height());
  const HDC context = CreateCompatibleDC(measure);
  const HBITMAP bitmap = CreateCompatibleBitmap(measure, width, height);
  const HGDIOBJ oldBitmap = SelectObject(context, bitmap);
  const HGDIOBJ oldFont = SelectObject(context, font);
  constexpr COLORREF ground = RGB(255, 0, 255);
  fillRect(context, {0, 0, width, height}, ground);
  if (picture.cx) ImageList_Draw(images, image, context, 0, 0, ILD_TRANSPARENT);
  SetBkMode(context, TRANSPARENT);
  SetTextColor(context, GetSysColor(COLOR_WINDOWTEXT));
  TextOut(context, picture.cx + gap, (height - measure.height()) / 2, label.data(),
          static_cast<int>(label.size()));
  SelectObject(context, oldFont);
  SelectObject(context, oldBitmap);
  DeleteDC(context);
  const HIMAGELIST list = ImageList_Create(width, height, ILC_COLOR32 | ILC_MASK, 1, 1);
  ImageList_AddMasked(list, bitmap, ground);
  DeleteObject(bitmap);
  return list;
}

HIMAGELIST makeCheckImages(int width, int height, bool blankFirst) {
  const HDC screen = GetDC(nullptr);
  const HDC context = CreateCompatibleDC(screen);
  const HIMAGELIST list = ImageList_Create(width, height, ILC_COLOR32 | ILC_MASK, 2, 1);
  constexpr COLORREF ground = RGB(255, 0, 255);
  constexpr int boxSize = 13;
  for (int i = blankFirst ? 0 : 1; i < 3; ++i) {
    const HBITMAP bitmap = CreateCompatibleBitmap(screen, width, height);
    const HGDIOBJ old = SelectObject(context, bitmap);
    fillRect(context, {0, 0, width, height}, ground);
    const int left = (width - boxSize) / 2, top = (height - boxSize) / 2;
    RECT box{left, top, left + boxSize, top + boxSize};
    const UINT checked = i == 2 ? UINT{DFCS_CHECKED} : 0u;
    if (i > 0) DrawFrameControl(context, &box, DFC_BUTTON, DFCS_BUTTONCHECK | DFCS_FLAT | checked);
    SelectObject(context, old);
    ImageList_AddMasked(list, bitmap, ground);
    DeleteObject(bitmap);
  }
  DeleteDC(context);
  ReleaseDC(nullptr, screen);
  return list;
}

bool isBeyondDrag(POINT start, POINT now) {
  return std::abs(now.x - start.x) > GetSystemMetrics(SM_CXDRAG) ||
         std::abs(now.y - start.y) > GetSystemMetrics(SM_CYDRAG);
}

void trackLeaving(HWND window) {
  TRACKMOUSEEVENT request{sizeof request, TME_LEAVE, window, 0};
  TrackMouseEvent(&request);
}

bool TypedSearch::add(char letter) {
  constexpr DWORD pause = 1000;
  const std::string whole = bytes_.add(letter);
  if (whole.empty()) return false;
  const DWORD now = GetTickCount();
  if (now - last_ > pause) typed_.clear();
  last_ = now;
  typed_ += whole;
  return true;
}

void TypedSearch::keepLast() { typed_.erase(0, previousCharacter(typed_, typed_.size())); }

std::string TypedSearch::wanted() const {
  const std::string first = typed_.substr(0, nextCharacter(typed_, 0));
  for (std::size_t at = 0; at < typed_.size(); at += first.size())
    if (typed_.compare(at, first.size(), first) != 0) return typed_;
  return first;
}

bool TypedSearch::startsBehind() const { return wanted().size() == nextCharacter(typed_, 0); }

}  // namespace platform
