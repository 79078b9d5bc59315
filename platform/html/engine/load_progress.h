// What a page's load has come to. Qt 6.4 reports the ends of loads and the pages' own first words
// in no certain order, and several loads that follow quickly as one.
#pragma once

#include <QWebEngineLoadingInfo>
#include <optional>
#include <vector>

namespace platform::html {

struct PageSign {
  QString address;
  double birth = 0;  // no two pages have the same
};

class LoadProgress {
 public:
  // A load was accepted, and no page has begun since.
  bool isAwaited() const { return isAwaited_; }
  bool isRunning() const { return isAwaited_ || isLoading_; }

  void accept(const QUrl& address);
  // Qt 6.4 reports what was refused as a load that begins and mostly ends.
  void refuse(const QUrl& address) { refused_ = address; }
  void stop() {
    isAwaited_ = isLoading_ = false;
    passed_.clear();
  }

  // What a page's script tells of it.
  bool pageBegins(const PageSign& page);  // false: it is none, or known already
  // A page that gave way already is heard late when it lived in another process.
  bool isGone(const PageSign& page, const QString& there) const {
    return page.birth < shown_.birth && there == shown_.address && there != page.address;
  }
  bool pageMoves(const PageSign& page);  // true: to another place of the same page
  bool isShown(const PageSign& page) const { return page.birth == shown_.birth; }
  int pageNumber() const { return pageNumber_; }
  void pageHasParts(const PageSign& page) { hasParts_ = hasParts_ || isShown(page); }
  bool pageIsWhole(int number);  // true: that ends the load

  enum class End { none, perhaps, whole, stopped, failed };
  End heard(const QWebEngineLoadingInfo& info);
  // Not every kind of document runs the script, and some are heard only later.
  bool silentPageBegins(const PageSign& page);

 private:
  bool isAwaited_ = false;
  QUrl awaited_;
  std::vector<QUrl> passed_;  // gave way to the next one before a page came, and may still fail
  int pageNumber_ = 0;
  PageSign shown_;          // the page that began last
  bool hasParts_ = false;   // it has told that all its parts are there
  bool isLoading_ = false;  // its load hasn't ended yet
  std::optional<QUrl> refused_;
};

}  // namespace platform::html
