#include "platform/html/engine/request_rules.h"

#include <QMimeDatabase>
#include <QRegularExpression>

#include "platform/html/control/text.h"
#include "platform/html/engine/addresses.h"
#include "platform/html/engine/engine_profile.h"
#include "platform/html/web_browser.h"
#include "platform/kernel/files/files.h"

namespace platform::html {

namespace {

QString withoutName(const QString& path) { return path.left(path.lastIndexOf('\\') + 1); }

// In capitals, ending in a backslash.
const QString& temporaryFolder() {
  static const QString folder = [] {
    char path[MAX_PATH] = {};
    GetTempPath(MAX_PATH, path);
    return fromAnsi(path).toUpper();
  }();
  return folder;
}

// Without steps back to a folder above.
QString plainPath(const QUrl& address) {
  QString path = fromAnsi(filePathOf(address)).toUpper();
  char whole[MAX_PATH * 4] = {};
  if (!path.isEmpty() && GetFullPathName(toAnsi(path).c_str(), sizeof whole, whole, nullptr))
    path = fromAnsi(whole).toUpper();
  return path;
}

}  // namespace

QString folderOf(const QUrl& page) { return withoutName(plainPath(page)); }

QString confinedFolder(const QUrl& page) {
  const QString folder = folderOf(page);
  return folder.startsWith(temporaryFolder()) ? folder : QString();
}

bool isWithin(const QUrl& address, const QString& folder) {
  const QString path = plainPath(address);
  // Beside a page that lies directly in the temporary folder begin the folders of others.
  return folder == temporaryFolder() ? withoutName(path) == folder : path.startsWith(folder);
}

bool RequestRules::isForbidden(const QWebEngineUrlRequestInfo& request) const {
  using Info = QWebEngineUrlRequestInfo;
  const QUrl address = request.requestUrl();
  // To the engine all files are of one site, so a script could read any that it gets into a frame.
  const bool isOwnMatter = isConfined_ || request.resourceType() == Info::ResourceTypeSubFrame;
  if (isOwnMatter && !folder_.isEmpty() && !filePathOf(address).empty() &&
      !isWithin(address, folder_))
    return true;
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
  if (request.requestUrl().scheme() == "file")
    return request.redirect(engineAddress(request.requestUrl().toString(QUrl::FullyEncoded)));
  if (!store_.noteFetched(request.requestUrl())) request.setHttpHeader("Cache-Control", "no-cache");
  if (!rules_.userAgent.isEmpty())
    request.setHttpHeader("User-Agent", QByteArray::fromStdString(toAnsi(rules_.userAgent)));
  if (request.resourceType() != Info::ResourceTypeMainFrame) return;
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
                           QByteArray::fromStdString(toAnsi(line.mid(colon + 1).trimmed())));
  }
  return headers;
}

}  // namespace platform::html
