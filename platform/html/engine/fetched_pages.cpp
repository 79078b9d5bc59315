#include "platform/html/engine/fetched_pages.h"

#include <QUrl>
#include <filesystem>

namespace platform::html {

FetchedPages::FetchedPages(std::shared_ptr<PageIndex> index, QObject* parent)
    : QObject(parent), index_(std::move(index)), deletions_(index_->deletions()) {
  constexpr int together = 500;  // milliseconds: a page and most of its parts
  soon_.setSingleShot(true);
  soon_.setInterval(together);
  connect(&soon_, &QTimer::timeout, this, &FetchedPages::write);
}

bool FetchedPages::add(const QUrl& address) {
  if (!address.scheme().startsWith("http")) return true;
  constexpr auto form = QUrl::FullyEncoded | QUrl::RemoveFragment | QUrl::RemovePassword;
  const std::string text = address.toString(form).toStdString();
  const bool isKept = index_->deletions() == deletions_ || index_->contains(text) ||
                      std::ranges::find(addresses_, text) != addresses_.end();
  addresses_.push_back(text);
  if (!soon_.isActive()) soon_.start();
  return isKept;
}

void FetchedPages::write() {
  if (!addresses_.empty()) index_->add(std::exchange(addresses_, {}));
}

void FetchedPages::removeDeleted(PageIndex& index, const std::string& engineFolder) {
  const std::string file = engineFolder + "/deletions", now = std::to_string(index.deletions());
  if (readHostFile(file).value_or("0") == now) return;
  // It takes an entry without its file for none. To clear its cache by its own means stops whatever
  // begins to load meanwhile.
  std::error_code ignored;
  for (const auto& each :
       std::filesystem::recursive_directory_iterator(engineFolder + "/Cache", ignored))
    if (each.path().filename().string().find('_') == 16)
      std::filesystem::remove(each.path(), ignored);
  replaceHostFile(file, now, 0600);
}

}  // namespace platform::html
