// The class "ReBarWindow32".
#include "platform/windows/controls/bars/rebar.h"

#include "platform/windows/controls/common_control.h"
#include "platform/windows/painting/icons.h"
#include "platform/windows/painting/shaded_box.h"

namespace platform {

namespace {

// headerWidth, hit and drawBand all count with this width, so that what is drawn is also what can
// be grabbed.
constexpr int gripperWidth = 9;
constexpr int textGap = 4;
constexpr int childEdge = 2;
// The thickness of the lines between rows and also of those between bands in a row.
constexpr int borderHeight = 2;

// Keeps the bands in one ordered list. Rows aren't stored but worked out by layOut from order,
// break styles and least widths, so whatever changes a band, the font or the size ends in layOut.
// It sets each band's area and row, which hit testing, dragging and painting then read.
class Rebar : public CommonControl {
 public:
  using CommonControl::CommonControl;
  LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam);

 private:
  LRESULT bandMessage(UINT message, WPARAM wParam, LPARAM lParam);
  // info holds what the owner asked for, area and row what layOut made of it. The text is kept
  // apart, as the pointer in info belongs to the caller. A hidden band has an empty area.
  struct Band {
    REBARBANDINFO info{};
    std::string text;
    RECT area{};
    int row = 0;
    bool hidden() const { return info.fStyle & RBBS_HIDDEN; }
  };
  int count() const { return static_cast<int>(bands_.size()); }
  bool exists(int band) const { return band >= 0 && band < count(); }
  Band& at(int band) { return bands_[static_cast<std::size_t>(band)]; }
  int indexOf(UINT id) const;
  int visibleBands() const;
  void take(Band& band, const REBARBANDINFO& info);
  bool insert(int index, const REBARBANDINFO& info);
  bool remove(int index);
  bool get(int index, REBARBANDINFO& info) const;

  bool hasGripper(const Band& band) const;
  int headerWidth(const Band& band) const;
  int leastWidth(const Band& band) const;
  int heightOfBand(const Band& band) const;
  void layOut();
  void spread(std::vector<int>& row, int width, int top, int height);
  void placeChild(int index);
  int hit(POINT point, UINT& flags);
  void stretch(int index, int width);
  void show(int index, bool visible);

  LRESULT tellBand(UINT code, int index, const Band& band) const;
  void press(POINT point);
  void follow(POINT point);
  void release();
  void dragTo(POINT point);

  void erase(HDC context);
  void drawBand(HDC context, const Band& band) const;
  void paint(HDC context) override;

