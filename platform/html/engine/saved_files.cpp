#include "platform/html/engine/saved_files.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QRegularExpression>

#include "platform/html/engine/addresses.h"
#include "platform/kernel/files/file_notes.h"
#include "platform/kernel/files/files.h"

namespace platform::html {

namespace {

// The text with each match replaced by what `change` makes of it.
QByteArray replaced(const QByteArray& text, const QRegularExpression& pattern,
                    const std::function<QByteArray(const QRegularExpressionMatch&)>& change) {
  const QString letters = QString::fromLatin1(text);  // one for each byte
  QByteArray result;
  qsizetype done = 0;
  for (auto matches = pattern.globalMatch(letters); matches.hasNext();) {
    const QRegularExpressionMatch match = matches.next();
    result += text.mid(done, match.capturedStart() - done) + change(match);
    done = match.capturedEnd();
  }
  return result + text.mid(done);
}

QByteArray encoded(const QString& name) { return QUrl::toPercentEncoding(name, "/"); }

}  // namespace

QString SavedFiles::bring(const QUrl& address) {
  const QUrl file = address.adjusted(QUrl::RemoveFragment | QUrl::RemoveQuery);
  if (const auto known = names_.find(file); known != names_.end()) return *known;
  const QString from = QString::fromStdString(hostPath(filePathOf(file)));
  if (from.isEmpty() || !QFileInfo(from).isFile() || !belongs_(file)) return {};
  QString name = file.fileName();
  for (int number = 1; names_.values().contains(name, Qt::CaseInsensitive); ++number)
    name = QString::number(number) + "_" + file.fileName();
  names_[file] = name;
  const QString to = folder_ + "/" + name;
  if (!QDir().mkpath(folder_) || !QFile::copy(from, to)) return {};
  keepNote(QFile::encodeName(to).toStdString(), forEyesNote, "yes");
  QFile copy(to);
  if (!name.endsWith(".css", Qt::CaseInsensitive) || !copy.open(QIODevice::ReadWrite)) return name;
  const QByteArray styles = bringForStyles(copy.readAll(), file, "");
  copy.resize(0);
  copy.seek(0);
  copy.write(styles);
  return name;
}

QByteArray SavedFiles::bringForStyles(const QByteArray& styles, const QUrl& base,
                                      const QString& way) {
  static const QRegularExpression reference(R"((url\(\s*["']?|@import\s+["'])([^"'()\s]+))",
                                            QRegularExpression::CaseInsensitiveOption);
  return replaced(styles, reference, [&](const QRegularExpressionMatch& match) {
    const QByteArray given = match.captured(2).toLatin1();
    const QString name = bring(base.resolved(QUrl(QString::fromUtf8(given))));
    return match.captured(1).toLatin1() + (name.isEmpty() ? given : encoded(way + name));
  });
}

QByteArray SavedFiles::bringFor(const QByteArray& text) {
  static const QRegularExpression address(
      QString("\"((?:%1|%2):/[^\"]*)\"").arg(fileScheme, letterScheme)),
      styles(R"(<style\b[^>]*>.*?</style>|\bstyle="[^"]*")",
             QRegularExpression::CaseInsensitiveOption |
                 QRegularExpression::DotMatchesEverythingOption);
  const QString way = QFileInfo(folder_).fileName() + "/";
  const QByteArray page = replaced(text, address, [&](const QRegularExpressionMatch& match) {
    const QUrl file(QString::fromUtf8(match.captured(1).toLatin1()).replace("&amp;", "&"));
    const QString name = bring(file);
    return "\"" + (name.isEmpty() ? programAddress(file).toUtf8() : encoded(way + name)) + "\"";
  });
  return replaced(page, styles, [&](const QRegularExpressionMatch& match) {
    return bringForStyles(match.captured().toLatin1(), page_, way);
  });
}

}  // namespace platform::html
