#include "suite/skinframe/theme/control_image.h"

#include "suite/skinframe/controls/button.h"
#include "suite/skinframe/dialogs/dialog_frame.h"
#include "suite/skinframe/theme/picture_dc.h"
#include "suite/skinframe/theme/theme_data.h"

namespace {

struct Layout {
  UINT image;
  int cells;
  UINT flags;
  BOOL centred;
};
constexpr std::size_t mostKeptCells = 40;
constexpr UINT plain = CECtrlImg::singleRow | CECtrlImg::unstretched;
constexpr Layout layouts[] = {
    {CECtrlImg::pushButton, 4, 0, TRUE},        {CECtrlImg::checkBox, 6, 0, FALSE},
    {CECtrlImg::radioButton, 6, 0, FALSE},      {CECtrlImg::tab, 4, 0, TRUE},
    {CECtrlImg::tabScrollLeft, 4, plain, TRUE}, {CECtrlImg::tabScrollRight, 4, plain, TRUE},
    {CECtrlImg::upArrow, 4, plain, TRUE},       {CECtrlImg::downArrow, 4, plain, TRUE}};

const Layout* layoutOf(UINT image) {
  const auto layout = std::find_if(std::begin(layouts), std::end(layouts),
                                   [&](const Layout& each) { return each.image == image; });
  return layout == std::end(layouts) ? nullptr : layout;
}

}  // namespace

HRESULT CECtrlImg::Load(HINSTANCE module, UINT resourceId, UINT image, UINT flags) {
  return Cut(CEBitmap::Load(module, MAKEINTRESOURCE(static_cast<int>(resourceId))), image, flags);
}

HRESULT CECtrlImg::Load(const char* path, UINT image, UINT flags) {
  return Cut(CEBitmap::Load(path), image, flags);
}

HRESULT CECtrlImg::Load(CWnd*, UINT resourceId, UINT image, UINT flags) {
  const LPCSTR name = MAKEINTRESOURCE(static_cast<int>(resourceId));
  return Load(AfxFindResourceHandle(name, RT_BITMAP), resourceId, image, flags);
}

HRESULT CECtrlImg::Cut(BOOL loaded, UINT image, UINT flags) {
  m_bInit = FALSE;
  if (!loaded) return E_FAIL;
  m_nImage = image;
  SetFlags(flags);
  return S_OK;
}

void CECtrlImg::SetFlags(UINT flags) {
  m_nFlags = flags;
  m_Init();
}

void CECtrlImg::m_Init() {
  m_bInit = FALSE;
  m_cells.clear();
  const Layout* const layout = layoutOf(m_nImage);
  if (!layout || !GetSafeHandle()) return;
  m_nFlags |= layout->flags;
  m_nTextFormat = DT_NOCLIP | DT_SINGLELINE | DT_VCENTER | (layout->centred ? UINT{DT_CENTER} : 0);
  const BOOL hasMarks = !(m_nFlags & singleRow);
  m_size = {GetWidth() / layout->cells, hasMarks ? GetHeight() / 2 : GetHeight()};
  m_corner = m_nFlags & unstretched ? m_size : CSize(m_size.cx / 3, m_size.cy / 3);

  CClientDC screen(nullptr);
  CPictureDC strip(screen, *this);
  for (int cell = 0; cell < layout->cells; ++cell) {
    m_nCellX[cell] = cell * m_size.cx;
    if (hasMarks) ReadTextMarks(strip, cell);
  }
  m_bOnlyCorner = !layout->centred && IsEmptyOutsideCorner(strip, layout->cells);
  m_bInit = TRUE;
}

bool CECtrlImg::IsEmptyOutsideCorner(CDC& strip, int cells) const {
  const COLORREF empty = strip.GetPixel(0, 0);
  for (int cell = 0; cell < cells; ++cell)
    for (int y = 0; y < m_size.cy; ++y)
      for (int x = y < m_corner.cy ? m_corner.cx : 0; x < m_size.cx; ++x)
        if (strip.GetPixel(m_nCellX[cell] + x, y) != empty) return false;
  return true;
}

