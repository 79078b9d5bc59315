#include "platform/html/engine/saved_page.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <cstdio>

#include "platform/kernel/files/origin.h"

namespace platform::html {

SavedPage::SavedPage(const QString& target)
    : target_(target), folder_(QFileInfo(target).path() + "/Saving-XXXXXX") {}

QString SavedPage::draft() const { return folder_.filePath(QFileInfo(target_).fileName()); }

bool SavedPage::finish(bool isWhole) {
  const bool isThere = isWhole && hadRoom() && takePlace();
  folder_.remove();
  return isThere;
}

// The engine copies what it has written elsewhere, and keeps to itself that the disk was full. Then
// there is no room for more either.
bool SavedPage::hadRoom() const {
  const QByteArray more(0x10000, ' ');
  QFile page(draft());
  const qint64 size = page.size();
  const bool had =
      page.open(QIODevice::Append | QIODevice::Unbuffered) && page.write(more) == more.size();
  return page.resize(size) && had;
}

bool SavedPage::takePlace() const {
  const QDir from(folder_.path()), to(QFileInfo(target_).path());
  for (const QString& pictures : from.entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
    QDir(to.filePath(pictures)).removeRecursively();
    if (!QDir().rename(from.filePath(pictures), to.filePath(pictures))) return false;
  }
  markAsFromOutside(QFile::encodeName(draft()).toStdString());
  return std::rename(QFile::encodeName(draft()), QFile::encodeName(target_)) == 0;
}

}  // namespace platform::html
