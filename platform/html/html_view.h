// A view that is a WebBrowser control: the frame's client area shows pages.
#pragma once

#include "platform/html/web_browser.h"
#include "platform/windows/framework/framework.h"

class CHtmlView : public CFormView {
  DECLARE_DYNCREATE(CHtmlView)
 public:
  using CFormView::Create;
  BOOL Create(LPCSTR className, LPCSTR text, DWORD style, const RECT& rect, CWnd* parent, UINT id,
              CCreateContext* context = nullptr) override;
  void OnInitialUpdate() override;

  // Post data may be given as bytes or as a zero-terminated text (size 0).
  void Navigate(LPCSTR address, DWORD flags = 0, LPCSTR target = nullptr, LPCSTR headers = nullptr,
                const void* postData = nullptr, DWORD postDataSize = 0) {
    Navigate2(address, flags, target, headers, postData, postDataSize);
  }
  void Navigate2(LPCSTR address, DWORD flags = 0, LPCSTR target = nullptr, LPCSTR headers = nullptr,
                 const void* postData = nullptr, DWORD postDataSize = 0);
  void Navigate2(LPCSTR address, DWORD flags, CByteArray& postData, LPCSTR target = nullptr,
                 LPCSTR headers = nullptr);
  void GoBack() { m_pBrowserApp->GoBack(); }
  void GoForward() { m_pBrowserApp->GoForward(); }
  void Refresh() { m_pBrowserApp->Refresh(); }
  void Stop() { m_pBrowserApp->Stop(); }
  void ExecWB(OLECMDID command, OLECMDEXECOPT option, VARIANT* in, VARIANT* out) {
    m_pBrowserApp->ExecWB(command, option, in, out);
  }

  // The caller releases these objects.
  LPDISPATCH GetApplication() const;
  LPDISPATCH GetHtmlDocument() const;
  CString GetLocationName() const;
  CString GetLocationURL() const;
  BOOL GetBusy() const;
  BOOL HasUnsentText() const;
  void SetRegisterAsBrowser(BOOL registered) {
    m_pBrowserApp->put_RegisterAsBrowser(registered ? VARIANT_TRUE : VARIANT_FALSE);
  }

  // --- What derived classes take over
  virtual void OnBeforeNavigate2(LPCSTR address, DWORD flags, LPCSTR target, CByteArray& postData,
                                 LPCSTR headers, BOOL* cancel);
  virtual void OnNavigateComplete2(LPCSTR address);
  virtual void OnDocumentComplete(LPCSTR address);
  virtual void OnNewWindow2(LPDISPATCH* control, BOOL* cancel);
  virtual void OnStatusTextChange(LPCSTR text);
  virtual void OnProgressChange(LONG progress, LONG maximum);
  virtual void OnCommandStateChange(LONG command, BOOL enable);
  virtual void OnDownloadBegin();
  virtual void OnDownloadComplete();
  virtual void OnTitleChange(LPCSTR title);

  // The events as they come, with the frame that they are about; each calls its `On…` above.
  virtual void BeforeNavigate2(LPDISPATCH frame, VARIANT* address, VARIANT* flags, VARIANT* target,
                               VARIANT* postData, VARIANT* headers, BOOL* cancel);
  virtual void NavigateComplete2(LPDISPATCH frame, VARIANT* address);
  virtual void DocumentComplete(LPDISPATCH frame, VARIANT* address);

  CWnd m_wndBrowser;  // child AFX_IDW_PANE_FIRST
  CComPtr<IWebBrowser2> m_pBrowserApp;

 protected:
  CHtmlView();
  void OnDraw(CDC*) override {}
  void OnSize(UINT kind, int width, int height) override;
  void OnDestroy() override;
  void OnSetFocus(CWnd* before) override;  // the keys are the page's
  void OnPaint() override { Default(); }

  DECLARE_MESSAGE_MAP()
  DECLARE_EVENTSINK_MAP()
};