// Below each cell an angle in the text's colour: its upper line runs from the left to the right
// edge of the text's place, its right line down to the lower edge. A second pixel of another colour
// is the shadow's.
void CECtrlImg::ReadTextMarks(CDC& strip, int cell) {
  const CRect marks(CPoint(m_nCellX[cell], m_size.cy), m_size);
  const COLORREF ground = strip.GetPixel(0, m_size.cy + 1);
  m_rcText[cell] = CRect(0, 0, 0, 0);
  m_crText[cell] = m_crShadow[cell] = GetSysColor(COLOR_BTNTEXT);

  CPoint corner = marks.TopLeft();
  while (strip.GetPixel(corner) == ground) {
    if (++corner.x < marks.right) continue;
    corner.x = marks.left;
    if (++corner.y >= marks.bottom) return;  // no marks: the whole cell
  }
  const COLORREF text = strip.GetPixel(corner);
  int right = corner.x + 2;
  while (right < GetWidth() && strip.GetPixel(right, corner.y) == text) ++right;
  int bottom = corner.y + 1;
  while (bottom < GetHeight() && strip.GetPixel(right - 1, bottom) == text) ++bottom;
  m_crText[cell] = text;
  m_crShadow[cell] = strip.GetPixel(corner.x + 1, corner.y);
  m_rcText[cell] = CRect(corner.x - marks.left, corner.y - marks.top, marks.right - right,
                         marks.bottom - bottom);
}

UINT CECtrlImg::CalcWidth(const char* text) {
  CClientDC screen(nullptr);
  CEDlgFrame* const frame = CEButton::GetskinframeData()->GetDlgFrame();
  CFont* const before = frame ? screen.SelectObject(frame->GetDialogFont()) : nullptr;
  const int width = screen.GetTextExtent(text, static_cast<int>(strlen(text))).cx;
  if (before) screen.SelectObject(before);
  return static_cast<UINT>(width + 2 * m_rcText[0].left);
}

void CECtrlImg::Draw(DRAWITEMSTRUCT* item, const char* text, CFont* font, int state, BOOL focus) {
  CRect rect(item->rcItem);
  Draw(item->hDC, rect, text, font, state, focus);
}

void CECtrlImg::Draw(HDC dc, CRect& rect, const char* text, CFont* font, int state, BOOL focus) {
  if (!m_bInit || rect.IsRectEmpty()) return;
  CDC& target = *CDC::FromHandle(dc);
  const CSize size = rect.Size();
  CPictureDC strip(target, *this);
  const auto drawAll = [&](CDC& picture) {
    const COLORREF empty = strip.GetPixel(0, 0);
    if (m_bOnlyCorner) {
      DrawTransparent(picture, 0, 0, m_corner.cx, m_corner.cy, strip, m_nCellX[state], 0, empty);
    } else {
      CPictureDC cell(target, CellOf(target, size, strip, state));
      DrawTransparent(picture, 0, 0, size.cx, size.cy, cell, 0, 0, empty);
    }
    if (m_nFlags & singleRow) return;
    CFont* const before = font ? picture.SelectObject(font) : nullptr;
    const CRect place = TextRectOf(size, state);
    const UINT format = FormatOf(picture, place, text ? text : "");
    if (text && *text) DrawCaption(picture, place, text, state, format);
    if (focus) DrawFocus(picture, place, CRect(CPoint(0, 0), size), text ? text : "", format);
    if (before) picture.SelectObject(before);
  };
  // In memory nobody sees the steps.
  if (::GetObjectType(dc) == OBJ_MEMDC && rect.TopLeft() == CPoint(0, 0)) {
    const int saved = target.SaveDC();
    drawAll(target);
    target.RestoreDC(saved);
    return;
  }
  CPictureDC picture(target, size);
  // Where the cell is empty the ground shows, also through the soft edges of letters.
  picture.BitBlt(0, 0, size.cx, size.cy, &target, rect.left, rect.top, SRCCOPY);
  drawAll(picture);
  target.BitBlt(rect.left, rect.top, size.cx, size.cy, &picture, 0, 0, SRCCOPY);
}

