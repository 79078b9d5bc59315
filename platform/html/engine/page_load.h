// The load of a page: what is wanted last, and what has come of it. The engine (Qt 6.4) reports the
// ends of loads and the pages' own first words in no certain order, and several loads that follow
// quickly as one. Only what belongs to the last wish counts here; late words of a former one don't.
#pragma once

#include <QWebEngineLoadingInfo>
#include <QWebEnginePage>
#include <functional>
#include <limits>
#include <optional>
#include <vector>

namespace platform::html {

struct PageSign {
  QString address;
  double birth = 0;  // no two pages have the same
  double start = 0;  // of its load, in milliseconds since 1970
};

class PageLoad {
 public:
  struct Way {  // through the history
    int place = 0;
    QUrl address;
  };
  struct Wish {
    std::function<void()> ask;  // the engine for it, also once more
    bool mayComeTwice = true;   // to its server; what was posted may not
    std::optional<Way> way = {};
  };

  // --- What the program wants, until its page has begun. Each wish is handed over to the engine
  // once that is ready for it; a page whose load has begun earlier belongs to a former wish.
  void want(Wish wish);
  void forgetWish();
  const std::optional<Wish>& wish() const { return wish_; }
  int wishNumber() const { return wishNumber_; }
  void handOver();  // just before the engine is asked
  bool isHandedOver() const { return askedAt_ != never; }
  // Once for each wish: a page that offers a file at once would make this a circle.
  bool mayTryAgain();

  // --- What the engine is asked for
  void expect(const QUrl& address);  // by the program, so nobody is asked again
  // So is a way through the history, but the program is asked for it as for a link.
  void expectMove() { expectsMove_ = true; }
  void forgetMove() { expectsMove_ = false; }
  bool expectsMove() const { return expectsMove_; }
  // The engine comes to a load, perhaps when the next one is wanted already. True: it was expected.
  bool comesTo(const QUrl& address, QWebEnginePage::NavigationType type);
  void begins(const QUrl& address);  // the program, or the page with its agreement
  // The engine fetches it now.
  void accept(const QUrl& address, QWebEnginePage::NavigationType type);
  // The engine reports what was refused as a load that begins and mostly ends.
  void refuse(const QUrl& address);
  bool isAtEngine() const { return expected_.empty(); }
  const QUrl& address() const { return wanted_; }

  // --- How far it has come
  // A load was begun, and its page hasn't. One before it may have.
  bool isAwaited() const { return isAwaited_; }
  bool isRunning() const { return isAwaited_ || isLoading_; }
  void end();
  // The engine's page gave way to another one, or its process has ended: what it says until the
  // next load begins is of the one that went with it.
  void leaveEngine();
  void awaitRestart(bool awaits) { isRestarting_ = awaits; }
  // The host hears of the beginning and the end once, however many loads there were in between.
  bool tellBegin() { return !std::exchange(isTold_, true); }
  bool tellEnd() { return std::exchange(isTold_, false); }
  bool isTold() const { return isTold_; }

  // --- What a page's script tells of it
  bool pageBegins(const PageSign& page);  // false: it is none, or known already
  // Not every kind of document runs the script, and some are heard only later.
  bool silentPageBegins(const PageSign& page);
  // A page that gave way already is heard late when it lived in another process.
  bool isGone(const PageSign& page, const QString& there) const;
  bool pageMoves(const PageSign& page);  // true: to another place of the same page
  bool isShown(const PageSign& page) const { return page.birth == shown_.birth; }
  int pageNumber() const { return pageNumber_; }
  void pageHasParts(const PageSign& page) { hasParts_ = hasParts_ || isShown(page); }
  bool pageIsWhole(int number) const;  // true: that ends the load

  // What follows from a report of the engine. Whether a page may be whole only that itself knows;
  // one that broke off never is.
  enum class End { none, perhaps, whole, brokenOff, stopped, failed };
  struct Report {
    End end = End::none;
    bool isRefusal = false;  // of the server, perhaps without a page that says so
    QString fault = {};      // of a refusal or failure, as ownPage() explains it
  };
  Report heard(const QWebEngineLoadingInfo& info);

 private:
  End endIn(const QWebEngineLoadingInfo& info, bool isRefusal);
  void show(const PageSign& page);

  std::optional<Wish> wish_;
  int wishNumber_ = 0;
  static constexpr double never = std::numeric_limits<double>::max();
  double askedAt_ = never;
  bool isTriedAgain_ = false;

  std::vector<QUrl> expected_;  // several when they follow quickly
  std::vector<QUrl> passed_;    // gave way to the next one, and may still fail
  std::optional<QUrl> refused_;
  bool expectsMove_ = false;

  bool isAwaited_ = false;
  QUrl wanted_;
  QUrl awaited_;  // where the server has sent it on to
  bool isRestarting_ = false;
  bool isTold_ = false;

  PageSign shown_;  // the page that began last
  int pageNumber_ = 0;
  bool hasParts_ = false;   // it has told that all its parts are there
  bool isLoading_ = false;  // its load hasn't ended yet
};

}  // namespace platform::html
