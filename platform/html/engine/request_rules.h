// What a page may load, and what its requests say. Belongs to its page.
#pragma once

#include <QWebEngineUrlRequestInterceptor>
#include <map>
#include <optional>

#include "platform/html/control/page.h"

namespace platform::html {

// The folder of a page that is somebody else's text, as a mail's body: it uses no other files.
// Empty: it is none.
QString confinedFolder(const QUrl& page);
bool isWithin(const QUrl& address, const QString& folder);

class EngineProfile;

class RequestRules : public QWebEngineUrlRequestInterceptor {
 public:
  RequestRules(EngineProfile& store, QObject* parent)
      : QWebEngineUrlRequestInterceptor(parent), store_(store) {}

  void set(const LoadRules& rules) { rules_ = rules; }
  const LoadRules& rules() const { return rules_; }
  // For the next request of a whole page only.
  void setHeaders(std::vector<std::pair<QByteArray, QByteArray>> headers) {
    headers_ = std::move(headers);
  }
  // Decides which of this computer's files are its.
  void setPage(const QUrl& page);
  void shareFilesOf(const RequestRules& opener);
  // Else its frames show files that its scripts may not read.
  bool ownsWhatItShows() const { return folder_ == readable_; }

  // The page came as the answer to a form.
  bool hasPosted(const QUrl& page) const { return posted_ == page; }

  void interceptRequest(QWebEngineUrlRequestInfo& request) override;

 private:
  bool isForbidden(const QWebEngineUrlRequestInfo& request) const;
  bool isOthersFile(const QWebEngineUrlRequestInfo& request) const;

  EngineProfile& store_;
  LoadRules rules_;
  std::vector<std::pair<QByteArray, QByteArray>> headers_;
  // In capitals. What the page may show, and what its scripts may read, too.
  QString folder_, readable_;
  bool isConfined_ = false;
  std::optional<QUrl> posted_;  // the last page's address, if it was
};

// "Name: value" lines, however they end. What is no header is left out.
std::vector<std::pair<QByteArray, QByteArray>> headersOf(const QString& lines);

}  // namespace platform::html
