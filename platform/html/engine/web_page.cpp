#include "platform/html/engine/web_page.h"

#include <QFileInfo>
#include <QJsonDocument>
#include <QPointer>
#include <QTimer>
#include <QWebEngineCertificateError>
#include <QWebEngineScriptCollection>
#include <QWebEngineSettings>

#include "platform/html/engine/addresses.h"
#include "platform/html/engine/engine_page.h"
#include "platform/html/engine/engine_profile.h"
#include "platform/html/engine/local_files.h"
#include "platform/html/engine/office_pictures.h"
#include "platform/html/web_browser.h"

namespace platform::html {

namespace {

// Empty: the words aren't ours.
QJsonArray messageIn(const QString& text) {
  const QString& secret = EngineProfile::secret();
  if (!text.startsWith(secret)) return {};
  return QJsonDocument::fromJson(text.mid(secret.size()).toUtf8()).array();
}

// A window that the program left to the user's own browser: only its address is wanted.
class OutsideWindow : public QWebEnginePage {
 public:
  OutsideWindow(QWebEngineProfile* profile, std::function<void(const QString&)> open)
      : QWebEnginePage(profile, profile), open_(std::move(open)) {}

 protected:
  bool acceptNavigationRequest(const QUrl& address, NavigationType, bool) override {
    if (address.scheme() == "about") return true;
    open_(address.toString(QUrl::FullyEncoded));
    deleteLater();
    return false;
  }

 private:
  const std::function<void(const QString&)> open_;
};

// One that nobody wants. Without any, the engine would take the opener's own.
class RefusedWindow : public QWebEnginePage {
 public:
  explicit RefusedWindow(QWebEngineProfile* profile) : QWebEnginePage(profile, profile) {
    settings()->setAttribute(QWebEngineSettings::JavascriptEnabled, false);
    QTimer::singleShot(1000, this, &QObject::deleteLater);
  }

