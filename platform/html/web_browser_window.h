// The WebBrowser control as a window of the class library.
#pragma once

#include "platform/html/web_browser.h"
#include "platform/windows/framework/framework.h"

class CWebBrowser2 : public CWnd {
  DECLARE_DYNCREATE(CWebBrowser2)
 public:
  using CWnd::Create;
  BOOL Create(LPCSTR className, LPCSTR text, DWORD style, const RECT& rect, CWnd* parent, UINT id,
              CCreateContext* context = nullptr) override;
  static const CLSID& GetClsid() { return CLSID_WebBrowser; }

  // Calls that can't fail in a way that matters; without a control they do nothing.
  void GoBack();
  void GoForward();
  void Refresh();
  void Stop();
  void Navigate(LPCSTR address, VARIANT* flags = nullptr, VARIANT* target = nullptr,
                VARIANT* postData = nullptr, VARIANT* headers = nullptr);
  void Navigate2(VARIANT* address, VARIANT* flags = nullptr, VARIANT* target = nullptr,
                 VARIANT* postData = nullptr, VARIANT* headers = nullptr);
  void ExecWB(OLECMDID command, OLECMDEXECOPT option, VARIANT* in = nullptr,
              VARIANT* out = nullptr);
  IDispatch* GetDocument();     // the caller releases it
  IDispatch* GetApplication();  // the caller releases it
  CString GetLocationName();
  CString GetLocationURL();
  BOOL GetBusy();

 private:
  CComQIPtr<IWebBrowser2> browser() const { return GetControlUnknown(); }
};
