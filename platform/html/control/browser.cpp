/*
 * Carries the calls of a host to the page and the page's reports back as events. Navigate2()
 * copies its arguments and returns; start() later asks the host, and show() hands the load to the
 * page with its rules and size. The page then reports through loadBegan(), committed() and
 * loadEnded() or loadFailed(), which note the new state before they tell the host. What the
 * getters read lies in state_, under lock_. An event handler may close the window, so isClosed_ is
 * looked at before more is done with the page.
 */
#include "platform/html/control/browser.h"

#include "platform/html/control/addresses.h"
#include "platform/html/control/browser_events.h"
#include "platform/html/control/page_window.h"
#include "platform/html/control/text.h"
#include "platform/html/document/document.h"
#include "platform/windows/framework/controls/control_site.h"

namespace platform::html {

namespace {

// Own pages carry the address that was wanted after a '#'; committed() reads it from there.
constexpr char ownPages[] = "res://html.dll/";
constexpr char errorPage[] = "dnserror.htm";
constexpr char cancelledPage[] = "navcancl.htm";

CComVariant variantOf(const QString& text) {
  CComVariant variant;
  variant.vt = VT_BSTR;
  variant.bstrVal = bstrOf(text);
  return variant;
}
QString textIn(const VARIANT* value) {
  CComVariant text;
  // An argument may arrive as a reference to another variant. An omitted one comes as VT_ERROR
  // and, like a value that can't become text, gives an empty string.
  const VARIANT* const given =
      value && value->vt == (VT_BYREF | VT_VARIANT) ? value->pvarVal : value;
  if (!given || given->vt == VT_EMPTY || given->vt == VT_ERROR ||
      FAILED(text.ChangeType(VT_BSTR, given)))
    return {};
  return textOf(text.bstrVal);
}

// The variant points at the caller's variable, so the host can write to it; the variable must live
// until the event is over.
CComVariant byReference(VARIANT& value) {
  CComVariant reference;
  reference.vt = VT_BYREF | VT_VARIANT;
  reference.pvarVal = &value;
  return reference;
}
CComVariant byReference(VARIANT_BOOL& value) {
  CComVariant reference;
  reference.vt = VT_BYREF | VT_BOOL;
  reference.pboolVal = &value;
  return reference;
}
CComVariant byReference(IDispatch*& value) {
  CComVariant reference;
  reference.vt = VT_BYREF | VT_DISPATCH;
  reference.ppdispVal = &value;
  return reference;
}

}  // namespace

// What the control's window asks it. Goes with the window.
class BrowserWindow : public PageWindowOwner {
 public:
  explicit BrowserWindow(Browser& browser) : browser_(&browser) {}
  PageClient& page() override { return browser_->page(); }
  bool takesKey(const MSG& key) override { return browser_->takesKey(key); }
  bool takesCommand(UINT command) override { return browser_->takesCommand(command); }
  void windowGone() override { browser_->windowGone(); }

 private:
  const CComPtr<Browser> browser_;
};

// The control as its documents see it.
class BrowserDocuments : public DocumentOwner {
 public:
  explicit BrowserDocuments(Browser& browser) : browser_(&browser) {}
  int shownPage() const override { return browser_->shownPage(); }
  HWND window() const override { return browser_->window(); }
  QString pageAddress(int frame) const override { return browser_->pageAddress(frame); }
  QString windowName(int frame) const override { return browser_->windowName(frame); }
  PageSelection selection() const override { return browser_->selection(); }
  std::optional<QJsonValue> call(int frame, const QString& function,
                                 const QJsonArray& arguments) override {
    return browser_->page().call(frame, function, arguments);
  }
  void send(int frame, const QString& function, const QJsonArray& arguments) override {
    browser_->page().tellIfOpen(
        [=](Page& page) { page.call(frame, function, arguments, [](const auto&) {}); });
  }
  std::optional<std::vector<PageLink>> linksWhileAsked(int frame) const override {
    return browser_->linksWhileAsked(frame);
  }
  void runCommand(PageCommand command) override {
    browser_->page().tellIfOpen([=](Page& page) { page.command(command); });
  }
  void setHandler(IDocHostUIHandler* handler) override { browser_->setHandler(handler); }
  IOleCommandTarget* commands() override { return browser_; }

