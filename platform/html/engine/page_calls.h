// Calls of the program into a page. It answers them later; the engine forgets those into a page
// that goes, so they are answered here.
#pragma once

#include <QJsonArray>
#include <QJsonValue>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <vector>

namespace platform::html {

class WebPage;

class PageCalls {
 public:
  using Done = std::function<void(std::optional<QJsonValue>)>;

  // A function of page_script.js in the frame with this path.
  void make(WebPage& page, const QString& path, const QString& function,
            const QJsonArray& arguments, Done done);
  void forget();

  // While the page waits for an answer itself. Keys wait with them.
  void postpone(std::function<void()> call) { postponed_.push_back(std::move(call)); }
  bool arePostponed() const { return !postponed_.empty(); }
  void makePostponed();

 private:
  using Waiting = std::map<int, Done>;
  const std::shared_ptr<Waiting> waiting_ = std::make_shared<Waiting>();
  int lastCall_ = 0;
  std::vector<std::function<void()>> postponed_;
};

}  // namespace platform::html