  std::vector<Band> bands_;
  HIMAGELIST images_;
  COLORREF ground_ = CLR_DEFAULT;
  COLORREF textColor_ = CLR_DEFAULT;
  HWND tips_;
  HPALETTE palette_;
  int rows_ = 0;
  // All rows with the lines between them, but none after the last row.
  int height_ = 0;
  // Set while layOut runs, so that a call from within, for instance by an owner that answers
  // RBN_CHILDSIZE with another band message, returns at once.
  bool layingOut_ = false;
  // The index of the band being dragged, -1 for none. It has to follow the band when dragTo moves
  // it in the list.
  int dragged_ = -1;
  POINT start_{};
  // True once the pointer has gone far enough for a drag; until then a press counts as a click.
  bool moved_ = false;
};

int Rebar::indexOf(UINT id) const {
  for (int i = 0; i < count(); ++i)
    if (bands_[static_cast<std::size_t>(i)].info.wID == id) return i;
  return -1;
}

int Rebar::visibleBands() const {
  return static_cast<int>(
      std::count_if(bands_.begin(), bands_.end(), [](const Band& band) { return !band.hidden(); }));
}

// Copies only the fields that the mask names, so insert can set defaults first and RB_SETBANDINFO
// can change one thing alone. It doesn't lay out; callers do that afterwards.
void Rebar::take(Band& band, const REBARBANDINFO& info) {
  const UINT mask = info.fMask;
  REBARBANDINFO& own = band.info;
  // Comes first, because the child's sizes below depend on the new style.
  if (mask & RBBIM_STYLE) own.fStyle = info.fStyle;
  if (mask & RBBIM_COLORS) {
    own.clrFore = info.clrFore;
    own.clrBack = info.clrBack;
  }
  if (mask & RBBIM_TEXT) band.text = textFrom(info.lpText);
  if (mask & RBBIM_IMAGE) own.iImage = info.iImage;
  if (mask & RBBIM_CHILD) {
    // A child that is replaced is only hidden, not destroyed.
    if (IsWindow(own.hwndChild) && own.hwndChild != info.hwndChild)
      ShowWindow(own.hwndChild, SW_HIDE);
    own.hwndChild = info.hwndChild;
    if (IsWindow(own.hwndChild) && GetParent(own.hwndChild) != window_)
      SetParent(own.hwndChild, window_);
  }
  if (mask & RBBIM_CHILDSIZE) {
    own.cxMinChild = info.cxMinChild;
    own.cyMinChild = info.cyMinChild;
    // Without this style cyChild isn't taken over, and a new band's height then rests on
    // cyMinChild.
    if (own.fStyle & RBBS_VARIABLEHEIGHT) {
      own.cyChild = info.cyChild;
      own.cyMaxChild = info.cyMaxChild;
      own.cyIntegral = info.cyIntegral;
    }
  }
  if (mask & RBBIM_SIZE) own.cx = info.cx;
  if (mask & RBBIM_BACKGROUND) own.hbmBack = info.hbmBack;
  if (mask & RBBIM_ID) own.wID = info.wID;
  if (mask & RBBIM_IDEALSIZE) own.cxIdeal = info.cxIdeal;
  if (mask & RBBIM_LPARAM) own.lParam = info.lParam;
  if (mask & RBBIM_HEADERSIZE) own.cxHeader = info.cxHeader;
}

bool Rebar::insert(int index, const REBARBANDINFO& info) {
  Band band;
  // Set before take, for what the mask leaves out: 0 would be the first image and black, not
  // "none" and "default".
  band.info.iImage = -1;
  band.info.clrBack = band.info.clrFore = CLR_DEFAULT;
  take(band, info);
  // A negative index or one past the end appends: with 3 bands, both -1 and 7 insert at 3.
  bands_.insert(bands_.begin() + (index < 0 ? count() : std::min(index, count())), std::move(band));
  layOut();
  return true;
}

bool Rebar::remove(int index) {
  if (!exists(index)) return false;
  tellBand(RBN_DELETINGBAND, index, at(index));
  // The owner may have destroyed the bar or removed bands while it was told.
  if (!alive() || !exists(index)) return true;
  const HWND child = at(index).info.hwndChild;
  // Copied before erasing, since RBN_DELETEDBAND still reports the band's id, style and lParam.
  const Band gone = at(index);
  bands_.erase(bands_.begin() + index);
  // layOut no longer knows this child, so it has to be hidden here.
  if (IsWindow(child)) ShowWindow(child, SW_HIDE);
  layOut();
  tellBand(RBN_DELETEDBAND, index, gone);
  return true;
}

bool Rebar::get(int index, REBARBANDINFO& info) const {
  if (!exists(index)) return false;
  const Band& band = bands_[static_cast<std::size_t>(index)];
  // The whole record is overwritten below, so the caller's size, mask and text buffer are saved
  // first and put back.
  const REBARBANDINFO asked = info;
  info = band.info;
  info.cbSize = asked.cbSize;
  info.fMask = asked.fMask;
  info.lpText = asked.lpText;
  info.cch = asked.cch;
  if (asked.fMask & RBBIM_TEXT) copyText(band.text, asked.lpText, static_cast<int>(asked.cch));
  // Reports the width the band really has, not the one it asked for.
  if (asked.fMask & RBBIM_SIZE) info.cx = static_cast<UINT>(widthOf(band.area));
  if (asked.fMask & RBBIM_HEADERSIZE) info.cxHeader = static_cast<UINT>(headerWidth(band));
  return true;
}

// A band that is alone needs none, unless it always has one.
bool Rebar::hasGripper(const Band& band) const {
  const UINT bits = band.info.fStyle;
  if (bits & RBBS_NOGRIPPER) return false;
  if (bits & RBBS_GRIPPERALWAYS) return true;
  // Counts the visible bands of the whole bar, not of the row. Showing or hiding one band can thus
  // change the header of another, which is why everything is laid out anew.
  return !(bits & RBBS_FIXEDSIZE) && visibleBands() > 1;
}

// A width set by the owner replaces the computed one. Otherwise a gripper of 9, an image of 16
// with its gap of 4 and a text of 30 with a gap on both sides give 9 + 20 + 38 = 67.
int Rebar::headerWidth(const Band& band) const {
  if (band.info.cxHeader) return static_cast<int>(band.info.cxHeader);
  int width = hasGripper(band) ? gripperWidth : 0;
  if (band.info.iImage >= 0 && images_) width += imageSize(images_).cx + textGap;
  if (!band.text.empty()) width += Measure(font()).width(band.text) + 2 * textGap;
  return width;
}

int Rebar::leastWidth(const Band& band) const {
  return headerWidth(band) + static_cast<int>(band.info.cxMinChild);
}

// The child's height and the text's compete, and the edge is added to the larger. A child of 22
// beside text of 13 + 4 gives 22, or 26 with an edge.
int Rebar::heightOfBand(const Band& band) const {
  int height = static_cast<int>(std::max(band.info.cyMinChild, band.info.cyChild));
  if (!band.text.empty()) height = std::max(height, Measure(font()).height() + 4);
  if (band.info.fStyle & RBBS_CHILDEDGE) height += 2 * childEdge;
  return std::max(height, 4);
}

// The bands of a row get what they ask for; the last one takes the rest or gives way first.
void Rebar::spread(std::vector<int>& row, int width, int top, int height) {
  // The row must not be empty. rest is the room left over after all wishes, negative if they ask
  // for too much.
  int rest = width;
  std::vector<int> sizes;
  for (const int index : row) {
    const Band& band = at(index);
    // What can't be sized is as wide as its child has to be, if that was told.
    const bool fixed = (band.info.fStyle & RBBS_FIXEDSIZE) && band.info.cxMinChild > 0;
    // Never below the least width, so the spare room computed below can't be negative.
    const int wanted = std::max(leastWidth(band), fixed ? 0 : static_cast<int>(band.info.cx));
    sizes.push_back(wanted);
    rest -= wanted;
  }
  // From the last band to the first, each gives up what it has above its least width. In a row 300
  // wide, wishes of 200 and 150 leave rest at -50; if the last needs only 80, it shrinks to 100
  // and the first stays. If all are at their least, the row runs past the right edge.
  for (std::size_t i = row.size(); rest < 0 && i-- > 0;) {
    const int spare = std::min(-rest, sizes[i] - leastWidth(at(row[i])));
    sizes[i] -= spare;
    rest += spare;
  }
  // Room left over goes to the last band that can be sized, or to the first one if all are fixed.
  std::size_t taker = row.size() - 1;
  while (taker > 0 && (at(row[taker]).info.fStyle & RBBS_FIXEDSIZE)) --taker;
  sizes[taker] += std::max(0, rest);
  int left = 0;
  for (std::size_t i = 0; i < row.size(); ++i) {
    at(row[i]).area = {left, top, left + sizes[i], top + height};
    left += sizes[i];
  }
}

// First sorts the bands into rows, then sets heights and areas, then sizes the bar, places the
// children and last tells the owner.
void Rebar::layOut() {
  if (layingOut_) return;
  layingOut_ = true;
  const int width = widthOf(clientArea());
  const int between = has(RBS_BANDBORDERS) ? borderHeight : 0;
  std::vector<std::vector<int>> rows;
  int used = 0;
  for (int i = 0; i < count(); ++i) {
    Band& band = at(i);
    if (band.hidden()) {
      band.area = {};
      continue;
    }
    const int least = leastWidth(band);
    // Least widths decide on a new row, not the wished ones, as spread can still shrink the bands.
    // With 300 to fill, least widths of 120, 100 and 90 put the third band in a second row, since
    // 310 is too much.
    if (rows.empty() || (band.info.fStyle & RBBS_BREAK) || used + least > width) {
      rows.emplace_back();
      used = 0;
    }
    band.row = static_cast<int>(rows.size()) - 1;
    rows.back().push_back(i);
    used += least;
  }
  int top = 0, tallest = 0;
  // The tallest band of the bar; without RBS_VARHEIGHT it sets the height of every row.
  for (const auto& row : rows)
    for (const int index : row) tallest = std::max(tallest, heightOfBand(at(index)));
  for (auto& row : rows) {
    int height = has(RBS_VARHEIGHT) ? 0 : tallest;
    for (const int index : row) height = std::max(height, heightOfBand(at(index)));
    spread(row, width, top, height);
    top += height + between;
  }
  rows_ = static_cast<int>(rows.size());
  // The loop added a line after the last row too. Two rows of 24 with lines of 2 leave top at 52,
  // and the height is 50.
  const int before = std::exchange(height_, rows.empty() ? 0 : top - between);
  alignBar(height_);
  // placeChild notifies the owner, who may destroy the bar or change the bands, so both conditions
  // are tested each time.
  for (int i = 0; alive() && i < count(); ++i) placeChild(i);
  // Cleared before the owner hears of the new height, so that its answer can cause a layout again.
  layingOut_ = false;
  if (!alive()) return;
  invalidate(nullptr, true);
  // Only a real change is told, or an owner that lays out in response could go round without end.
  if (before != height_) notify(RBN_HEIGHTCHANGE);
}

// Works on a copy, as the owner may change bands_ during RBN_CHILDSIZE.
void Rebar::placeChild(int index) {
  const Band band = at(index);
  const HWND child = band.info.hwndChild;
  if (!IsWindow(child)) return;
  if (band.hidden()) {
    ShowWindow(child, SW_HIDE);
    return;
  }
  RECT area = band.area;
  area.left += headerWidth(band);
  if (band.info.fStyle & RBBS_CHILDEDGE) InflateRect(&area, 0, -childEdge);
  // A child that wants less than the row's height stands in its middle.
  const int wanted = static_cast<int>(std::max(band.info.cyMinChild, band.info.cyChild));
  // In an area of 30, a child of 22 starts 4 lower.
  if (wanted > 0 && wanted < heightOf(area)) {
    area.top += (heightOf(area) - wanted) / 2;
    area.bottom = area.top + wanted;
  }
  // Room for the line before the next band.
  const bool followed = has(RBS_BANDBORDERS) && area.right < clientArea().right;
  // A header wider than the band gives the child a width of 0, not a negative one.
  area.right = std::max(area.left, area.right - (followed ? borderHeight : 0));
  NMREBARCHILDSIZE told{};
  told.uBand = static_cast<UINT>(index);
  told.wID = band.info.wID;
  told.rcChild = area;
  told.rcBand = band.area;
  notify(RBN_CHILDSIZE, told);
  if (!alive() || !IsWindow(child)) return;
  // The owner may have changed the child's rectangle in its answer.
  area = told.rcChild;
  // SWP_SHOWWINDOW brings back a child that was hidden along with its band.
  SetWindowPos(child, nullptr, area.left, area.top, widthOf(area), heightOf(area),
               SWP_NOZORDER | SWP_NOACTIVATE | SWP_SHOWWINDOW);
}

// Returns the band's index, or -1, and names the part in flags. With a gripper of 9 and a header
// of 67, an offset of 5 is the grabber, 20 the caption and 80 the client part.
int Rebar::hit(POINT point, UINT& flags) {
  // Set before the search, as callers pass flags without a value and read it even if no band is
  // hit.
  flags = RBHT_NOWHERE;
  for (int i = 0; i < count(); ++i) {
    const Band& band = at(i);
    if (band.hidden() || !PtInRect(&band.area, point)) continue;
    const int x = point.x - band.area.left;
    flags = x < (hasGripper(band) ? gripperWidth : 0) ? RBHT_GRABBER
            : x < headerWidth(band)                   ? RBHT_CAPTION
                                                      : RBHT_CLIENT;
    return i;
  }
  return -1;
}

// The band is passed beside its index, because after a removal it is no longer in the list.
LRESULT Rebar::tellBand(UINT code, int index, const Band& band) const {
  NMREBAR told{};
  told.dwMask = RBNM_ID | RBNM_STYLE | RBNM_LPARAM;
  told.uBand = static_cast<UINT>(index);
  told.fStyle = band.info.fStyle;
  told.wID = band.info.wID;
  told.lParam = band.info.lParam;
  return notify(code, told);
}

// ---- Dragging ---------------------------------------------------------------------------------

void Rebar::press(POINT point) {
  // Only the header starts a drag. The owner can refuse with a nonzero answer, and the band is
  // looked up again afterwards since the list may have changed. The capture brings in moves
  // outside the bar, until release gives it up.
  UINT flags;
  const int index = hit(point, flags);
  if (index < 0 || !(flags == RBHT_GRABBER || flags == RBHT_CAPTION)) return;
  if (tellBand(RBN_BEGINDRAG, index, at(index)) != 0 || !alive() || !exists(index)) return;
  dragged_ = index;
  start_ = point;
  moved_ = false;
  SetCapture(window_);
}

// Sideways a band pushes its neighbour, up and down it changes the row.
void Rebar::dragTo(POINT point) {
  // The dragged band must exist; callers check that. Over a band of another row it moves there,
  // below the bar it opens a row, and otherwise it shifts the border to the band before it.
  Band& band = at(dragged_);
  UINT flags;
  const int over = hit(point, flags);
  if (over >= 0 && over != dragged_ && at(over).row != band.row && !has(RBS_FIXEDORDER)) {
    const bool startedRow = band.info.fStyle & RBBS_BREAK;
    // The next one begins the row that this one leaves.
    if (startedRow && exists(dragged_ + 1) && at(dragged_ + 1).row == band.row)
      at(dragged_ + 1).info.fStyle |= RBBS_BREAK;
    // A copy, because band refers into the list and erasing would leave it pointing at another
    // band.
    Band moved = band;
    moved.info.fStyle &= ~RBBS_BREAK;
    // Both cases land just behind the band under the pointer, as erasing moves later indexes down
    // by one. In A B C D, A dragged onto C goes to 2 and gives B C A D; D dragged onto B also goes
    // to 2 and gives A B D C.
    const int to = over > dragged_ ? over : over + 1;
    bands_.erase(bands_.begin() + dragged_);
    bands_.insert(bands_.begin() + std::min(to, count()), moved);
    dragged_ = std::min(to, count() - 1);
    layOut();
    return;
  }
  const bool below = over < 0 && point.y >= clientArea().bottom + 4;
  // Bands that follow in the same row come along into the new row, up to the next break. A band
  // that already begins a row has nothing to gain and is left out.
  if (below && !has(RBS_FIXEDORDER) && visibleBands() > 1 && !(band.info.fStyle & RBBS_BREAK)) {
    band.info.fStyle |= RBBS_BREAK;
    layOut();
    return;
  }
  const int previous = dragged_ - 1;
  if (!exists(previous) || at(previous).row != band.row) return;
  // The right edge stays where it is; only the border between the two bands moves.
  const int right = band.area.right;
  // Neither band may get less than its least width. If the previous one starts at 0 and needs 60,
  // and this one ends at 300 and needs 80, the border stays within 60 to 220. The inner maximum
  // keeps the upper bound from falling below the lower one, which std::clamp requires.
  const int left = std::clamp<int>(
      point.x, at(previous).area.left + leastWidth(at(previous)),
      std::max<int>(at(previous).area.left + leastWidth(at(previous)), right - leastWidth(band)));
  // Both wishes are set, so that spread arrives at this same border.
  at(previous).info.cx = static_cast<UINT>(left - at(previous).area.left);
  band.info.cx = static_cast<UINT>(right - left);
  layOut();
}

void Rebar::follow(POINT point) {
  // Small moves are ignored until the drag has begun; from then on each one counts, even back near
  // the start.
  if (dragged_ < 0 || (!moved_ && !isBeyondDrag(start_, point))) return;
  moved_ = true;
  if (exists(dragged_)) dragTo(point);
}

void Rebar::release() {
  // Reset first, because ReleaseCapture sends WM_CAPTURECHANGED, which calls release again; that
  // inner call then finds nothing to do.
  const int dragged = std::exchange(dragged_, -1);
  if (dragged < 0) return;
  if (GetCapture() == window_) ReleaseCapture();
  if (!exists(dragged)) return;
  // Sent after a mere click too, to match RBN_BEGINDRAG; the layout message needs a real move.
  tellBand(RBN_ENDDRAG, dragged, at(dragged));
  if (alive() && moved_) notify(RBN_LAYOUTCHANGED);
}

// A negative width means as wide as possible. The others in the row then ask for their least and
// this band for the whole bar, so spread takes the excess from it alone: in 400, with others of 50
// and 70, it gets 280.
void Rebar::stretch(int index, int width) {
  if (!exists(index)) return;
  const int row = at(index).row;
  for (int i = 0; i < count(); ++i)
    if (i != index && at(i).row == row && width < 0)
      at(i).info.cx = static_cast<UINT>(leastWidth(at(i)));
  at(index).info.cx = static_cast<UINT>(width < 0 ? widthOf(clientArea()) : width);
  layOut();
}

// The index must exist. The child is shown or hidden by placeChild during the layout.
void Rebar::show(int index, bool visible) {
  if (visible)
    at(index).info.fStyle &= ~RBBS_HIDDEN;
  else
    at(index).info.fStyle |= RBBS_HIDDEN;
  layOut();
}

// ---- Painting ---------------------------------------------------------------------------------

void Rebar::erase(HDC context) {
  // Goes from back to front: the bar's ground, a band's own colour, then its picture.
  const RECT all = clientArea();
  fillRect(context, all, ground_ == CLR_DEFAULT ? GetSysColor(COLOR_3DFACE) : ground_);
  for (const Band& band : bands_) {
    if (band.hidden()) continue;
    if (band.info.clrBack != CLR_DEFAULT && band.info.clrBack != CLR_NONE)
      fillRect(context, band.area, band.info.clrBack);
    if (!band.info.hbmBack) continue;
    const HBRUSH pattern = CreatePatternBrush(band.info.hbmBack);
    // A fixed picture lies still below the bands.
    const bool fixed = band.info.fStyle & RBBS_FIXEDBMP;
    POINT old;
    // A brush repeats from its origin. At 0, 0 the pattern runs on from band to band; otherwise it
    // begins at each band's corner.
    SetBrushOrgEx(context, fixed ? 0 : band.area.left, fixed ? 0 : band.area.top, &old);
    FillRect(context, &band.area, pattern);
    SetBrushOrgEx(context, old.x, old.y, nullptr);
    // Only the brush is deleted; the bitmap remains the owner's.
    DeleteObject(pattern);
  }
}

// Moves x on by the same widths that headerWidth adds up; a change to one needs the same in the
// other.
void Rebar::drawBand(HDC context, const Band& band) const {
  int x = band.area.left;
  if (hasGripper(band)) {
    painting::drawGripper(context, {x + 3, band.area.top + 2, x + 6, band.area.bottom - 2});
    x += gripperWidth;
  }
  if (band.info.iImage >= 0 && images_) {
    const SIZE size = imageSize(images_);
    ImageList_Draw(images_, band.info.iImage, context, x,
                   band.area.top + (heightOf(band.area) - size.cy) / 2, ILD_TRANSPARENT);
    x += size.cx + textGap;
  }
  if (!band.text.empty()) {
    RECT words{x + textGap, band.area.top, band.area.right, band.area.bottom};
    // The band's own colour wins over the bar's, and that over the system's.
    SetTextColor(context, band.info.clrFore != CLR_DEFAULT ? band.info.clrFore
                          : textColor_ != CLR_DEFAULT      ? textColor_
                                                           : GetSysColor(COLOR_BTNTEXT));
    DrawText(context, band.text.data(), static_cast<int>(band.text.size()), &words,
             DT_SINGLELINE | DT_VCENTER);
  }
  if (!has(RBS_BANDBORDERS)) return;
  const RECT all = clientArea();
  RECT line{band.area.left, band.area.bottom, band.area.right, band.area.bottom + borderHeight};
  // The line lies below the band, so the last row has none when the bar ends there.
  if (line.bottom <= all.bottom) DrawEdge(context, &line, EDGE_ETCHED, BF_TOP);
  // Lies within the band, in the strip that placeChild keeps free of the child.
  RECT side{band.area.right - borderHeight, band.area.top, band.area.right, band.area.bottom};
  if (band.area.right < all.right) DrawEdge(context, &side, EDGE_ETCHED, BF_LEFT);
}

void Rebar::paint(HDC context) {
  // Restores the font and the background mode at the end, whatever was selected in between.
  const int saved = SaveDC(context);
  SelectObject(context, font());
  SetBkMode(context, TRANSPARENT);
  // The owner can take over the whole drawing with CDRF_SKIPDEFAULT; then no band is drawn here.
  const LRESULT whole = notifyDraw(context, CDDS_PREPAINT, 0, clientArea(), 0);
  for (int i = 0; alive() && !(whole & CDRF_SKIPDEFAULT) && i < count(); ++i) {
    // A copy, so that drawing doesn't depend on the list staying as it is.
    const Band band = at(i);
    if (!band.hidden())
      drawInTurns(context, whole, band.info.wID, band.area, 0, [&] { drawBand(context, band); });
  }
  RestoreDC(context, saved);
}

// wParam is read as a band's index beforehand, though some messages use it for an id, a row or a
// handle. What isn't known here goes on to answerUsual.
LRESULT Rebar::bandMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  const int index = static_cast<int>(wParam);
  const POINT point = pointOf(lParam);
  switch (message) {
    case RB_INSERTBAND:
      return lParam && insert(index, *reinterpret_cast<const REBARBANDINFO*>(lParam));
    case RB_DELETEBAND:
      return remove(index);
    case RB_GETBARINFO:
      reinterpret_cast<REBARINFO*>(lParam)->himl = images_;
      return TRUE;
    case RB_SETBARINFO: {
      const auto& info = *reinterpret_cast<const REBARINFO*>(lParam);
      if (info.fMask & RBIM_IMAGELIST) images_ = info.himl;
      layOut();
      return TRUE;
    }
    case RB_SETBANDINFO:
      if (!exists(index) || !lParam) return FALSE;
      take(at(index), *reinterpret_cast<const REBARBANDINFO*>(lParam));
      layOut();
      return TRUE;
    case RB_GETBANDINFO:
      return lParam && get(index, *reinterpret_cast<REBARBANDINFO*>(lParam));
    case RB_SETPARENT: {
      const HWND before = receiver();
      receiver_ = HWND(wParam);
      return before.number();
    }
    case RB_HITTEST: {
      auto& test = *reinterpret_cast<RBHITTESTINFO*>(lParam);
      // The index is both stored in the record and returned.
      return test.iBand = hit(test.pt, test.flags);
    }
    case RB_GETRECT:
      if (!exists(index)) return FALSE;
      *reinterpret_cast<RECT*>(lParam) = at(index).area;
      return TRUE;
    case RB_GETBANDCOUNT:
      return count();
    case RB_GETROWCOUNT:
      return rows_;
    case RB_GETROWHEIGHT:
      // All bands of a row have the same height, so the first visible one will do. Here index
      // means the row.
      for (const Band& band : bands_)
        if (!band.hidden() && band.row == index) return heightOf(band.area);
      return 0;
    case RB_IDTOINDEX:
      return indexOf(static_cast<UINT>(wParam));
    case RB_GETTOOLTIPS:
      return tips_.number();
    case RB_SETTOOLTIPS:
      tips_ = HWND(wParam);
      return 0;
    case RB_SETBKCOLOR:
    case RB_SETTEXTCOLOR: {
      COLORREF& color = message == RB_SETBKCOLOR ? ground_ : textColor_;
      invalidate(nullptr, true);
      // Returns the stored value, which may be CLR_DEFAULT, while the two messages that ask for a
      // colour turn that into the system's.
      return static_cast<LRESULT>(std::exchange(color, static_cast<COLORREF>(lParam)));
    }
    case RB_GETBKCOLOR:
      return ground_ == CLR_DEFAULT ? GetSysColor(COLOR_3DFACE) : ground_;
    case RB_GETTEXTCOLOR:
      return textColor_ == CLR_DEFAULT ? GetSysColor(COLOR_BTNTEXT) : textColor_;
    case RB_SIZETORECT: {
      const RECT& area = *reinterpret_cast<const RECT*>(lParam);
      SetWindowPos(window_, nullptr, area.left, area.top, widthOf(area), heightOf(area),
                   SWP_NOZORDER | SWP_NOACTIVATE);
      return TRUE;
    }
    case RB_BEGINDRAG:
      if (!exists(index)) return 0;
      // A point just inside the band's corner lies on its gripper or caption. A band without a
      // header isn't picked up.
      press({at(index).area.left + 2, at(index).area.top + 2});
      return 0;
    case RB_DRAGMOVE: {
      // No threshold here, unlike with the mouse: the first move already drags.
      moved_ = true;
      if (exists(dragged_)) dragTo(point);
      return 0;
    }
    case RB_ENDDRAG:
      release();
      return 0;
    case RB_GETBARHEIGHT:
      return height_;
    case RB_MINIMIZEBAND:
      if (exists(index)) stretch(index, leastWidth(at(index)));
      return 0;
    case RB_MAXIMIZEBAND:
      stretch(index, -1);
      return 0;
    case RB_GETBANDBORDERS: {
      if (!exists(index)) return 0;
      const int edge = at(index).info.fStyle & RBBS_CHILDEDGE ? childEdge : 0;
      *reinterpret_cast<RECT*>(lParam) = {headerWidth(at(index)), edge,
                                          has(RBS_BANDBORDERS) ? borderHeight : 0, edge};
      return 0;
    }
    case RB_SHOWBAND:
      if (!exists(index)) return FALSE;
      show(index, lParam != 0);
      return TRUE;
    case RB_SETPALETTE:
      return std::exchange(palette_, HPALETTE(lParam)).number();
    case RB_GETPALETTE:
      return palette_.number();
    case RB_MOVEBAND: {
      const int to = static_cast<int>(lParam);
      if (!exists(index) || !exists(to)) return FALSE;
      const Band moved = at(index);
      // The target counts in the list without the band: moving 0 to 2 turns A B C D into B C A D.
      // As it was below the old count, it is at most the end now.
      bands_.erase(bands_.begin() + index);
      bands_.insert(bands_.begin() + to, moved);
      layOut();
      return TRUE;
    }
    default:
      return answerUsual(message, wParam, lParam);
  }
}

