#include "platform/html/engine/page_load.h"

#include <QDateTime>

#include "platform/html/engine/addresses.h"
#include "platform/html/engine/own_pages.h"

namespace platform::html {

// ---- Wishes ------------------------------------------------------------------------------------

void PageLoad::want(Wish wish) {
  wish_ = std::move(wish);
  ++wishNumber_;
  askedAt_ = never;
  isTriedAgain_ = false;
}

void PageLoad::handOver() { askedAt_ = static_cast<double>(QDateTime::currentMSecsSinceEpoch()); }

void PageLoad::forgetWish() {
  wish_.reset();
  ++wishNumber_;
}

bool PageLoad::mayTryAgain() {
  return wish_ && wish_->mayComeTwice && !std::exchange(isTriedAgain_, true);
}

// ---- What the engine is asked for --------------------------------------------------------------

bool PageLoad::comesTo(const QUrl& address, QWebEnginePage::NavigationType type) {
  const bool isPages = type == QWebEnginePage::NavigationTypeLinkClicked ||
                       type == QWebEnginePage::NavigationTypeFormSubmitted ||
                       type == QWebEnginePage::NavigationTypeRedirect;
  if (expected_.empty() || isPages) return false;
  const auto last = std::find(expected_.rbegin(), expected_.rend(), address);
  expected_.erase(expected_.begin(), last == expected_.rend() ? expected_.end() : last.base());
  return true;
}

void PageLoad::expect(const QUrl& address) { expected_.push_back(address); }

void PageLoad::refuse(const QUrl& address) { refused_ = address; }

void PageLoad::begins(const QUrl& address) {
  if (isRunning() && awaited_ != address) passed_.push_back(awaited_);
  std::erase(passed_, address);
  isAwaited_ = true;
  wanted_ = awaited_ = address;
  if (refused_ == address) refused_.reset();
}

void PageLoad::accept(const QUrl& address, QWebEnginePage::NavigationType type) {
  expectsMove_ = false;
  if (!isAwaited_ || !expected_.empty()) return;  // it gives way to the next one
  awaited_ = address;
  if (type != QWebEnginePage::NavigationTypeRedirect) wanted_ = address;
}

// ---- How far it has come -----------------------------------------------------------------------

void PageLoad::end() {
  isAwaited_ = isLoading_ = false;
  passed_.clear();
}

void PageLoad::leaveEngine() {
  PageLoad next;
  next.wish_ = std::move(wish_);
  next.wishNumber_ = wishNumber_;
  next.askedAt_ = askedAt_;
  next.isTriedAgain_ = isTriedAgain_;
  next.isTold_ = isTold_;
  *this = std::move(next);
}

// What has just begun may have given way already: then the last wish is still awaited. The time
// alone doesn't tell, as Qt 6.4 lets a load that takes the place of a new one begin with that.
void PageLoad::show(const PageSign& page) {
  constexpr double inexactness = 2;  // milliseconds
  const bool isWanted = page.address == programAddress(awaited_) && !isTriedAgain_;
  isAwaited_ = wish_ && !isWanted && page.start + inexactness < askedAt_;
  shown_ = page;
  ++pageNumber_;
  isLoading_ = true;
  hasParts_ = false;
}

bool PageLoad::pageBegins(const PageSign& page) {
  // An empty one stands in each new window, also while the first page is on its way.
  const bool isPlaceholder = page.address == "about:blank" && (isAwaited_ || pageNumber_ == 0);
  if (isPlaceholder || isShown(page)) return false;
  show(page);
  return true;
}

bool PageLoad::silentPageBegins(const PageSign& page) {
  if (!isAwaited_ || isShown(page)) return false;
  show(page);
  return true;
}

bool PageLoad::isGone(const PageSign& page, const QString& there) const {
  return page.birth < shown_.birth && there == shown_.address && there != page.address;
}

bool PageLoad::pageMoves(const PageSign& page) {
  if (!isShown(page) || page.address == shown_.address) return false;
  // To a place in the page that shows the engine just goes.
  const bool isWanted = !expected_.empty() && programAddress(wanted_) == page.address;
  if (isAwaited_ && !isWanted && !expectsMove_) return false;
  if (isWanted) expected_.clear();
  shown_ = page;
  return true;
}

bool PageLoad::pageIsWhole(int number) const {
  return number == pageNumber_ && !isAwaited_ && isLoading_;
}

PageLoad::Report PageLoad::heard(const QWebEngineLoadingInfo& info) {
  using Info = QWebEngineLoadingInfo;
  // That a load begins is known since the wish.
  if (isRestarting_ || info.status() == Info::LoadStartedStatus) return {};
  // Qt 6.4 gives these up without a word.
  if (isFileServers(info.url())) return {End::failed, false, faultFileServer};
  const int error = info.errorCode();
  const bool isRefusal = info.errorDomain() == Info::HttpStatusCodeDomain && error >= 400;
  return {endIn(info, isRefusal), isRefusal, isRefusal ? faultOfAnswer(error) : faultOf(error)};
}

PageLoad::End PageLoad::endIn(const QWebEngineLoadingInfo& info, bool isRefusal) {
  using Info = QWebEngineLoadingInfo;
  if (info.url() == refused_) {
    refused_.reset();
    return End::none;
  }
  const bool isSuccess = info.status() == Info::LoadSucceededStatus;
  const bool isFailure = info.status() == Info::LoadFailedStatus;
  if (!isSuccess && std::erase(passed_, info.url()) > 0) return End::none;
  constexpr int none = 0, stopped = -3, lengthMismatch = -354, incompleteChunks = -355;
  const int error = info.errorCode();
  // The page that goes has changed its address meanwhile. The next one comes all the same.
  if (isFailure && error == none) return End::none;
  // The server has ended in mid-page: what came is shown.
  if (isFailure && (error == lengthMismatch || error == incompleteChunks))
    return isRunning() ? End::brokenOff : End::none;
  if (isSuccess && !isRefusal && pageIsWhole(pageNumber_) && hasParts_) return End::whole;
  const bool isAnswer = info.errorDomain() == Info::HttpStatusCodeDomain;  // whatever it says
  if (isSuccess || isAnswer) return isRunning() ? End::perhaps : End::none;
  return isFailure && error != stopped ? End::failed : End::stopped;
}

}  // namespace platform::html
