/*
 * Turns the addresses in a drag into paths on the host. A local file gives its own path, while a
 * page's address is first written into a small .url file named after the page. The test beforehand
 * looks at the addresses alone and writes nothing, so it may say yes where the list then comes out
 * empty, as when no shortcut could be written.
 */
#include "platform/windows/manager/host/dragged_data.h"

#include <QMimeData>
#include <QTextDocumentFragment>
#include <QUrl>

#include "platform/kernel/characters.h"
#include "platform/kernel/kernel.h"
#include "platform/windows/painting/host_text.h"

namespace platform {
namespace {

constexpr std::size_t longestName = 120;  // bytes

// Its bytes, whatever they stand for.
std::string fileOf(const QUrl& url) {
  // Decoded as bytes and not as text: %FF becomes the one byte FF, which a QString would lose.
  return QByteArray::fromPercentEncoding(url.path(QUrl::FullyEncoded).toLatin1()).toStdString();
}

bool isPage(const QUrl& url) {
  const QString scheme = url.scheme().toLower();
  return scheme == "http" || scheme == "https" || scheme == "ftp";
}

// What can be read of a dragged link.
QString textOfLink(const QMimeData& data) {
  return QTextDocumentFragment::fromHtml(data.html())
      .toPlainText()
      .remove(QChar::ObjectReplacementCharacter)
      .simplified();
}

// Some browsers add the page's title in a format of their own: address and title, each on a line.
QString titleOf(const QMimeData& data, const QUrl& url) {
  const QByteArray bytes = data.data("text/x-moz-url");
  const QString told = QString::fromUtf16(reinterpret_cast<const char16_t*>(bytes.constData()),
                                          bytes.size() / static_cast<qsizetype>(sizeof(char16_t)));
  // From the second line on. A drag without this format gives an empty text here, and the link's
  // own text or, last, the server's name stands in.
  QString title = told.section('\n', 1).simplified();
  if (title.isEmpty()) title = textOfLink(data);
  return title.isEmpty() ? url.host() : title;
}

std::string fileNameFor(QString title) {
  // With the blanks then drawn together, "a/b: c" becomes "a b c".
  for (QChar& letter : title)
    if (QStringLiteral("\\/:*?\"<>|").contains(letter) || letter < ' ') letter = ' ';
  const std::string name(cutToSize(programText(title.simplified()), longestName));
  return name.empty() ? "Link" : name;
}

// Nothing when there is no room.
std::string makeShortcut(const QMimeData& data, const QUrl& url) {
  char folder[MAX_PATH] = "";
  GetTempPath(sizeof folder, folder);
  const std::string start = folder + fileNameFor(titleOf(data, url));
  std::string path = start + ".url";
  // A second page of the same title becomes "Title (2).url", so a file that is there already isn't
  // overwritten.
  for (int i = 2; GetFileAttributes(path.c_str()) != INVALID_FILE_ATTRIBUTES; ++i)
    path = start + " (" + std::to_string(i) + ").url";
  const QByteArray address = url.toEncoded();
  // On failure the empty path makes takeFiles leave this address out.
  return WritePrivateProfileString("InternetShortcut", "URL", address.constData(), path.c_str())
             ? hostPath(path)
             : std::string();
}

}  // namespace

bool bringsFiles(const QMimeData& data) {
  const QList<QUrl> urls = data.urls();
  return std::any_of(urls.begin(), urls.end(),
                     [](const QUrl& url) { return url.isLocalFile() || isPage(url); });
}

std::vector<std::string> takeFiles(const QMimeData& data) {
  std::vector<std::string> paths;
  for (const QUrl& url : data.urls()) {
    std::string path;
    if (url.isLocalFile()) path = fileOf(url);
    if (isPage(url)) path = makeShortcut(data, url);
    if (!path.empty()) paths.push_back(std::move(path));
  }
  return paths;
}

}  // namespace platform
