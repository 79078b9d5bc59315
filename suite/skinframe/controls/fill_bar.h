// A level in a range, as a bar with its percentage.
#pragma once

#include "platform/windows/framework/framework.h"

class EXPORTED CFillBar : public CStatic {
 public:
  CFillBar();

  void SetRange(UINT min, UINT max, BOOL erase);
  COLORREF SetColor(COLORREF color, BOOL erase);  // returns the colour before
  void SetLevel(DWORD level, BOOL erase);
  void SetText(const char* format);  // with a %d for the percentage
  void Reset(int);
  void Update(BOOL erase);

 protected:
  void OnPaint() override;
  void OnDestroy() override;
  DECLARE_MESSAGE_MAP()

 private:
  static constexpr COLORREF darkBlue = RGB(0, 0, 0x7F);

  CRect GetInnerRect() const;
  void FitFont(CDC& dc, const CString& text, const CRect& inner);
  void DrawPercentage(CDC& dc, const CString& text, const CRect& inner);

  UINT m_nMax = 100;
  UINT m_nMin = 0;
  UINT m_nFilled = 0;  // pixels
  WORD m_nLevel = 0;
  UINT m_nPainted = 0;
  int m_nPercent = 0;
  CString m_strFormat;
  CFont m_font;  // a smaller one, once the text needs it
  COLORREF m_crFill = darkBlue;
};
