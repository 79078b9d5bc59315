#include "platform/html/engine/load_progress.h"

namespace platform::html {

void LoadProgress::accept(const QUrl& address) {
  if (isAwaited_ && awaited_ != address) passed_.push_back(awaited_);
  std::erase(passed_, address);
  isAwaited_ = true;
  awaited_ = address;
  if (refused_ == address) refused_.reset();
}

bool LoadProgress::pageBegins(const PageSign& page) {
  // An empty one stands in each new window, also while the first page is on its way.
  const bool isPlaceholder = page.address == "about:blank" && (isAwaited_ || pageNumber_ == 0);
  if (isPlaceholder || page.birth == shown_.birth) return false;
  shown_ = page;
  ++pageNumber_;
  isLoading_ = true;
  isAwaited_ = hasParts_ = false;
  return true;
}

bool LoadProgress::silentPageBegins(const PageSign& page) {
  return isAwaited_ && std::exchange(shown_, page).birth != page.birth;
}

bool LoadProgress::pageMoves(const PageSign& page) {
  return !isAwaited_ && isShown(page) && std::exchange(shown_, page).address != page.address;
}

bool LoadProgress::pageIsWhole(int number) {
  return number == pageNumber_ && !isAwaited_ && std::exchange(isLoading_, false);
}

LoadProgress::End LoadProgress::heard(const QWebEngineLoadingInfo& info) {
  using Info = QWebEngineLoadingInfo;
  const auto status = info.status();
  if (status == Info::LoadStartedStatus) return End::none;  // known since it was accepted
  if (info.url() == refused_) {
    refused_.reset();
    return End::none;
  }
  if (status == Info::LoadFailedStatus && std::erase(passed_, info.url()) > 0) return End::none;
  constexpr int none = 0, stopped = -3, lengthMismatch = -354, incompleteChunks = -355;
  const int error = info.errorCode();
  // The page that goes has changed its address meanwhile. The next one comes all the same.
  if (status == Info::LoadFailedStatus && error == none) return End::none;
  // The server has ended in mid-page: what came is shown.
  const bool isBroken =
      status == Info::LoadFailedStatus && (error == lengthMismatch || error == incompleteChunks);
  const bool isAnswer = info.errorDomain() == Info::HttpStatusCodeDomain;  // whatever it says
  const bool isRefusal = isAnswer && error >= 400;
  if (status == Info::LoadSucceededStatus && !isRefusal && !isAwaited_ && isLoading_ && hasParts_)
    return End::whole;
  if (isBroken || isAnswer || status == Info::LoadSucceededStatus)
    return isRunning() ? End::perhaps : End::none;
  return status == Info::LoadFailedStatus && error != stopped ? End::failed : End::stopped;
}

}  // namespace platform::html