 private:
  const CComPtr<Browser> browser_;
};

std::shared_ptr<DocumentOwner> Browser::documents() {
  return std::make_shared<BrowserDocuments>(*this);
}

IUnknown* Browser::make(HWND window) {
  const CComPtr<Browser> browser = new Browser(window);
  browser->page_.setHost(std::make_shared<BrowserEvents>(*browser));
  PageWindow::of(window)->setOwner(std::make_shared<BrowserWindow>(*browser));
  setDragTaker(window, browser->page_.dragTaker());
  // The copy adds a reference that Detach() leaves to the caller, who has to release it; the local
  // one ends here.
  return static_cast<IWebBrowser2*>(CComPtr<Browser>(browser).Detach());
}

Browser::Browser(HWND window) : window_(window), thread_(GetCurrentThreadId()) {}
Browser::~Browser() = default;

void Browser::windowGone() {
  // First of all, since tasks still waiting in thread_ look at it and give up.
  isClosed_ = true;
  setDragTaker(window_, nullptr);
  page_.close();
  handler_.Release();
  frames_.clear();
  oldFrames_.clear();
  change([](State& state) { ++state.page; });
}

// Runs the given function under the lock, so it must be short, fire no event and call nothing that
// locks again. Results are passed out through captured variables.
void Browser::change(const std::function<void(State&)>& set) {
  const std::lock_guard guard(lock_);
  set(state_);
}

template <class Value>
HRESULT Browser::give(Value* target, const std::function<Value(const State&)>& get) const {
  if (!target) return E_POINTER;
  const std::lock_guard guard(lock_);
  *target = get(state_);
  return S_OK;
}

// ---- What the control is asked -----------------------------------------------------------------

HRESULT Browser::get_Application(IDispatch** control) {
  if (!control) return E_POINTER;
  AddRef();
  *control = this;
  return S_OK;
}
HRESULT Browser::get_Document(IDispatch** document) {
  if (!document) return E_POINTER;
  *document = nullptr;
  if (shownPage() == 0) return S_FALSE;  // nothing was shown yet
  *document = newDocument(documents(), 0);
  return S_OK;
}
HRESULT Browser::get_LocationName(BSTR* title) {
  return give<BSTR>(title, [](const State& state) { return bstrOf(state.title); });
}
HRESULT Browser::get_LocationURL(BSTR* address) {
  return give<BSTR>(address, [](const State& state) { return bstrOf(state.address); });
}
HRESULT Browser::get_Busy(VARIANT_BOOL* busy) {
  return give<VARIANT_BOOL>(
      busy, [](const State& state) { return state.isBusy ? VARIANT_TRUE : VARIANT_FALSE; });
}
HRESULT Browser::get_HasUnsentText(VARIANT_BOOL* has) {
  // Asked before give(), because the page is called here and the lock must not be held meanwhile.
  const VARIANT_BOOL isWritten = isTrueInAnyFrame("hasUnsentText") ? VARIANT_TRUE : VARIANT_FALSE;
  return give<VARIANT_BOOL>(has, [=](const State&) { return isWritten; });
}
bool Browser::isTrueInAnyFrame(const QString& function) {
  const CComPtr<Browser> alive(this);  // the owner's thread goes on meanwhile
  std::vector<int> frames;
  // Copies the numbers so that the page is called without the lock, under which its reports would
  // have to wait.
  change([&](State& state) {
    for (const auto& [number, frame] : state.frames) frames.push_back(number);
  });
  return std::ranges::any_of(frames, [&](int frame) {
    const auto answer = page_.call(frame, function);
    return answer && answer->toBool();
  });
}
HRESULT Browser::get_Width(LONG* width) {
  return give<LONG>(width, [](const State& state) { return state.wishes.width; });
}
HRESULT Browser::get_Height(LONG* height) {
  return give<LONG>(height, [](const State& state) { return state.wishes.height; });
}
HRESULT Browser::get_ToolBar(LONG* shown) {
  return give<LONG>(shown, [](const State& state) { return state.wishes.toolBar ? 1 : 0; });
}
HRESULT Browser::get_StatusBar(VARIANT_BOOL* shown) {
  return give<VARIANT_BOOL>(shown, [](const State& state) {
    return state.wishes.statusBar ? VARIANT_TRUE : VARIANT_FALSE;
  });
}
int Browser::shownPage() const {
  const std::lock_guard guard(lock_);
  return state_.page;
}
QString Browser::pageAddress(int frame) const {
  const std::lock_guard guard(lock_);
  const auto found = state_.frames.find(frame);
  return found == state_.frames.end() ? QString() : found->second.address;
}
QString Browser::windowName(int frame) const {
  const std::lock_guard guard(lock_);
  const auto found = state_.frames.find(frame);
  return found == state_.frames.end() ? QString() : found->second.windowName;
}
PageSelection Browser::selection() const {
  const std::lock_guard guard(lock_);
  return PageWindow::presumed(window_, state_.selection);
}
std::optional<std::vector<PageLink>> Browser::linksWhileAsked(int frame) const {
  // asked_ points to the argument of answerNavigation(), so it is read on the control's own thread
  // and while that question lasts. Otherwise nullopt says that nothing is known here; another
  // frame than the asked one gets an empty list.
  if (GetCurrentThreadId() != thread_.number() || !asked_) return std::nullopt;
  return asked_->frame == frame ? asked_->links : std::vector<PageLink>();
}
void Browser::setHandler(IDocHostUIHandler* handler) { handler_ = handler; }

// ---- Going somewhere ---------------------------------------------------------------------------

HRESULT Browser::Navigate(BSTR address, VARIANT* flags, VARIANT* target, VARIANT* postData,
                          VARIANT* headers) {
  CComVariant to = variantOf(textOf(address));
  return Navigate2(&to, flags, target, postData, headers);
}

HRESULT Browser::Navigate2(VARIANT* address, VARIANT* flags, VARIANT* target, VARIANT* postData,
                           VARIANT* headers) {
  if (!address) return E_INVALIDARG;
  // Takes copies, since start() runs when the caller's variants may be gone. The text stays as
  // written for the host to see, while the completed address is what gets loaded.
  Wanted wanted;
  wanted.text = textIn(address);
  wanted.request.address = completeAddress(wanted.text);
  wanted.request.headers = textIn(headers);
  wanted.target = textIn(target);
  CComVariant number;
  if (flags && SUCCEEDED(number.ChangeType(VT_I4, flags))) wanted.flags = number.lVal;
  const VARIANT* const data =
      postData && postData->vt == (VT_BYREF | VT_VARIANT) ? postData->pvarVal : postData;
  if (data && data->vt == (VT_ARRAY | VT_UI1)) {
    const std::string_view bytes = arrayBytes(data->parray);
    if (!bytes.empty())
      wanted.request.postData = QByteArray(bytes.data(), static_cast<qsizetype>(bytes.size()));
  }
  // Remembers the count of stops: if it is 2 here and Stop() makes it 3 before start() runs, the
  // navigation is dropped.
  wanted.stops = stops_;
  // At once, so that a host that asks get_Busy() right after the call hears yes.
  change([](State& state) { state.isBusy = true; });
  // The host hears of it from its message loop, never inside its own call.
  thread_.tell([self = CComPtr<Browser>(this), wanted] { self->start(wanted); });
  return S_OK;
}

void Browser::start(const Wanted& wanted) {
  if (isClosed_ || wanted.stops != stops_) return;
  if (!hostAgrees(this, wanted)) {
    if (isClosed_) return;
    change([](State& state) { state.isBusy = false; });
    if (shownPage() == 0) showOwnPage(cancelledPage, wanted.request.address);
    return;
  }
  // The host may have called Stop() or closed the window while it was asked.
  if (isClosed_ || wanted.stops != stops_) return;
  failed_.clear();
  isReloading_ = false;
  // Another window is wanted by flag or by a target other than the three names that are loaded
  // right here. With the flag and no name the target becomes _blank.
  const bool isElsewhere = (wanted.flags & navOpenInNewWindow) ||
                           (!wanted.target.isEmpty() && wanted.target != "_self" &&
                            wanted.target != "_top" && wanted.target != "_parent");
  if (isElsewhere) {
    const QString target = wanted.target.isEmpty() ? "_blank" : wanted.target;
    page_.tell([address = wanted.request.address, target](Page& page) {
      page.openTarget(address, target);
    });
    return;
  }
  show(wanted.request);
}

void Browser::show(PageRequest request) {
  // preparation() runs here and now, on the thread that may ask the host; the function it returns
  // runs when the page takes the task.
  page_.tell([prepare = preparation(), request = std::move(request)](Page& page) {
    prepare(page);
    page.load(request);
  });
}

std::function<void(Page&)> Browser::preparation() {
  // The load's number, the rules and the focus are fixed now. The number is stored in begunLoad_
  // when the page gets to it, which tells a late failure of an older load from one of the newest.
  return [rules = askRules(), window = window_, focused = GetFocus() == window_, load = ++lastLoad_,
          begun = begunLoad_](Page& page) {
    *begun = load;
    // The page may open much later. What the window was told meanwhile has not reached it.
    RECT client{};
    GetClientRect(window, &client);
    page.resize(QSize(client.right, client.bottom));
    page.show(IsWindowVisible(window) != FALSE);
    page.setRules(rules);
    page.setTextSize(textSize());
    page.focus(focused);
  };
}

void Browser::showOwnPage(const QString& name, const QString& wanted) {
  Wanted own;
  own.text = QString(ownPages) + name + "#" + wanted;
  own.request.address = own.text;
  // The page for a refused navigation is shown without asking, or a host that refuses again would
  // leave nothing to show. Others are asked about like any address.
  if (name != cancelledPage && !hostAgrees(this, own)) {
    change([](State& state) { state.isBusy = false; });
    return;
  }
  if (isClosed_) return;
  // Refresh() tries this address again, and committed() reports it in place of the own page's.
  failed_ = wanted;
  show(own.request);
}

bool Browser::hostAgrees(IDispatch* frame, const Wanted& wanted) {
  // These variables must outlive fire(), which passes references to them. Afterwards only cancel
  // is read, so changes the host makes to the others have no effect.
  CComVariant address = variantOf(wanted.text), flags(wanted.flags),
              target = variantOf(wanted.target), headers = variantOf(wanted.request.headers),
              postData;
  if (const auto& bytes = wanted.request.postData) {
    postData.vt = VT_ARRAY | VT_UI1;
    postData.parray = newByteArray(bytes->data(), static_cast<std::size_t>(bytes->size()));
  }
  VARIANT_BOOL cancel = VARIANT_FALSE;
  fire(DISPID_BEFORENAVIGATE2,
       {CComVariant(frame), byReference(address), byReference(flags), byReference(target),
        byReference(postData), byReference(headers), byReference(cancel)});
  return cancel == VARIANT_FALSE;
}

LoadRules Browser::askRules() {
  LoadRules rules;
  const CComVariant agent = ambientProperty(window_, DISPID_AMBIENT_USERAGENT);
  if (agent.vt == VT_BSTR) rules.userAgent = textOf(agent.bstrVal);
  CComVariant control = ambientProperty(window_, DISPID_AMBIENT_DLCONTROL);
  if (control.vt != VT_EMPTY && SUCCEEDED(control.ChangeType(VT_I4)))
    rules.control = static_cast<DWORD>(control.lVal);
  return rules;
}

HRESULT Browser::navigateFrame(int frame, const QString& address) {
  const QString to = completeAddress(address);
  page_.tellIfOpen([=](Page& page) { page.loadFrame(frame, to); });
  return S_OK;
}

HRESULT Browser::Refresh() {
  thread_.tell([self = CComPtr<Browser>(this)] {
    if (self->isClosed_ || self->shownPage() == 0) return;
    // An own page stands for one that couldn't be had: that is wanted again.
    if (!self->failed_.isEmpty()) {
      CComVariant address = variantOf(self->failed_);
      self->Navigate2(&address, nullptr, nullptr, nullptr, nullptr);
      return;
    }
    // While this is set, navigations of frames that nobody clicked aren't asked about and the
    // complete events are held back, as for a page the host already has.
    self->isReloading_ = true;
    self->page_.tell([prepare = self->preparation()](Page& page) {
      prepare(page);
      page.reload();
    });
  });
  return S_OK;
}
HRESULT Browser::Stop() {
  ++stops_;
  change([](State& state) { state.isBusy = false; });
  page_.tellIfOpen([](Page& page) { page.stop(); });
  return S_OK;
}
HRESULT Browser::GoBack() { return move(&State::canGoBack, &Page::goBack); }
HRESULT Browser::GoForward() { return move(&State::canGoForward, &Page::goForward); }

// A page that fails at this moment gives way, if there is somewhere to go.
HRESULT Browser::move(bool State::*isPossible, void (Page::*go)()) {
  bool leadsAway = false;
  // With lastLoad_ at 4 and a way to go, the step becomes load 5 and a failure of load 4 shows no
  // error page. Without one the number stays 4, so that failure still counts.
  change([&](State& state) { leadsAway = state.*isPossible; });
  page_.tellIfOpen(
      [go, load = leadsAway ? ++lastLoad_ : lastLoad_.load(), begun = begunLoad_](Page& page) {
        *begun = load;
        (page.*go)();
      });
  return S_OK;
}

// ---- What the host is told ---------------------------------------------------------------------

void Browser::fire(DISPID event, std::vector<CComVariant> arguments) {
  const CComPtr<Browser> alive(this);  // a handler may destroy the window
  // DISPPARAMS takes the last argument first. The copies are shallow: arguments still owns the
  // strings and arrays and lives until the event is over.
  std::vector<VARIANT> last(arguments.rbegin(), arguments.rend());
  const DISPPARAMS given{last.data(), nullptr, static_cast<UINT>(last.size()), 0};
  fireControlEvent(window_, event, given);
}

IDispatch* Browser::frameObject(int frame) {
  if (frame == 0) return this;
  // A frame keeps one object until the next page is committed, so the host can recognise it by its
  // pointer.
  CComPtr<Frame>& known = frames_[frame];
  if (!known) known = new Frame(*this, frame);
  return known;
}

void Browser::fireForPage(DISPID event, int frame, const QString& address) {
  CComVariant text = variantOf(address);
  fire(event, {CComVariant(frameObject(frame)), byReference(text)});
}

void Browser::tellStatus(const QString& text) { fire(DISPID_STATUSTEXTCHANGE, {variantOf(text)}); }

NavigationAnswer Browser::answerNavigation(const Navigation& navigation) {
  // The frames of a page that is loaded again show what they showed before.
  if (isReloading_ && navigation.frame != 0 && !navigation.isClicked) return {true, askRules()};
  Wanted wanted;
  wanted.text = navigation.address;
  wanted.target = navigation.target;
  if (navigation.isClicked) wanted.flags = navHyperlink;
  // Lets linksWhileAsked() answer during the event. The former value is put back afterwards, since
  // a handler may let another navigation in before it returns.
  const Navigation* const before = std::exchange(asked_, &navigation);
  const bool agreed = hostAgrees(frameObject(navigation.frame), wanted);
  asked_ = before;
  if (!agreed || isClosed_) return {};
  if (navigation.frame == 0) {
    failed_.clear();
    isReloading_ = false;
  }
  return {true, askRules()};
}

CComPtr<Browser> Browser::answerWindow(const WindowWishes&, bool& outside) {
  IDispatch* control = nullptr;
  VARIANT_BOOL cancel = VARIANT_FALSE;
  fire(DISPID_NEWWINDOW2, {byReference(control), byReference(cancel)});
  CComPtr<IDispatch> given;
  given.Attach(control);  // the host has added a reference for us
  // Three outcomes: a control from the host is used, a cancel gives nothing, and neither of them
  // means that the window is to open outside.
  outside = !given && cancel == VARIANT_FALSE;
  // A control that isn't a Browser gives null. The local pointer holds the host's reference until
  // the result has its own.
  return cancel == VARIANT_FALSE ? dynamic_cast<Browser*>(control) : nullptr;
}

void Browser::loadBegan() {
  change([](State& state) { state.isBusy = true; });
  // committed() sets it again, so loadEnded() knows whether a page arrived.
  isShown_ = false;
  fire(DISPID_DOWNLOADBEGIN);
}

void Browser::committed(int frame, const QString& address, const QString& windowName) {
  // The part after '#' names the page that was wanted: "navcancl.htm#x" gives "x". It is taken
  // from there when failed_ is empty, as after going back.
  const bool isPage = frame == 0;
  // The way back may lead to an own page too, and one may still come when the next is wanted.
  if (isPage && !address.startsWith(ownPages))
    failed_.clear();
  else if (isPage && failed_.isEmpty())
    failed_ = address.section('#', 1);
  // An own page goes by the address it stands for, in get_LocationURL() and in the event; the
  // entry for frame 0 keeps the real one.
  const QString known = isPage && !failed_.isEmpty() ? failed_ : address;
  change([&](State& state) {
    if (isPage) {
      ++state.page;
      state.frames.clear();
      state.address = known;
      state.isBusy = true;
      state.selection = {};
    }
    state.frames[frame] = {address, windowName};
  });
  if (isPage) {
    isShown_ = true;
    if (!isReloading_) handler_.Release();
    // Objects of the old frames are held a while longer, the newest 200 of them: of 230 the first
    // 30 go.
    for (auto& [number, old] : frames_) oldFrames_.push_back(old);
    frames_.clear();
    constexpr std::size_t remembered = 200;
    if (oldFrames_.size() > remembered)
      oldFrames_.erase(oldFrames_.begin(), oldFrames_.end() - remembered);
  }
  if (!isReloading_) fireForPage(DISPID_NAVIGATECOMPLETE2, frame, known);
}

void Browser::frameCompleted(int frame, const QString& address) {
  if (!isReloading_) fireForPage(DISPID_DOCUMENTCOMPLETE, frame, address);
}

void Browser::loadEnded() {
  QString address;
  change([&](State& state) {
    state.isBusy = false;
    address = state.address;
  });
  const bool isNew = !std::exchange(isReloading_, false);
  // isShown_ is exchanged first, so it is reset for a reload too. The host hears of a complete
  // page when something was committed and it wasn't a reload.
  const bool isTold = std::exchange(isShown_, false) && isNew;
  fire(DISPID_DOWNLOADCOMPLETE);
  if (isClosed_ || !isTold) return;
  tellStatus("Done");
  if (!isClosed_) fireForPage(DISPID_DOCUMENTCOMPLETE, 0, address);
}

void Browser::loadFailed(int load, const QString& address, const QString& fault) {
  const bool isWanted = load == lastLoad_;  // else the next one is on its way to the page
  if (isWanted) isReloading_ = false;
  fire(DISPID_DOWNLOADCOMPLETE);
  // With a fault the name becomes "dnserror.htm?" and the fault, and showOwnPage() adds '#' and
  // the address. A closed control or a newer load shows nothing here.
  if (!isClosed_ && isWanted)
    showOwnPage(fault.isEmpty() ? errorPage : errorPage + ("?" + fault), address);
}

void Browser::movedWithin(const QString& address) {
  // The page number stays, since the document is still the same; both events follow at once
  // because nothing is loaded.
  change([&](State& state) {
    state.address = address;
    state.frames[0].address = address;
  });
  fireForPage(DISPID_NAVIGATECOMPLETE2, 0, address);
  if (!isClosed_) fireForPage(DISPID_DOCUMENTCOMPLETE, 0, address);
}

void Browser::titled() {
  QString title;
  change([&](State& state) {
    // newTitle is used up here; if there is none, the old title is told again.
    state.title = std::exchange(state.newTitle, std::nullopt).value_or(state.title);
    title = state.title;
  });
  fire(DISPID_TITLECHANGE, {variantOf(title)});
}

void Browser::progressed(int percent) {
  fire(DISPID_PROGRESSCHANGE, {CComVariant(LONG{percent}), CComVariant(LONG{100})});
}

void Browser::historyChanged(bool back, bool forward) {
  constexpr LONG forwardCommand = 1, backCommand = 2;
  bool backBefore = false, forwardBefore = false;
  change([&](State& state) {
    // Stores the new values and keeps the old, so that the host is told of a change and not of
    // each report.
    backBefore = std::exchange(state.canGoBack, back);
    forwardBefore = std::exchange(state.canGoForward, forward);
  });
  if (back != backBefore)
    fire(DISPID_COMMANDSTATECHANGE, {CComVariant(backCommand), CComVariant(back)});
  if (forward != forwardBefore && !isClosed_)
    fire(DISPID_COMMANDSTATECHANGE, {CComVariant(forwardCommand), CComVariant(forward)});
}

}  // namespace platform::html
