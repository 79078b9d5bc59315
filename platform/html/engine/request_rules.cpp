#include "platform/html/engine/request_rules.h"

#include <QMimeDatabase>
#include <QRegularExpression>
#include <QSet>
#include <filesystem>
#include <set>

#include "platform/html/control/text.h"
#include "platform/html/engine/addresses.h"
#include "platform/html/engine/engine_profile.h"
#include "platform/html/engine/saved_page.h"
#include "platform/html/engine/web_page.h"
#include "platform/html/web_browser.h"
#include "platform/kernel/files/files.h"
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
  folder_ = readable_ = withoutName(path);
  isConfined_ = !confinedFolder(page).isEmpty();
  if (path.isEmpty() || isConfined_) return;
  const QString savedWithIt = path.left(path.lastIndexOf('.')) + savedFilesEnd + '\\';
  const bool isSaved = isFromWeb(hostPath(wholePath(page)));
  if (isSaved || isShared(folder_)) readable_ = savedWithIt;
  folder_ = isSaved ? savedWithIt : siteAround(folder_);
}

// An empty page that another one has opened is that one's to write.
void RequestRules::shareFilesOf(const RequestRules& opener) {
  folder_ = opener.folder_;
  readable_ = opener.readable_;
  isConfined_ = opener.isConfined_;
}

// To the engine all files are of one site, so a script could read any that it is sent, and tell
// others of it.
bool RequestRules::isOthersFile(const QWebEngineUrlRequestInfo& request) const {
  using Info = QWebEngineUrlRequestInfo;
  static const QSet<Info::ResourceType> shown{
      Info::ResourceTypeSubFrame, Info::ResourceTypeStylesheet,   Info::ResourceTypeScript,
      Info::ResourceTypeImage,    Info::ResourceTypeFontResource, Info::ResourceTypeMedia,
      Info::ResourceTypeFavicon};
  const QUrl address = request.requestUrl();
  const auto type = request.resourceType();
  if (filePathOf(address).empty()) return false;
  if (isConfined_) return !isWithin(address, folder_);
  if (type == Info::ResourceTypeMainFrame) return false;
  if (rules_.control & DLCTL_NO_SCRIPTS)
    return type == Info::ResourceTypeSubFrame && !isWithin(address, folder_);
  return !isWithin(address, readable_) && !(shown.contains(type) && isWithin(address, folder_));
}

bool RequestRules::isForbidden(const QWebEngineUrlRequestInfo& request) const {
  using Info = QWebEngineUrlRequestInfo;
  const QUrl address = request.requestUrl();
  if (isOthersFile(request)) return true;
  if (request.resourceType() == Info::ResourceTypeImage) return !(rules_.control & DLCTL_DLIMAGES);
  if (request.resourceType() != Info::ResourceTypeMedia) return false;
  const bool isSound = QMimeDatabase()
                           .mimeTypeForFile(address.fileName(), QMimeDatabase::MatchExtension)
                           .name()
                           .startsWith("audio/");
  return !(rules_.control & (isSound ? DLCTL_BGSOUNDS : DLCTL_VIDEOS));
}

void RequestRules::interceptRequest(QWebEngineUrlRequestInfo& request) {
  using Info = QWebEngineUrlRequestInfo;
  if (isForbidden(request)) return request.block(true);
  if (request.resourceType() <= Info::ResourceTypeSubFrame)
    store_.noteAsked(request.requestUrl(), static_cast<WebPage&>(*parent()));
  if (request.requestUrl().scheme() == "file")
    return request.redirect(engineAddress(request.requestUrl().toString(QUrl::FullyEncoded)));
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
