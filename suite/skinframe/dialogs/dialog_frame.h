// The pieces of the theme that window frames are put together from.
#pragma once

#include <array>
#include <memory>

#include "platform/windows/framework/framework.h"

class CaptionReader;
class CECtrlImg;
class CskinframeData;

// The theme's caption bar, borders, watermarks, fonts and colours, read from its pictures once for
// all windows of a program. The theme data own it; a change of theme replaces it.
class EXPORTED CEDlgFrame : public CObject {
 public:
  enum Cell { topLeft, top, topRight, left, centre, right, bottomLeft, bottom, bottomRight };
  enum Glyph { close, restore, maximize, minimize, help };
  enum GlyphState { pressed, disabled, inactive };  // beside the normal one

  CEDlgFrame();
  ~CEDlgFrame() override;
  CEDlgFrame(const CEDlgFrame&) = delete;
  CEDlgFrame& operator=(const CEDlgFrame&) = delete;

  // FALSE when the theme lacks a picture that frames need.
  BOOL Create(CskinframeData* data);

  CECtrlImg* GetCaptionBitmap() const { return m_pCaptionBmp.get(); }
  CECtrlImg* GetDlgBorderBitmap() const { return m_pDlgBorderBmp.get(); }
  CECtrlImg* GetPageBorderBitmap() const { return m_pPageBorderBmp.get(); }
  CECtrlImg* GetDlgWatermark() const { return m_pDlgWatermark.get(); }  // may be null

  // Places in the caption bitmap. A caption is the piece's left half, tiles, and its right half.
  const CRect& GetCaption(BOOL active) const { return m_rcCaption[!active]; }
  const CRect& GetCaptionTile(BOOL active) const { return m_rcCaptionTile[!active]; }
  const CRect& GetChildCaption(BOOL active) const { return m_rcChildCaption[!active]; }
  const CRect& GetChildCaptionTile(BOOL active) const { return m_rcChildCaptionTile[!active]; }
  const CRect& GetGlyph(Glyph glyph) const { return m_rcGlyph[glyph]; }
  CSize GetStateOffset(GlyphState state) const { return m_sizeStateOffset[state]; }
  // Places in the border bitmaps.
  const CRect& GetDlgBorder(Cell cell) const { return m_rcDlgBorder[cell]; }
  const CRect& GetPageBorder(Cell cell) const { return m_rcPageBorder[cell]; }

  const CRect& GetTextMargins() const { return m_rcTextMargins; }
  // How far the contents of a dialog lie from its corner.
  CSize GetClientOffset() const { return m_sizeClientOffset; }

  CFont* GetCaptionFont() const { return &m_fontCaption; }
  CFont* GetDialogFont() const { return &m_fontDialog; }
  CFont* GetButtonFont() const { return &m_fontButton; }

  COLORREF GetFaceColor() const { return m_crFace; }
  COLORREF GetPageFaceColor() const { return m_crPageFace; }
  COLORREF GetCaptionTextColor(BOOL active) const { return m_crCaptionText[!active]; }
  CBrush* GetFaceBrush() const { return &m_brFace; }
  CBrush* GetPageFaceBrush() const { return &m_brPageFace; }
  CBrush* GetHollowBrush() const { return &m_brHollow; }

 private:
  using Grid = std::array<CRect, 9>;

  void ReadCaption();
  void ReadTextMargins(const CaptionReader& reader, int captionHeight);
  CPoint ReadGlyphs(const CaptionReader& reader);
  static COLORREF ReadBorder(CECtrlImg& border, Grid& cells);

  std::unique_ptr<CECtrlImg> m_pCaptionBmp;
  std::unique_ptr<CECtrlImg> m_pDlgBorderBmp;
  std::unique_ptr<CECtrlImg> m_pPageBorderBmp;
  std::unique_ptr<CECtrlImg> m_pDlgWatermark;
  std::unique_ptr<CECtrlImg> m_pPageWatermark;
  // Selecting them into a context changes nothing here.
  mutable CFont m_fontCaption;
  mutable CFont m_fontDialog;
  mutable CFont m_fontButton;
  COLORREF m_crFace = 0;
  COLORREF m_crPageFace = 0;
  COLORREF m_crCaptionText[2] = {};  // active, inactive
  CRect m_rcCaption[2];
  CRect m_rcCaptionTile[2];
  CRect m_rcChildCaption[2];
  CRect m_rcChildCaptionTile[2];
  Grid m_rcDlgBorder;
  Grid m_rcPageBorder;
  mutable CBrush m_brFace;
  mutable CBrush m_brPageFace;
  mutable CBrush m_brHollow;
  CRect m_rcTextMargins;
  std::array<CRect, 5> m_rcGlyph;
  CSize m_sizeClientOffset;
  std::array<CSize, 3> m_sizeStateOffset;
};
