// The main window of the program that shows the components.
#pragma once

#include "suite/skinframe/frames/custom_drawn_mdi_frame.h"

// Holds the area of the documents' windows and names the active one in its title.
class EXPORTED CBaseMDIFrameWnd : public CCustomDrawnMDIFrameWnd {
  DECLARE_DYNCREATE(CBaseMDIFrameWnd)
 public:
  CBaseMDIFrameWnd();

  virtual void RebuildMenuBar() {}  // popups were added to the main menu or removed
  virtual void CreateMDIBackgroundWindow();

  CMenu* GetMainMenu() const;  // lent until the thread is idle; null: there is none
  CRect GetAvailableRect();    // what the bars leave for documents, at (0, 0)
  CPalette* GetCommonPalette() const { return m_pCommonPalette.get(); }
  CBitmap* GetCommonBitmap() const { return m_pCommonBitmap.get(); }
  BOOL CreateClient(LPCREATESTRUCT description, CMenu* windowMenu) override;
  void OnUpdateFrameTitle(BOOL addToTitle) override;
  BOOL PreTranslateMessage(MSG* message) override;

  // The "Window" menu follows the titles of the documents' windows.
  static void RefreshWindowMenu();
  static BOOL m_bShowTooltips;  // as the default profile says

 protected:
  BOOL OnToolTipText(UINT id, NMHDR* header, LRESULT* result);
  DECLARE_MESSAGE_MAP()

  // Made by derived frames.
  std::unique_ptr<CPalette> m_pCommonPalette;
  std::unique_ptr<CBitmap> m_pCommonBitmap;

 private:
  bool FocusNextPane();  // F6: from the active document to the side bar and back
};
