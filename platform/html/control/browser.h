// The WebBrowser control. Its state changes on the thread of its window, right before the host is
// told; the interfaces' functions may be called from any thread. Belongs to its window and to
// whoever holds a reference; without the window it answers E_FAIL.
#pragma once

#include <map>

#include "platform/com/module.h"
#include "platform/html/control/frame.h"
#include "platform/html/control/owner_thread.h"
#include "platform/html/control/page_window.h"
#include "platform/html/document_host.h"
#include "platform/html/web_browser.h"

namespace platform::html {

class BrowserEvents;
class DocumentOwner;

class Browser : public CComObjectRoot<IWebBrowser2, IOleCommandTarget> {
 public:
  static IUnknown* make(HWND window);
  ~Browser() override;

  // --- IWebBrowser2
  HRESULT GoBack() override;
  HRESULT GoForward() override;
  HRESULT Navigate(BSTR address, VARIANT* flags, VARIANT* target, VARIANT* postData,
                   VARIANT* headers) override;
  HRESULT Navigate2(VARIANT* address, VARIANT* flags, VARIANT* target, VARIANT* postData,
                    VARIANT* headers) override;
  HRESULT Refresh() override;
  HRESULT Stop() override;
  HRESULT get_Application(IDispatch** control) override;
  HRESULT get_Document(IDispatch** document) override;
  HRESULT get_LocationName(BSTR* title) override;
  HRESULT get_LocationURL(BSTR* address) override;
  HRESULT get_Busy(VARIANT_BOOL* busy) override;
  HRESULT get_HasUnsentText(VARIANT_BOOL* has) override;
  HRESULT get_Width(LONG* width) override;
  HRESULT get_Height(LONG* height) override;
  HRESULT get_ToolBar(LONG* shown) override;
  HRESULT get_StatusBar(VARIANT_BOOL* shown) override;
  HRESULT put_RegisterAsBrowser(VARIANT_BOOL) override { return S_OK; }
  HRESULT ExecWB(OLECMDID command, OLECMDEXECOPT option, VARIANT* in, VARIANT* out) override;

  // --- IOleCommandTarget
  HRESULT Exec(const GUID* group, DWORD command, DWORD option, VARIANT* in, VARIANT* out) override;

  // --- For its frames and documents
  HWND window() const { return window_; }
  PageClient& page() { return page_; }
  // A page that is shown has a number; when another comes, its documents are dead.
  int shownPage() const;
  // Until it shows something it stands for the window of the page that has opened it.
  HWND shownWindow() const { return shownPage() == 0 && opener_ ? opener_ : window_; }
  QString pageAddress(int frame) const;  // error pages have one of their own
  QString windowName(int frame) const;
  PageSelection selection() const;
  // While the frame's page waits for the host's answer it can only say this of itself.
  std::optional<std::vector<PageLink>> linksWhileAsked(int frame) const;
  void setHandler(IDocHostUIHandler* handler);
  std::shared_ptr<DocumentOwner> documents();  // what its documents hold
  HRESULT navigateFrame(int frame, const QString& address);

 private:
  friend class BrowserEvents;
  friend class BrowserWindow;

  struct Shown {
    QString address;
    QString windowName;
  };
  struct State {
    int page = 0;
    QString address;  // as the host knows it
    QString title;
    std::optional<QString> newTitle;  // the host hasn't heard of it
    std::map<int, Shown> frames;
    bool isBusy = false;
    WindowWishes wishes;
    bool canGoBack = false;
    bool canGoForward = false;
    PageSelection selection;
  };
  struct Wanted {
    QString text;  // as the host gave it
    PageRequest request;
    LONG flags = 0;
    QString target;
    int stops = 0;
  };

  explicit Browser(HWND window);
  template <class Value>
  HRESULT give(Value* target, const std::function<Value(const State&)>& get) const;
  void change(const std::function<void(State&)>& set);
  HRESULT move(bool State::*isPossible, void (Page::*go)());

  // --- On the window's thread
  void start(const Wanted& wanted);
  void show(PageRequest request);
  std::function<void(Page&)> preparation();  // of a page that will load something
  void showOwnPage(const QString& name, const QString& wanted);
  bool hostAgrees(IDispatch* frame, const Wanted& wanted);
  LoadRules askRules();
  IDispatch* frameObject(int frame);
  void fire(DISPID event, std::vector<CComVariant> arguments = {});
  void fireForPage(DISPID event, int frame, const QString& address);
  void tellStatus(const QString& text);

  NavigationAnswer answerNavigation(const Navigation& navigation);
  CComPtr<Browser> answerWindow(const WindowWishes& wishes, bool& outside);
  void loadBegan();
  void committed(int frame, const QString& address, const QString& windowName);
  void frameCompleted(int frame, const QString& address);
  void loadEnded();
  void loadFailed(int load, const QString& address, const QString& fault);
  void movedWithin(const QString& address);
  void titled();
  void progressed(int percent);
  void historyChanged(bool back, bool forward);
  void wantsMenu(const MenuWish& wish);

  bool takesKey(const MSG& key);
  bool takesCommand(UINT command);
  void windowGone();

  void saveAs();
  void print(bool ask, const QString& site = {});
  void find();
  bool mayUnload();
  bool isTrueInAnyFrame(const QString& function);  // of page_script.js
  void showSource();
  bool hostShowsMenu(const MenuWish& wish, POINT place);
  void doMenuItem(UINT item, const MenuWish& wish);
  void savePicture();

  const HWND window_;
  const OwnerThread thread_;
  PageClient page_;

  mutable std::mutex lock_;
  State state_;
  std::atomic<int> stops_ = 0;
  std::atomic<int> lastLoad_ = 0;  // that the page was told of; it may not have come to it yet
  const std::shared_ptr<std::atomic<int>> begunLoad_ = std::make_shared<std::atomic<int>>(0);

  // The window thread's own
  HWND opener_;
  CComPtr<IDocHostUIHandler> handler_;
  std::map<int, CComPtr<Frame>> frames_;
  std::vector<CComPtr<Frame>> oldFrames_;  // hosts compare their pointers with newer ones
  const Navigation* asked_ = nullptr;
  QString failed_;       // what an own page stands for
  QString menuPicture_;  // under the last context menu
  bool isReloading_ = false;
  bool isShown_ = false;  // the load has brought a new page
  bool isClosed_ = false;
};

}  // namespace platform::html
