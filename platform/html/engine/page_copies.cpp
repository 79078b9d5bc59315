/*
 * Writes a page's text, HTML, source or PDF to files. Text and PDF arrive in a callback and are
 * written there. For HTML and source the engine makes a download: its path is noted in saving_ or
 * sources_ first, and follow() finds the note by that path and completes the work when the
 * download has ended. Downloads without a note are left alone.
 */
#include "platform/html/engine/page_copies.h"

#include <QFile>
#include <QPointer>
#include <QSaveFile>

#include "platform/html/engine/addresses.h"
#include "platform/html/engine/saved_page.h"
#include "platform/html/engine/web_page.h"
#include "platform/kernel/files/files.h"
#include "platform/kernel/files/origin.h"

namespace platform::html {

void PageCopies::saveText(WebPage& page, const QString& hostPath, const Host& host) {
  page.toPlainText([hostPath, host](const QString& text) {
    QSaveFile file(hostPath);
    const QByteArray bytes = text.toUtf8();
    // QSaveFile replaces the target only in commit(), so a write that fails or falls short leaves
    // the former file as it was.
    const bool isSaved =
        file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size() && file.commit();
    if (isSaved) markAsFromOutside(hostPath.toStdString());
    if (!isSaved && host) host->notSaved(hostPath);
  });
}

void PageCopies::saveAlone(WebPage& page, const QString& hostPath) {
  const auto saved = std::make_shared<SavedPage>(hostPath);
  // Noted before save(), as follow() looks for the entry when the download appears, under exactly
  // this path.
  saving_[saved->draft()] = saved;
  page.save(saved->draft(), QWebEngineDownloadRequest::SingleHtmlSaveFormat);
}

void PageCopies::saveWithPictures(WebPage& page, const QString& hostPath,
                                  const QString& importedStyles) {
  const auto saved = std::make_shared<SavedPage>(hostPath);
  saving_[saved->draft()] = saved;
  // Only for a page that is a file itself. It may be gone when a file is asked about; the answer
  // is then no.
  if (!filePathOf(page.url()).empty())
    saved->bringFiles(page.url(), [page = QPointer(&page)](const QUrl& file) {
      return page && page->rules().mayShow(file);
    });
  saved->setImports(importedStyles);
  page.save(saved->draft(), QWebEngineDownloadRequest::CompleteHtmlSaveFormat);
}

// As the server sent it, which Qt 6.4 only tells when it saves a page.
void PageCopies::source(WebPage& page, std::function<void(const QString&)> done) {
  char folder[MAX_PATH] = {}, name[MAX_PATH] = {};
  GetTempPath(MAX_PATH, folder);
  // With 0 the function also creates the file, which keeps the name taken until follow() has read
  // and removed it. On failure the callback gets an empty text before source() returns.
  if (!GetTempFileName(folder, "SRC", 0, name)) return done({});
  const QString path = QString::fromStdString(hostPath(name));
  sources_[path] = std::move(done);
  page.save(path, QWebEngineDownloadRequest::SingleHtmlSaveFormat);
}

void PageCopies::follow(QWebEngineDownloadRequest& download, const Host& host) {
  const QString path = download.downloadDirectory() + "/" + download.downloadFileName();
  const auto whenFinished = [&](auto take) {
    QObject::connect(&download, &QWebEngineDownloadRequest::isFinishedChanged, &download, take);
  };
  // The entry leaves the map here; from now on the handler keeps the SavedPage alive.
  if (auto saved = saving_.extract(path)) {
    whenFinished([page = std::move(saved.mapped()), host, followed = &download] {
      const bool isWhole = followed->state() == QWebEngineDownloadRequest::DownloadCompleted;
      if (!page->finish(isWhole) && host) host->notSaved(page->target());
    });
    return;
  }
  auto source = sources_.extract(path);
  if (source.empty()) return;
  whenFinished([path, done = std::move(source.mapped())] {
    QFile file(path);
    file.open(QIODevice::ReadOnly);
    const QByteArray text = file.readAll();
    file.remove();
    done(QString::fromUtf8(text));
  });
}

void PageCopies::print(WebPage& page, const QString& hostPath, const QPageLayout& paper,
                       std::function<void(bool)> done) {
  page.printToPdf(
      [hostPath, done = std::move(done)](const QByteArray& document) {
        QSaveFile file(hostPath);
        // An empty document counts as a failure, and the target isn't even opened.
        done(!document.isEmpty() && file.open(QIODevice::WriteOnly) &&
             file.write(document) == document.size() && file.commit());
      },
      paper);
}

}  // namespace platform::html
