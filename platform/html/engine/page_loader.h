// Brings pages into a control: asks the engine for what is wanted until it has come, and tells the
// host how far that is. What the engine's and the pages' words mean for a load, PageLoad knows.
#pragma once

#include <QObject>

#include "platform/html/control/page.h"
#include "platform/html/engine/page_load.h"
#include "platform/html/engine/stuck_page_watch.h"
#include "platform/html/engine/web_page.h"

namespace platform::html {

class EnginePage;
class EngineProfile;

class PageLoader : public QObject {
 public:
  explicit PageLoader(EnginePage& owner) : owner_(owner) {}
  ~PageLoader() override;

  // The engine's page, which is the loader's. Null before the first load; another one when the next
  // address needs another store.
  WebPage* page() const { return page_; }
  void usePageFor(const QUrl& address);
  // Becomes the window that a page opens.
  WebPage& takeWindowOf(const WebPage& opener);
  void setRules(const LoadRules& rules);

  // --- What the program wants
  void load(const PageRequest& request);
  void edit(const QString& text, const QUrl& folder);
  void stop();
  void stays();  // the person doesn't want to leave the page
  void reload();
  void goBack();
  void goForward();
  void tellNoLoad();  // what was wanted is no page

  // --- What the engine asks through its page
  bool comesTo(const QUrl& address, QWebEnginePage::NavigationType type) {
    return load_.comesTo(address, type);
  }
  bool mayNavigate(const QUrl& address, QWebEnginePage::NavigationType type, bool isMain);
  void accept(const QUrl& address, QWebEnginePage::NavigationType type) {
    load_.accept(address, type);
  }
  void forgetMove() { load_.forgetMove(); }
  void processEnded(bool isShownAnew);  // by the host

  // --- What a page's script tells of it
  void pageBegins(const PageSign& page, const QString& windowName);
  void pageIsRead(const PageSign& page);
  void pageHasParts(const PageSign& page);
  int pageNumber() const { return load_.pageNumber(); }
  void tellHistory();

 private:
  PageHost* host() const;  // null: closed
  void useStore(EngineProfile& store);
  void watch();
  EngineProfile& storeFor(const QUrl& address) const;
  bool isLetter(const QUrl& address) const;

  void begin(const QUrl& address);
  void loadIfLost(int silentTurns = 0);
  bool isOnItsWay() const;
  void watchForStuckPage();
  void forgetWish();
  bool maySendAgain();
  std::optional<int> pageBefore() const;
  void goTo(int place);  // in the history

  void heard(const QWebEngineLoadingInfo& info);
  void askWhetherWhole(const QString& condition);
  void askWhereItIs();
  void askForSign(const QString& condition, std::function<void(const PageSign&)> take);
  void failIfEmpty(const QUrl& address, const QString& fault);

  void tellBegin();
  void commit(const QString& address, const QString& windowName);
  void endLoad();
  void failLoad(const QUrl& address, const QString& fault);

  EnginePage& owner_;
  WebPage* page_ = nullptr;  // leaves by itself
  LoadRules rules_;
  PageLoad load_;
  // What was wanted comes, or another page has come before it.
  StuckPageWatch stuck_{
      [this] { return load_.isAwaited() || (load_.wish() && page_->isLoading()); }};
};

}  // namespace platform::html
