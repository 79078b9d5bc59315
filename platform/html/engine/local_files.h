// Gives the engine the program's files and the control's own pages. Whoever asks for a file, be it
// a page, a worker or a window, gets it only when the rules of the page have let the request pass.
#pragma once

#include <QWebEngineUrlRequestInfo>
#include <QWebEngineUrlSchemeHandler>
#include <map>

namespace platform::html {

class LocalFiles : public QWebEngineUrlSchemeHandler {
 public:
  using QWebEngineUrlSchemeHandler::QWebEngineUrlSchemeHandler;
  void requestStarted(QWebEngineUrlRequestJob* job) override;
  // `isForEyes`: a picture that no script may read.
  static void letPass(QWebEngineUrlRequestInfo& request, bool isForEyes = false);

  // A page that lies in no file: its text, to be loaded once from the address that comes back.
  // `folder` is where its relative addresses begin.
  static QUrl offer(const QString& html, const QUrl& folder);

  static QByteArray contentOf(const QUrl& page);
  // A picture that lies with a letter, as an address that holds all of it. Empty: it is none.
  static QString pictureOf(const QUrl& letter, const QUrl& address);

 private:
  static bool mayPass(const QWebEngineUrlRequestJob& job);
  static std::map<QString, QByteArray>& offered();
};

// So many that the engine would answer nobody while it fetches them: a letter shows none of them.
bool hasTooManyPictures(const QByteArray& letter);

QList<QByteArray> localSchemes();
void registerLocalSchemes();  // before the engine starts

}  // namespace platform::html
