// What a page may load, and what its requests say. Belongs to its page.
#pragma once

#include <QWebEngineUrlRequestInterceptor>
#include <map>

#include "platform/html/control/page.h"

namespace platform::html {

// The folder whose files a page from there may use: that of a mail's body, for one. Empty for pages
// that aren't other people's texts.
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
  void confineTo(const QString& folder) { folder_ = folder; }

  void interceptRequest(QWebEngineUrlRequestInfo& request) override;

 private:
  bool isForbidden(const QWebEngineUrlRequestInfo& request) const;

  EngineProfile& store_;
  LoadRules rules_;
  std::vector<std::pair<QByteArray, QByteArray>> headers_;
  QString folder_;
};

// "Name: value" lines, however they end. What is no header is left out.
std::vector<std::pair<QByteArray, QByteArray>> headersOf(const QString& lines);

}  // namespace platform::html
