// The base of the suite's dialogs: a dialog in the theme's look.
#pragma once

#include <array>

#include "suite/skinframe/controls/child_skin.h"

class CEDlgFrame;

#define WM_REFRESHTHEME (WM_USER + 1000)  // the theme has changed

// One of the buttons that a dialog paints into its caption.
struct CSysButton {
  enum Kind { none, close, maximize, minimize, help };
  BOOL m_bPressed = FALSE;
  CRect m_rect{0, 0, 0, 0};
  int m_nKind = none;
  BOOL m_bEnabled = TRUE;
};

// Takes the system's frame off an ordinary dialog and paints the theme's into the client area, with
// caption, caption buttons and borders; contents move to make room. A template must not have
// DS_MODALFRAME. A derived dialog calls CEDialog::OnInitDialog first and lays out what it adds
// inside GetClientRect. The theme must be loaded before the object is made.
class EXPORTED CEDialog : public CDialog {
  DECLARE_DYNCREATE(CEDialog)
 public:
  CEDialog();
  explicit CEDialog(UINT templateId, CWnd* parent = nullptr);
  ~CEDialog() override;

  virtual LONG SetDlgItemImg(UINT id, const CString& image, UINT flags);  // 1: no such button
  virtual CEDlgFrame* GetEDlgFrame();    // null without a complete theme
  void GetClientRect(RECT* rect) const;  // without the painted frame

  // Message boxes that belong to the dialog. A help number of -1 stands for the text's number.
  int EMessageBox(const char* text, UINT type = MB_OK, UINT helpId = 0,
                  const char* helpFile = nullptr);
  int EMessageBox(UINT textId, UINT type = MB_OK, UINT helpId = 0, const char* helpFile = nullptr);
  int MessageBox(const char* text, const char* caption = nullptr, UINT type = MB_OK,
                 const char* checkText = nullptr, BOOL checked = FALSE,
                 const char* buttons = nullptr);

  BOOL PreTranslateMessage(MSG* message) override;

 protected:
  BOOL OnInitDialog() override;
  void OnActivate(UINT state, CWnd* other, BOOL minimized) override;
  HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT type) override;
  void OnDestroy() override;
  void OnPaint() override;
  BOOL OnEraseBkgnd(CDC* dc) override;
  HCURSOR OnQueryDragIcon() override;
  void OnSize(UINT type, int width, int height) override;
  void OnGetMinMaxInfo(MINMAXINFO* info) override;
  void OnLButtonDown(UINT keys, CPoint point) override;
  void OnMouseMove(UINT keys, CPoint point) override;
  void OnLButtonUp(UINT keys, CPoint point) override;
  LRESULT OnNcHitTest(CPoint point) override;
  void OnNcLButtonDown(UINT hitTest, CPoint point) override;
  void OnNcLButtonDblClk(UINT hitTest, CPoint point) override;
  void OnNcRButtonDown(UINT hitTest, CPoint point) override;
  void OnCaptureChanged(CWnd* window) override;
  void OnSysCommand(UINT command, LPARAM lParam) override;
  virtual BOOL OnToolTipNotify(UINT id, NMHDR* notice, LRESULT* result);
  virtual LRESULT OnSetText(WPARAM wParam, LPARAM text);

  void OnHelp();
  BOOL OnHelpInfo(HELPINFO* info) override;
  void OnContextMenu(CWnd* control, CPoint point) override;
  BOOL OnQueryNewPalette() override;
  void OnPaletteChanged(CWnd* window) override;
  LRESULT OnRefreshTheme(WPARAM wParam, LPARAM lParam);

  // 1: the caption's text; else the band that holds it.
  CRect GetCaptionRect(UINT which) const;
  void DrawCaption(CDC* dc);  // null: at once, into the window
  void FlashCaption();
  void AdjustSysBtns(int width);  // 0: the client width
  void PaintSysBtn(CPoint& point, BOOL all);
  void DisplaySystemMenu(CPoint point);
  // The places of the caption buttons from the left.
  CSysButton& GetSysBtn1() { return m_sysBtn[0]; }
  CSysButton& GetSysBtn2() { return m_sysBtn[1]; }
  CSysButton& GetSysBtn3() { return m_sysBtn[2]; }
  CSysButton& GetSysBtn4() { return m_sysBtn[3]; }

  CString m_strTitle;  // instead of the template's caption
  DWORD m_nHelpID = 0;
  CString m_strHelpFile;  // without it there is no help
  CString m_strToolTip;
  CSize m_sizeLast{0, 0};
  BOOL m_bActive = FALSE;
  BOOL m_bInitDone = FALSE;
  BOOL m_bWatermark = FALSE;  // behind the controls
  BOOL m_bHelpMode = FALSE;   // the next click asks for help
  HCURSOR m_hOldCursor;
  ButtonList m_listButtons;
  std::array<CSysButton, 4> m_sysBtn;
  CRect m_rcIcon;  // in the caption; opens the system menu

  DECLARE_MESSAGE_MAP()

 private:
  void PlaceIcon();
  void KeepInWorkArea(CSize border);
  void DrawSysBtns(CDC& dc);
  CSysButton* SysBtnAt(CPoint client);
  CSysButton* PressedSysBtn();
  bool IsOnIcon(CPoint client) const;
};
