/*
 * Hosts a WebBrowser control in a popup window, drives it for the tests and records the events
 * that it fires. open() creates both windows and fetches the browser's interface, which the
 * navigation and page methods use without a check, so it has to succeed first. The event sink
 * turns what the control reports into entries of one list, and waitFor() pumps messages until a
 * fitting entry is in it. Elements are looked up by id in the current document at each call, so
 * nothing is kept from one page to the next.
 */
#include "tests/platform/html/browser_host.h"

#include <iostream>

#include "platform/kernel/kernel.h"

using platform::bstrText;

// The map takes events by the control's id, so CreateControl() in open() must be given the same
// browserId.
BEGIN_EVENTSINK_MAP(BrowserHost, CWnd)
ON_EVENT(BrowserHost, browserId, DISPID_BEFORENAVIGATE2, &BrowserHost::beforeNavigate)
ON_EVENT(BrowserHost, browserId, DISPID_NEWWINDOW2, &BrowserHost::onNewWindow)
ON_EVENT(BrowserHost, browserId, DISPID_NAVIGATECOMPLETE2, &BrowserHost::navigateComplete)
ON_EVENT(BrowserHost, browserId, DISPID_DOCUMENTCOMPLETE, &BrowserHost::documentComplete)
ON_EVENT(BrowserHost, browserId, DISPID_PROGRESSCHANGE, &BrowserHost::onProgress)
ON_EVENT(BrowserHost, browserId, DISPID_TITLECHANGE, &BrowserHost::onTitle)
ON_EVENT(BrowserHost, browserId, DISPID_STATUSTEXTCHANGE, &BrowserHost::onStatus)
ON_EVENT(BrowserHost, browserId, DISPID_DOWNLOADBEGIN, &BrowserHost::onDownloadBegin)
ON_EVENT(BrowserHost, browserId, DISPID_DOWNLOADCOMPLETE, &BrowserHost::onDownloadComplete)
ON_EVENT(BrowserHost, browserId, DISPID_COMMANDSTATECHANGE, &BrowserHost::onCommandState)
END_EVENTSINK_MAP()

bool BrowserHost::open(int width, int height, bool isVisible) {
  const DWORD visible = isVisible ? WS_VISIBLE : 0;
  if (!CreateEx(0, nullptr, "Page", WS_POPUP | visible, CRect(0, 0, width, height), nullptr, 0) ||
      !browserWindow.CreateControl(CLSID_WebBrowser, "", WS_VISIBLE, CRect(0, 0, width, height),
                                   this, browserId))
    return false;
  browser = CComQIPtr<IWebBrowser2>(browserWindow.GetControlUnknown());
  return browser != nullptr;
}

void BrowserHost::go(const std::string& address) {
  browser->Navigate(CComBSTR(address), nullptr, nullptr, nullptr, nullptr);
}

bool BrowserHost::show(const std::string& address) {
  // Cleared before the navigation, or an entry from an earlier visit to the same address would end
  // the wait at once.
  events.clear();
  go(address);
  return waitFor(DISPID_DOCUMENTCOMPLETE, address);
}

// Entries from before the call count too. Frames also report that their document is complete, so
// for this event only the entry whose frame is the browser itself counts. An empty text fits any.
bool BrowserHost::waitFor(DISPID event, const std::string& text) {
  const auto hasCome = [&] {
    return std::ranges::any_of(events, [&](const Event& each) {
      return each.id == event && (text.empty() || each.text == text) &&
             (event != DISPID_DOCUMENTCOMPLETE || each.frame == browser.p);
    });
  };
  if (platform::test::pumpUntil(hasCome)) return true;
  std::cerr << "Event " << event << " " << text << " didn't come, but these did:\n";
  for (const Event& each : events) std::cerr << "  " << each.id << " " << each.text << "\n";
  return false;
}

std::size_t BrowserHost::count(DISPID event) const { return texts(event).size(); }

std::vector<std::string> BrowserHost::texts(DISPID event) const {
  std::vector<std::string> found;
  for (const Event& each : events)
    if (each.id == event) found.push_back(each.text);
  return found;
}

// The result is null if there is no document or it isn't an HTML document.
CComQIPtr<IHTMLDocument2> BrowserHost::document() const {
  CComPtr<IDispatch> document;
  browser->get_Document(&document);
  return document.p;
}

