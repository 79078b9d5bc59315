// The buttons of the toolkit's own tool and menu bars. A bar owns its buttons and makes them by
// their run-time class.
#pragma once

#include "platform/windows/framework/framework.h"

class SECCustomToolBar;

// What a bar's buttons are made from; an entry without a class ends the list.
struct SECButtonMapEntry {
  CRuntimeClass* m_pButtonClass;
  UINT m_nID;
  DWORD m_dwStyle;
  UINT m_nMenuID;    // the menu resource that the button belongs to
  UINT m_nPosition;  // of its item in that menu
  LPCSTR m_lpszText;
  DWORD m_dwMenuBit;  // the menus that show it
  DWORD m_dwReserved;
};

class SECStdBtn : public CObject {
  DECLARE_DYNCREATE(SECStdBtn)
 public:
  enum Type { standard = 0, menu = 4, caption = 5, systemMenu = 6 };

  virtual void Init(SECCustomToolBar* bar, const SECButtonMapEntry* data, DWORD mode);
  virtual Type GetType() const { return standard; }
  virtual CSize GetSize(CDC* context) const;
  virtual void Draw(CDC* context, int x, int y, int width, int height);
  // A press has begun on the button; it ends when the mouse is released.
  virtual void OnPress(CPoint) {}
  virtual void OnMove(CPoint) {}
  virtual void OnClick(CPoint point);  // released on it

  UINT m_nID = 0;
  int m_nImage = -1;
  DWORD m_dwStyle = 0;
  CString m_text;
  CRect m_rect;  // in the bar
  BOOL m_bPressed = FALSE;
  BOOL m_bHot = FALSE;
  SECCustomToolBar* m_pToolBar = nullptr;
};

// Opens a popup of the frame's main menu.
class SECTBMenuBtn : public SECStdBtn {
  DECLARE_DYNCREATE(SECTBMenuBtn)
 public:
  void Init(SECCustomToolBar* bar, const SECButtonMapEntry* data, DWORD mode) override;
  Type GetType() const override { return menu; }
  CSize GetSize(CDC* context) const override;
  void Draw(CDC* context, int x, int y, int width, int height) override;
  void OnPress(CPoint point) override;
  virtual HMENU GetPopup() const;

  UINT m_nPosition = 0;
};

// The icon of the maximised child; opens its system menu.
class SECCapMenuBtn : public SECTBMenuBtn {
  DECLARE_DYNCREATE(SECCapMenuBtn)
 public:
  Type GetType() const override { return systemMenu; }
  CSize GetSize(CDC* context) const override;
  void Draw(CDC* context, int x, int y, int width, int height) override;
  HMENU GetPopup() const override;
};

// The maximised child's buttons: minimise, restore, close.
class SECBtnCaption : public SECStdBtn {
  DECLARE_DYNCREATE(SECBtnCaption)
 public:
  Type GetType() const override { return caption; }
  CSize GetSize(CDC* context) const override;
  void Draw(CDC* context, int x, int y, int width, int height) override;
  void OnPress(CPoint point) override;
  void OnMove(CPoint point) override;
  void OnClick(CPoint point) override;

  virtual CSize GetGlyphSize() const;
  virtual int HitTest(CPoint point) const;  // 0 minimise, 1 restore, 2 close, else -1
  static UINT CommandOf(int glyph);         // SC_*

  int m_nPressed = -1;       // the glyph that shows as pressed
  int m_nArmed = -1;         // the one that was pressed first
  DWORD m_dwChildStyle = 0;  // of the maximised child
};
