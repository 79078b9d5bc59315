// A control's end of its page. The page itself lives on the screen thread and is made when it gets
// its first job.
#pragma once

#include <atomic>

#include "platform/html/control/page.h"

namespace platform::html {

class PageClient {
 public:
  PageClient();
  ~PageClient() { close(); }
  PageClient(const PageClient&) = delete;
  PageClient& operator=(const PageClient&) = delete;

  // Before the first job.
  void setHost(std::shared_ptr<PageHost> host);
  void close();

  // Runs soon, on the screen thread, in order. A job of the second kind needs no page of its own:
  // it is dropped when there is none yet.
  void tell(std::function<void(Page&)> job);
  void tellIfOpen(std::function<void(Page&)> job);
  // For what concerns all pages of the program: one that is there carries it out.
  static void tellAnyOpen(std::function<void(Page&)> job);
  // On the screen thread only; null when the engine is missing.
  Page* open();
  // Asks the page for an input method, hands it what is dragged over it; for the screen thread,
  // also when the page has gone.
  std::function<QVariant(Qt::InputMethodQuery)> typingTeller() const;
  std::function<void(QEvent&)> dragTaker() const;

  // A function of page_script.js. Waits for its answer and serves what is sent to the thread
  // meanwhile. Nothing: there is no such page, or it can't answer now.
  std::optional<QJsonValue> call(int frame, const QString& function,
                                 const QJsonArray& arguments = {});

  // How many questions of the page its host is thinking about: until it has answered, the page
  // can't.
  std::shared_ptr<std::atomic<int>> openQuestions() const;

  // The newest picture, null before the first.
  std::shared_ptr<PagePicture> picture() const;

 private:
  struct State;
  const std::shared_ptr<State> state_;
};

}  // namespace platform::html
