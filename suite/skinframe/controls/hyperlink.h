// A text that opens an address.
#pragma once

#include "platform/windows/framework/framework.h"

// A click opens it, and so do its letter and, when it has the focus, Space and Enter.
class EXPORTED CHyperLink : public CStatic {
 public:
  CHyperLink();

  void SetURL(CString url);
  CString GetURL() const { return m_strURL; }
  // -1 stands for a colour's default.
  void SetColors(COLORREF link, COLORREF visited, COLORREF hover = COLORREF(-1));
  COLORREF GetLinkColor() const { return m_crLink; }
  COLORREF GetVisitedColor() const { return m_crVisited; }
  COLORREF GetHoverColor() const { return m_crHover; }
  void SetVisited(BOOL visited = TRUE);
  BOOL GetVisited() const { return m_bVisited; }
  void SetLinkCursor(HCURSOR cursor);  // null: the pointing hand
  HCURSOR GetLinkCursor() const { return m_hLinkCursor; }
  void SetUnderline(BOOL underline = TRUE);
  BOOL GetUnderline() const { return m_bUnderline; }
  void SetAutoSize(BOOL autoSize = TRUE);
  BOOL GetAutoSize() const { return m_bAutoSize; }
  void SetBold(BOOL bold) { m_bBold = bold; }  // for a control that is subclassed later

  void PreSubclassWindow() override;
  BOOL PreTranslateMessage(MSG* message) override;

 protected:
  HINSTANCE GotoURL(const char* url, int showCmd);  // above 32: it is open
  void ReportError(int code);
  void PositionWindow();
  void SetDefaultCursor();
  LONG GetRegKey(HKEY key, const char* subKey, char* value);  // value has 260 bytes

  HBRUSH CtlColor(CDC* dc, UINT type);
  void OnClicked();
  void OnPaint() override;
  void OnSetFocus(CWnd* before) override;
  void OnKillFocus(CWnd* next) override;
  UINT OnGetDlgCode() override;
  LRESULT OnClick(WPARAM wParam, LPARAM lParam);
  LRESULT OnSetFont(WPARAM font, LPARAM lParam);
  void OnMouseMove(UINT flags, CPoint point) override;
  BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message) override;
  DECLARE_MESSAGE_MAP()

 private:
  void Redraw();
  void BuildFont();

  COLORREF m_crLink;
  COLORREF m_crVisited;
  COLORREF m_crHover;
  BOOL m_bOverControl = FALSE;
  BOOL m_bVisited = FALSE;
  BOOL m_bUnderline = TRUE;
  BOOL m_bBold = FALSE;
  BOOL m_bAutoSize = TRUE;
  CString m_strURL;
  CFont m_font;
  HCURSOR m_hLinkCursor;
  CToolTipCtrl m_toolTip;
};
