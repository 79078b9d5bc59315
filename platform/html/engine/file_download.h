// A file on its way from a page to the disk. It outlives its page. After a break it goes on, which
// looks like another download with the same number.
#pragma once

#include <QPointer>
#include <QWebEngineDownloadRequest>
#include <memory>

#include "platform/html/control/page.h"

namespace platform::html {

class FileDownload : public std::enable_shared_from_this<FileDownload> {
 public:
  static void start(QWebEngineDownloadRequest& request, const QString& target,
                    std::shared_ptr<PageHost> host);
  static bool goesOn(QWebEngineDownloadRequest& request);  // with one that was started before

  FileDownload(const QString& target, std::shared_ptr<PageHost> host);

 private:
  void follow(QWebEngineDownloadRequest& request);
  void tellBegin();
  void tell();
  bool triesAgain();
  void removeHalfFile() const;

  const std::shared_ptr<PageHost> host_;
  QPointer<QWebEngineDownloadRequest> request_;  // the newest
  DownloadNews news_;
  qint64 toldStep_ = 0;
  qint64 brokenAt_ = 0;
};

}  // namespace platform::html
