#include "platform/html/engine/request_rules.h"

#include <QMimeDatabase>
#include <QRandomGenerator>
#include <QRegularExpression>
#include <filesystem>
#include <set>

#include "platform/html/control/text.h"
#include "platform/html/engine/addresses.h"
#include "platform/html/engine/engine_profile.h"
#include "platform/html/engine/local_files.h"
#include "platform/html/engine/saved_page.h"
#include "platform/html/engine/web_page.h"
#include "platform/html/web_browser.h"
#include "platform/internet/near_hosts.h"
#include "platform/kernel/files/file_notes.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/files/origin.h"
#include "platform/kernel/files/person_folders.h"

namespace platform::html {

namespace {

QString withoutName(const QString& path) { return path.left(path.lastIndexOf('\\') + 1); }

// In capitals, ending in a backslash.
const QString& temporaryFolder() {
  static const QString folder = [] {
    char path[MAX_PATH] = {};
    GetTempPath(MAX_PATH, path);
    return textOf(path).toUpper();
  }();
  return folder;
}

std::string realPlace(const std::string& folder) {
  std::error_code missing;
  return std::filesystem::canonical(hostPath(folder), missing);
}

// What lies in such a folder, as in My Documents, has nothing to do with each other. The person's
// own ones are also found on drive H:.
bool isShared(const QString& folder) {
  static const std::set<std::string> known = [] {
    const std::vector<std::string> ofHost = personFoldersOnHost();
    std::set<std::string> folders(ofHost.begin(), ofHost.end());
    folders.insert(realPlace("C:\\My Documents\\Downloads"));
    for (const ShellFolder& each : shellFolders()) folders.insert(realPlace(each.path));
    folders.erase("");
    return folders;
  }();
  constexpr qsizetype driveLength = 3;
  return folder.size() <= driveLength || folder == temporaryFolder() ||
         known.contains(realPlace(textOf(folder)));
}

// Somebody's own pages lie in several folders of one, and share their pictures and styles.
QString siteAround(QString folder) {
  for (;;) {
    const QString above = withoutName(folder.chopped(1));
    if (isShared(folder) || isShared(above)) return folder;
    folder = above;
  }
}

// Without steps back to a folder above.
std::string wholePath(const QUrl& address) {
  const std::string path = filePathOf(address);
  char whole[MAX_PATH * 4] = {};
  return !path.empty() && GetFullPathName(path.c_str(), sizeof whole, whole, nullptr) ? whole
                                                                                      : path;
}

// To compare. In capitals not every name is one that the disk knows.
QString plainPath(const QUrl& address) { return textOf(wholePath(address)).toUpper(); }

bool isOfWeb(const QUrl& address) { return address.scheme().startsWith("http"); }

QString kindOf(const QUrl& file) {
  return QMimeDatabase().mimeTypeForFile(file.fileName(), QMimeDatabase::MatchExtension).name();
}

// What a page can show, and how the names of such files are known: a letter that is run as a script
// would tell its words in the message of what is wrong with it.
struct ShownKind {
  QWebEngineUrlRequestInfo::ResourceType type;
  const char* kinds;  // empty: all
  bool fits(const QUrl& file) const {
    return kindOf(file).contains(QRegularExpression(QString("^(%1)").arg(kinds)));
  }
};
constexpr ShownKind shownKinds[] = {
    {QWebEngineUrlRequestInfo::ResourceTypeSubFrame, ""},
    {QWebEngineUrlRequestInfo::ResourceTypeObject, ""},
    {QWebEngineUrlRequestInfo::ResourceTypeStylesheet, "text/css"},
    {QWebEngineUrlRequestInfo::ResourceTypeScript, "(text|application)/(x-)?javascript"},
    {QWebEngineUrlRequestInfo::ResourceTypeImage, "image/"},
    {QWebEngineUrlRequestInfo::ResourceTypeFavicon, "image/"},
    {QWebEngineUrlRequestInfo::ResourceTypeFontResource,
     "font/|application/(x-)?font|.*fontobject"},
    {QWebEngineUrlRequestInfo::ResourceTypeMedia, "audio/|video/"}};

// No page knows it, so none gets a film without the detour.
const QString& detourMark() {
  static const QString mark = QString::number(QRandomGenerator::system()->generate64(), 36);
  return mark;
}

// The engine keeps from scripts what came by a detour over another site.
QUrl detourTo(const QUrl& film) {
  QUrl address = engineAddress(programAddress(film));
  address.setScheme(filmScheme);
  address.setQuery(detourMark());
  return address;
}

}  // namespace

QString confinedFolder(const QUrl& page) {
  const QString folder = withoutName(plainPath(page));
  return folder.startsWith(temporaryFolder()) ? folder : QString();
}

bool isWithin(const QUrl& address, const QString& folder) {
  const QString path = plainPath(address);
  if (folder.isEmpty()) return false;
  // Beside a page that lies directly in a shared folder begin the folders of others.
  return isShared(folder) ? withoutName(path) == folder : path.startsWith(folder);
}

void RequestRules::setPage(const QUrl& page) {
  const QString path = plainPath(page);
  files_ = {};
  files_.isPages = !path.isEmpty() || page.scheme() == resourceScheme;
  files_.isConfined = !confinedFolder(page).isEmpty();
  files_.folder = withoutName(path);
  if (path.isEmpty() || files_.isConfined) return;
  files_.savedWithIt = path.left(path.lastIndexOf('.')) + savedFilesEnd + '\\';
  files_.folder =
      isFromOutside(hostPath(wholePath(page))) ? files_.savedWithIt : siteAround(files_.folder);
}

// A page of this computer shows what belongs to it. Its scripts read nothing: to the engine each
// page is a site of its own, and what a request may be for is decided here.
bool RequestRules::isOthersFile(const QWebEngineUrlRequestInfo& request) const {
  const QUrl address = request.requestUrl();
  const auto type = request.resourceType();
  if (filePathOf(address).empty() || type == QWebEngineUrlRequestInfo::ResourceTypeMainFrame)
    return false;
  if (isOfWeb(request.firstPartyUrl()) || isOfWeb(request.initiator())) return true;
  if (files_.isConfined) return !isWithin(address, files_.folder);
  if (rules_.control & DLCTL_NO_SCRIPTS)
    return type == QWebEngineUrlRequestInfo::ResourceTypeSubFrame &&
           !isWithin(address, files_.folder);
  const auto shown = std::ranges::find(shownKinds, type, &ShownKind::type);
  if (shown == std::end(shownKinds)) return true;
  if (isWithin(address, files_.savedWithIt)) return false;
  return !isWithin(address, files_.folder) || !shown->fits(address);
}

bool RequestRules::mayShow(const QUrl& file) const {
  const auto isShown = [&](const ShownKind& each) { return *each.kinds && each.fits(file); };
  return (isWithin(file, files_.savedWithIt) || isWithin(file, files_.folder)) &&
         std::ranges::any_of(shownKinds, isShown);
}

// What was saved with the page is known to it, unless it lay on this disk before.
bool RequestRules::isForEyes(const QWebEngineUrlRequestInfo& request) const {
  const QUrl file = request.requestUrl();
  if (filePathOf(file).empty() || files_.isConfined || rules_.control & DLCTL_NO_SCRIPTS)
    return false;
  return !isWithin(file, files_.savedWithIt) || noteOf(hostPath(wholePath(file)), forEyesNote);
}

// The router, a printer or a camera at home do what whoever is there asks for. Names and other
// servers that lead to them are turned away by the engine, once it has the number.
bool RequestRules::isOrderToDevice(const QWebEngineUrlRequestInfo& request) const {
  const QUrl address = request.requestUrl();
  // Not so with sockets. Encrypted ones lead only to who can show whose server he is.
  if (files_.isPages && address.scheme() == "ws") return true;
  // The engine takes this number for a server of the web; it is this computer.
  if (address.host() == "0.0.0.0" && request.initiator().host() != address.host() &&
      request.resourceType() != QWebEngineUrlRequestInfo::ResourceTypeMainFrame)
    return true;
  const bool isLetter = files_.isConfined || rules_.control & DLCTL_NO_SCRIPTS;
  return isLetter && isOfWeb(address) &&
         isClosedToStrangers(textOf(address.host()), address.port(80));
}

bool RequestRules::isForbidden(const QWebEngineUrlRequestInfo& request) const {
  using Info = QWebEngineUrlRequestInfo;
  const QUrl address = request.requestUrl();
  if (isOthersFile(request) || isOrderToDevice(request)) return true;
  if (address.scheme() == filmScheme && address.query() != detourMark()) return true;
  if (request.resourceType() == Info::ResourceTypeImage) return !(rules_.control & DLCTL_DLIMAGES);
  if (request.resourceType() != Info::ResourceTypeMedia) return false;
  return !(rules_.control & (kindOf(address).startsWith("audio/") ? DLCTL_BGSOUNDS : DLCTL_VIDEOS));
}

void RequestRules::interceptRequest(QWebEngineUrlRequestInfo& request) {
  using Info = QWebEngineUrlRequestInfo;
  if (isForbidden(request)) return request.block(true);
  if (request.requestUrl().scheme().startsWith("chrome")) return;  // parts of its PDF viewer
  if (request.resourceType() <= Info::ResourceTypeSubFrame)
    store_.noteAsked(request.requestUrl(), static_cast<WebPage&>(*parent()));
  if (request.requestUrl().scheme() == "file")
    return request.redirect(engineAddress(request.requestUrl().toString(QUrl::FullyEncoded)));
  const bool isFilm = request.resourceType() == Info::ResourceTypeMedia;
  if (isFilm && request.requestUrl().scheme() != filmScheme && isForEyes(request))
    return request.redirect(detourTo(request.requestUrl()));
  if (!filePathOf(request.requestUrl()).empty())
    LocalFiles::letPass(request,
                        request.resourceType() == Info::ResourceTypeImage && isForEyes(request));
  if (!store_.noteFetched(request.requestUrl())) request.setHttpHeader("Cache-Control", "no-cache");
  if (!rules_.userAgent.isEmpty())
    request.setHttpHeader("User-Agent", QByteArray::fromStdString(textOf(rules_.userAgent)));
  if (request.resourceType() != Info::ResourceTypeMainFrame) return;
  posted_.reset();
  if (request.requestMethod() == "POST") posted_ = request.requestUrl();
  for (const auto& [name, value] : std::exchange(headers_, {})) request.setHttpHeader(name, value);
}

std::vector<std::pair<QByteArray, QByteArray>> headersOf(const QString& lines) {
  static const QRegularExpression lineEnd("[\r\n]+"), token("^[!#$%&'*+.^_`|~0-9A-Za-z-]+$");
  std::vector<std::pair<QByteArray, QByteArray>> headers;
  for (const QString& line : lines.split(lineEnd, Qt::SkipEmptyParts)) {
    const qsizetype colon = line.indexOf(':');
    const QString name = line.left(colon).trimmed();
    if (colon > 0 && token.match(name).hasMatch())
      headers.emplace_back(name.toLatin1(),
                           QByteArray::fromStdString(textOf(line.mid(colon + 1).trimmed())));
  }
  return headers;
}

}  // namespace platform::html
