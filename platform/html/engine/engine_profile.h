// The engine's store for a group of pages: what scripts run beside them, which files they see,
// their cookies. Lives until the program ends.
#pragma once

#include <QCache>
#include <QPointer>
#include <QWebEngineProfile>

#include "platform/html/engine/cookie_mirror.h"
#include "platform/html/engine/fetched_pages.h"

class QWebEngineDownloadRequest;

namespace platform::html {

class WebPage;

class EngineProfile : public QWebEngineProfile {
 public:
  ~EngineProfile() override { removeDeletedPages(); }
  // For the pages of the web: one for each folder that the registry has named for cookies.
  static EngineProfile& shared();
  // For texts that came from others. Nothing of it is kept, and nothing known elsewhere is sent.
  static EngineProfile& confined();

  // Begins the console messages and prompts of the layer's own scripts.
  static const QString& secret();
  static void setTextSize(int level);
  static void forgetVisitedLinks();

  // Runs the load once the engine knows what programs have changed of the cookies.
  void whenReady(std::function<void()> load);
  // The engine sends a new window's first request before it has a page with rules of its own.
  void expectWindow(const QString& userAgent);
  bool noteFetched(const QUrl& address);  // false: the cache must not be used for it
  // Who a file that is offered comes from: what a page asked for may turn out to be one, and what
  // it made itself is taken for the page's that the person used last.
  void noteAsked(const QUrl& address, WebPage& page);
  void noteUsed(WebPage& page);

 private:
  EngineProfile() { prepare(); }  // of which nothing is kept
  EngineProfile(const std::string& folder, Descriptor lock);
  static EngineProfile* make(std::shared_ptr<CookieStore> cookies);
  static EngineProfile& add(EngineProfile* made);
  void prepare();
  void removeDeletedPages();
  void take(QWebEngineDownloadRequest& download);

  class FirstRequests;
  FirstRequests* first_ = nullptr;
  CookieMirror* cookies_ = nullptr;  // Qt's parents own them
  FetchedPages* fetched_ = nullptr;
  QCache<QUrl, QPointer<WebPage>> asked_{100'000};
  QPointer<WebPage> used_;
  const Descriptor lock_;  // on its files
};

}  // namespace platform::html
