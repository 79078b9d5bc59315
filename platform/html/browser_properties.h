// Reading the properties of a browser control. Without a control they hold nothing.
#pragma once

#include "platform/classlib/classlib.h"
#include "platform/com/com.h"
#include "platform/html/web_browser.h"

namespace platform::html {

template <class Value>
Value valueOf(IWebBrowser2* browser, HRESULT (IWebBrowser2::*get)(Value*)) {
  Value value{};
  if (browser) (browser->*get)(&value);
  return value;
}
inline CString textOf(IWebBrowser2* browser, HRESULT (IWebBrowser2::*get)(BSTR*)) {
  CComBSTR text;
  text.Attach(valueOf(browser, get));
  return CString(text.text());
}

}  // namespace platform::html
