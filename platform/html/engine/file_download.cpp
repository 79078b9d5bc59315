#include "platform/html/engine/file_download.h"

#include <QFileInfo>
#include <map>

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
  running()[numberOf(request)] = download;
  download->follow(request);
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
  QObject::connect(&request, &QWebEngineDownloadRequest::stateChanged, &request, tellIt);
  request.accept();
}

void FileDownload::tell() {
  using State = QWebEngineDownloadRequest::DownloadState;
  if (!request_ || news_.state != DownloadNews::State::running) return;
  const State state = request_->state();
  if (state == State::DownloadCompleted) news_.state = DownloadNews::State::done;
  if (state == State::DownloadInterrupted) news_.state = DownloadNews::State::failed;
  if (state == State::DownloadCancelled) news_.state = DownloadNews::State::cancelled;
  const qint64 total = request_->totalBytes();
  const int percent = total > 0 ? static_cast<int>(request_->receivedBytes() * 100 / total) : -1;
  const bool hasEnded = news_.state != DownloadNews::State::running;
  if (std::exchange(news_.percent, percent) == percent && !hasEnded) return;
  if (hasEnded) running().erase(numberOf(*request_));
  host_->downloads(news_);
}

}  // namespace platform::html
