// The base of every component's document windows.
#pragma once

#include "suite/mfcplus/window_state.h"
#include "suite/skinframe/frames/custom_bars.h"
#include "suite/skinframe/frames/custom_drawn_mdi_child.h"

// A skinned frame with a rebar, a tool bar and a status bar. While it is the active one its own
// popups stand in the program's menu. Its place and the look of its tool bar are kept in the
// default profile under the name of its kind; the frame that closes last decides.
class EXPORTED CBaseMDIChildWnd : public CCustomDrawnMDIChildWnd, public CWindowState {
  DECLARE_DYNCREATE(CBaseMDIChildWnd)
 public:
  CBaseMDIChildWnd();
  ~CBaseMDIChildWnd() override;

  BOOL PreCreateWindow(CREATESTRUCT& description) override;
  // The context must name the template that makes the frame.
  BOOL LoadFrame(UINT id, DWORD style = WS_OVERLAPPEDWINDOW | FWS_ADDTOTITLE,
                 CWnd* parent = nullptr, CCreateContext* context = nullptr) override;
  void ActivateFrame(int command = -1) override;
  CWnd* GetMessageBar() override { return m_pStatusBar.get(); }

  virtual CString GetHelpFile() { return m_strHelpFile; }
  virtual BOOL CreateToolBar(LPCREATESTRUCT description);
  virtual BOOL CreateStatusBar(LPCREATESTRUCT description);
  virtual BOOL InsertMDISpecificPopupMenu(BOOL insert);
  virtual BOOL ModifyMDISpecificMenu(BOOL /*activate*/) { return TRUE; }
  virtual BOOL ModifyToolBarMenu(BOOL activate);
  virtual void SaveWindowState();
  virtual void RetrieveWindowState();
  using CFrameWnd::ShowControlBar;
  virtual BOOL ShowControlBar(UINT barId, BOOL show);  // FALSE: the frame has no such bar
  virtual BOOL GenerateDefaultWindowPos(CRect& rect);
  virtual void LoadNewProfile(const char* /*profile*/) {}
  virtual void ShowToolBar();  // or hides its band, as m_bShowToolBar says
  virtual CString GetToolbarTitle();

  CDocTemplate* GetDocTemplate();  // of the active document
  using CSkinnedFrame::ScreenToWindow;
  void ScreenToWindow(CPoint& point) const;  // below a caption of the system's height

  // The band of a component's own tool bar in the rebar.
  static constexpr UINT toolBarBand = 59393;
  // "View" menu: shows or hides the tool bar of the active window.
  static constexpr UINT viewToolBarCommand = 51001;

  static BOOL m_bShowTooltips;  // as the default profile says
  static LONG m_dwNumMDIClientsCreated;

 protected:
  BOOL MergeMenus(CMenu* mainMenu, CMenu* popups, int position);
  BOOL UnMergeMenus(CMenu* mainMenu, CMenu* popups);

  int OnCreate(LPCREATESTRUCT description) override;
  void OnDestroy() override;
  void OnMDIActivate(BOOL activate, CWnd* activated, CWnd* deactivated) override;
  int OnMouseActivate(CWnd* topLevel, UINT hitTest, UINT message) override;
  BOOL OnToolTipText(UINT id, NMHDR* header, LRESULT* result);
  void OnUpdateCommandUIDisableMenuItem(CCmdUI* item);
  void OnUpdateCommandUIClientToolbar(CCmdUI* item);
  void OnViewMDIClientToolBar();
  void OnFileNew() {}
  void OnHelpIndex();
  LRESULT OnCommandHelp(WPARAM wParam, LPARAM topic);  // F1
  DECLARE_MESSAGE_MAP()

  void RefreshSkin() override;

  CCustomReBar m_wndReBar;
  CCustomToolBar m_wndToolBar;
  std::unique_ptr<CCustomStatusBar> m_pStatusBar;  // null until CreateStatusBar
  std::vector<UINT> m_indicators;
  std::unique_ptr<CMenu> m_pMDIMenu;  // its popups join the main menu; null: none
  int m_nMenuInsertPos = -3;          // where they go, counted from the main menu's end
  BOOL m_bTextLabels;
  BOOL m_bShowToolBar = TRUE;
  BOOL m_bSmallToolBar;
  CRect m_rcLargeButton{0, 0, 34, 24};
  CRect m_rcSmallButton{0, 0, 34, 16};
  CString m_strHelpFile;
  CString m_strFrameName;  // names what is remembered
  CDocTemplate* m_pDocTemplate = nullptr;
  BOOL m_bPositionRestored = FALSE;

 private:
  void LoadOwnMenu();
  void ColorReBar();
};
