/*
 * Runs a function on another thread and waits in an event loop, so the asking thread still handles
 * its events. The wait ends when the question is destroyed, whether it ran or not.
 */
#include "platform/html/control/owner_thread.h"

#include <QEventLoop>
#include <mutex>

namespace platform::html {

namespace {

// Whether the question was answered or dropped, its end wakes the loop that waits for it.
struct Waiting {
  std::mutex lock;
  QEventLoop* loop = nullptr;
  bool ended = false;

  void end() {
    const std::lock_guard guard(lock);
    ended = true;
    if (loop) QMetaObject::invokeMethod(loop, &QEventLoop::quit, Qt::QueuedConnection);
  }
};
struct Question {
  std::shared_ptr<Waiting> waiting;
  std::function<void()> run;
  ~Question() { waiting->end(); }
};

}  // namespace

bool OwnerThread::wait(std::function<void()> run) const {
  const auto waiting = std::make_shared<Waiting>();
  auto question = std::make_shared<Question>(waiting, std::move(run));
  const auto answered = std::make_shared<bool>(false);
  postCall(number_, [question = std::move(question), answered]() mutable {
    question->run();
    *answered = true;
    // Only after answered is set, since this wakes the waiter, who reads it.
    question.reset();
  });
  QEventLoop loop;
  {
    const std::lock_guard guard(waiting->lock);
    // A question that ended before the loop was known sent no quit, so exec() would wait forever.
    if (!waiting->ended) waiting->loop = &loop;
  }
  if (waiting->loop) loop.exec();
  const std::lock_guard guard(waiting->lock);
  waiting->loop = nullptr;
  return waiting->ended && *answered;
}

}  // namespace platform::html
