#include "platform/html/engine/page_loader.h"

#include <QPointer>
#include <QTimer>
#include <QWebEngineHistory>
#include <QWebEngineHttpRequest>
#include <QWebEngineScript>

#include "platform/html/engine/addresses.h"
#include "platform/html/engine/engine_page.h"
#include "platform/html/engine/engine_profile.h"
#include "platform/html/engine/local_files.h"
#include "platform/html/engine/own_pages.h"
#include "platform/html/web_browser.h"

namespace platform::html {

using Type = QWebEnginePage::NavigationType;

PageLoader::~PageLoader() {
  if (page_) page_->leave();
}

PageHost* PageLoader::host() const { return owner_.host(); }

// ---- The engine's page -------------------------------------------------------------------------

void PageLoader::useStore(EngineProfile& store) {
  if (page_ && &page_->store() == &store) return;
  WebPage* const old = std::exchange(page_, new WebPage(store, owner_));
  if (old) {
    disconnect(old, nullptr, this, nullptr);
    disconnect(old, nullptr, &owner_, nullptr);
  }
  page_->rules().set(rules_);
  watch();
  owner_.showPage(*page_);
  if (old) old->leave();
  load_.leaveEngine();
}

void PageLoader::watch() {
  connect(page_, &QWebEnginePage::loadingChanged, this, &PageLoader::heard);
  connect(page_, &QWebEnginePage::loadProgress, this, [this](int percent) {
    if (host() && load_.isRunning()) host()->progressed(percent);
  });
  connect(page_, &QWebEnginePage::urlChanged, this, [this] {
    // To a place in the page that shows the engine goes without a load.
    if (!load_.isAwaited() || !load_.isAtEngine()) askWhereItIs();
    tellHistory();
  });
}

void PageLoader::setRules(const LoadRules& rules) {
  rules_ = rules;
  if (page_) page_->rules().set(rules);
}

// What may run no scripts never shares a page with what may: a change in between would let the old
// one's run.
EngineProfile& PageLoader::storeFor(const QUrl& address) const {
  return isLetter(address) ? EngineProfile::confined() : EngineProfile::shared();
}
bool PageLoader::isLetter(const QUrl& address) const {
  return !confinedFolder(address).isEmpty() || (rules_.control & DLCTL_NO_SCRIPTS) != 0;
}

void PageLoader::usePageFor(const QUrl& address) { useStore(storeFor(address)); }

WebPage& PageLoader::takeWindowOf(const WebPage& opener) {
  useStore(opener.store());
  page_->rules().shareFilesOf(opener.rules());
  // Qt 6.4 crashes over a new page when its opener only writes into it.
  page_->runJavaScript("0");
  opener.store().expectWindow(rules_.userAgent);
  load_.begins(QUrl());
  tellBegin();
  QMetaObject::invokeMethod(page_, &WebPage::keepRules, Qt::QueuedConnection);
  return *page_;
}

// ---- What the program wants --------------------------------------------------------------------

void PageLoader::load(const PageRequest& request) {
  const QUrl known = engineAddress(request.address),
             address = isLetter(known) ? asLetter(known) : known;
  usePageFor(address);
  auto headers = headersOf(request.headers);
  QWebEngineHttpRequest wanted(address);
  if (request.postData) {
    wanted.setMethod(QWebEngineHttpRequest::Post);
    wanted.setPostData(*request.postData);
    QByteArray type = "application/x-www-form-urlencoded";
    std::erase_if(headers, [&](const auto& header) {
      const bool isType = header.first.compare("Content-Type", Qt::CaseInsensitive) == 0;
      if (isType) type = header.second;
      return isType;
    });
    wanted.setHeader("Content-Type", type);
  }
  const auto ask = [this, address, wanted, headers] {
    usePageFor(address);
    page_->rules().setHeaders(headers);
    begin(address);
    page_->store().whenReady([self = QPointer(this), wanted, wish = load_.wishNumber()] {
      if (!self || self->load_.wishNumber() != wish) return;
      self->load_.handOver();
      self->page_->load(wanted);
    });
  };
  load_.want({ask, !request.postData});
  ask();
}

void PageLoader::edit(const QString& text, const QUrl& folder) {
  const QUrl address = asLetter(folder);
  rules_.control |= DLCTL_NO_SCRIPTS;
  LoadRules rules = rules_;
  if (hasTooManyPictures(text.toUtf8())) rules.control &= ~DLCTL_DLIMAGES;
  useStore(EngineProfile::confined());
  page_->rules().set(rules);
  forgetWish();
  begin(address);
  page_->load(LocalFiles::offer(text, address));
}

void PageLoader::begin(const QUrl& address) {
  load_.expect(address);
  page_->prepareFor(address);
  load_.begins(address);
  tellBegin();
  watchForStuckPage();
}

void PageLoader::watchForStuckPage() {
  if (load_.wish() && load_.wish()->mayComeTwice)
    stuck_.begin(*page_);
  else
    stuck_.end();
}

// Qt 6.4 sometimes forgets a load that it was asked for just before the page of the former one
// began, and doesn't say so. One that was only slow comes twice then; the second one counts.
void PageLoader::loadIfLost(int silentTurns) {
  constexpr int turn = 250, longest = 20;  // milliseconds, turns
  QTimer::singleShot(turn, this, [this, silentTurns, wish = load_.wishNumber()] {
    if (wish != load_.wishNumber() || !load_.isAwaited()) return;
    if (isOnItsWay()) return loadIfLost();
    if (silentTurns == longest) return endLoad();
    const auto ask = load_.wish()->ask;
    if (load_.mayTryAgain()) ask();
    loadIfLost(silentTurns + 1);
  });
}

// Qt 6.4 says that it loads, or doesn't, of the page before the one that is wanted.
bool PageLoader::isOnItsWay() const {
  if (page_->isWaiting() || !load_.isHandedOver()) return true;
  if (const auto& way = load_.wish()->way)
    return page_->history()->currentItemIndex() == way->place;
  return page_->requestedUrl() == load_.address() && page_->isLoading();
}

void PageLoader::forgetWish() {
  load_.forgetWish();
  stuck_.end();
}

void PageLoader::stop() {
  forgetWish();
  if (page_) page_->triggerAction(QWebEnginePage::Stop);
  endLoad();
}

// The engine says nothing more of the load that would have come.
void PageLoader::stays() {
  if (load_.isAwaited()) stop();
}

void PageLoader::reload() {
  if (!page_) return;
  const bool wasPosted = page_->rules().hasPosted(page_->url());
  if (wasPosted && !maySendAgain()) {
    tellBegin();
    return endLoad();
  }
  const auto ask = [this] {
    begin(page_->url());
    load_.handOver();
    page_->triggerAction(QWebEnginePage::Reload);
  };
  load_.want({ask, !wasPosted});
  ask();
}

// An order would be made twice.
bool PageLoader::maySendAgain() {
  const QString question =
      "This page is the answer to what you have sent. To refresh it, the same must be sent again, "
      "and an order would be made twice.\n\nDo you want to send it again?";
  return owner_.ask([&](PageHost& host) { return host.talk(Talk::warn, {}, question, {}); })
      .accepted;
}

// ---- The history -------------------------------------------------------------------------------

void PageLoader::goBack() {
  if (const auto before = page_ ? pageBefore() : std::nullopt) goTo(*before);
}

void PageLoader::goForward() {
  if (page_ && page_->history()->canGoForward()) goTo(page_->history()->currentItemIndex() + 1);
}

void PageLoader::goTo(int place) {
  const PageLoad::Way way{place, page_->history()->itemAt(place).url()};
  const auto askAgain = [this, way] {
    load_.forgetMove();
    // A new page takes the place of all that followed the one before it.
    const bool isCut = page_->history()->itemAt(way.place).url() != way.address;
    if (isCut && page_->renderProcessPid() == 0) return failLoad(page_->url(), faultEnded);
    if (isCut) return endLoad();
    begin(way.address);
    load_.handOver();
    page_->history()->goToItem(page_->history()->itemAt(way.place));
  };
  load_.want({askAgain, true, way});
  load_.expectMove();
  load_.handOver();
  page_->history()->goToItem(page_->history()->itemAt(place));
  stuck_.begin(*page_);
}

// The last one that was really there: a load that failed would only fail again.
std::optional<int> PageLoader::pageBefore() const {
  const QString ownPages = "res://";
  const QWebEngineHistory& history = *page_->history();
  QString following = programAddress(page_->url());
  for (int place = history.currentItemIndex() - 1; place >= 0; --place) {
    const QString address = programAddress(history.itemAt(place).url());
    const bool hasFailed = following.startsWith(ownPages) && following.section('#', 1) == address;
    if (!address.startsWith(ownPages) && !hasFailed) return place;
    if (!hasFailed) following = address;
  }
  return std::nullopt;
}

void PageLoader::tellHistory() {
  if (host() && page_)
    host()->historyChanged(pageBefore().has_value(), page_->history()->canGoForward());
}

// ---- What the engine asks and reports ----------------------------------------------------------

bool PageLoader::mayNavigate(const QUrl& address, Type type, bool isMain) {
  // A server sends the request on to another address; the program has agreed to the first.
  if (type == Type::NavigationTypeRedirect && isMain && load_.isAwaited()) return true;
  const NavigationAnswer answer = owner_.mayNavigate(address, type, isMain);
  if (!host()) return false;
  if (!answer.go) {
    if (isMain) load_.refuse(address);
    if (type == Type::NavigationTypeBackForward) {
      forgetWish();
      if (load_.isAwaited()) endLoad();  // of the page that came meanwhile
    }
    return false;
  }
  if (isOtherPrograms(address)) {
    if (isMain) load_.refuse(address);
    owner_.leadsOutside(address, type == Type::NavigationTypeLinkClicked);
    if (load_.pageNumber() == 0) endLoad();  // a new window that was for nothing else
    return false;
  }
  setRules(answer.rules);
  page_->store().whenReady([] {});
  if (!isMain) return true;
  const QString folder = confinedFolder(page_->url());
  if (!folder.isEmpty() && !filePathOf(address).empty() && !isWithin(address, folder)) {
    load_.refuse(address);
    return false;
  }
  if (&storeFor(address) != &page_->store()) {
    load_.refuse(address);
    const PageRequest request{programAddress(address), {}, {}};
    QMetaObject::invokeMethod(
        &owner_, [&owner = owner_, request] { owner.load(request); }, Qt::QueuedConnection);
    return false;
  }
  page_->prepareFor(address);
  load_.begins(address);
  tellBegin();
  if (type == Type::NavigationTypeBackForward) watchForStuckPage();
  return true;
}

void PageLoader::heard(const QWebEngineLoadingInfo& info) {
  if (!host()) return;
  const PageLoad::Report report = load_.heard(info);
  if (report.isRefusal) failIfEmpty(info.url(), report.fault);
  switch (report.end) {
    case PageLoad::End::none:
      break;
    case PageLoad::End::perhaps:
      askWhetherWhole("document.readyState === 'complete'");
      break;
    case PageLoad::End::brokenOff:
      askWhetherWhole("true");
      break;
    case PageLoad::End::whole:
    case PageLoad::End::stopped:
      endLoad();
      break;
    case PageLoad::End::failed:
      failLoad(info.url(), report.fault);
      break;
  }
}

void PageLoader::processEnded(bool isShownAnew) {
  page_->renewScripts();
  if (!host()) return;
  const bool wasStuck = stuck_.hasEndedProcess();
  if (isShownAnew || (load_.wish() && (wasStuck || load_.isAwaited()))) {
    load_.awaitRestart(true);
    QMetaObject::invokeMethod(
        this,
        [this] {
          load_.awaitRestart(false);
          const auto wish = load_.wish();
          load_.forgetWish();
          if (wish) wish->ask();
        },
        Qt::QueuedConnection);
    return;
  }
  failLoad(page_->url(), faultEnded);
}

// ---- What pages say of themselves --------------------------------------------------------------

void PageLoader::pageBegins(const PageSign& page, const QString& windowName) {
  if (load_.isGone(page, programAddress(page_->url())) || !load_.pageBegins(page)) return;
  tellBegin();
  commit(page.address, windowName);
}

void PageLoader::pageIsRead(const PageSign& page) {
  if (load_.isShown(page)) host()->textCame();
}

void PageLoader::pageHasParts(const PageSign& page) {
  // Qt 6.4 reports the end of several quick loads only once, and not always the last one's.
  constexpr int patience = 300;  // milliseconds
  load_.pageHasParts(page);
  QTimer::singleShot(patience, this, [this, web = QPointer(page_), number = load_.pageNumber()] {
    if (web == page_ && load_.pageIsWhole(number)) endLoad();
  });
}

// Only the page itself knows whose end the engine has reported. Most have told already, before they
// paint all that came, and answer only then. It may be a new one that hasn't told yet that it
// begins.
void PageLoader::askWhetherWhole(const QString& condition) {
  askForSign(condition, [this](const PageSign& page) {
    if (load_.silentPageBegins(page)) {
      page_->runMissingScripts();
      commit(page.address, {});
    }
    if (!load_.isAwaited() && load_.isShown(page)) endLoad();
  });
}

// The person goes to another place in the page, or its script changes the address by itself.
void PageLoader::askWhereItIs() {
  askForSign("true", [this](const PageSign& page) {
    if (load_.pageMoves(page)) {
      load_.forgetMove();
      if (load_.isAwaited()) {
        forgetWish();
        endLoad();
      }
      if (host()) host()->movedWithin(page.address);
    } else if (page.address.startsWith("about:blank") && !load_.isAwaited() &&
               load_.pageBegins(page)) {  // all others tell of their beginning themselves
      tellBegin();
      commit(page.address, {});
      endLoad();
    }
  });
}

void PageLoader::askForSign(const QString& condition, std::function<void(const PageSign&)> take) {
  page_->runJavaScript(
      condition +
          " ? [location.href, performance.timeOrigin, "
          "Date.now() - performance.now()] : []",
      QWebEngineScript::ApplicationWorld,
      [self = QPointer(this), page = page_, take](const QVariant& answer) {
        const QVariantList sign = answer.toList();
        if (self && self->page_ == page && sign.size() == 3)
          take({programAddress(sign[0].toString()), sign[1].toDouble(), sign[2].toDouble()});
      });
}

// A server that has no page may have sent one that says so.
void PageLoader::failIfEmpty(const QUrl& address, const QString& fault) {
  page_->runJavaScript(
      "document.body?.innerHTML.trim() ? '' : location.href", QWebEngineScript::ApplicationWorld,
      [self = QPointer(this), page = page_, address, fault](const QVariant& answer) {
        if (self && self->page_ == page && !self->load_.isAwaited() &&
            QUrl(answer.toString()) == address)
          self->failLoad(address, fault);
      });
}

// ---- What the host is told ---------------------------------------------------------------------

void PageLoader::tellBegin() {
  if (host() && load_.tellBegin()) host()->loadBegan();
}

// The host waits for an end.
void PageLoader::tellNoLoad() {
  if (load_.isTold()) return;  // something else goes on loading
  tellBegin();
  endLoad();
}

void PageLoader::commit(const QString& address, const QString& windowName) {
  const bool isWanted = load_.wish().has_value();
  stuck_.end();  // what was asked so far was for the page that has gone
  if (load_.isAwaited()) {
    watchForStuckPage();
    loadIfLost();
  } else {
    forgetWish();
  }
  owner_.pageBegins(isWanted);
  tellHistory();
  if (host()) host()->committed(0, address, windowName);
}

void PageLoader::endLoad() {
  load_.end();
  if (page_) askWhereItIs();  // what was on its way may have given way to an empty page
  tellHistory();
  if (!load_.tellEnd()) return;
  if (host()) host()->progressed(100);
  if (host()) host()->loadEnded();
}

void PageLoader::failLoad(const QUrl& address, const QString& fault) {
  if (load_.expectsMove()) return endLoad();  // the person has turned back already
  forgetWish();
  load_.end();
  load_.tellEnd();
  if (host()) host()->loadFailed(programAddress(address), fault);
}

}  // namespace platform::html
