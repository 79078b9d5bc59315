// A frame of a control's page, as the control's events name it.
#pragma once

#include "platform/com/module.h"
#include "platform/html/web_browser.h"

namespace platform::html {

class Browser;

class Frame : public CComObjectRoot<IWebBrowser2> {
 public:
  Frame(Browser& browser, int number);
  ~Frame() override;

  HRESULT Navigate(BSTR address, VARIANT*, VARIANT*, VARIANT*, VARIANT*) override;
  HRESULT Navigate2(VARIANT* address, VARIANT*, VARIANT*, VARIANT*, VARIANT*) override;
  HRESULT get_Application(IDispatch** control) override;
  HRESULT get_Document(IDispatch** document) override;
  HRESULT get_LocationURL(BSTR* address) override;

  // The window's matters are the control's alone.
  HRESULT GoBack() override { return E_NOTIMPL; }
  HRESULT GoForward() override { return E_NOTIMPL; }
  HRESULT Refresh() override { return E_NOTIMPL; }
  HRESULT Stop() override { return E_NOTIMPL; }
  HRESULT get_LocationName(BSTR*) override { return E_NOTIMPL; }
  HRESULT get_Busy(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT get_HasUnsentText(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT get_Width(LONG*) override { return E_NOTIMPL; }
  HRESULT get_Height(LONG*) override { return E_NOTIMPL; }
  HRESULT get_ToolBar(LONG*) override { return E_NOTIMPL; }
  HRESULT get_StatusBar(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT put_RegisterAsBrowser(VARIANT_BOOL) override { return E_NOTIMPL; }
  HRESULT ExecWB(OLECMDID, OLECMDEXECOPT, VARIANT*, VARIANT*) override { return E_NOTIMPL; }

 private:
  // Held: a host may use a frame that it got in an event at any time.
  const CComPtr<Browser> browser_;
  const int number_;
};

}  // namespace platform::html
