/*
 * Exchanges selected text with the host through Qt's clipboard object, used only on the screen
 * thread. Where the host has no selection, a string of this program takes its place.
 */
#include "platform/windows/manager/input/mouse_selection.h"

#include <QClipboard>
#include <QGuiApplication>

#include "platform/windows/manager/host/screen.h"
#include "platform/windows/painting/host_text.h"

namespace platform {

namespace {
// On hosts that have none of their own.
QString& ownSelection() {
  static QString& text = *new QString;
  return text;
}
}  // namespace

std::string lastSelection() {
  QString text;
  callScreen([&] {
    const QClipboard& host = *QGuiApplication::clipboard();
    text = host.supportsSelection() ? host.text(QClipboard::Selection) : ownSelection();
  });
  // Any CR is dropped first, so a host text that already has CR LF doesn't end up with two CRs.
  return programText(text.remove('\r').replace('\n', "\r\n"));
}

void noteSelection(const std::string& text) {
  // The converted text moves into the closure, so nothing refers to the caller's string later.
  postToScreen([selected = hostText(text).remove('\r')] {
    QClipboard& host = *QGuiApplication::clipboard();
    host.supportsSelection() ? host.setText(selected, QClipboard::Selection)
                             : void(ownSelection() = selected);
  });
}

}  // namespace platform
