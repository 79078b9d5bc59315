// What is made of a page outside it: files, its source, a document for the printer.
#pragma once

#include <QPageLayout>
#include <QWebEngineDownloadRequest>
#include <functional>
#include <map>
#include <memory>

#include "platform/html/control/page.h"

namespace platform::html {

class SavedPage;
class WebPage;

class PageCopies {
 public:
  using Host = std::shared_ptr<PageHost>;  // hears what couldn't be saved; null: nobody does

  static void saveText(WebPage& page, const QString& hostPath, const Host& host);
  void saveAlone(WebPage& page, const QString& hostPath);
  // The engine leaves out the styles that others import.
  void saveWithPictures(WebPage& page, const QString& hostPath, const QString& importedStyles);
  void source(WebPage& page, std::function<void(const QString&)> done);
  void follow(QWebEngineDownloadRequest& download, const Host& host);  // that one of these began
  static void print(WebPage& page, const QString& hostPath, const QPageLayout& paper,
                    std::function<void(bool)> done);

 private:
  std::map<QString, std::shared_ptr<SavedPage>> saving_;            // by their drafts
  std::map<QString, std::function<void(const QString&)>> sources_;  // wanted, by their files
};

}  // namespace platform::html
