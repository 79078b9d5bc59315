/*
 * Wraps the WebBrowser control in a window class and turns its COM interface into plain calls.
 * Create makes the control; the other methods ask the window for its IWebBrowser2 again at every
 * call, so no pointer is kept that could outlive the control. Commands are skipped when that
 * interface is missing, and their HRESULT is dropped. The getters pass the interface and the
 * address of a COM getter to valueOf or textOf.
 */
#include "platform/html/web_browser_window.h"

#include "platform/html/browser_properties.h"

IMPLEMENT_DYNCREATE(CWebBrowser2, CWnd)

using platform::html::textOf;
using platform::html::valueOf;

BOOL CWebBrowser2::Create(LPCSTR, LPCSTR text, DWORD style, const RECT& rect, CWnd* parent, UINT id,
                          CCreateContext*) {
  // The class name and the context go unused, since the CLSID alone decides what is created.
  return CreateControl(CLSID_WebBrowser, text, style, rect, parent, id);
}

void CWebBrowser2::GoBack() {
  if (const auto control = browser()) control->GoBack();
}
void CWebBrowser2::GoForward() {
  if (const auto control = browser()) control->GoForward();
}
void CWebBrowser2::Refresh() {
  if (const auto control = browser()) control->Refresh();
}
void CWebBrowser2::Stop() {
  if (const auto control = browser()) control->Stop();
}
void CWebBrowser2::Navigate(LPCSTR address, VARIANT* flags, VARIANT* target, VARIANT* postData,
                            VARIANT* headers) {
  // The temporary BSTR lives until the end of this statement, so it is still there while Navigate
  // runs.
  if (const auto control = browser())
    control->Navigate(CComBSTR(address), flags, target, postData, headers);
}
void CWebBrowser2::Navigate2(VARIANT* address, VARIANT* flags, VARIANT* target, VARIANT* postData,
                             VARIANT* headers) {
  if (const auto control = browser()) control->Navigate2(address, flags, target, postData, headers);
}
void CWebBrowser2::ExecWB(OLECMDID command, OLECMDEXECOPT option, VARIANT* in, VARIANT* out) {
  if (const auto control = browser()) control->ExecWB(command, option, in, out);
}
IDispatch* CWebBrowser2::GetDocument() { return valueOf(browser(), &IWebBrowser2::get_Document); }
IDispatch* CWebBrowser2::GetApplication() {
  return valueOf(browser(), &IWebBrowser2::get_Application);
}
CString CWebBrowser2::GetLocationName() {
  return textOf(browser(), &IWebBrowser2::get_LocationName);
}
CString CWebBrowser2::GetLocationURL() { return textOf(browser(), &IWebBrowser2::get_LocationURL); }
// A VARIANT_BOOL is -1 when true; the comparison makes it the 1 that callers of a BOOL expect.
BOOL CWebBrowser2::GetBusy() { return valueOf(browser(), &IWebBrowser2::get_Busy) != 0; }