 protected:
  bool acceptNavigationRequest(const QUrl&, NavigationType, bool) override { return false; }
};

}  // namespace

WebPage::WebPage(EngineProfile& profile, EnginePage& owner)
    : QWebEnginePage(&profile, &profile),
      store_(profile),
      owner_(&owner),
      rules_(new RequestRules(profile, this)) {
  keepRules();
  setBackgroundColor(Qt::white);
  connect(this, &QWebEnginePage::loadFinished, this, [this](bool ok) { mayBeFile_ = !ok; });
  connect(this, &QWebEnginePage::certificateError, this,
          [](QWebEngineCertificateError error) { error.rejectCertificate(); });
  connect(this, &QWebEnginePage::featurePermissionRequested, this,
          [this](const QUrl& origin, Feature feature) {
            setFeaturePermission(origin, feature, PermissionDeniedByUser);
          });
}

void WebPage::prepareFor(const QUrl& address) {
  const bool scripts =
      confinedFolder(address).isEmpty() && !(rules_->rules().control & DLCTL_NO_SCRIPTS);
  settings()->setAttribute(QWebEngineSettings::JavascriptEnabled, scripts);
  // The engine's own viewer counts as a plugin, the only one that it has.
  const bool showsDocuments = scripts && address.scheme().startsWith("http");
  settings()->setAttribute(QWebEngineSettings::PluginsEnabled, showsDocuments);
  settings()->setAttribute(QWebEngineSettings::PdfViewerEnabled, showsDocuments);
  const bool isLetter = !confinedFolder(address).isEmpty();
  settings()->setAttribute(QWebEngineSettings::AutoLoadImages,
                           (rules_->rules().control & DLCTL_DLIMAGES) != 0 &&
                               !(isLetter && hasTooManyPictures(LocalFiles::contentOf(address))));
  rules_->setPage(address);
}

// Qt 6.4 gives a new process only the scripts of the page itself.
void WebPage::renewScripts() {
  if (!scripts().isEmpty()) return;
  // A whole list of them would be forgotten.
  for (const QWebEngineScript& each : store_.scripts()->toList()) scripts().insert(each);
}

// It may also begin with a page before it has them. Those of the page's own world come too late.
void WebPage::runMissingScripts() {
  for (const QWebEngineScript& each : scripts().toList())
    if (each.worldId() == QWebEngineScript::ApplicationWorld)
      runJavaScript(each.sourceCode(), each.worldId());
}

void WebPage::leave() {
  owner_ = nullptr;
  if (waiting_ > 0) return;
  // Qt 6.4 offers a file some time after it has given up the load, and believes in the page.
  if (mayBeFile_)
    QTimer::singleShot(3000, this, &QObject::deleteLater);
  else
    deleteLater();
}

template <class Question>
auto WebPage::wait(const Question& question) {
  ++waiting_;
  auto answer = question(*owner_);
  if (--waiting_ > 0) return answer;
  if (owner_)
    QMetaObject::invokeMethod(owner_, &EnginePage::makeCalls, Qt::QueuedConnection);
  else
    deleteLater();
  return answer;
}

// Qt 6.4 forgets the rules of a page when it becomes the window that another one has opened.
void WebPage::keepRules() { setUrlRequestInterceptor(rules_); }

// Files are shown to those who ask for them or follow a link from one to the other.
bool WebPage::mayLeadTo(const QUrl& address) const {
  if (filePathOf(address).empty()) return true;
  const QUrl from = url();
  return from.isEmpty() || from.scheme() == "about"
             ? rules_->isOfThisComputer()
             : from.scheme() == resourceScheme || !filePathOf(from).empty();
}

bool WebPage::acceptNavigationRequest(const QUrl& address, NavigationType type, bool isMain) {
  if (!owner_) return false;
  // Else the desktop's browser opens what this one is about to say that it can't show.
  if (isFileServers(address)) return false;
  keepRules();
  if (!isMain || !owner_->loader().comesTo(address, type)) {
    if (address.scheme() == "qrc") return false;  // the program's own parts
    const bool isKnown = type == NavigationTypeBackForward || type == NavigationTypeReload;
    if (!isKnown && !mayLeadTo(address)) return false;
    const bool agreed =
        wait([&](EnginePage& owner) { return owner.loader().mayNavigate(address, type, isMain); });
    if (!agreed || !owner_) {
      if (isMain && owner_) owner_->loader().forgetMove();
      return false;
    }
  }
  if (isMain) owner_->loader().accept(address, type);
  return true;
}

// The engine takes a click that a script makes up, with a key held, for the person's.
QWebEnginePage* WebPage::createWindow(WebWindowType) {
  const bool isWanted = std::exchange(isTouched_, false) ||
                        settings()->testAttribute(QWebEngineSettings::JavascriptCanOpenWindows);
  if (!owner_) return nullptr;
  if (!isWanted) return new RefusedWindow(&store_);
  if (!confinedFolder(url()).isEmpty()) {
    return new OutsideWindow(&store_, [owner = QPointer(owner_)](const QString& opened) {
      if (!owner) return;
      QMetaObject::invokeMethod(
          owner, [owner, opened] { owner->followLink(QUrl(opened)); }, Qt::QueuedConnection);
    });
  }
  const NewWindow window = wait([&](EnginePage& owner) { return owner.openWindow(); });
  if (!owner_) return nullptr;
  if (window.page) return &static_cast<EnginePage*>(window.page)->takeWindowOf(*this, *owner_);
  if (!window.outside) return nullptr;
  const bool mayBeFile = mayLeadTo(QUrl("disk:/"));
  return new OutsideWindow(&store_, [=, owner = QPointer(owner_)](const QString& opened) {
    if (owner && (mayBeFile || filePathOf(QUrl(opened)).empty())) owner->opensOutside(opened);
  });
}

bool WebPage::mayShowDocument() const {
  return settings()->testAttribute(QWebEngineSettings::PdfViewerEnabled);
}

void WebPage::fetchDocument(const QString& target, std::function<void(bool)> done) {
  if (documentDone_) return done(false);  // the last one is still on its way
  documentTarget_ = target;
  documentDone_ = std::move(done);
  store_.noteAsked(url(), *this);
  download(url());
}

// What isn't accepted comes to nothing.
void WebPage::take(QWebEngineDownloadRequest& download) {
  if (documentDone_ && download.url() == url()) {
    const QFileInfo target(documentTarget_);
    download.setDownloadDirectory(target.path());
    download.setDownloadFileName(target.fileName());
    connect(&download, &QWebEngineDownloadRequest::isFinishedChanged, &download,
            [done = std::exchange(documentDone_, {}), followed = &download] {
              done(followed->state() == QWebEngineDownloadRequest::DownloadCompleted);
            });
    return download.accept();
  }
  if (!owner_) return;
  if (!download.isSavePageDownload()) {
    wait([&](EnginePage& owner) { return owner.offer(download); });
    return;
  }
  owner_->followSaving(download);
  download.accept();
}

QStringList WebPage::chooseFiles(FileSelectionMode mode, const QStringList&, const QStringList&) {
  // What is chosen for saving is emptied at once, whether or not the page may write to it.
  if (!owner_ || owner_->isOthersText() || mode == FileSelectSave) return {};
  const FileWish wish = mode == FileSelectUploadFolder   ? FileWish::folder
                        : mode == FileSelectOpenMultiple ? FileWish::several
                                                         : FileWish::one;
  return wait([&](EnginePage& owner) {
    return owner.ask([&](PageHost& host) { return host.chooseFiles(programAddress(url()), wish); });
  });
}

void WebPage::javaScriptAlert(const QUrl& origin, const QString& text) {
  if (!owner_) return;
  wait([&](EnginePage& owner) { return owner.talk(Talk::tell, origin, text, {}); });
}
bool WebPage::javaScriptConfirm(const QUrl& origin, const QString& text) {
  if (!owner_) return false;
  const TalkAnswer given =
      wait([&](EnginePage& owner) { return owner.talk(Talk::confirm, origin, text, {}); });
  if (!given.accepted && owner_ && text == leavingQuestion)
    QMetaObject::invokeMethod(&owner_->loader(), &PageLoader::stays, Qt::QueuedConnection);
  return given.accepted;
}
bool WebPage::javaScriptPrompt(const QUrl& origin, const QString& text, const QString& proposal,
                               QString* answer) {
  if (!owner_) return false;
  if (const QJsonArray question = messageIn(text); !question.isEmpty()) {
    if (question[0] == "picture")
      *answer = LocalFiles::pictureOf(url(), QUrl(question[2]["address"].toString()));
    else if (question[0] == "office")
      *answer = url().scheme() == letterScheme ? officePicture(QUrl(question[2].toString())) : "";
    else
      *answer = wait([&](EnginePage& owner) { return owner.asked(question); });
    return true;
  }
  const TalkAnswer given =
      wait([&](EnginePage& owner) { return owner.talk(Talk::ask, origin, text, proposal); });
  *answer = given.text;
  return given.accepted;
}

void WebPage::javaScriptConsoleMessage(JavaScriptConsoleMessageLevel, const QString& text, int,
                                       const QString&) {
  const QJsonArray message = messageIn(text);
  if (owner_ && !message.isEmpty()) owner_->heard(message);
}

}  // namespace platform::html
