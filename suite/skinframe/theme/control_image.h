// The pictures of a control, one for each of its states.
#pragma once

#include <memory>
#include <vector>

#include "suite/skinframe/theme/skin_bitmap.h"

// A theme picture that is cut into equal cells, one a state. A cell is drawn in any size with its
// corners as they are, and carries the control's caption where the marks below it say. The cache
// slot or the frame that loaded it owns it.
class EXPORTED CECtrlImg : public CEBitmap {
 public:
  // Which picture of the theme this is.
  enum Image : UINT {
    pushButton = 0,
    checkBox = 1,
    radioButton = 2,
    tab = 3,
    tabScrollLeft = 4,
    tabScrollRight = 5,
    listBox = 7,
    captionBar = 20,
    dialogBorder = 21,
    pageBorder = 22,
    dialogWatermark = 23,
    pageWatermark = 24,
    horizontalSlider = 25,
    verticalSlider = 26,
    upArrow = 27,
    downArrow = 28,
  };
  enum Flags : UINT { singleRow = 1, unstretched = 2 };  // without marks; drawn in its own size

  HRESULT Load(HINSTANCE module, UINT resourceId, UINT image, UINT flags);
  HRESULT Load(const char* path, UINT image, UINT flags);
  HRESULT Load(CWnd* owner, UINT resourceId, UINT image, UINT flags);  // from the modules' chain
  void SetFlags(UINT flags);

  CSize GetSize() const { return m_size; }  // of a cell
  CRect GetTextRect() const { return m_rcText[0]; }
  UINT CalcWidth(const char* text);  // what the text and its margins need

  void Draw(HDC dc, CRect& rect, const char* text, CFont* font, int state, BOOL focus);
  void Draw(DRAWITEMSTRUCT* item, const char* text, CFont* font, int state, BOOL focus);

 protected:
  void m_Init();

 private:
  static constexpr int maxCells = 6;

  HRESULT Cut(BOOL loaded, UINT image, UINT flags);
  void ReadTextMarks(CDC& strip, int cell);
  void DrawCell(CDC& target, CSize size, CDC& strip, int state) const;
  CBitmap& CellOf(CDC& like, CSize size, CDC& strip, int state);
  bool IsEmptyOutsideCorner(CDC& strip, int cells) const;
  CRect TextRectOf(CSize size, int state) const;
  UINT FormatOf(CDC& target, const CRect& text, const char* caption) const;
  void DrawCaption(CDC& target, CRect text, const char* caption, int state, UINT format) const;
  void DrawFocus(CDC& target, CRect text, const CRect& whole, const char* caption,
                 UINT format) const;

  UINT m_nImage = 0;
  UINT m_nTextFormat = DT_NOCLIP | DT_SINGLELINE | DT_VCENTER;
  int m_nCells = 0;
  int m_nCellX[maxCells] = {};
  CRect m_rcText[maxCells];  // distances from the cell's edges
  COLORREF m_crText[maxCells] = {};
  COLORREF m_crShadow[maxCells] = {};  // equal to the text's colour: no shadow
  BOOL m_bInit = FALSE;
  CSize m_size;
  CSize m_corner;
  UINT m_nFlags = 0;
  bool m_bOnlyCorner = false;  // the rest of each cell is transparent

  // Controls of one kind mostly have one size.
  struct Cell {
    CSize size;
    int state;
    CBitmap picture;
  };
  std::vector<std::unique_ptr<Cell>> m_cells;
};
