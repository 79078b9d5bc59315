/*
 * Sets up the engine's profiles, which hold cookies, scripts, settings and files for the pages in
 * them. There is one for each cookie folder, made when first asked for, and a confined one in
 * memory for other people's text. All of them stand in one list, through which changes of text
 * size reach them and which is emptied when the toolkit ends. Before a load, whenReady() brings
 * the cookies up to date; a download is handed to the page that asked for it or was last used.
 */
#include "platform/html/engine/engine_profile.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <QCoreApplication>
#include <QFile>
#include <QRandomGenerator>
#include <QWebEngineDownloadRequest>
#include <QWebEnginePage>
#include <QWebEngineScript>
#include <QWebEngineScriptCollection>
#include <QWebEngineSettings>
#include <QWebEngineUrlRequestInfo>
#include <QWebEngineUrlRequestInterceptor>

#include "platform/html/engine/addresses.h"
#include "platform/html/engine/file_download.h"
#include "platform/html/engine/local_files.h"
#include "platform/html/engine/web_page.h"

namespace platform::html {

namespace {

// On the heap and never deleted, so that no static destructor touches profiles after the toolkit
// has gone; closeAll() empties it in time.
std::vector<std::unique_ptr<EngineProfile>>& profiles() {
  static auto& all = *new std::vector<std::unique_ptr<EngineProfile>>;
  return all;
}

// The engine ends with the toolkit, and everything that it made must have gone by then.
void closeAll() {
  // Pages must go before their profile, so those of all profiles are deleted first.
  for (const auto& profile : profiles()) qDeleteAll(profile->findChildren<QWebEnginePage*>());
  profiles().clear();
}

// The scripts carry the text of secret(), the same in each profile of this process.
QString scriptText(const QString& name) {
  QFile file(":/html/" + name);
  file.open(QIODevice::ReadOnly);
  return QString::fromUtf8(file.readAll()).replace("%SECRET%", EngineProfile::secret());
}

// Runs in each frame when its document is created, before the page's own scripts.
QWebEngineScript script(const QString& name, quint32 world) {
  QWebEngineScript made;
  made.setName(name);
  made.setSourceCode(scriptText(name));
  made.setWorldId(world);
  made.setInjectionPoint(QWebEngineScript::DocumentCreation);
  made.setRunsOnSubFrames(true);
  return made;
}

constexpr int middleSize = 2;
// Kept apart from the profiles, so that one made later starts with the size chosen earlier.
int& textSize() {
  static int level = middleSize;
  return level;
}
void applyTextSize(QWebEngineSettings& settings) {
  // The middle level, 2, gives 16 and 13. Both lists need an entry for each level that
  // setTextSize() lets through.
  constexpr int sizes[] = {11, 13, 16, 20, 24}, fixedSizes[] = {9, 11, 13, 16, 20};
  settings.setFontSize(QWebEngineSettings::DefaultFontSize, sizes[textSize()]);
  settings.setFontSize(QWebEngineSettings::DefaultFixedFontSize, fixedSizes[textSize()]);
}

}  // namespace

// Looks at requests for whole pages only; those for pictures, scripts and frames pass untouched,
// and so can't use up the agent meant for a new window.
class EngineProfile::FirstRequests : public QWebEngineUrlRequestInterceptor {
 public:
  using QWebEngineUrlRequestInterceptor::QWebEngineUrlRequestInterceptor;
  void interceptRequest(QWebEngineUrlRequestInfo& request) override {
    if (request.resourceType() != QWebEngineUrlRequestInfo::ResourceTypeMainFrame) return;
    if (!filePathOf(request.requestUrl()).empty()) LocalFiles::letPass(request);
    // Taken out as it is used: it holds for one request, and the next has the engine's own again.
    if (!agent.isEmpty()) request.setHttpHeader("User-Agent", std::exchange(agent, {}));
  }
  QByteArray agent;
};

// Must come before the window's first request. An empty text changes nothing.
void EngineProfile::expectWindow(const QString& userAgent) { first_->agent = userAgent.toLatin1(); }

// lock_ stays with the profile, so the folder is held for as long as the engine uses it. Storage
// and cache share that folder, hence one lock is enough.
EngineProfile::EngineProfile(const std::string& folder, Descriptor lock)
    : QWebEngineProfile(QString::fromStdString(folder)), lock_(std::move(lock)) {
  const QString place = QString::fromStdString(folder);
  setPersistentStoragePath(place);
  setCachePath(place);
  setPersistentCookiesPolicy(AllowPersistentCookies);
  prepare();
}

// One program at a time can use the engine's files of a folder; others keep all in memory.
EngineProfile* EngineProfile::make(std::shared_ptr<CookieStore> cookies) {
  // If the folder is there already, mkdir() fails and that doesn't matter; if it can't be made,
  // open() fails below and the profile stays in memory.
  const std::string folder = cookies->folder() + "/pages";
  ::mkdir(folder.c_str(), 0700);
  Descriptor lock(::open((folder + "/lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600));
  // LOCK_NB makes flock() fail at once, instead of waiting, when another program holds the folder.
  const bool isFree = lock && ::flock(lock.number(), LOCK_EX | LOCK_NB) == 0;
  auto index = PageIndex::current();
  if (isFree && index) FetchedPages::removeDeleted(*index, folder);
  // Both happen before the profile exists, and the reading before the unlinking, or there would be
  // nothing left to learn from.
  if (isFree) {
    // The user's own list is the one that counts.
    const std::string engineCookies = folder + "/Cookies";
    CookieMirror::learnSameSites(engineCookies, *cookies);
    ::unlink(engineCookies.c_str());
  }
  auto* const made = isFree ? new EngineProfile(folder, std::move(lock)) : new EngineProfile;
  // A profile in memory gets the mirror, too, so it shares the user's cookies. The mirror and the
  // fetched pages are children of the profile and go with it.
  made->cookies_ = new CookieMirror(*made->cookieStore(), std::move(cookies), made);
  if (index) made->fetched_ = new FetchedPages(std::move(index), made);
  return made;
}

void EngineProfile::removeDeletedPages() {
  // Only the holder of the lock may touch the folder; a profile in memory has no files there.
  if (fetched_ && lock_)
    FetchedPages::removeDeleted(fetched_->index(), persistentStoragePath().toStdString());
}

// `load` may run before this returns or later, when the engine knows the cookies. The confined
// profile has no mirror and loads at once.
void EngineProfile::whenReady(std::function<void()> load) {
  removeDeletedPages();
  if (cookies_)
    cookies_->bringNews(std::move(load));
  else
    load();
}

bool EngineProfile::noteFetched(const QUrl& address) { return !fetched_ || fetched_->add(address); }

// Lets take() find the page by the address. If two pages ask for the same one, the later counts.
// The page also becomes the last used if there is none yet.
void EngineProfile::noteAsked(const QUrl& address, WebPage& page) {
  asked_.insert(address, new QPointer<WebPage>(&page));
  if (!used_) used_ = &page;
}

void EngineProfile::noteUsed(WebPage& page) {
  used_ = &page;
  page.touched();
}

// Qt 6.4 crashes when it is asked for the page of a frame that has gone meanwhile.
void EngineProfile::take(QWebEngineDownloadRequest& download) {
  // A download that is already under way is left to FileDownload.
  if (FileDownload::goesOn(download)) return;
  const QPointer<WebPage>* const asked = asked_.object(download.url());
  // A saved page knows its own page. Others go to the page that asked for this address, else to
  // the one last touched. Without any, nobody accepts the download and the engine drops it.
  WebPage* const page = download.isSavePageDownload() ? dynamic_cast<WebPage*>(download.page())
                        : asked                       ? asked->data()
                                                      : used_.data();
  if (page) page->take(download);
}

void EngineProfile::prepare() {
  first_ = new FirstRequests(this);
  setUrlRequestInterceptor(first_);
  connect(this, &QWebEngineProfile::downloadRequested, this,
          [this](QWebEngineDownloadRequest* download) { take(*download); });
  // The first two run in a world of their own, where the page's scripts can't see their variables;
  // window_script.js shares the page's world.
  scripts()->insert(script("page_script.js", QWebEngineScript::ApplicationWorld));
  scripts()->insert(script("writing_script.js", QWebEngineScript::ApplicationWorld));
  scripts()->insert(script("window_script.js", QWebEngineScript::MainWorld));
  auto* const files = new LocalFiles(this);
  for (const QByteArray& scheme : localSchemes()) installUrlSchemeHandler(scheme, files);
  QWebEngineSettings& set = *settings();
  set.setAttribute(QWebEngineSettings::ErrorPageEnabled, false);
  set.setAttribute(QWebEngineSettings::LocalContentCanAccessFileUrls, false);
  set.setAttribute(QWebEngineSettings::LocalContentCanAccessRemoteUrls, true);
  // Else only with a click or a key, one each time.
  set.setAttribute(QWebEngineSettings::JavascriptCanOpenWindows, false);
  set.setAttribute(QWebEngineSettings::PluginsEnabled, false);
  set.setAttribute(QWebEngineSettings::FullScreenSupportEnabled, true);
  set.setAttribute(QWebEngineSettings::PdfViewerEnabled, false);
  // The keyboard is given by EnginePage::focus() alone.
  set.setAttribute(QWebEngineSettings::FocusOnNavigationEnabled, false);
  set.setAttribute(QWebEngineSettings::ScrollAnimatorEnabled, false);
  // For pages that don't name their encoding.
  set.setDefaultTextEncoding("windows-1252");
  set.setFontFamily(QWebEngineSettings::StandardFont, "Liberation Serif");
  set.setFontFamily(QWebEngineSettings::SerifFont, "Liberation Serif");
  set.setFontFamily(QWebEngineSettings::SansSerifFont, "Liberation Sans");
  set.setFontFamily(QWebEngineSettings::FixedFont, "Liberation Mono");
  applyTextSize(set);
}

// Takes ownership. The clearing is registered once, with the first profile, and runs when the
// application object goes.
EngineProfile& EngineProfile::add(EngineProfile* made) {
  static std::once_flag once;
  std::call_once(once, [] { qAddPostRoutine(closeAll); });
  profiles().emplace_back(made);
  return *made;
}

// One profile for each cookie folder, so a user's controls share it while other users in the
// process get their own. The map only points; profiles() owns.
EngineProfile& EngineProfile::shared() {
  static auto& known = *new std::map<std::string, EngineProfile*>;
  auto cookies = CookieStore::current();
  if (!cookies) return confined();
  EngineProfile*& profile = known[cookies->folder()];
  if (!profile) profile = &add(make(std::move(cookies)));
  return *profile;
}

EngineProfile& EngineProfile::confined() {
  // Made without make(): no cookie mirror, no index and no folder, so nothing in it reaches the
  // disk or the user's cookies.
  static EngineProfile& profile = add(new EngineProfile);
  return profile;
}

const QString& EngineProfile::secret() {
  // Two random numbers in base 36, then a colon, which isn't a digit there and so marks the end.
  // Made once, so scripts and their listener hold the same text.
  static const QString text = QString::number(QRandomGenerator::system()->generate64(), 36) +
                              QString::number(QRandomGenerator::system()->generate64(), 36) + ":";
  return text;
}

void EngineProfile::forgetVisitedLinks() {
  for (const auto& profile : profiles()) profile->clearAllVisitedLinks();
}

void EngineProfile::setTextSize(int level) {
  // Clamped because it picks from lists of five: 7 becomes 4, and -1 becomes 0.
  textSize() = std::clamp(level, 0, 4);
  for (const auto& profile : profiles()) applyTextSize(*profile->settings());
}

}  // namespace platform::html
