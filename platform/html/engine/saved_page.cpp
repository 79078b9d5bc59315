#include "platform/html/engine/saved_page.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <cstdio>

namespace platform::html {

SavedPage::SavedPage(const QString& target)
    : target_(target), folder_(QFileInfo(target).path() + "/Saving-XXXXXX") {}

QString SavedPage::draft() const { return folder_.filePath(QFileInfo(target_).fileName()); }

bool SavedPage::finish(bool isWhole) {
  const bool isThere = isWhole && takePlace();
  folder_.remove();
  return isThere;
}

bool SavedPage::takePlace() const {
  const QDir from(folder_.path()), to(QFileInfo(target_).path());
  for (const QString& pictures : from.entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
    QDir(to.filePath(pictures)).removeRecursively();
    if (!QDir().rename(from.filePath(pictures), to.filePath(pictures))) return false;
  }
  return std::rename(QFile::encodeName(draft()), QFile::encodeName(target_)) == 0;
}

}  // namespace platform::html
