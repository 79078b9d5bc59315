// What a page's control asks the person. On the thread of the control's window.
#pragma once

#include "platform/html/document/document.h"

namespace platform::html {

// Of several documents in a program the person looks at the active one only, and at none that other
// windows cover.
bool isInFront(HWND page);
// The site of an address as the titles of dialogs name it: " at www.example.org". Empty: it has
// none.
QString atSite(const QString& address);
QString shownHost(const QString& host);

TalkAnswer talkFor(HWND window, Talk kind, const QString& from, const QString& text,
                   const QString& proposal);
std::optional<SignIn> askSignIn(HWND window, const QString& server, const QString& realm);
// Files of the host.
QStringList askFiles(HWND window, const QString& from, FileWish wish);
QString askTarget(HWND window, const QString& from, const QString& name);

// As its kind of address is registered; the person is told when there is none.
void openInOtherProgram(HWND window, const QString& address);

// A small window for each download, with a button that ends it. It stays when its page goes.
void showDownload(HWND window, const DownloadNews& news);

struct SaveChoice {
  QString hostPath;
  SaveAs kind = SaveAs::page;
};
std::optional<SaveChoice> askSaveAs(HWND window, QString title);
void tellNotSaved(HWND window, const QString& file);

// Stays open over the control's window and looks through its page until it is closed.
void showFindDialog(HWND window, std::shared_ptr<DocumentOwner> page);
void showSourceWindow(HWND window, const QString& title, const QString& source);

}  // namespace platform::html
