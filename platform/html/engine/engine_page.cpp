#include "platform/html/engine/engine_page.h"

#include <QAuthenticator>
#include <QContextMenuEvent>
#include <QJsonObject>
#include <QPageLayout>
#include <QTimer>
#include <QWebEngineContextMenuRequest>
#include <QWebEngineDownloadRequest>
#include <QWebEngineFullScreenRequest>
#include <QWebEngineHttpRequest>
#include <QWebEngineLoadingInfo>
#include <QWebEngineScript>
#include <QWebEngineSettings>

#include "platform/html/control/text.h"
#include "platform/html/engine/addresses.h"
#include "platform/html/engine/engine_profile.h"
#include "platform/html/engine/file_download.h"
#include "platform/html/engine/local_files.h"
#include "platform/html/engine/own_pages.h"
#include "platform/html/web_browser.h"
#include "platform/internet/host_names.h"
#include "platform/kernel/unicode.h"

namespace platform::html {

namespace {

using Type = QWebEnginePage::NavigationType;

// "width=300,height=200,toolbar=no": what is not named isn't wanted, once anything is.
WindowWishes wishesIn(const QString& features) {
  WindowWishes wishes;
  const QStringList list = features.toLower().remove(' ').split(',', Qt::SkipEmptyParts);
  if (list.isEmpty()) return wishes;
  wishes.toolBar = wishes.statusBar = false;
  for (const QString& each : list) {
    const QString name = each.section('=', 0, 0), value = each.section('=', 1);
    const bool on = value.isEmpty() || value == "yes" || value.toInt() != 0;
    if (name == "width" || name == "innerwidth") wishes.width = value.toInt();
    if (name == "height" || name == "innerheight") wishes.height = value.toInt();
    if (name == "toolbar") wishes.toolBar = on;
    if (name == "status") wishes.statusBar = on;
  }
  return wishes;
}

}  // namespace

EnginePage::EnginePage(std::shared_ptr<PageHost> host) : host_(std::move(host)) {
  view_ = std::make_unique<PageView>(picture_, [this](const QRect& area) {
    if (host_) host_->painted(area);
  });
  view_->pointerChanged = [this](int cursor) {
    if (host_) host_->pointerChanged(cursor);
  };
  view_->tipChanged = [this](const QString& tip) {
    title_ = tip;
    tellTip();
  };
  view_->dragEnded = [this] {
    if (host_) host_->dragEnded();
  };
  view_->menuWanted = [this](const QContextMenuEvent& event) {
    const auto* const request = view_->lastContextMenuRequest();
    if (!host_ || !request) return;
    MenuWish wish{event.pos(),
                  !request->selectedText().isEmpty(),
                  request->isContentEditable(),
                  programAddress(request->linkUrl()),
                  {}};
    if (request->mediaType() == QWebEngineContextMenuRequest::MediaTypeImage)
      wish.picture = programAddress(request->mediaUrl());
    host_->wantsMenu(wish);
  };
}

EnginePage::~EnginePage() {
  view_.reset();
  if (web_) web_->leave();
}

void EnginePage::close() {
  host_.reset();
  view_->hide();
  if (web_) web_->triggerAction(QWebEnginePage::Stop);
  if (questions_ == 0) deleteLater();
}

// ---- Loading -----------------------------------------------------------------------------------

void EnginePage::useStore(EngineProfile& store) {
  if (web_ && &web_->store() == &store) return;
  WebPage* const old = std::exchange(web_, new WebPage(store, *this));
  if (old) {
    disconnect(old, nullptr, this, nullptr);
    web_->rules().set(old->rules().rules());
  }
  web_->rules().set(rules_);
  watch(*web_);
  view_->setPage(web_);
  if (old) old->leave();
  load_.leaveEngine();
  frames_.clear();
}

void EnginePage::watch(WebPage& page) {
  connect(&page, &QWebEnginePage::loadingChanged, this, &EnginePage::loadingChanged);
  connect(&page, &QWebEnginePage::loadProgress, this, [this](int percent) {
    if (host_ && load_.isRunning()) host_->progressed(percent);
  });
  connect(&page, &QWebEnginePage::titleChanged, this, [this](const QString& title) {
    if (host_) host_->titled(programAddress(title));
  });
  connect(&page, &QWebEnginePage::urlChanged, this, [this] {
    // To a place in the page that shows the engine goes without a load.
    if (!load_.isAwaited() || !load_.isAtEngine()) askWhereItIs();
    tellHistory();
  });
  connect(&page, &QWebEnginePage::linkHovered, this, [this](const QString& address) {
    QUrl target(address);
    if (!target.host().isEmpty()) target.setUserInfo({});  // "http://your.bank@evil.org"
    link_ = programAddress(target);
    if (host_) host_->pointsAt(link_);
    tellTip();
  });
  connect(&page, &QWebEnginePage::windowCloseRequested, this, [this] {
    if (host_) host_->wantsClosing();
  });
  connect(&page, &QWebEnginePage::renderProcessTerminated, this, &EnginePage::processEnded);
  connect(&page, &QWebEnginePage::fullScreenRequested, this,
          [this](QWebEngineFullScreenRequest request) {
            request.accept();
            fillsScreen_ = request.toggleOn();
            knowsScreen_ = leavesSoon_ = false;
            if (host_) host_->fillsScreen(fillsScreen_);
          });
  connect(&page, &QWebEnginePage::printRequested, this, [this] {
    if (host_ && manners_.mayAsk()) host_->wantsPrinting();
  });
  const auto fill = [this](QAuthenticator* authenticator, const QString& server) {
    // Qt 6.4 reads each byte of it as a letter.
    const std::string realm = cleanUtf8(authenticator->realm().toLatin1().toStdString());
    const auto given = signIn(server, QString::fromStdString(realm));
    if (!given) {
      *authenticator = QAuthenticator();
      return;
    }
    authenticator->setUser(given->user);
    authenticator->setPassword(given->password);
  };
  connect(&page, &QWebEnginePage::authenticationRequired, this,
          [fill](const QUrl& address, QAuthenticator* authenticator) {
            fill(authenticator, address.host());
          });
  connect(&page, &QWebEnginePage::proxyAuthenticationRequired, this,
          [fill](const QUrl&, QAuthenticator* authenticator, const QString& proxy) {
            fill(authenticator, proxy);
          });
}

void EnginePage::setRules(const LoadRules& rules) {
  rules_ = rules;
  if (web_) web_->rules().set(rules);
}

// What may run no scripts never shares a page with what may: a change in between would let the old
// one's run.
EngineProfile& EnginePage::storeFor(const QUrl& address) const {
  return isLetter(address) ? EngineProfile::confined() : EngineProfile::shared();
}
bool EnginePage::isLetter(const QUrl& address) const {
  return !confinedFolder(address).isEmpty() || (rules_.control & DLCTL_NO_SCRIPTS) != 0;
}

bool EnginePage::isOthersText() const {
  return web_ && &web_->store() == &EngineProfile::confined();
}

void EnginePage::load(const PageRequest& request) {
  const QUrl known = engineAddress(request.address),
             address = isLetter(known) ? asLetter(known) : known;
  if (address.scheme() == "javascript") {
    if (web_) web_->runJavaScript(QUrl::fromPercentEncoding(request.address.mid(11).toUtf8()));
    return tellNoLoad();
  }
  if (isOtherPrograms(address)) {
    opensOutside(request.address);
    return tellNoLoad();
  }
  manners_.leaving();
  useStore(storeFor(address));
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
    useStore(storeFor(address));
    web_->rules().setHeaders(headers);
    begin(address);
    web_->store().whenReady([self = QPointer(this), wanted, wish = load_.wishNumber()] {
      if (!self || self->load_.wishNumber() != wish) return;
      self->load_.handOver();
      self->web_->load(wanted);
    });
  };
  load_.want({ask, !request.postData});
  ask();
}