LRESULT Rebar::handle(UINT message, WPARAM wParam, LPARAM lParam) {
  const POINT point = pointOf(lParam);
  switch (message) {
    case WM_ERASEBKGND:
      erase(HDC(wParam));
      return 1;
    case WM_PRINTCLIENT:
      // Printing gets the background drawn here, since paint itself draws only the bands'
      // contents.
      erase(HDC(wParam));
      paint(HDC(wParam));
      return 0;
    case WM_SIZE:
      layOut();
      return 0;
    case WM_SETFONT:
      // The text's size enters into header widths and row heights, so a new font needs a new
      // layout.
      font_ = HFONT(wParam);
      layOut();
      return 0;
    case WM_SETCURSOR: {
      // Over a child window wParam is that child, and the cursor is not set here.
      if (HWND(wParam) != window_) break;
      POINT cursor;
      GetCursorPos(&cursor);
      ScreenToClient(window_, &cursor);
      UINT flags;
      hit(cursor, flags);
      SetCursor(LoadCursor(nullptr, dragged_ >= 0           ? IDC_SIZEALL
                                    : flags == RBHT_GRABBER ? IDC_SIZEWE
                                                            : IDC_ARROW));
      return TRUE;
    }
    case WM_LBUTTONDOWN:
      press(point);
      return 0;
    case WM_LBUTTONDBLCLK: {
      UINT flags;
      const int band = hit(point, flags);
      // A double click on the header makes the band as wide as its row allows.
      if (exists(band) && flags != RBHT_CLIENT) stretch(band, -1);
      return 0;
    }
    case WM_MOUSEMOVE:
      follow(point);
      return 0;
    case WM_LBUTTONUP:
    // Losing the capture ends a drag just as letting go of the button does.
    case WM_CAPTURECHANGED:
      release();
      return 0;
    // The children's messages go on to the bar's own receiver, and its answer goes back to the
    // child.
    case WM_COMMAND:
    case WM_NOTIFY:
    case WM_DRAWITEM:
    case WM_MEASUREITEM:
      // The bars inside are the frame's.
      return SendMessage(receiver(), message, wParam, lParam);
    default:
      return bandMessage(message, wParam, lParam);
  }
  return answerUsual(message, wParam, lParam);
}

}  // namespace

void registerRebar() { registerControl<Rebar>(REBARCLASSNAME); }

}  // namespace platform
