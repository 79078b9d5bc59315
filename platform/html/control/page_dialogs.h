// What a page's control asks the person. On the thread of the control's window.
#pragma once

#include "platform/html/control/page.h"

namespace platform::html {

TalkAnswer talkFor(HWND window, Talk kind, const QString& text, const QString& proposal);
std::optional<SignIn> askSignIn(HWND window, const QString& server, const QString& realm);
// Files of the host.
QStringList askFiles(HWND window, bool several);
QString askTarget(HWND window, const QString& name);

struct SaveChoice {
  QString hostPath;
  SaveAs kind = SaveAs::page;
};
std::optional<SaveChoice> askSaveAs(HWND window, const QString& title);

// Stays open over the control's window until it is closed; `find` starts a search.
struct FindWish {
  QString text;
  bool backwards = false;
  bool matchCase = false;
};
void showFindDialog(HWND window, std::function<void(const FindWish&)> find);
void tellNotFound(HWND window, const QString& text);
void showSourceWindow(HWND window, const QString& title, const QString& source);

}  // namespace platform::html
