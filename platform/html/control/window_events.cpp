#include "platform/html/control/window_events.h"

#include "platform/html/control/page_dialogs.h"

namespace platform::html {

TalkAnswer WindowEvents::talk(Talk kind, const QString& text, const QString& proposal) {
  return ask<TalkAnswer>([window = window_, kind, text, proposal] {
    return IsWindow(window) ? talkFor(window, kind, text, proposal) : TalkAnswer();
  });
}
std::optional<SignIn> WindowEvents::signIn(const QString& server, const QString& realm) {
  return ask<std::optional<SignIn>>([window = window_, server, realm] {
    return IsWindow(window) ? askSignIn(window, server, realm) : std::nullopt;
  });
}
QStringList WindowEvents::chooseFiles(bool several) {
  return ask<QStringList>([window = window_, several] {
    return IsWindow(window) ? askFiles(window, several) : QStringList();
  });
}
QString WindowEvents::chooseTarget(const QString& name) {
  return ask<QString>(
      [window = window_, name] { return IsWindow(window) ? askTarget(window, name) : QString(); });
}

void WindowEvents::downloads(const DownloadNews& news) {
  thread_.tell([window = window_, news] { showDownload(window, news); });
}
void WindowEvents::notSaved(const QString& file) {
  thread_.tell([window = window_, file] { tellNotSaved(window, file); });
}
void WindowEvents::pointerChanged(int systemCursor) {
  thread_.tell([window = window_, systemCursor] {
    if (const auto shown = PageWindow::of(window)) shown->setPointer(systemCursor);
  });
}
void WindowEvents::tipChanged(const QString& tip) {
  thread_.tell([window = window_, tip] {
    if (const auto shown = PageWindow::of(window)) shown->setTip(tip);
  });
}

}  // namespace platform::html
