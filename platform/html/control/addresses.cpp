/*
 * Turns what people type into whole URLs, trying drive paths and shares first, then file addresses
 * with backslashes, then given schemes, and guessing http or ftp last.
 */
#include "platform/html/control/addresses.h"

#include <QRegularExpression>
#include <QUrl>

namespace platform::html {

QString fileAddress(const QString& path) {
  QString slashed = path;
  slashed.replace('\\', '/');
  while (slashed.startsWith('/')) slashed.remove(0, 1);
  return "file:///" + QString::fromLatin1(QUrl::toPercentEncoding(slashed, "/:"));
}

QString completeAddress(const QString& given) {
  const QString text = given.trimmed();
  static const QRegularExpression path(R"(^[A-Za-z]:([\\/]|$))"), share(R"(^\\\\)"),
      fileWithPath(R"(^file:/*([A-Za-z]:\\.*)$)", QRegularExpression::CaseInsensitiveOption),
      scheme(R"(^[A-Za-z][A-Za-z0-9+.-]+:(?!\d))");
  if (text.isEmpty() || text.contains(path) || text.contains(share))
    return text.isEmpty() ? "about:blank" : fileAddress(text);
  if (const auto match = fileWithPath.match(text); match.hasMatch())
    return fileAddress(match.captured(1));
  if (text.contains(scheme)) return text;
  return (text.startsWith("ftp.", Qt::CaseInsensitive) ? "ftp://" : "http://") + text;
}

}  // namespace platform::html
