#include "platform/html/engine/file_download.h"

#include <QCoreApplication>
#include <QFile>
#include <QFileInfo>
#include <QTimer>
#include <algorithm>
#include <map>

#include "platform/kernel/files/origin.h"

namespace platform::html {

namespace {

// Of each download manager of the engine.
using Number = std::pair<const QObject*, quint32>;
std::map<Number, std::shared_ptr<FileDownload>>& running() {
  static auto& downloads = *new std::map<Number, std::shared_ptr<FileDownload>>;
  return downloads;
}
Number numberOf(const QWebEngineDownloadRequest& request) {
  return {request.parent(), request.id()};
}

}  // namespace

void FileDownload::start(QWebEngineDownloadRequest& request, const QString& target,
                         std::shared_ptr<PageHost> host) {
  const auto download = std::make_shared<FileDownload>(target, std::move(host));
  download->removeHalfFile();  // of a program that was killed
  running()[numberOf(request)] = download;
  download->follow(request);
  constexpr int soon = 300;  // milliseconds: what is there by then needs no window
  QTimer::singleShot(soon, QCoreApplication::instance(), [download] { download->tellBegin(); });
}

bool FileDownload::goesOn(QWebEngineDownloadRequest& request) {
  const auto known = running().find(numberOf(request));
  if (known == running().end()) return false;
  known->second->follow(request);
  return true;
}

FileDownload::FileDownload(const QString& target, std::shared_ptr<PageHost> host)
    : host_(std::move(host)) {
  static int last = 0;
  news_.number = ++last;
  news_.file = target;
}

void FileDownload::follow(QWebEngineDownloadRequest& request) {
  request_ = &request;
  news_.cancel = [download = weak_from_this()] {
    const auto alive = download.lock();
    if (alive && alive->request_) alive->request_->cancel();
  };
  const QFileInfo file(news_.file);
  request.setDownloadDirectory(file.path());
  request.setDownloadFileName(file.fileName());
  const auto tellIt = [self = shared_from_this()] { self->tell(); };
  QObject::connect(&request, &QWebEngineDownloadRequest::receivedBytesChanged, &request, tellIt);
  QObject::connect(&request, &QWebEngineDownloadRequest::totalBytesChanged, &request, tellIt);
  QObject::connect(&request, &QWebEngineDownloadRequest::stateChanged, &request, tellIt);
  request.accept();
}

void FileDownload::tellBegin() {
  if (news_.state != DownloadNews::State::running) return;
  DownloadNews begun = news_;
  begun.state = DownloadNews::State::begun;
  host_->downloads(begun);
}

// Another connection may have taken the place of a line that was lost. The engine begins again by
// itself only where the server has closed. No further than last time: it would do so for ever.
bool FileDownload::triesAgain() {
  using Reason = QWebEngineDownloadRequest::DownloadInterruptReason;
  const Reason reason = request_->interruptReason();
  const bool isBreak = reason == Reason::NetworkFailed || reason == Reason::NetworkDisconnected;
  if (!isBreak || request_->receivedBytes() <= brokenAt_) return false;
  brokenAt_ = request_->receivedBytes();
  request_->resume();
  return true;
}

// The engine leaves what has come so far beside the target, and never looks at it again.
void FileDownload::removeHalfFile() const {
  const bool isInUse = std::ranges::any_of(
      running(), [this](const auto& each) { return each.second->news_.file == news_.file; });
  if (!isInUse) QFile::remove(news_.file + ".download");
}

void FileDownload::tell() {
  using State = QWebEngineDownloadRequest::DownloadState;
  constexpr qint64 step = 100'000;  // bytes, where nobody knows how many there will be
  if (!request_ || news_.state != DownloadNews::State::running) return;
  const State state = request_->state();
  if (state == State::DownloadInterrupted && triesAgain()) return;
  if (state == State::DownloadCompleted) news_.state = DownloadNews::State::done;
  if (state == State::DownloadInterrupted) news_.state = DownloadNews::State::failed;
  if (state == State::DownloadCancelled) news_.state = DownloadNews::State::cancelled;
  news_.isDiskFull = request_->interruptReason() ==
                     QWebEngineDownloadRequest::DownloadInterruptReason::FileNoSpace;
  const qint64 total = request_->totalBytes();
  news_.received = request_->receivedBytes();
  news_.percent = total > 0 ? static_cast<int>(news_.received * 100 / total) : -1;
  const qint64 now = total > 0 ? news_.percent : -news_.received / step;
  const bool hasEnded = news_.state != DownloadNews::State::running;
  if (std::exchange(toldStep_, now) == now && !hasEnded) return;
  if (hasEnded) running().erase(numberOf(*request_));
  if (news_.state == DownloadNews::State::failed) removeHalfFile();
  if (news_.state == DownloadNews::State::done) markAsFromOutside(news_.file.toStdString());
  host_->downloads(news_);
}

}  // namespace platform::html