std::string BrowserHost::location() const {
  CComBSTR text;
  browser->get_LocationURL(&text);
  return text.text();
}

bool BrowserHost::isBusy() const {
  // Starts as true, so that a call that fails reads as busy and not as finished.
  VARIANT_BOOL busy = VARIANT_TRUE;
  browser->get_Busy(&busy);
  return busy != VARIANT_FALSE;
}
std::string BrowserHost::title() const {
  CComBSTR text;
  browser->get_LocationName(&text);
  return text.text();
}

namespace {
// Index 0 picks the first of several elements with the same id. Without a document or a match the
// result is null.
CComPtr<IHTMLElement> elementOf(IHTMLDocument2* document, const std::string& id) {
  CComPtr<IHTMLElementCollection> all;
  CComPtr<IDispatch> found;
  if (!document || FAILED(document->get_all(&all))) return {};
  all->item(CComVariant(id.c_str()), CComVariant(LONG{0}), &found);
  return CComQIPtr<IHTMLElement>(found);
}
}  // namespace

// Searches the page for the element's text and takes the middle of that text, not of the element's
// box, which may be much wider. The search begins at the top of the page, so the same text must
// not stand earlier in it. A rectangle from 10 to 50 gives 30. Without such an element the place
// is the upper left corner of the browser window.
POINT BrowserHost::placeOf(const std::string& id) {
  const auto element = elementOf(document(), id);
  RECT area{};
  CComPtr<IHTMLElement> body;
  CComPtr<IHTMLTxtRange> range;
  if (element && SUCCEEDED(document()->get_body(&body))) {
    CComQIPtr<IHTMLBodyElement>(body)->createTextRange(&range);
    CComBSTR text;
    element->get_innerText(&text);
    VARIANT_BOOL found;
    range->findText(text, 0, 0, &found);
    range->getBoundingClientRect(&area);
  }
  POINT place{(area.left + area.right) / 2, (area.top + area.bottom) / 2};
  browserWindow.ClientToScreen(&place);
  return place;
}

void BrowserHost::click(const std::string& id) { platform::test::click(placeOf(id)); }

std::string BrowserHost::textOf(const std::string& id) {
  const auto element = elementOf(document(), id);
  CComBSTR text;
  if (element) element->get_innerText(&text);
  return text.text();
}

LONG BrowserHost::heightOf(const std::string& id) {
  const CComQIPtr<IHTMLElement2> element(elementOf(document(), id));
  LONG height = 0;
  if (element) element->get_clientHeight(&height);
  return height;
}

// FALSE leaves a property to the framework, also the user agent if the test has set none. The
// string is a new one, because whoever receives the variant frees it.
BOOL BrowserHost::OnAmbientProperty(CWnd*, DISPID id, VARIANT* value) {
  if (id == DISPID_AMBIENT_DLCONTROL) {
    *value = CComVariant(static_cast<LONG>(allowed));
    return TRUE;
  }
  if (id != DISPID_AMBIENT_USERAGENT || agent.empty()) return FALSE;
  value->vt = VT_BSTR;
  value->bstrVal = platform::newBstr(agent);
  return TRUE;
}

void BrowserHost::beforeNavigate(IDispatch* frame, VARIANT* address, VARIANT*, VARIANT*, VARIANT*,
                                 VARIANT*, BOOL* cancel) {
  const std::string text = bstrText(address->bstrVal);
  // Noted before the question, so that refused navigations are in the list as well.
  note({DISPID_BEFORENAVIGATE2, frame, text});
  if (refuses && refuses(frame, text)) *cancel = TRUE;
}
void BrowserHost::onNewWindow(IDispatch** control, BOOL* cancel) {
  note({DISPID_NEWWINDOW2});
  // The reference that newWindow() returns passes to the control. If no window comes of it, the
  // control stays null and the opening is cancelled.
  if (newWindow) *control = newWindow();
  *cancel = !*control;
}
void BrowserHost::navigateComplete(IDispatch* frame, VARIANT* address) {
  note({DISPID_NAVIGATECOMPLETE2, frame, bstrText(address->bstrVal)});
}
void BrowserHost::documentComplete(IDispatch* frame, VARIANT* address) {
  note({DISPID_DOCUMENTCOMPLETE, frame, bstrText(address->bstrVal)});
}
