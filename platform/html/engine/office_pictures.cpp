/*
 * Turns a picture that an office program left in its temporary folder into a data: address, or
 * gives an empty string if the file's place, size or content doesn't fit.
 */
#include "platform/html/engine/office_pictures.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QMimeDatabase>
#include <QRegularExpression>

namespace platform::html {

namespace {

constexpr qint64 largestPicture = 64 << 20;

// "/tmp/lu4711abc.tmp/lu4711abd_tmp_12.png". Nobody else can guess such a name.
bool isOfOfficeProgram(const QString& file) {
  static const QRegularExpression place("^/lu[^/]+\\.tmp/[^/]+$");
  const QString temporary = QFileInfo(QDir::tempPath()).canonicalFilePath();
  // Both paths are canonical, so links and ".." are resolved already. An empty prefix would fit
  // any path, so it is ruled out first.
  return !temporary.isEmpty() && file.startsWith(temporary) &&
         place.match(file.mid(temporary.size())).hasMatch();
}

}  // namespace

QString officePicture(const QUrl& address) {
  const QString path = QFileInfo(address.toLocalFile()).canonicalFilePath();
  QFile file(path);
  if (!isOfOfficeProgram(path) || !file.open(QIODevice::ReadOnly) || file.size() > largestPicture)
    return {};
  const QByteArray data = file.readAll();
  // The content decides on the type, not the file's ending.
  const QString type = QMimeDatabase().mimeTypeForData(data).name();
  if (!type.startsWith("image/")) return {};
  return "data:" + type + ";base64," + QString::fromLatin1(data.toBase64());
}

}  // namespace platform::html