// Qt 6.4 sometimes forgets a load that it was asked for just before the page of the former one
// began, and doesn't say so. One that was only slow comes twice then; the second one counts.
void EnginePage::loadIfLost(int silentTurns) {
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
bool EnginePage::isOnItsWay() const {
  if (web_->isWaiting() || !load_.isHandedOver()) return true;
  if (const auto& way = load_.wish()->way) return web_->history()->currentItemIndex() == way->place;
  return web_->requestedUrl() == load_.address() && web_->isLoading();
}

void EnginePage::processEnded() {
  const bool isShownAnew = host_ && host_->processEnded();
  calls_.forget();
  web_->renewScripts();
  if (!host_) return;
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
  failLoad(web_->url(), faultEnded);
}

void EnginePage::begin(const QUrl& address) {
  load_.expect(address);
  web_->prepareFor(address);
  load_.begins(address);
  tellBegin();
  watchForStuckPage();
}

void EnginePage::watchForStuckPage() {
  if (load_.wish() && load_.wish()->mayComeTwice)
    stuck_.begin(*web_);
  else
    stuck_.end();
}

void EnginePage::edit(const QString& html, const QString& base) {
  QUrl folder = engineAddress(base.isEmpty() ? "file:///C:/" : base);
  QString text = html;
  if (folder.scheme() != fileScheme) {
    text.prepend("<base data-quorvanta href=\"" + base.toHtmlEscaped() + "\">");
    folder = engineAddress("file:///C:/");
  }
  folder = asLetter(folder);
  rules_.control |= DLCTL_NO_SCRIPTS;
  LoadRules rules = rules_;
  if (hasTooManyPictures(html.toUtf8())) rules.control &= ~DLCTL_DLIMAGES;
  useStore(EngineProfile::confined());
  web_->rules().set(rules);
  forgetWish();
  begin(folder);
  web_->load(LocalFiles::offer(text, folder));
}

void EnginePage::loadFrame(int frame, const QString& address) {
  call(frame, "go", {engineAddress(address).toString(QUrl::FullyEncoded)}, [](const auto&) {});
}
void EnginePage::openTarget(const QString& address, const QString& target) {
  if (!web_) useStore(storeFor(engineAddress(address)));
  const auto let = [page = QPointer(web_)](bool open) {
    if (page) page->settings()->setAttribute(QWebEngineSettings::JavascriptCanOpenWindows, open);
  };
  let(true);  // the program wants it, not the page
  call(0, "open", {engineAddress(address).toString(QUrl::FullyEncoded), target},
       [let](const auto&) { let(false); });
}

void EnginePage::forgetWish() {
  load_.forgetWish();
  stuck_.end();
}
void EnginePage::stop() {
  forgetWish();
  if (web_) web_->triggerAction(QWebEnginePage::Stop);
  endLoad();
}
// The engine says nothing more of the load that would have come.
void EnginePage::stays() {
  if (load_.isAwaited()) stop();
}
void EnginePage::reload() {
  if (!web_) return;
  const bool wasPosted = web_->rules().hasPosted(web_->url());
  if (wasPosted && !maySendAgain()) {
    tellBegin();
    return endLoad();
  }
  const auto ask = [this] {
    begin(web_->url());
    load_.handOver();
    web_->triggerAction(QWebEnginePage::Reload);
  };
  load_.want({ask, !wasPosted});
  ask();
}
// An order would be made twice.
bool EnginePage::maySendAgain() {
  const QString question =
      "This page is the answer to what you have sent. To refresh it, the same must be sent again, "
      "and an order would be made twice.\n\nDo you want to send it again?";
  return ask([&](PageHost& host) { return host.talk(Talk::warn, {}, question, {}); }).accepted;
}
void EnginePage::goBack() {
  if (const auto before = web_ ? pageBefore() : std::nullopt) goTo(*before);
}
void EnginePage::goForward() {
  if (web_ && web_->history()->canGoForward()) goTo(web_->history()->currentItemIndex() + 1);
}
void EnginePage::goTo(int place) {
  const PageLoad::Way way{place, web_->history()->itemAt(place).url()};
  const auto askAgain = [this, way] {
    load_.forgetMove();
    // A new page takes the place of all that followed the one before it.
    const bool isCut = web_->history()->itemAt(way.place).url() != way.address;
    if (isCut && web_->renderProcessPid() == 0) return failLoad(web_->url(), faultEnded);
    if (isCut) return endLoad();
    begin(way.address);
    load_.handOver();
    web_->history()->goToItem(web_->history()->itemAt(way.place));
  };
  load_.want({askAgain, true, way});
  load_.expectMove();
  load_.handOver();
  web_->history()->goToItem(web_->history()->itemAt(place));
  stuck_.begin(*web_);
}
// The last one that was really there: a load that failed would only fail again.
std::optional<int> EnginePage::pageBefore() const {
  const QString ownPages = "res://";
  const QWebEngineHistory& history = *web_->history();
  QString following = programAddress(web_->url());
  for (int place = history.currentItemIndex() - 1; place >= 0; --place) {
    const QString address = programAddress(history.itemAt(place).url());
    const bool hasFailed = following.startsWith(ownPages) && following.section('#', 1) == address;
    if (!address.startsWith(ownPages) && !hasFailed) return place;
    if (!hasFailed) following = address;
  }
  return std::nullopt;
}

bool EnginePage::mayNavigate(const QUrl& address, Type type, bool isMain) {
  // A server sends the request on to another address; the program has agreed to the first.
  if (type == Type::NavigationTypeRedirect && isMain && load_.isAwaited()) return true;
  Navigation navigation;
  navigation.frame = isMain ? 0 : frames_.frameFor(address, type);
  navigation.address = programAddress(address);
  navigation.isClicked = type == Type::NavigationTypeLinkClicked;
  navigation.target = frames_.takeTarget();
  if (const auto path = frames_.pathOf(navigation.frame)) navigation.links = frames_.linksAt(*path);

  const NavigationAnswer answer = ask([&](PageHost& host) { return host.mayNavigate(navigation); });
  if (!host_) return false;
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
    const bool isAsked = navigation.isClicked || !isOthersText();
    if (isAsked && manners_.mayOpenProgram()) opensOutside(navigation.address);
    if (load_.pageNumber() == 0) endLoad();  // a new window that was for nothing else
    return false;
  }
  setRules(answer.rules);
  web_->store().whenReady([] {});
  if (!isMain) return true;
  const QString folder = confinedFolder(web_->url());
  if (!folder.isEmpty() && !filePathOf(address).empty() && !isWithin(address, folder)) {
    load_.refuse(address);
    return false;
  }
  if (&storeFor(address) != &web_->store()) {
    load_.refuse(address);
    QMetaObject::invokeMethod(
        this,
        [this, navigation] {
          load({navigation.address, {}, {}});
        },
        Qt::QueuedConnection);
    return false;
  }
  web_->prepareFor(address);
  load_.begins(address);
  tellBegin();
  if (type == Type::NavigationTypeBackForward) watchForStuckPage();
  return true;
}

