// A window that hosts a WebBrowser control and remembers what it is told.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/html/html.h"
#include "platform/windows/manager/test.h"

class BrowserHost : public CWnd {
 public:
  static constexpr UINT browserId = 7;

  struct Event {
    DISPID id = 0;
    IDispatch* frame = nullptr;
    std::string text = {};  // the address, a title …
  };
  std::vector<Event> events;
  std::function<void(const Event&)> heard;

  // Answers to the questions; an event that isn't refused goes on.
  std::function<bool(IDispatch* frame, const std::string& address)> refuses;
  std::function<IDispatch*()> newWindow;  // with a reference, null: refused
  std::string agent;
  DWORD allowed = 0x70;  // DLCTL_*

  CWnd browserWindow;
  CComPtr<IWebBrowser2> browser;

  bool open(int width = 640, int height = 480, bool isVisible = true);
  void go(const std::string& address);
  // Goes there and waits until the whole page is there.
  bool show(const std::string& address);
  bool waitFor(DISPID event, const std::string& text = {});
  std::size_t count(DISPID event) const;
  std::vector<std::string> texts(DISPID event) const;

  CComQIPtr<IHTMLDocument2> document() const;
  std::string location() const;
  bool isBusy() const;
  std::string title() const;
  // Of the first element with this id: where a click hits it.
  POINT placeOf(const std::string& id);
  void click(const std::string& id);
  std::string textOf(const std::string& id);
  LONG heightOf(const std::string& id);

 protected:
  void note(const Event& event) {
    events.push_back(event);
    if (heard) heard(event);
  }
  BOOL OnAmbientProperty(CWnd* control, DISPID id, VARIANT* value) override;
  void beforeNavigate(IDispatch* frame, VARIANT* address, VARIANT*, VARIANT*, VARIANT*, VARIANT*,
                      BOOL* cancel);
  void onNewWindow(IDispatch** control, BOOL* cancel);
  void navigateComplete(IDispatch* frame, VARIANT* address);
  void documentComplete(IDispatch* frame, VARIANT* address);
  void onProgress(LONG, LONG) { note({DISPID_PROGRESSCHANGE}); }
  void onTitle(LPCSTR title) { note({DISPID_TITLECHANGE, nullptr, title}); }
  void onStatus(LPCSTR text) { note({DISPID_STATUSTEXTCHANGE, nullptr, text}); }
  void onDownloadBegin() { note({DISPID_DOWNLOADBEGIN}); }
  void onDownloadComplete() { note({DISPID_DOWNLOADCOMPLETE}); }
  void onCommandState(LONG command, BOOL enable) {
    note({DISPID_COMMANDSTATECHANGE, nullptr,
          std::string(command == 1 ? "forward " : "back ") + (enable ? "on" : "off")});
  }
  DECLARE_EVENTSINK_MAP()
};
