#include "platform/html/engine/saved_page.h"

#include <QDir>
#include <QDirIterator>
#include <QFile>
#include <QFileInfo>
#include <QRegularExpression>
#include <cstdio>

#include "platform/kernel/files/file_attributes.h"
#include "platform/kernel/files/origin.h"

namespace platform::html {

namespace {

bool replace(const QString& draft, const QString& target) {
  const std::string from = QFile::encodeName(draft).toStdString(),
                    to = QFile::encodeName(target).toStdString();
  passPlace(to, from);
  return std::rename(from.c_str(), to.c_str()) == 0;
}

}  // namespace

SavedPage::SavedPage(const QString& target)
    : target_(target), folder_(QFileInfo(target).path() + "/Saving-XXXXXX") {}

QString SavedPage::draft() const { return folder_.filePath(QFileInfo(target_).fileName()); }

bool SavedPage::finish(bool isWhole) {
  const bool isThere = isWhole && complete() && hadRoom() && takePlace();
  folder_.remove();
  return isThere;
}

void SavedPage::bringFiles(const QUrl& page, SavedFiles::Belongs belongs) {
  const QString name = QFileInfo(target_).completeBaseName() + QString(savedFilesEnd).toLower();
  files_ = std::make_shared<SavedFiles>(page, folder_.filePath(name), std::move(belongs));
}

// Imported rules come before all others.
bool SavedPage::complete() const {
  if (!files_ && imports_.isEmpty()) return true;
  QFile page(draft());
  if (!page.open(QIODevice::ReadWrite)) return false;
  QByteArray text = page.readAll();
  if (files_) text = files_->bringFor(text);
  if (!imports_.isEmpty()) {
    static const QRegularExpression head("<head[^>]*>(\\s*<meta[^>]*>)*",
                                         QRegularExpression::CaseInsensitiveOption);
    const auto place = head.match(QString::fromLatin1(text));
    text.insert(std::max<qsizetype>(0, place.capturedEnd()),
                "<style>" + imports_.toUtf8() + "</style>");
  }
  page.resize(0);
  page.seek(0);
  return page.write(text) == text.size();
}

// Qt 6.4 copies what it has written elsewhere, and keeps to itself that the disk was full. Then
// there is no room for more either.
bool SavedPage::hadRoom() const {
  const QByteArray more(0x10000, ' ');
  QFile page(draft());
  const qint64 size = page.size();
  const bool had =
      page.open(QIODevice::Append | QIODevice::Unbuffered) && page.write(more) == more.size();
  return page.resize(size) && had;
}

// In the folder of the pictures may be files of the person, too: only what the page brings is
// replaced.
bool SavedPage::takePlace() const {
  const QDir from(folder_.path()), to(QFileInfo(target_).path());
  const QString page = QFileInfo(target_).fileName();
  QDirIterator files(folder_.path(), QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
  while (files.hasNext()) {
    const QString file = files.next(), place = from.relativeFilePath(file);
    if (place != page && !(to.mkpath(QFileInfo(place).path()) && replace(file, to.filePath(place))))
      return false;
  }
  markAsFromOutside(QFile::encodeName(draft()).toStdString());
  return replace(draft(), target_);
}

}  // namespace platform::html
