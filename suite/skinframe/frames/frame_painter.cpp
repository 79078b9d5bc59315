#include "suite/skinframe/frames/frame_painter.h"

#include <map>

#include "suite/skinframe/theme/control_image.h"
#include "suite/skinframe/theme/picture_dc.h"

namespace {

// A bitmap as the source of copies.
class Picture {
 public:
  Picture(CDC& target, CBitmap* bitmap) : m_target(target) {
    m_source.CreateCompatibleDC(&target);
    m_previous = m_source.SelectObject(bitmap);
  }
  ~Picture() { m_source.SelectObject(m_previous); }
  Picture(const Picture&) = delete;
  Picture& operator=(const Picture&) = delete;

  void Copy(const CRect& piece, int x, int y) {
    m_target.BitBlt(x, y, piece.Width(), piece.Height(), &m_source, piece.left, piece.top, SRCCOPY);
  }
  // Repeats the piece while its corner lies before `end`.
  void CopyAcross(const CRect& piece, int x, int y, int end) {
    Repeat(piece, {x, y}, end - x, {piece.Width(), 0});
  }
  void CopyDown(const CRect& piece, int x, int y, int end) {
    Repeat(piece, {x, y}, end - y, {0, piece.Height()});
  }

 private:
  // Edges are a few pixels long: many are put together first, twice as many with each step.
  void Repeat(const CRect& piece, CPoint corner, int length, CSize step) {
    if (piece.IsRectEmpty() || length <= 0) return;
    const int stepLength = step.cx + step.cy, count = (length + stepLength - 1) / stepLength;
    constexpr int few = 4;
    if (count <= few) {
      for (int i = 0; i < count; ++i, corner += step) Copy(piece, corner.x, corner.y);
      return;
    }
    const auto sizeOf = [&](int pieces) {
      return piece.Size() + CSize((pieces - 1) * step.cx, (pieces - 1) * step.cy);
    };
    const CSize whole = sizeOf(count);
    CPictureDC row(m_target, whole);
    row.BitBlt(0, 0, piece.Width(), piece.Height(), &m_source, piece.left, piece.top, SRCCOPY);
    for (int done = 1; done < count; done *= 2) {
      const CSize part = sizeOf(std::min(done, count - done));
      row.BitBlt(done * step.cx, done * step.cy, part.cx, part.cy, &row, 0, 0, SRCCOPY);
    }
    m_target.BitBlt(corner.x, corner.y, whole.cx, whole.cy, &row, 0, 0, SRCCOPY);
  }

  CDC& m_target;
  CDC m_source;
  CBitmap* m_previous;
};

// A theme has borders for active windows alone. Those of others take the colours of their own
// caption in place of the active one's.
void makeIdleBorders(CDC& target, const CEDlgFrame& frame, CBitmap& borders) {
  const CRect &active = frame.GetCaptionTile(TRUE), &idle = frame.GetCaptionTile(FALSE);
  const CRect& last = frame.GetDlgBorder(CEDlgFrame::bottomRight);
  const CSize size(last.right, last.bottom);
  CPictureDC caption(target, *frame.GetCaptionBitmap());
  std::map<COLORREF, COLORREF> idleColors;
  for (int y = 0; y < active.Height(); ++y)
    idleColors.emplace(caption.GetPixel(active.left, active.top + y),
                       caption.GetPixel(idle.left, idle.top + y));
  borders.CreateCompatibleBitmap(&target, size.cx, size.cy);
  CPictureDC picture(target, borders);
  CPictureDC source(target, *frame.GetDlgBorderBitmap());
  for (int y = 0; y < size.cy; ++y)
    for (int x = 0; x < size.cx; ++x) {
      const COLORREF color = source.GetPixel(x, y);
      const auto known = idleColors.find(color);
      picture.SetPixelV(x, y, known == idleColors.end() ? color : known->second);
    }
}

}  // namespace

void FramePainter::DrawCaption(int width, BOOL active) {
  DrawCaption(width, m_frame.GetCaption(active), m_frame.GetCaptionTile(active));
}

void FramePainter::DrawCaption(int width, const CRect& ends, const CRect& tile) {
  Picture picture(m_target, m_frame.GetCaptionBitmap());
  const int half = ends.Width() / 2;
  picture.Copy({ends.left, ends.top, ends.left + half, ends.bottom}, 0, 0);
  picture.CopyAcross(tile, half, 0, width - half);
  picture.Copy({ends.left + half, ends.top, ends.right, ends.bottom}, width - half, 0);
}