void EnginePage::loadingChanged(const QWebEngineLoadingInfo& info) {
  if (!host_) return;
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

// A server that has no page may have sent one that says so.
void EnginePage::failIfEmpty(const QUrl& address, const QString& fault) {
  web_->runJavaScript("document.body?.innerHTML.trim() ? '' : location.href",
                      QWebEngineScript::ApplicationWorld,
                      [self = QPointer(this), page = web_, address, fault](const QVariant& answer) {
                        if (self && self->web_ == page && !self->load_.isAwaited() &&
                            QUrl(answer.toString()) == address)
                          self->failLoad(address, fault);
                      });
}

// Only the page itself knows whose end the engine has reported. Most have told already, before they
// paint all that came, and answer only then. It may be a new one that hasn't told yet that it
// begins.
void EnginePage::askWhetherWhole(const QString& condition) {
  askForSign(condition, [this](const PageSign& page) {
    if (load_.silentPageBegins(page)) commit(page.address, {});
    if (!load_.isAwaited() && load_.isShown(page)) endLoad();
  });
}

// The person goes to another place in the page, or its script changes the address by itself.
void EnginePage::askWhereItIs() {
  askForSign("true", [this](const PageSign& page) {
    if (load_.pageMoves(page)) {
      load_.forgetMove();
      if (load_.isAwaited()) {
        forgetWish();
        endLoad();
      }
      if (host_) host_->movedWithin(page.address);
    } else if (page.address.startsWith("about:blank") && !load_.isAwaited() &&
               load_.pageBegins(page)) {  // all others tell of their beginning themselves
      tellBegin();
      commit(page.address, {});
      endLoad();
    }
  });
}

void EnginePage::askForSign(const QString& condition, std::function<void(const PageSign&)> take) {
  web_->runJavaScript(
      condition +
          " ? [location.href, performance.timeOrigin, "
          "Date.now() - performance.now()] : []",
      QWebEngineScript::ApplicationWorld,
      [self = QPointer(this), page = web_, take](const QVariant& answer) {
        const QVariantList sign = answer.toList();
        if (self && self->web_ == page && sign.size() == 3)
          take({programAddress(sign[0].toString()), sign[1].toDouble(), sign[2].toDouble()});
      });
}

// The text of a mail's link says what its sender likes, and so does its title.
void EnginePage::tellTip() {
  constexpr int longest = 100;  // letters
  const bool isTold = isOthersText() && QUrl(link_).scheme() != "file" && !link_.isEmpty();
  const QString link = textOf(briefAddress(textOf(link_)));
  const QString tip = isTold ? link.left(longest) + (link.size() > longest ? "…" : "") : title_;
  if (host_ && std::exchange(tip_, tip) != tip) host_->tipChanged(tip);
}

void EnginePage::tellBegin() {
  if (host_ && load_.tellBegin()) host_->loadBegan();
}

// The host waits for an end.
void EnginePage::tellNoLoad() {
  if (load_.isTold()) return;  // something else goes on loading
  tellBegin();
  endLoad();
}

void EnginePage::endLoad() {
  load_.end();
  if (web_) askWhereItIs();  // what was on its way may have given way to an empty page
  tellHistory();
  if (!load_.tellEnd()) return;
  if (host_) host_->progressed(100);
  if (host_) host_->loadEnded();
}

void EnginePage::failLoad(const QUrl& address, const QString& fault) {
  if (load_.expectsMove()) return endLoad();  // the person has turned back already
  forgetWish();
  load_.end();
  load_.tellEnd();
  if (host_) host_->loadFailed(programAddress(address), fault);
}

void EnginePage::tellHistory() {
  if (host_ && web_)
    host_->historyChanged(pageBefore().has_value(), web_->history()->canGoForward());
}

// ---- Windows -----------------------------------------------------------------------------------

NewWindow EnginePage::openWindow() {
  const WindowWishes wishes = std::exchange(wishes_, {});
  return ask([&](PageHost& host) { return host.openWindow(wishes); });
}

TalkAnswer EnginePage::talk(Talk kind, const QUrl& origin, const QString& text,
                            const QString& proposal) {
  // A frame may have no site of its own. Without a word it would speak for the page around it.
  const bool isAdrift = origin.host().isEmpty() && web_->url().scheme().startsWith("http");
  const QString from = isAdrift ? "data:" : programAddress(origin);
  const auto messages = manners_.nextMessage();
  if (messages == Manners::Messages::unwanted) return {};
  if (messages == Manners::Messages::tooMany) {
    const QString question = "This page keeps showing messages. Do you want to see more of them?";
    const TalkAnswer more =
        ask([&](PageHost& host) { return host.talk(Talk::warn, from, question, {}); });
    manners_.answerTooMany(more.accepted);
    if (!more.accepted) return {};
  }
  return ask([&](PageHost& host) { return host.talk(kind, from, text, proposal); });
}

std::optional<SignIn> EnginePage::signIn(const QString& server, const QString& realm) {
  // A mail's picture may ask for one only to learn a password.
  if (isOthersText() || !manners_.mayAsk()) return std::nullopt;
  auto given = ask([&](PageHost& host) { return host.signIn(server, realm); });
  if (given) manners_.accepted();
  return given;
}

bool EnginePage::offer(QWebEngineDownloadRequest& download) {
  // A frame of a mail may show a file. Only the person saves something out of one.
  if ((isOthersText() && download.url() != wantedFile_) || !manners_.mayAsk()) return false;
  const QPointer<QWebEngineDownloadRequest> alive(&download);
  const std::shared_ptr<PageHost> host = host_;
  const QString target = ask([&](PageHost& asked) {
    return asked.chooseTarget(programAddress(download.url()), download.suggestedFileName());
  });
  if (!target.isEmpty()) manners_.accepted();
  if (!alive || target.isEmpty()) return false;
  FileDownload::start(download, target, host);
  return true;
}

QWebEnginePage& EnginePage::takeWindowOf(const WebPage& opener, const EnginePage& owner) {
  useStore(opener.store());
  web_->rules().shareFilesOf(opener.rules());
  manners_.inherit(owner.manners_);
  // Qt 6.4 crashes over a new page when its opener only writes into it.
  web_->runJavaScript("0");
  opener.store().expectWindow(rules_.userAgent);
  load_.begins(QUrl());
  tellBegin();
  QMetaObject::invokeMethod(web_, &WebPage::keepRules, Qt::QueuedConnection);
  return *web_;
}

void EnginePage::followLink(const QUrl& address) {
  if (!host_) return;
  Navigation navigation;
  navigation.address = programAddress(address);
  navigation.isClicked = true;
  const NavigationAnswer answer = ask([&](PageHost& host) { return host.mayNavigate(navigation); });
  if (answer.go && host_) load({navigation.address, {}, {}});
}

void EnginePage::opensOutside(const QString& address) {
  if (host_) host_->opensOutside(programAddress(address));
}

// ---- Frames ------------------------------------------------------------------------------------

void EnginePage::commit(const QString& address, const QString& name) {
  frames_.clear();
  manners_.pageBegins(load_.wish().has_value());
  stuck_.end();  // what was asked so far was for the page that has gone
  if (load_.isAwaited()) {
    watchForStuckPage();
    loadIfLost();
  } else {
    forgetWish();
  }
  calls_.forget();
  if (isOthersText()) dropSilentStyles(2000);
  if (hasFocus_) focus(true);
  tellHistory();
  if (host_) host_->committed(0, address, name);
}

void EnginePage::dropSilentStyles(int patience) {
  QTimer::singleShot(patience, this, [this, page = load_.pageNumber()] {
    if (page != load_.pageNumber()) return;
    call(0, "dropSilentStyles", {}, [this](const std::optional<QJsonValue>& mayFollow) {
      if (mayFollow && mayFollow->toBool()) dropSilentStyles(300);
    });
  });
}

void EnginePage::began(const QString& path, const QJsonObject& about) {
  const QString address = programAddress(about["address"].toString());
  const QString name = about["name"].toString();
  if (path.isEmpty()) {
    const PageSign page{address, about["birth"].toDouble(), about["start"].toDouble()};
    if (load_.isGone(page, programAddress(web_->url())) || !load_.pageBegins(page)) return;
    tellBegin();
    commit(address, name);
    return;
  }
  tellHistory();  // the way back leads through frames, too
  const auto frame = frames_.begins(path, address);
  if (frame && host_) host_->committed(*frame, address, name);
}

void EnginePage::done(const QString& path, const QJsonObject& about) {
  // Qt 6.4 reports the end of several quick loads only once, and not always the last one's.
  constexpr int patience = 300;  // milliseconds
  if (path.isEmpty()) {
    load_.pageHasParts({{}, about["birth"].toDouble()});
    QTimer::singleShot(patience, this, [this, web = QPointer(web_), page = load_.pageNumber()] {
      if (web == web_ && load_.pageIsWhole(page)) endLoad();
    });
  }
  const auto frame = path.isEmpty() ? std::nullopt : frames_.completes(path);
  if (frame && host_) host_->frameCompleted(*frame, programAddress(about["address"].toString()));
}

void EnginePage::heard(const QJsonArray& message) {
  const QString what = message[0].toString(), path = message[1].toString();
  const QJsonObject about = message[2].toObject();
  if (!host_) return;
  if (what == "begin") {
    began(path, about);
  } else if (what == "read") {
    if (path.isEmpty() && load_.isShown({{}, about["birth"].toDouble()})) host_->textCame();
  } else if (what == "done") {
    done(path, about);
  } else if (what == "leaving") {
    frames_.leaves(path, about);
  } else if (what == "opening") {
    wishes_ = wishesIn(about["features"].toString());
  } else if (what == "selection") {
    host_->selectionChanged({about["text"].toBool(), about["editable"].toBool()});
  } else if (what == "caret") {
    host_->caretMoved(about);
  } else if (what == "edited") {
    host_->edited();
  } else if (what == "back") {
    host_->wantsBack();
  } else if (what == "whole") {
    knowsScreen_ = true;
    if (leavesSoon_) leaveScreen();
  }
}

QString EnginePage::asked(const QJsonArray& question) {
  const QString path = question[1].toString();
  Navigation navigation;
  navigation.frame = frames_.numberAt(path);
  navigation.address = question[2]["address"].toString();
  navigation.links = frames_.linksAt(path);
  frames_.takeTarget();
  const auto answer = ask([&](PageHost& host) { return host.mayNavigate(navigation); });
  return answer.go ? "go" : "";
}

void EnginePage::makeCalls() { calls_.makePostponed(); }

void EnginePage::call(int frame, const QString& function, const QJsonArray& arguments,
                      std::function<void(std::optional<QJsonValue>)> done) {
  if (web_ && web_->isWaiting()) {
    calls_.postpone([=, this] { call(frame, function, arguments, done); });
    return;
  }
  const auto path = frames_.pathOf(frame);
  // Without a process nobody would answer.
  if (!web_ || !path || web_->renderProcessPid() == 0) return done(std::nullopt);
  calls_.make(*web_, *path, function, arguments, std::move(done));
}

// ---- The person --------------------------------------------------------------------------------

void EnginePage::resize(const QSize& size) { view_->resize(size.expandedTo({1, 1})); }

void EnginePage::show(bool visible) { view_->setVisible(visible); }

void EnginePage::mouse(const PageMouse& mouse) {
  if (mouse.kind == PageMouse::Kind::press) touched();
  view_->mouse(mouse);
}

void EnginePage::touched() {
  manners_.touched();
  if (web_) web_->store().noteUsed(*web_);
}

// While a page waits for an answer, the engine drops what is typed.
bool EnginePage::postpones(const std::function<void()>& typing) {
  const bool isWaiting = web_ && web_->isWaiting();
  if (!isWaiting && !calls_.arePostponed()) return false;
  calls_.postpone(typing);
  if (!isWaiting) QMetaObject::invokeMethod(this, &EnginePage::makeCalls, Qt::QueuedConnection);
  return true;
}

void EnginePage::key(const PageKey& key) {
  if (postpones([this, key] { this->key(key); })) return;
  // The Enter that closed a message is let go over the page.
  if (key.down && !key.repeated) touched();
  if (fillsScreen_ && key.down && key.key == Qt::Key_Escape) return leaveScreen();
  // The engine enlarges a page by Ctrl and the wheel, and leaves the way back to the program.
  const bool isNull = key.key == Qt::Key_0 && key.modifiers.testFlag(Qt::ControlModifier) &&
                      !key.modifiers.testFlag(Qt::AltModifier);
  if (isNull && key.down && web_) return web_->setZoomFactor(1);
  view_->key(key);
}

void EnginePage::drag(QEvent& event) {
  if (web_ && !isOthersText()) view_->drag(event);
}

// A page that leaves before it has heard that it is there could never fill the screen again.
void EnginePage::leaveScreen() {
  constexpr int patience = 500;  // milliseconds
  if (knowsScreen_) return web_->triggerAction(QWebEnginePage::ExitFullScreen);
  if (std::exchange(leavesSoon_, true)) return;
  QTimer::singleShot(patience, this, [this, page = web_] {
    if (page == web_ && leavesSoon_) page->triggerAction(QWebEnginePage::ExitFullScreen);
  });
}

void EnginePage::type(const QString& text) {
  if (postpones([this, text] { type(text); })) return;
  view_->type(text);
}

void EnginePage::focus(bool has) {
  hasFocus_ = has;
  view_->focus(has);
}

QVariant EnginePage::typing(Qt::InputMethodQuery question) const { return view_->typing(question); }

// ---- Commands ----------------------------------------------------------------------------------

// Qt 6.4 knows only the page that has the keyboard.
void EnginePage::command(PageCommand command) {
  constexpr QWebEnginePage::WebAction actions[] = {
      QWebEnginePage::Cut,  QWebEnginePage::Copy, QWebEnginePage::Paste,
      QWebEnginePage::Undo, QWebEnginePage::Redo, QWebEnginePage::SelectAll};
  if (!web_) return;
  const bool had = hasFocus_;
  if (!had) focus(true);
  web_->triggerAction(actions[static_cast<int>(command)]);
  if (!had) focus(false);
}

void EnginePage::setTextSize(int level) { EngineProfile::setTextSize(level); }
void EnginePage::forgetVisitedLinks() { EngineProfile::forgetVisitedLinks(); }

void EnginePage::save(const QString& hostPath, SaveAs kind) {
  if (!web_) return;
  if (kind == SaveAs::text) return PageCopies::saveText(*web_, hostPath, host_);
  if (kind == SaveAs::page) return copies_.saveAlone(*web_, hostPath);
  call(0, "importedStyles", {}, [this, hostPath, page = QPointer(web_)](const auto& styles) {
    if (page) copies_.saveWithPictures(*page, hostPath, styles ? styles->toString() : QString());
  });
}

void EnginePage::download(const QString& address) {
  if (!web_) return;
  const QUrl file = wantedFile_ = engineAddress(address);
  web_->store().noteAsked(file, *web_);
  web_->download(file);
}

void EnginePage::source(std::function<void(const QString&)> done) {
  if (!web_) return done({});
  copies_.source(*web_, std::move(done));
}

void EnginePage::followSaving(QWebEngineDownloadRequest& download) {
  copies_.follow(download, host_);
}

void EnginePage::print(const QString& hostPath, bool landscape, bool letter,
                       std::function<void(bool)> done) {
  constexpr double margin = 15;  // millimetres
  const QPageLayout paper(QPageSize(letter ? QPageSize::Letter : QPageSize::A4),
                          landscape ? QPageLayout::Landscape : QPageLayout::Portrait,
                          QMarginsF(margin, margin, margin, margin), QPageLayout::Millimeter);
  // The engine makes a wide page smaller, down to two of its pixels for a point, and cuts the rest.
  const int widest = 2 * static_cast<int>(paper.paintRect(QPageLayout::Point).width());
  call(0, "fitToPaper", {widest}, [=, this, page = QPointer(web_)](const auto&) {
    // The engine would print its viewer of documents with all buttons.
    call(0, "kind", {}, [=, this](const auto& kind) {
      if (!page || page != web_) return done(false);
      const bool isDocument = kind && kind->toString() == "application/pdf";
      if (isDocument && page->mayShowDocument()) return page->fetchDocument(hostPath, done);
      PageCopies::print(*page, hostPath, paper, done);
    });
  });
}

}  // namespace platform::html
