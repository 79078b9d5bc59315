// Makes the controls known to CWnd::CreateControl.
#include "platform/html/control/browser.h"
#include "platform/html/editor/editor.h"
#include "platform/windows/framework/controls/control_site.h"

namespace platform::html {
namespace {

// The initializer runs as this constant is set up at load, so nobody has to call it; the bool only
// gives the lambda something to fill.
const bool registered = [] {
  const auto makeBrowser = [](HWND window) { return Browser::make(window); };
  const auto makeEditor = [](HWND window) { return Editor::make(window); };
  registerControl(CLSID_WebBrowser, makeBrowser, pageWindowClass);
  registerControl(CLSID_DHTMLEdit, makeEditor, pageWindowClass);
  return true;
}();

}  // namespace
}  // namespace platform::html