void FramePainter::DrawGlyph(CEDlgFrame::Glyph glyph, CSize stateOffset, CPoint corner) {
  Picture(m_target, m_frame.GetCaptionBitmap())
      .Copy(m_frame.GetGlyph(glyph) + CPoint(stateOffset.cx, stateOffset.cy), corner.x, corner.y);
}

void FramePainter::DrawSign(CEDlgFrame::Glyph glyph, CPoint corner) {
  const CSize idle = m_frame.GetStateOffset(CEDlgFrame::inactive);
  const CRect place = m_frame.GetGlyph(glyph) + CPoint(idle.cx, idle.cy);
  CPictureDC picture(m_target, *m_frame.GetCaptionBitmap());
  ::TransparentBlt(m_target, corner.x, corner.y, place.Width(), place.Height(), picture, place.left,
                   place.top, place.Width(), place.Height(),
                   picture.GetPixel(place.left, place.top));
}

void FramePainter::DrawBorders(CSize window, int captionHeight, BOOL active) {
  const auto cell = [&](CEDlgFrame::Cell name) -> const CRect& {
    return m_frame.GetDlgBorder(name);
  };
  const CRect &left = cell(CEDlgFrame::left), &right = cell(CEDlgFrame::right),
              &bottom = cell(CEDlgFrame::bottom), &leftCorner = cell(CEDlgFrame::bottomLeft),
              &rightCorner = cell(CEDlgFrame::bottomRight);
  const int rightEdge = window.cx - right.Width(), lastRow = window.cy - leftCorner.Height();
  CBitmap idle;
  if (!active) makeIdleBorders(m_target, m_frame, idle);
  Picture picture(m_target, active ? m_frame.GetDlgBorderBitmap() : &idle);
  picture.CopyDown(left, 0, captionHeight, lastRow);
  picture.CopyDown(right, rightEdge, captionHeight, lastRow);
  picture.CopyAcross(bottom, leftCorner.Width(), window.cy - bottom.Height(), rightEdge);
  picture.Copy(leftCorner, 0, lastRow);
  picture.Copy(rightCorner, rightEdge, lastRow);
}

void FramePainter::DrawPageBorders(CSize page, bool withTop) {
  const auto cell = [&](CEDlgFrame::Cell name) -> const CRect& {
    return m_frame.GetPageBorder(name);
  };
  const int side = cell(CEDlgFrame::topLeft).Width();
  const int right = page.cx - side, bottom = page.cy - side, top = withTop ? side : 0;
  Picture picture(m_target, m_frame.GetPageBorderBitmap());
  if (withTop) picture.CopyAcross(cell(CEDlgFrame::top), side, 0, right);
  picture.CopyDown(cell(CEDlgFrame::right), right, top, bottom);
  picture.CopyAcross(cell(CEDlgFrame::bottom), side, bottom, right);
  picture.CopyDown(cell(CEDlgFrame::left), 0, top, bottom);
  if (withTop) {
    picture.Copy(cell(CEDlgFrame::topLeft), 0, 0);
    picture.Copy(cell(CEDlgFrame::topRight), right, 0);
  }
  picture.Copy(cell(CEDlgFrame::bottomLeft), 0, bottom);
  picture.Copy(cell(CEDlgFrame::bottomRight), right, bottom);
}

void FramePainter::Tile(CDC& target, const CRect& area, CBitmap& picture) {
  BITMAP size{};
  picture.GetBitmap(&size);
  if (size.bmWidth <= 0 || size.bmHeight <= 0) return;
  CDC composed;
  composed.CreateCompatibleDC(&target);
  CBitmap whole;
  whole.CreateCompatibleBitmap(&target, area.Width(), area.Height());
  CBitmap* const previous = composed.SelectObject(&whole);
  {
    Picture source(composed, &picture);
    const CRect tile(0, 0, size.bmWidth, size.bmHeight);
    for (int y = 0; y < area.Height(); y += size.bmHeight)
      source.CopyAcross(tile, 0, y, area.Width());
  }
  target.BitBlt(area.left, area.top, area.Width(), area.Height(), &composed, 0, 0, SRCCOPY);
  composed.SelectObject(previous);
}
