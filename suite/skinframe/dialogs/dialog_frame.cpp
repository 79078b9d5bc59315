#include "suite/skinframe/dialogs/dialog_frame.h"

#include "platform/kernel/kernel.h"
#include "suite/skinframe/theme/caption_reader.h"
#include "suite/skinframe/theme/control_image.h"
#include "suite/skinframe/theme/theme_data.h"
#include "suite/skinframe/theme/theme_fonts.h"

namespace {

// The middle third of a caption piece, of which half is repeated.
CRect tileOf(const CRect& piece, int third) {
  return {piece.left + third, piece.top, piece.left + third + third / 2, piece.bottom};
}

}  // namespace

CEDlgFrame::CEDlgFrame() = default;
CEDlgFrame::~CEDlgFrame() = default;

BOOL CEDlgFrame::Create(CskinframeData* data) {
  m_pCaptionBmp.reset(data->GetImage(CECtrlImg::captionBar));
  if (!m_pCaptionBmp) return FALSE;
  m_pDlgBorderBmp.reset(data->GetImage(CECtrlImg::dialogBorder));
  if (!m_pDlgBorderBmp) return FALSE;
  m_pPageBorderBmp.reset(data->GetImage(CECtrlImg::pageBorder));
  if (!m_pPageBorderBmp) return FALSE;
  m_pDlgWatermark.reset(data->GetImage(CECtrlImg::dialogWatermark));
  m_pPageWatermark.reset(data->GetImage(CECtrlImg::pageWatermark));

  ThemeFonts(data->GetThemeModule()).Create(m_fontCaption, m_fontDialog, m_fontButton);
  ReadCaption();
  m_crFace = ReadBorder(*m_pDlgBorderBmp, m_rcDlgBorder);
  m_crPageFace = ReadBorder(*m_pPageBorderBmp, m_rcPageBorder);
  m_sizeClientOffset = {m_rcDlgBorder[left].Width(), m_rcCaption[0].Height()};
  m_brFace.CreateSolidBrush(m_crFace);
  m_brPageFace.CreateSolidBrush(m_crPageFace);
  m_brHollow.CreateStockObject(NULL_BRUSH);
  return TRUE;
}

// From left to right the picture holds: the active caption, five glyphs with four states each, the
// two text colours, the inactive caption, and the captions of documents. Its left edge and bottom
// row tell where the text goes.
void CEDlgFrame::ReadCaption() {
  CDC picture;
  picture.CreateCompatibleDC(nullptr);
  CBitmap* const previous = picture.SelectObject(m_pCaptionBmp.get());
  const CaptionReader reader(picture, {m_pCaptionBmp->GetWidth(), m_pCaptionBmp->GetHeight()});
  const CSize size = reader.GetSize();

  const int height = reader.MarkerBelow(0, 4);
  m_rcCaption[0] = {0, 0, reader.MarkerRight(0, 0), height};
  ReadTextMargins(reader, height);
  const CPoint colors = ReadGlyphs(reader);
  m_crCaptionText[0] = reader.Pixel(colors.x, colors.y);
  m_crCaptionText[1] = reader.Pixel(colors.x + 1, colors.y);

  const int second = reader.SkipMarker(colors.x + 4, 0);
  m_rcCaption[1] = {second - 1, 0, reader.MarkerRight(second, 0), height};
  const int child = reader.SkipMarker(m_rcCaption[1].right, 0);
  const int childHeight = reader.MarkerBelow(child, 0);
  m_rcChildCaption[0] = {child, 0, reader.MarkerRight(child, 0), childHeight};
  m_rcChildCaption[1] = {reader.SkipMarker(m_rcChildCaption[0].right, 0), 0, size.cx, childHeight};

  for (int i = 0; i < 2; ++i) {
    m_rcCaptionTile[i] = tileOf(m_rcCaption[i], m_rcCaption[0].Width() / 3);
    m_rcChildCaptionTile[i] = tileOf(m_rcChildCaption[i], m_rcChildCaption[0].Width() / 3);
  }
  picture.SelectObject(previous);
}

void CEDlgFrame::ReadTextMargins(const CaptionReader& reader, int captionHeight) {
  int textHeight = 4;
  while (textHeight < captionHeight && reader.Pixel(4, textHeight) == reader.Pixel(4, 4))
    ++textHeight;
  if (textHeight == captionHeight) textHeight = 0;
  m_rcTextMargins = {reader.SkipMarker(0, reader.GetSize().cy - 1), 1, -1, 1 + textHeight};
}

// Gives the place of the pixels with the text colours, which follow the last glyph.
CPoint CEDlgFrame::ReadGlyphs(const CaptionReader& reader) {
  const CPoint first = reader.FindPiece(m_rcCaption[0].right + 1);
  const int y = first.y, width = reader.MarkerRight(first.x, y) - first.x;
  const CSize size(width, reader.MarkerBelow(first.x, y) - y);
  const int stride = reader.SkipMarker(first.x + width, y) - first.x;
  for (int state = 0; state < 3; ++state) m_sizeStateOffset[state] = {(state + 1) * stride, 0};

  int x = first.x;
  for (CRect& glyph : m_rcGlyph) {
    glyph = {{x, y}, size};
    x = reader.SkipMarker(x + width + 3 * stride + 1, y);
  }
  return {x, y};
}

// A border picture is a grid of three by three cells. Gives the colour of the middle.
COLORREF CEDlgFrame::ReadBorder(CECtrlImg& border, Grid& cells) {
  const CSize cell(border.GetWidth() / 3, border.GetHeight() / 3);
  for (int i = 0; i < 9; ++i) cells[i] = {{i % 3 * cell.cx, i / 3 * cell.cy}, cell};
  CDC picture;
  picture.CreateCompatibleDC(nullptr);
  CBitmap* const previous = picture.SelectObject(&border);
  const COLORREF face = picture.GetPixel(cell.cx + 1, cell.cy + 1);
  picture.SelectObject(previous);
  return face;
}
