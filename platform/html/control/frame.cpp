/*
 * Lets a host treat one frame of a page as a browser object: each call goes on to the control with
 * the frame's number, so nothing about the frame is stored here that could grow stale.
 */
#include "platform/html/control/frame.h"

#include "platform/html/control/browser.h"
#include "platform/html/control/text.h"
#include "platform/html/document/document.h"

namespace platform::html {

Frame::Frame(Browser& browser, int number) : browser_(&browser), number_(number) {}
Frame::~Frame() = default;

HRESULT Frame::Navigate(BSTR address, VARIANT*, VARIANT*, VARIANT*, VARIANT*) {
  return browser_->navigateFrame(number_, textOf(address));
}
HRESULT Frame::Navigate2(VARIANT* address, VARIANT*, VARIANT*, VARIANT*, VARIANT*) {
  CComVariant text;
  // The caller's variant may hold something other than a string; it is converted into a copy, and
  // what can't be converted is refused.
  if (!address || FAILED(text.ChangeType(VT_BSTR, address))) return E_INVALIDARG;
  return browser_->navigateFrame(number_, textOf(text.bstrVal));
}
HRESULT Frame::get_Application(IDispatch** control) { return browser_->get_Application(control); }
HRESULT Frame::get_Document(IDispatch** document) {
  if (!document) return E_POINTER;
  *document = newDocument(browser_->documents(), number_);
  return S_OK;
}
HRESULT Frame::get_LocationURL(BSTR* address) {
  if (!address) return E_POINTER;
  *address = bstrOf(browser_->pageAddress(number_));
  return S_OK;
}
}  // namespace platform::html