CBitmap& CECtrlImg::CellOf(CDC& like, CSize size, CDC& strip, int state) {
  const auto kept = std::ranges::find_if(
      m_cells, [&](const auto& cell) { return cell->size == size && cell->state == state; });
  if (kept != m_cells.end()) return (*kept)->picture;
  if (m_cells.size() >= mostKeptCells) m_cells.clear();
  Cell& cell = *m_cells.emplace_back(std::make_unique<Cell>(size, state));
  cell.picture.CreateCompatibleBitmap(&like, size.cx, size.cy);
  CPictureDC picture(like, cell.picture);
  DrawCell(picture, size, strip, state);
  return cell.picture;
}

void CECtrlImg::DrawCell(CDC& target, CSize size, CDC& strip, int state) const {
  const int left = m_nCellX[state];
  if (m_nFlags & unstretched) {
    target.FillSolidRect(0, 0, size.cx, size.cy, strip.GetPixel(0, 0));  // transparent beside it
    target.BitBlt(0, 0, m_size.cx, m_size.cy, &strip, left, 0, SRCCOPY);
    return;
  }
  struct Part {
    int from, length, to, newLength;
  };
  // The corners keep their size, the middle takes what is left.
  const auto parts = [](int cell, int corner, int whole) {
    return std::array{Part{cell - corner, corner, whole - corner, corner},
                      Part{corner, cell - 2 * corner, corner, whole - 2 * corner},
                      Part{0, corner, 0, corner}};
  };
  target.SetStretchBltMode(COLORONCOLOR);
  // The upper left one comes last and covers the others where there is little room: it holds the
  // mark of a check box.
  for (const Part& row : parts(m_size.cy, m_corner.cy, size.cy)) {
    for (const Part& column : parts(m_size.cx, m_corner.cx, size.cx)) {
      if (row.newLength < 0 || column.newLength < 0) continue;
      target.StretchBlt(column.to, row.to, column.newLength, row.newLength, &strip,
                        left + column.from, row.from, column.length, row.length, SRCCOPY);
    }
  }
}

// The text of a push button keeps to the middle and only moves with the state, as far as the mark
// does; others have a place of their own.
CRect CECtrlImg::TextRectOf(CSize size, int state) const {
  CRect rect(CPoint(0, 0), size);
  if (m_nImage == pushButton) {
    rect.OffsetRect(m_rcText[state].TopLeft() - m_rcText[0].TopLeft());
  } else {
    rect.DeflateRect(m_rcText[state]);
  }
  return rect;
}

// A long text beside a mark goes on in further lines where the control is high enough for them.
UINT CECtrlImg::FormatOf(CDC& target, const CRect& text, const char* caption) const {
  if (m_nTextFormat & DT_CENTER) return m_nTextFormat;
  const CSize needed = target.GetTextExtent(caption, static_cast<int>(strlen(caption)));
  if (needed.cx <= text.Width() || 2 * needed.cy > text.Height()) return m_nTextFormat;
  return (m_nTextFormat & ~(DT_SINGLELINE | DT_VCENTER)) | DT_WORDBREAK;
}

void CECtrlImg::DrawCaption(CDC& target, CRect text, const char* caption, int state,
                            UINT format) const {
  target.SetBkMode(TRANSPARENT);
  if (m_crShadow[state] != m_crText[state]) {
    target.SetTextColor(m_crShadow[state]);
    CRect shadow = text + CPoint(1, 1);
    target.DrawText(caption, -1, &shadow, format);
  }
  target.SetTextColor(m_crText[state]);
  target.DrawText(caption, -1, &text, format);
}

void CECtrlImg::DrawFocus(CDC& target, CRect text, const CRect& whole, const char* caption,
                          UINT format) const {
  if (m_nImage == pushButton) {
    text = whole;
    text.DeflateRect(1, 1);  // its own line gets thicker
  } else {
    CRect needed = text;
    target.DrawText(caption, -1, &needed, format | DT_CALCRECT);
    const int left = format & DT_CENTER ? text.CenterPoint().x - needed.Width() / 2 : text.left;
    const int top = format & DT_VCENTER ? text.CenterPoint().y - needed.Height() / 2 : text.top;
    text = CRect(CPoint(left, top), needed.Size());
    text.InflateRect(2, 2);
    text.OffsetRect(0, 1);
    text.IntersectRect(text, whole);  // a low control has no room for all of it
  }
  ::FrameRect(target, &text, ::GetSysColorBrush(COLOR_HIGHLIGHT));
}
