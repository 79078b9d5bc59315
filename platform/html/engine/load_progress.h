// What a page's load has come to. The engine reports the ends of loads and the pages' own first
// words in no certain order, and several loads that follow quickly as one.
#pragma once

#include <QWebEngineLoadingInfo>
#include <optional>

namespace platform::html {

class LoadProgress {
 public:
  // A load was accepted, and no page has begun since.
  bool isAwaited() const { return isAwaited_; }
  bool isRunning() const { return isAwaited_ || isLoading_; }

  void accept(const QUrl& address);
  // The engine reports what was refused as a load that begins and mostly ends.
  void refuse(const QUrl& address) { refused_ = address; }
  void stop() { isAwaited_ = isLoading_ = false; }

  // What a page's script tells of it.
  bool pageBegins(const QString& address);  // false: it is none
  bool pageMoves(const QString& address);   // true: to another place of the same page
  int pageNumber() const { return pageNumber_; }
  bool pageIsWhole(int number);  // true: that ends the load

  enum class End { none, perhaps, stopped, failed };
  End heard(const QWebEngineLoadingInfo& info);
  // Not every kind of document runs the script.
  bool silentPageBegins(const QString& shown) {
    return isAwaited_ && std::exchange(spoken_, shown) != shown;
  }

 private:
  bool isAwaited_ = false;
  int pageNumber_ = 0;
  bool isLoading_ = false;  // the page that began last hasn't all its parts
  QString spoken_;          // of the page that began last
  std::optional<QUrl> refused_;
};

}  // namespace platform::html
