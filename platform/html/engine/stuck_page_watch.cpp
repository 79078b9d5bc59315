#include "platform/html/engine/stuck_page_watch.h"

#include <QWebEngineScript>
#include <csignal>

#include "platform/html/engine/engine_profile.h"
#include "platform/html/engine/web_page.h"

namespace platform::html {

void StuckPageWatch::begin(WebPage& page) {
  constexpr int turn = 500;  // milliseconds
  const qint64 process = page.renderProcessPid();
  if (process <= 0) return end();
  if (!timer_.isActive() || page_ != &page || process_ != process) {
    page_ = &page;
    process_ = process;
    answered_ = asked_;
    silentTurns_ = 0;
    timer_.start(turn, this);
  }
  ask();
}

void StuckPageWatch::ask() {
  page_->runJavaScript("0", QWebEngineScript::ApplicationWorld,
                       [self = QPointer(this), number = ++asked_](const QVariant&) {
                         if (!self || number <= self->answered_) return;
                         self->answered_ = number;
                         self->silentTurns_ = 0;
                       });
}

// Turns are counted instead of time: while this thread is kept busy, it hears no answers.
void StuckPageWatch::timerEvent(QTimerEvent*) {
  constexpr int patience = 6;  // turns
  if (!page_ || page_->renderProcessPid() != process_) return end();
  if (answered_ == asked_) return isAwaited_() ? ask() : end();
  if (waitsForPerson()) silentTurns_ = 0;
  if (++silentTurns_ < patience) return;
  end();
  hasEndedProcess_ = true;
  ::kill(static_cast<pid_t>(process_), SIGKILL);
}

// Any page of the process, which all of them share.
bool StuckPageWatch::waitsForPerson() const {
  for (const auto* const each : page_->store().findChildren<QWebEnginePage*>()) {
    const auto* const other = dynamic_cast<const WebPage*>(each);
    if (other && other->renderProcessPid() == process_ && other->isWaiting()) return true;
  }
  return false;
}

}  // namespace platform::html
