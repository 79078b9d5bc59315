// Tells the user's list of kept pages what the engine fetches, and sees to it that what was deleted
// there is no longer taken from the engine's cache.
#pragma once

#include <QObject>
#include <QTimer>

#include "platform/internet/page_index.h"

namespace platform::html {

class FetchedPages : public QObject {
 public:
  FetchedPages(std::shared_ptr<PageIndex> index, QObject* parent);
  ~FetchedPages() override { write(); }
  // False: the engine may have the address, but the user has deleted it.
  bool add(const QUrl& address);
  PageIndex& index() { return *index_; }

  // The engine's files go when anything was deleted since the last time.
  static void removeDeleted(PageIndex& index, const std::string& engineFolder);

 private:
  void write();

  const std::shared_ptr<PageIndex> index_;
  const std::uint64_t deletions_;
  std::vector<std::string> addresses_;
  QTimer soon_;
};

}  // namespace platform::html
