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
  // An empty page that another one has opened is that one's to write.
  void shareFilesOf(const RequestRules& opener) { files_ = opener.files_; }
  // A picture, a style sheet or the like that it may show.
  bool mayShow(const QUrl& file) const;
  // Only such a page leads to others on the disk.
  bool isOfThisComputer() const { return files_.isPages; }

  // The page came as the answer to a form.
  bool hasPosted(const QUrl& page) const { return posted_ == page; }

  void interceptRequest(QWebEngineUrlRequestInfo& request) override;

 private:
  bool isForbidden(const QWebEngineUrlRequestInfo& request) const;
  bool isOrderToDevice(const QWebEngineUrlRequestInfo& request) const;
  bool isOthersFile(const QWebEngineUrlRequestInfo& request) const;
  bool isForEyes(const QWebEngineUrlRequestInfo& request) const;

  EngineProfile& store_;
  LoadRules rules_;
  std::vector<std::pair<QByteArray, QByteArray>> headers_;
  struct {
    bool isPages = false;     // one of this computer
    bool isConfined = false;  // somebody else's text
    // In capitals: what it may show. The second was saved with it.
    QString folder, savedWithIt;
  } files_;
  std::optional<QUrl> posted_;  // the last page's address, if it was
};

// "Name: value" lines, however they end. What is no header is left out.
std::vector<std::pair<QByteArray, QByteArray>> headersOf(const QString& lines);

}  // namespace platform::html
