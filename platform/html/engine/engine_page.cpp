/*
 * Stands between a program's control and the page that the engine shows in it. Input and commands
 * go down to the view, the loader or the page's script; what the engine and that script report
 * goes up to the host, which also decides on links, windows, messages and files. Questions to the
 * host run through ask(), which lets the page be closed while one is open. From close() on host_
 * is null, so what comes later has to check it. Script calls and typing that arrive while the page
 * waits for an answer are kept and made afterwards in their order.
 */
#include "platform/html/engine/engine_page.h"

#include <QAuthenticator>
#include <QContextMenuEvent>
#include <QJsonObject>
#include <QPageLayout>
#include <QTimer>
#include <QWebEngineContextMenuRequest>
#include <QWebEngineDownloadRequest>
#include <QWebEngineFullScreenRequest>
#include <QWebEngineSettings>

#include "platform/html/control/text.h"
#include "platform/html/engine/addresses.h"
#include "platform/html/engine/engine_profile.h"
#include "platform/html/engine/file_download.h"
#include "platform/internet/host_names.h"
#include "platform/kernel/unicode.h"

namespace platform::html {

namespace {

using Type = QWebEnginePage::NavigationType;

// "width=300,height=200,toolbar=no": what is not named isn't wanted, once anything is.
WindowWishes wishesIn(const QString& features) {
  // "Width=300, Height=200, toolbar=no" gives 300 by 200 with both bars off. An empty text keeps
  // the defaults of WindowWishes.
  WindowWishes wishes;
  const QStringList list = features.toLower().remove(' ').split(',', Qt::SkipEmptyParts);
  if (list.isEmpty()) return wishes;
  wishes.toolBar = wishes.statusBar = false;
  for (const QString& each : list) {
    const QString name = each.section('=', 0, 0), value = each.section('=', 1);
    // A bare "toolbar" counts as yes, and so does "toolbar=1". "no" is off because toInt() makes 0
    // of whatever isn't a number.
    const bool on = value.isEmpty() || value == "yes" || value.toInt() != 0;
    if (name == "width" || name == "innerwidth") wishes.width = value.toInt();
    if (name == "height" || name == "innerheight") wishes.height = value.toInt();
    if (name == "toolbar") wishes.toolBar = on;
    if (name == "status") wishes.statusBar = on;
  }
  return wishes;
}

}  // namespace

// The view's callbacks test host_ each time, because the view lives on between close() and the
// deletion.
EnginePage::EnginePage(std::shared_ptr<PageHost> host) : host_(std::move(host)) {
  view_ = std::make_unique<PageView>(picture_, [this](const QRect& area) {
    if (host_) host_->painted(area);
  });
  view_->pointerChanged = [this](int cursor) {
    if (host_) host_->pointerChanged(cursor);
  };
  // The page's own tip is only noted here; tellTip() chooses between it and the address of the
  // link.
  view_->tipChanged = [this](const QString& tip) {
    title_ = tip;
    tellTip();
  };
  view_->dragEnded = [this] {
    if (host_) host_->dragEnded();
  };
  view_->menuWanted = [this](const QContextMenuEvent& event) {
    // The place of the menu comes from the event, all else from the engine's request, which is
    // null when there has been none.
    const auto* const request = view_->lastContextMenuRequest();
    if (!host_ || !request) return;
    MenuWish wish{event.pos(),
                  !request->selectedText().isEmpty(),
                  request->isContentEditable(),
                  programAddress(request->linkUrl()),
                  {}};
    // For sound, film or plain text the picture's address stays empty.
    if (request->mediaType() == QWebEngineContextMenuRequest::MediaTypeImage)
      wish.picture = programAddress(request->mediaUrl());
    host_->wantsMenu(wish);
  };
}

// Members go in the reverse order of their declaration, so loader_, title_ and tip_ would be gone
// before the view whose callbacks use them. Hence the view goes first.
EnginePage::~EnginePage() { view_.reset(); }

// May be called by the host in the middle of a question. Then questions_ isn't 0, and the last
// ask() to return deletes the page instead, so no method further up the stack loses its object.
void EnginePage::close() {
  host_.reset();
  view_->hide();
  if (web()) web()->triggerAction(QWebEnginePage::Stop);
  if (questions_ == 0) deleteLater();
}

// ---- The engine's page -------------------------------------------------------------------------

void EnginePage::showPage(WebPage& page) {
  // The signals are connected before the view gets the page. The numbers of frames belonged to the
  // page before and mean nothing in this one.
  watch(page);
  view_->setPage(&page);
  frames_.clear();
}

void EnginePage::watch(WebPage& page) {
  connect(&page, &QWebEnginePage::titleChanged, this, [this](const QString& title) {
    if (host_) host_->titled(programAddress(title));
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
  // The host says whether it shows the page anew; a closed one counts as no. The calls are
  // forgotten before the loader hears of the end, or calls made while it reacts would be lost with
  // the old ones.
  connect(&page, &QWebEnginePage::renderProcessTerminated, this, [this] {
    const bool isShownAnew = host_ && host_->processEnded();
    calls_.forget();
    loader_.processEnded(isShownAnew);
  });
  connect(&page, &QWebEnginePage::fullScreenRequested, this,
          [this](QWebEngineFullScreenRequest request) {
            // Each change starts anew with a page that hasn't heard of it: "whole" in heard() sets
            // knowsScreen_, and an Escape waiting from the last time no longer counts.
            request.accept();
            fillsScreen_ = request.toggleOn();
            knowsScreen_ = leavesSoon_ = false;
            if (host_) host_->fillsScreen(fillsScreen_);
          });
  connect(&page, &QWebEnginePage::printRequested, this, [this] {
    if (host_ && manners_.mayAsk()) host_->wantsPrinting();
  });
  // Serves sites and proxies alike. An "é" sent as the two bytes C3 A9 arrives as two letters;
  // toLatin1() makes them those two bytes again, and cleanUtf8() reads them as UTF-8.
  const auto fill = [this](QAuthenticator* authenticator, const QString& server) {
    // Qt 6.4 reads each byte of it as a letter.
    const std::string realm = cleanUtf8(authenticator->realm().toLatin1().toStdString());
    const auto given = signIn(server, QString::fromStdString(realm));
    // A null authenticator tells the engine to give the sign-in up, so the page gets the server's
    // refusal.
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

// Told by the profile, not by the address: what is in the confined one counts as a mail's.
// EngineProfile::shared() gives that same profile when there is no cookie store. Without a page
// the answer is false.
bool EnginePage::isOthersText() const {
  return web() && &web()->store() == &EngineProfile::confined();
}

// ---- Loading -----------------------------------------------------------------------------------

void EnginePage::setRules(const LoadRules& rules) { loader_.setRules(rules); }

// Scripts and addresses of other programs bring no new page. The loader is told so, as no
// beginning of a page will follow.
void EnginePage::load(const PageRequest& request) {
  const QUrl address = engineAddress(request.address);
  if (address.scheme() == "javascript") {
    // The 11 letters of "javascript:" are cut off, so "javascript:a%20b" runs "a b". The program's
    // own text is used here, not the one QUrl has taken apart.
    if (web()) web()->runJavaScript(QUrl::fromPercentEncoding(request.address.mid(11).toUtf8()));
    return loader_.tellNoLoad();
  }
  if (isOtherPrograms(address)) {
    opensOutside(request.address);
    return loader_.tellNoLoad();
  }
  manners_.leaving();
  loader_.load(request);
}

void EnginePage::stop() { loader_.stop(); }
void EnginePage::reload() { loader_.reload(); }
void EnginePage::goBack() { loader_.goBack(); }
void EnginePage::goForward() { loader_.goForward(); }

void EnginePage::edit(const QString& html, const QString& base) {
  QUrl folder = engineAddress(base.isEmpty() ? "file:///C:/" : base);
  QString text = html;
  if (folder.scheme() != fileScheme) {
    text.prepend("<base data-quorvanta href=\"" + base.toHtmlEscaped() + "\">");
    folder = engineAddress("file:///C:/");
  }
  loader_.edit(text, folder);
}

void EnginePage::loadFrame(int frame, const QString& address) {
  // Nothing is done with the answer: what comes of it is told by the frame's own messages, "begin"
  // and "done".
  call(frame, "go", {engineAddress(address).toString(QUrl::FullyEncoded)}, [](const auto&) {});
}
void EnginePage::openTarget(const QString& address, const QString& target) {
  // The call below needs a page to run in.
  if (!web()) loader_.usePageFor(engineAddress(address));
  // The answer may come when the page has gone, so a QPointer is kept.
  const auto let = [page = QPointer(web())](bool open) {
    if (page) page->settings()->setAttribute(QWebEngineSettings::JavascriptCanOpenWindows, open);
  };
  // EngineProfile keeps this off. It goes off again with the answer, which call() also gives, at
  // once, when the page has no process.
  let(true);  // the program wants it, not the page
  call(0, "open", {engineAddress(address).toString(QUrl::FullyEncoded), target},
       [let](const auto&) { let(false); });
}

// Frame 0 is the page itself. Links are added only where the frame's path is known. If the page
// has been closed, ask() answers with a default NavigationAnswer.
NavigationAnswer EnginePage::mayNavigate(const QUrl& address, Type type, bool isMain) {
  Navigation navigation;
  navigation.frame = isMain ? 0 : frames_.frameFor(address, type);
  navigation.address = programAddress(address);
  navigation.isClicked = type == Type::NavigationTypeLinkClicked;
  navigation.target = frames_.takeTarget();
  if (const auto path = frames_.pathOf(navigation.frame)) navigation.links = frames_.linksAt(*path);
  return ask([&](PageHost& host) { return host.mayNavigate(navigation); });
}

// In a mail only a click may lead to another program; elsewhere a page may try by itself. Either
// way Manners has the last word. What the program itself loads doesn't come through here: load()
// calls opensOutside() directly.
void EnginePage::leadsOutside(const QUrl& address, bool isClicked) {
  const bool isAsked = isClicked || !isOthersText();
  if (isAsked && manners_.mayOpenProgram()) opensOutside(programAddress(address));
}

// Frames and calls of the page before are dropped. The profile turns FocusOnNavigationEnabled off,
// so the engine doesn't give the new page the keyboard; it is passed on again here if the control
// has it.
void EnginePage::pageBegins(bool isWanted) {
  frames_.clear();
  manners_.pageBegins(isWanted);
  calls_.forget();
  if (isOthersText()) dropSilentStyles(2000);
  if (hasFocus_) focus(true);
}

// Asks the page's script again as long as it answers true. With the 2000 of pageBegins() and the
// answers true, true, false it runs after about 2000, 2300 and 2600 milliseconds. No answer ends
// it, and so does another page number, or the rounds for an old page would go on in the next.
void EnginePage::dropSilentStyles(int patience) {
  QTimer::singleShot(patience, this, [this, page = loader_.pageNumber()] {
    if (page != loader_.pageNumber()) return;
    call(0, "dropSilentStyles", {}, [this](const std::optional<QJsonValue>& mayFollow) {
      if (mayFollow && mayFollow->toBool()) dropSilentStyles(300);
    });
  });
}

// The text of a mail's link says what its sender likes, and so does its title.
void EnginePage::tellTip() {
  constexpr int longest = 100;  // letters
  // In a mail the link's address is told instead of the title, except for file: links and where no
  // link is under the mouse.
  const bool isTold = isOthersText() && QUrl(link_).scheme() != "file" && !link_.isEmpty();
  const QString link = textOf(briefAddress(textOf(link_)));
  // A link of 130 letters is told as its first 100 and "…"; one of exactly 100 stays whole.
  const QString tip = isTold ? link.left(longest) + (link.size() > longest ? "…" : "") : title_;
  // The host hears only of changes, though the link and the title arrive separately and each calls
  // this.
  if (host_ && std::exchange(tip_, tip) != tip) host_->tipChanged(tip);
}

// ---- Windows -----------------------------------------------------------------------------------

NewWindow EnginePage::openWindow() {
  // The wishes came just before, with the "opening" message in heard(). They are taken out, or a
  // later window without any would get the size of this one.
  const WindowWishes wishes = std::exchange(wishes_, {});
  return ask([&](PageHost& host) { return host.openWindow(wishes); });
}

// Manners sees each message before the host does. One that is unwanted gets a default answer, as
// if it had been shown and turned down.
TalkAnswer EnginePage::talk(Talk kind, const QUrl& origin, const QString& text,
                            const QString& proposal) {
  // A frame may have no site of its own. Without a word it would speak for the page around it.
  const bool isAdrift = origin.host().isEmpty() && web()->url().scheme().startsWith("http");
  // In an http page a frame without a host is named "data:". A file: page has no host either, but
  // keeps its address.
  const QString from = isAdrift ? "data:" : programAddress(origin);
  const auto messages = manners_.nextMessage();
  if (messages == Manners::Messages::unwanted) return {};
  if (messages == Manners::Messages::tooMany) {
    const QString question = "This page keeps showing messages. Do you want to see more of them?";
    const TalkAnswer more =
        ask([&](PageHost& host) { return host.talk(Talk::warn, from, question, {}); });
    // A no also drops the message that led to the question; after a yes that message is shown
    // below.
    manners_.answerTooMany(more.accepted);
    if (!more.accepted) return {};
  }
  return ask([&](PageHost& host) { return host.talk(kind, from, text, proposal); });
}

// Nothing is returned for a mail, for a page that has asked too much, for a closed one, and when
// the person declines. watch() makes a null authenticator of all these.
std::optional<SignIn> EnginePage::signIn(const QString& server, const QString& realm) {
  // A mail's picture may ask for one only to learn a password.
  if (isOthersText() || !manners_.mayAsk()) return std::nullopt;
  auto given = ask([&](PageHost& host) { return host.signIn(server, realm); });
  if (given) manners_.accepted();
  return given;
}

// Says whether the download was started. In a mail it must be the address that download() noted in
// wantedFile_; elsewhere Manners alone decides before the host is asked.
bool EnginePage::offer(QWebEngineDownloadRequest& download) {
  // A frame of a mail may show a file. Only the person saves something out of one.
  if ((isOthersText() && download.url() != wantedFile_) || !manners_.mayAsk()) return false;
  // The question may stay open for long. The engine may drop the download meanwhile, and close()
  // may empty host_; so one is watched and the other held.
  const QPointer<QWebEngineDownloadRequest> alive(&download);
  const std::shared_ptr<PageHost> host = host_;
  const QString target = ask([&](PageHost& asked) {
    return asked.chooseTarget(programAddress(download.url()), download.suggestedFileName());
  });
  // manners_ is still there even if the page was closed during the question, because ask() deletes
  // only later, from the event loop.
  if (!target.isEmpty()) manners_.accepted();
  if (!alive || target.isEmpty()) return false;
  FileDownload::start(download, target, host);
  return true;
}

// The new window starts with the manners of the page that opened it, or a page could begin afresh
// with each window.
QWebEnginePage& EnginePage::takeWindowOf(const WebPage& opener, const EnginePage& owner) {
  manners_.inherit(owner.manners_);
  return loader_.takeWindowOf(opener);
}

// Asks the host as for a click, then loads in this same control. host_ is tested again because the
// host may close the page while it answers. load() also sorts out scripts and addresses of other
// programs.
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

void EnginePage::began(const QString& path, const QJsonObject& about) {
  // An empty path is the page itself, which is the loader's affair. For a frame the host hears of
  // it only if PageFrames gives it a number.
  const QString address = programAddress(about["address"].toString());
  const QString name = about["name"].toString();
  if (path.isEmpty())
    return loader_.pageBegins({address, about["birth"].toDouble(), about["start"].toDouble()},
                              name);
  loader_.tellHistory();  // the way back leads through frames, too
  const auto frame = frames_.begins(path, address);
  if (frame && host_) host_->committed(*frame, address, name);
}

// The loader gets only the time of the page's birth here, not its address. Frames are told to the
// host by number, as in began().
void EnginePage::done(const QString& path, const QJsonObject& about) {
  if (path.isEmpty()) return loader_.pageHasParts({{}, about["birth"].toDouble()});
  const auto frame = frames_.completes(path);
  if (frame && host_) host_->frameCompleted(*frame, programAddress(about["address"].toString()));
}

// A message is an array of its kind, the path of its frame and an object with the rest. Unknown
// kinds are passed over. A closed page hears nothing, which lets the branches below use host_
// without a test.
void EnginePage::heard(const QJsonArray& message) {
  const QString what = message[0].toString(), path = message[1].toString();
  const QJsonObject about = message[2].toObject();
  if (!host_) return;
  if (what == "begin") {
    began(path, about);
  } else if (what == "read") {
    // Frames send this too, but only the page's own counts.
    if (path.isEmpty()) loader_.pageIsRead({{}, about["birth"].toDouble()});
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
    // If Escape came before this, leavesSoon_ is set and the page leaves the full screen now.
    knowsScreen_ = true;
    if (leavesSoon_) leaveScreen();
  }
}

// The script's question before a navigation: "go" lets it happen, an empty text doesn't. The
// target noted in PageFrames is taken and dropped, so that it isn't joined to a later navigation
// in mayNavigate().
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

// While the page waits for an answer, the whole call is put off with copies of its arguments. The
// frame's path is looked up only when it is really made, so a frame that has gone by then gets
// std::nullopt. `done` may run before this returns.
void EnginePage::call(int frame, const QString& function, const QJsonArray& arguments,
                      std::function<void(std::optional<QJsonValue>)> done) {
  if (web() && web()->isWaiting()) {
    calls_.postpone([=, this] { call(frame, function, arguments, done); });
    return;
  }
  const auto path = frames_.pathOf(frame);
  // Without a process nobody would answer.
  if (!web() || !path || web()->renderProcessPid() == 0) return done(std::nullopt);
  calls_.make(*web(), *path, function, arguments, std::move(done));
}

// ---- The person --------------------------------------------------------------------------------

void EnginePage::resize(const QSize& size) { view_->resize(size.expandedTo({1, 1})); }

void EnginePage::show(bool visible) { view_->setVisible(visible); }

void EnginePage::mouse(const PageMouse& mouse) {
  // Noted before the view has the press, so that whatever the page does in answer already counts
  // as wanted by the person.
  if (mouse.kind == PageMouse::Kind::press) touched();
  view_->mouse(mouse);
}

// The profile remembers this page as the one last used, and gives it downloads that no page is
// known to have asked for.
void EnginePage::touched() {
  manners_.touched();
  if (web()) web()->store().noteUsed(*web());
}

// While a page waits for an answer, the engine drops what is typed.
bool EnginePage::postpones(const std::function<void()>& typing) {
  const bool isWaiting = web() && web()->isWaiting();
  // Also true after the wait, as long as older input is kept: with "a" and "b" typed during a
  // message and "c" just after it, "c" must queue behind them.
  if (!isWaiting && !calls_.arePostponed()) return false;
  calls_.postpone(typing);
  // Queued, so that the kept input is made from the event loop and not inside this key's own
  // handling.
  if (!isWaiting) QMetaObject::invokeMethod(this, &EnginePage::makeCalls, Qt::QueuedConnection);
  return true;
}

void EnginePage::key(const PageKey& key) {
  // The key is copied, as the caller's may be gone when it is made.
  if (postpones([this, key] { this->key(key); })) return;
  // The Enter that closed a message is let go over the page.
  if (key.down && !key.repeated) touched();
  // The page doesn't get this Escape.
  if (fillsScreen_ && key.down && key.key == Qt::Key_Escape) return leaveScreen();
  // The engine enlarges a page by Ctrl and the wheel, and leaves the way back to the program.
  const bool isNull = key.key == Qt::Key_0 && key.modifiers.testFlag(Qt::ControlModifier) &&
                      !key.modifiers.testFlag(Qt::AltModifier);
  // Only the press is kept from the page; the release goes on to the view.
  if (isNull && key.down && web()) return web()->setZoomFactor(1);
  view_->key(key);
}

void EnginePage::drag(QEvent& event) {
  // Nothing can be dropped on a mail.
  if (web() && !isOthersText()) view_->drag(event);
}

// A page that leaves before it has heard that it is there could never fill the screen again.
void EnginePage::leaveScreen() {
  constexpr int patience = 500;  // milliseconds
  // Leaves at once if the page has sent "whole". Otherwise heard() does it when that comes, or the
  // timer after 500 milliseconds if it never does.
  if (knowsScreen_) return web()->triggerAction(QWebEnginePage::ExitFullScreen);
  // A second Escape during the wait starts no second timer.
  if (std::exchange(leavesSoon_, true)) return;
  QTimer::singleShot(patience, this, [this, page = web()] {
    // Another page, or a change of the full screen that has come meanwhile and cleared
    // leavesSoon_, leaves nothing to do.
    if (page == web() && leavesSoon_) page->triggerAction(QWebEnginePage::ExitFullScreen);
  });
}

void EnginePage::type(const QString& text) {
  if (postpones([this, text] { type(text); })) return;
  view_->type(text);
}

void EnginePage::focus(bool has) {
  // Kept for pageBegins(), which passes it on to a new page, and for command(), which borrows the
  // keyboard.
  hasFocus_ = has;
  view_->focus(has);
}

QVariant EnginePage::typing(Qt::InputMethodQuery question) const { return view_->typing(question); }

// ---- Commands ----------------------------------------------------------------------------------

// Qt 6.4 knows only the page that has the keyboard.
void EnginePage::command(PageCommand command) {
  // The number of a PageCommand is the place in this list, so both must keep the same order, and a
  // new command needs an entry here.
  constexpr QWebEnginePage::WebAction actions[] = {
      QWebEnginePage::Cut,  QWebEnginePage::Copy, QWebEnginePage::Paste,
      QWebEnginePage::Undo, QWebEnginePage::Redo, QWebEnginePage::SelectAll};
  if (!web()) return;
  // The keyboard is lent to the page for the action and taken back, so the control ends as it was.
  const bool had = hasFocus_;
  if (!had) focus(true);
  web()->triggerAction(actions[static_cast<int>(command)]);
  if (!had) focus(false);
}

void EnginePage::setTextSize(int level) { EngineProfile::setTextSize(level); }
void EnginePage::forgetVisitedLinks() { EngineProfile::forgetVisitedLinks(); }

// Saving with pictures first asks the script for the imported styles, so it goes on later, and
// only if the page is still there. Without an answer it saves with an empty text for them.
void EnginePage::save(const QString& hostPath, SaveAs kind) {
  if (!web()) return;
  if (kind == SaveAs::text) return PageCopies::saveText(*web(), hostPath, host_);
  if (kind == SaveAs::page) return copies_.saveAlone(*web(), hostPath);
  call(0, "importedStyles", {}, [this, hostPath, page = QPointer(web())](const auto& styles) {
    if (page) copies_.saveWithPictures(*page, hostPath, styles ? styles->toString() : QString());
  });
}

void EnginePage::download(const QString& address) {
  if (!web()) return;
  // Both notes must be there before the engine starts: the profile finds this page by the address,
  // and offer() lets the file through in a mail only if it is the wanted one.
  const QUrl file = wantedFile_ = engineAddress(address);
  web()->store().noteAsked(file, *web());
  web()->download(file);
}

void EnginePage::source(std::function<void(const QString&)> done) {
  if (!web()) return done({});
  copies_.source(*web(), std::move(done));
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
  // Three steps, each after the answer to the one before: fit the page, learn its kind, print.
  // Without a process both calls answer at once with nothing.
  call(0, "fitToPaper", {widest}, [=, this, page = QPointer(web())](const auto&) {
    // The engine would print its viewer of documents with all buttons.
    call(0, "kind", {}, [=, this](const auto& kind) {
      // `page` was taken before the first call. If it has gone or another is shown, the wrong one
      // would be printed, so the caller is told false.
      if (!page || page != web()) return done(false);
      const bool isDocument = kind && kind->toString() == "application/pdf";
      // The document itself is fetched into the file, and the paper chosen above plays no part.
      if (isDocument && page->mayShowDocument()) return page->fetchDocument(hostPath, done);
      PageCopies::print(*page, hostPath, paper, done);
    });
  });
}

}  // namespace platform::html
