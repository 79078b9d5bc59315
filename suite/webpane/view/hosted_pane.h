// Pages of the provider in a side pane.
#pragma once

#include "platform/html/html.h"
#include "suite/mfcplus/doc_host_ui_handler.h"
#include "suite/webpane/view/client_description.h"

// A pane never browses the web itself: derived classes say which links leave it for a browser
// window. A link to the connect-me address asks the shell to connect, and the control's error pages
// give way to a local page. It lives on the thread that made it and deletes itself with its window.
class CRedirectedHtmlView : public CWnd, public CPSPHeader {
  DECLARE_DYNCREATE(CRedirectedHtmlView)
 public:
  CRedirectedHtmlView();
  ~CRedirectedHtmlView() override;

  using CWnd::Create;
  BOOL Create(LPCSTR className, LPCSTR text, DWORD style, const RECT& rect, CWnd* parent, UINT id,
              CCreateContext* context = nullptr) override;

  void ReloadStartPage() { Navigate(m_strStartURL); }
  void SettingChange(UINT flags);
  void StopBrowsing();  // when there is no connection any more
  void RepaintBrowser();

 protected:
  enum class Place { pane, browserWindow, newBrowserWindow };
  // Where a click in the page leads; `address` may be replaced by what is meant.
  virtual Place PlaceFor(IDispatch* frame, CString& address);
  virtual void OnNewWindow2(IDispatch** control, BOOL* cancel);
  virtual void OpenOutside(const CString& address, Place place);
  virtual void OnStaysInPane() {}  // a click did

  void Navigate(const CString& address, const CString& headers = CString());
  CString GetCurrentLocation() const;

  BOOL OnAmbientProperty(CWnd* control, DISPID id, VARIANT* value) override;
  void PostNcDestroy() override { delete this; }
  void OnSize(UINT type, int width, int height) override;
  void OnDestroy() override;
  void OnSetFocus(CWnd* before) override;
  BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
  void OnResetPane() { Navigate(m_strStartURL, BuildClientHeader()); }
  void OnSelectAll();
  void OnSource();
  void OnPrint();
  void OnRefresh();
  void BeforeNavigate2(IDispatch* frame, VARIANT* address, VARIANT* flags, VARIANT* target,
                       VARIANT* postData, VARIANT* headers, BOOL* cancel);
  void NavigateComplete2(IDispatch* frame, VARIANT* address);
  void DocumentComplete(IDispatch* frame, VARIANT* address);
  void OnDownloadComplete();
  DECLARE_MESSAGE_MAP()
  DECLARE_EVENTSINK_MAP()

  CComPtr<IWebBrowser2> m_pBrowserApp;
  CWnd m_wndBrowser;
  CString m_strStartURL;   // set before the window is made
  CString m_strBlankPage;  // while the pane can't show its own

 private:
  bool AskForConnection();
  void ReplaceErrorPage();

  CComPtr<CDocHostUIHandler> m_pUIHandler;
  // The frame that something is loaded into. What frames do until then are no clicks; in the page
  // itself it is one as soon as there is something to click on.
  IDispatch* m_pNavigationOwner = nullptr;
  bool m_bPageShows = false;
  bool m_bLocalPage = false;
};
