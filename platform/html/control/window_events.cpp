/*
 * Carries the page's questions and news over to the thread of the control's window. Questions go
 * through askPerson and wait there for the person's answer; news is told with no answer expected.
 * The told lambdas hold copies of the handle and the news and don't touch this object.
 */
#include "platform/html/control/window_events.h"

#include "platform/html/control/page_dialogs.h"
#include "platform/windows/manager/host/screen.h"

namespace platform::html {

// Both asksOver and the check for the front window run on the window's thread, just before the
// dialog would open. If the window isn't in front, the page gets a default Answer, such as an
// empty list or no sign-in.
template <class Answer>
Answer WindowEvents::askPerson(std::function<Answer(HWND)> question) const {
  return ask<Answer>([this, question = std::move(question)] {
    const HWND window = asksOver();
    return isInFront(window) ? question(window) : Answer();
  });
}

TalkAnswer WindowEvents::talk(Talk kind, const QString& from, const QString& text,
                              const QString& proposal) {
  return askPerson<TalkAnswer>(
      [=](HWND window) { return talkFor(window, kind, from, text, proposal); });
}
std::optional<SignIn> WindowEvents::signIn(const QString& server, const QString& realm) {
  return askPerson<std::optional<SignIn>>(
      [=](HWND window) { return askSignIn(window, server, realm); });
}
QStringList WindowEvents::chooseFiles(const QString& from, FileWish wish) {
  return askPerson<QStringList>([=](HWND window) { return askFiles(window, from, wish); });
}
QString WindowEvents::chooseTarget(const QString& from, const QString& name) {
  return askPerson<QString>([=](HWND window) { return askTarget(window, from, name); });
}

void WindowEvents::downloads(const DownloadNews& news) {
  thread_.tell([window = window_, news] { showDownload(window, news); });
}
void WindowEvents::notSaved(const QString& file) {
  thread_.tell([window = window_, file] { tellNotSaved(window, file); });
}
void WindowEvents::pointerChanged(int systemCursor) {
  thread_.tell([window = window_, systemCursor] {
    // Looked up only on the window's thread; a null result drops the news.
    if (const auto shown = PageWindow::of(window)) shown->setPointer(systemCursor);
  });
}
void WindowEvents::tipChanged(const QString& tip) {
  thread_.tell([window = window_, tip] {
    if (const auto shown = PageWindow::of(window)) shown->setTip(tip);
  });
}

void WindowEvents::dragEnded() { endDragFrom(window_); }

}  // namespace platform::html
