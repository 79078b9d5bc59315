// Ends the process of a page whose scripts never rest, while something else is wanted: the next
// page may want to live there. The scripts may begin with that at any time after the person's wish.
#pragma once

#include <QBasicTimer>
#include <QObject>
#include <QPointer>
#include <functional>

namespace platform::html {

class WebPage;

class StuckPageWatch : public QObject {
 public:
  explicit StuckPageWatch(std::function<bool()> isAwaited) : isAwaited_(std::move(isAwaited)) {}

  // The engine was told of the wish, or will be soon and then awaits a page.
  void begin(WebPage& page);
  void end() { timer_.stop(); }
  // True once: the process that has ended was stuck.
  bool hasEndedProcess() { return std::exchange(hasEndedProcess_, false); }

 protected:
  void timerEvent(QTimerEvent*) override;

 private:
  void ask();
  bool waitsForPerson() const;

  const std::function<bool()> isAwaited_;
  QBasicTimer timer_;
  QPointer<WebPage> page_;
  qint64 process_ = 0;
  int asked_ = 0;     // the last question's number
  int answered_ = 0;  // the last answer's
  int silentTurns_ = 0;
  bool hasEndedProcess_ = false;
};

}  // namespace platform::html
