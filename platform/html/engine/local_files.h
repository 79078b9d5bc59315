// Gives the engine the program's files and the control's own pages.
#pragma once

#include <QWebEngineUrlSchemeHandler>
#include <map>

namespace platform::html {

class LocalFiles : public QWebEngineUrlSchemeHandler {
 public:
  using QWebEngineUrlSchemeHandler::QWebEngineUrlSchemeHandler;
  void requestStarted(QWebEngineUrlRequestJob* job) override;

  // A page that lies in no file: its text, to be loaded once from the address that comes back.
  // `folder` is where its relative addresses begin.
  static QUrl offer(const QString& html, const QUrl& folder);

 private:
  static std::map<QString, QByteArray>& offered();
};

QList<QByteArray> localSchemes();
void registerLocalSchemes();  // before the engine starts

}  // namespace platform::html
