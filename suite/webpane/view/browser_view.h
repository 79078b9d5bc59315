// The page of a browser window.
#pragma once

#include "suite/skinframe/skinframe.h"
#include "suite/webpane/view/client_description.h"
#include "suite/webprefs/browser.h"

class CBrowserChildWnd;

// Decides what a new window shows first, tells its frame how the page gets on, and opens the
// windows that pages ask for.
class CBrowserView : public CBaseHtmlView, public CPSPHeader {
  DECLARE_DYNCREATE(CBrowserView)
 public:
  void NavigateTyped(const CString& address);  // kept in the address bar's list once it is shown
  void StopNavigation();
  void StopNetActivity();  // leaves pages of this computer alone
  void RepaintBrowser();
  CString GetCurrentLocation() const { return GetLocationURL(); }
  CString GetWindowName();                       // as the page gave it to itself
  bool ShowsErrorPage() const;                   // the control's, instead of the address
  void ApplySettings(const CBrowser& settings);  // before they replace the ones before
  void ConnectionEstablished();
  void RefreshClientInfo();
  // The window stays hidden until its page says how large it is to be, or is late; a page of the
  // provider may have it work unseen.
  void SetOpenedByPage(bool mayHide);

  void EditCut() { Execute(OLECMDID_CUT); }
  void EditCopy() { Execute(OLECMDID_COPY); }
  void EditPaste() { Execute(OLECMDID_PASTE); }
  void SelectAll() { Execute(OLECMDID_SELECTALL); }
  bool MayUnload();
  void UpdateEdit(CCmdUI* item, const char* pageCommand);

  void OnInitialUpdate() override;
  BOOL PreTranslateMessage(MSG* message) override;

 protected:
  CBrowserView();
  BOOL OnAmbientProperty(CWnd* control, DISPID id, VARIANT* value) override;

  void OnProgressChange(LONG progress, LONG maximum) override;
  void OnCommandStateChange(LONG command, BOOL enable) override;
  void OnDownloadBegin() override;
  void OnDownloadComplete() override;
  void OnTitleChange(LPCSTR title) override;
  void OnNewWindow2(LPDISPATCH* control, BOOL* cancel) override;
  void OnStatusTextChange(LPCSTR text) override;
  void BeforeNavigate2(LPDISPATCH frame, VARIANT* address, VARIANT* flags, VARIANT* target,
                       VARIANT* postData, VARIANT* headers, BOOL* cancel) override;
  void NavigateComplete2(LPDISPATCH frame, VARIANT* address) override;
  void DocumentComplete(LPDISPATCH frame, VARIANT* address) override;

  BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
  void OnSize(UINT type, int width, int height) override;
  void OnTimer(UINT_PTR id) override;
  void OnGoBack() { GoBack(); }
  void OnGoForward() { GoForward(); }
  void OnGoHome() { NavigateWithHeader(BrowserHomePage()); }
  void OnStop() { StopNavigation(); }
  void OnRefresh() { CHtmlView::Refresh(); }
  void OnSaveAs() { Execute(OLECMDID_SAVEAS, OLECMDEXECOPT_PROMPTUSER); }
  void OnPrint() { Execute(OLECMDID_PRINT, OLECMDEXECOPT_PROMPTUSER); }
  void OnFind() { ExecDocumentCommand(HTMLID_FIND); }
  void OnSource() { ExecDocumentCommand(HTMLID_VIEWSOURCE); }
  void OnUpdateGoBack(CCmdUI* item) { item->Enable(m_bCanGoBack); }
  void OnUpdateGoForward(CCmdUI* item) { item->Enable(m_bCanGoForward); }
  LRESULT OnNavigateRequest(WPARAM, LPARAM request);
  DECLARE_MESSAGE_MAP()

 private:
  static CString BrowserHomePage();
  CBrowserChildWnd* GetFrame() const;
  void NavigateWithHeader(const CString& address);
  void Execute(OLECMDID command, OLECMDEXECOPT option = OLECMDEXECOPT_DONTPROMPTUSER) {
    ExecWB(command, option, nullptr, nullptr);
  }
  void ExecDocumentCommand(DWORD command);
  void KeepTypedAddress();
  void ShowPopup();
  void ShowLatePopup();

  CString m_strTypedURL;      // to be kept when a page is complete
  CString m_strWantedOnline;  // once the computer is connected
  BOOL m_bCanGoBack = FALSE;
  BOOL m_bCanGoForward = FALSE;
  DWORD m_dwDownloadControl;
  BOOL m_bOpenedByPage = FALSE;
  bool m_bMayHide = false;
  bool m_bLocalPage = false;
  bool m_bClosesItself = false;
};
