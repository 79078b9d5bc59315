/*
 * Translates addresses between the form that programs use and the engine's own schemes, and sorts
 * them by who can deal with them. engineAddress leads in, both forms of programAddress lead back
 * out, and filePathOf goes on to a Windows path. The functions keep no state beyond a constant set
 * of schemes.
 */
#include "platform/html/engine/addresses.h"

#include <QSet>

#include "platform/html/control/text.h"

namespace platform::html {

namespace {

// "C:/a%20b.htm" behind any number of slashes.
QString withoutSlashes(const QString& text) {
  qsizetype start = 0;
  while (start < text.size() && (text[start] == '/' || text[start] == '\\')) ++start;
  return text.mid(start);
}

}  // namespace

bool isDriveScheme(const QString& scheme) {
  // Other alphabets' letters are ruled out, since drives have only A to Z.
  return scheme.size() == 1 && scheme[0].isLetter() && scheme[0] < QChar(0x80);
}

QUrl engineAddress(const QString& address) {
  if (address.startsWith("file:", Qt::CaseInsensitive)) {
    QString path = withoutSlashes(address.mid(5));
    return QUrl(QString(fileScheme) + ":/" + path.replace('\\', '/'));
  }
  if (address.startsWith("res:", Qt::CaseInsensitive))
    return QUrl(QString(resourceScheme) + ":/" + withoutSlashes(address.mid(4)));
  return QUrl(address);
}

QString programAddress(const QString& address) {
  const qsizetype colon = address.indexOf(':');
  const QString scheme = address.left(colon);
  if (scheme == fileScheme || scheme == letterScheme)
    return "file:///" + withoutSlashes(address.mid(colon + 1));
  if (scheme == resourceScheme) return "res://" + withoutSlashes(address.mid(colon + 1));
  const QString rest = address.mid(colon + 1);
  // A drive's letter must be followed by a slash of some kind, so a title like "C: notes" is
  // returned unchanged.
  const bool isPath =
      rest.startsWith('/') || rest.startsWith('\\') || rest.startsWith("%5C", Qt::CaseInsensitive);
  if (colon < 0 || !isPath || !isDriveScheme(scheme)) return address;  // titles come here too
  QString path = address;
  path.replace("%5C", "/", Qt::CaseInsensitive).replace('\\', '/');
  path[0] = path[0].toUpper();
  return "file:///" + path;
}

QString programAddress(const QUrl& address) {
  // Encoded text can hold a backslash as %5C, which the other form therefore looks for.
  return programAddress(address.toString(QUrl::FullyEncoded));
}

QUrl asLetter(QUrl address) {
  // Only the scheme of files changes; other addresses come back as they were.
  if (address.scheme() == fileScheme) address.setScheme(letterScheme);
  return address;
}

bool isOtherPrograms(const QUrl& address) {
  // FTP and Gopher have no other program: whoever browses the web is registered for them too.
  static const QSet<QString> own{"http",        "https",        "about",      "javascript", "data",
                                 "blob",        "qrc",          "chrome",     fileScheme,   "file",
                                 "view-source", "filesystem",   "ws",         "wss",        "ftp",
                                 "gopher",      resourceScheme, letterScheme, filmScheme};
  const QString scheme = address.scheme();
  // An address without a scheme is relative and belongs to the page. One with "mailto" is in
  // neither group and gives true.
  return !scheme.isEmpty() && !own.contains(scheme) && !isDriveScheme(scheme);
}

bool isFileServers(const QUrl& address) {
  return address.scheme() == "ftp" || address.scheme() == "gopher";
}

std::string filePathOf(const QUrl& address) {
  const QString scheme = address.scheme();
  QString path = address.path(QUrl::FullyDecoded);
  // QUrl takes the drive for the scheme and lowers its case: "C:/TEMP/P.GIF" has scheme "c" and
  // path "/TEMP/P.GIF", so the letter is put back in front.
  if (isDriveScheme(scheme))
    path = scheme.toUpper() + ":" + path;
  else if (scheme == fileScheme || scheme == letterScheme || scheme == filmScheme ||
           scheme == "file")
    path = withoutSlashes(path);
  else
    return {};
  return textOf(path.replace('/', '\\'));
}

}  // namespace platform::html
