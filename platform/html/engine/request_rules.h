// What a page may load, and what its requests say. Belongs to its page.
#pragma once

#include <QWebEngineUrlRequestInterceptor>
#include <map>

#include "platform/html/control/page.h"

namespace platform::html {

// The folder that the page lies in; empty: it is no file.
QString folderOf(const QUrl& page);
// The same for a page that is somebody else's text, as a mail's body: it uses no other files.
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
  void setPage(const QUrl& page) {
    folder_ = folderOf(page);
    isConfined_ = !confinedFolder(page).isEmpty();
  }

  void interceptRequest(QWebEngineUrlRequestInfo& request) override;

 private:
  bool isForbidden(const QWebEngineUrlRequestInfo& request) const;

  EngineProfile& store_;
  LoadRules rules_;
  std::vector<std::pair<QByteArray, QByteArray>> headers_;
  QString folder_;
  bool isConfined_ = false;
};

// "Name: value" lines, however they end. What is no header is left out.
std::vector<std::pair<QByteArray, QByteArray>> headersOf(const QString& lines);

}  // namespace platform::html
