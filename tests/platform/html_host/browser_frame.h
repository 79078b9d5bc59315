// A window with an address line, a page and the list of what the page's control has told.
#pragma once

#include "platform/html/html.h"

// Hosts the browser control and must live inside a CBrowserFrame, since Frame() casts the parent
// without a check. The frame creates it through its runtime class, which is why it is declared for
// dynamic creation.
class CPageView : public CHtmlView {
  DECLARE_DYNCREATE(CPageView)
 public:
  // Handed to the control when it asks for its download flags. Scripts run at first because
  // DLCTL_NO_SCRIPTS is absent.
  DWORD m_dwAllowed = DLCTL_DLIMAGES | DLCTL_VIDEOS | DLCTL_BGSOUNDS;

  void BeforeNavigate2(LPDISPATCH frame, VARIANT* address, VARIANT* flags, VARIANT* target,
                       VARIANT* postData, VARIANT* headers, BOOL* cancel) override;
  void NavigateComplete2(LPDISPATCH frame, VARIANT* address) override;
  void DocumentComplete(LPDISPATCH frame, VARIANT* address) override;
  void OnNewWindow2(LPDISPATCH* control, BOOL* cancel) override;
  void OnStatusTextChange(LPCSTR text) override;
  void OnProgressChange(LONG progress, LONG maximum) override;
  void OnCommandStateChange(LONG command, BOOL enable) override;
  void OnDownloadBegin() override;
  void OnDownloadComplete() override;
  void OnTitleChange(LPCSTR title) override;
  BOOL OnAmbientProperty(CWnd* control, DISPID id, VARIANT* value) override;
  BOOL PreTranslateMessage(MSG* message) override;

 private:
  void Log(const char* event, LPDISPATCH frame, const VARIANT* address);
  class CBrowserFrame* Frame() const;
};

// Must be created with new, as the framework deletes a frame once its window is destroyed. Both
// constructor arguments may be null: no address loads nothing, and no picture keeps the window
// open.
class CBrowserFrame : public CFrameWnd {
 public:
  CBrowserFrame(LPCSTR address, LPCSTR picture);
  // The cast holds because OnCreateClient makes a CPageView the active view.
  CPageView* View() { return static_cast<CPageView*>(GetActiveView()); }
  void Log(const CString& line);
  void ShowAddress(LPCSTR address) { m_wndAddress.SetWindowText(address); }
  void PageComplete();

 protected:
  BOOL OnCreateClient(LPCREATESTRUCT, CCreateContext* context) override;
  void RecalcLayout(BOOL notify = TRUE) override;
  BOOL PreTranslateMessage(MSG* message) override;
  afx_msg void OnNewWindow();
  afx_msg void OnWrite();
  afx_msg void OnPageCommand(UINT command);
  afx_msg void OnTextSize(UINT command);
  afx_msg void OnLoadRule(UINT command);
  afx_msg void OnUpdateLoadRule(CCmdUI* item);
  DECLARE_MESSAGE_MAP()

 private:
  CEdit m_wndAddress;
  CListBox m_wndLog;
  CFont m_font;
  const CString m_strPicture;  // a file of the host: the page is photographed once it is there
};
