/*
 * Turns calls that a page makes on the screen thread into work for the control's own thread. News
 * is posted and the page goes on at once, while mayNavigate() and openWindow() hold the page up
 * until an answer comes. Titles and selections are put into the control's state from here, so a
 * busy control finds just the newest.
 */
#include "platform/html/control/browser_events.h"

#include <QUrl>

#include "platform/html/control/full_screen.h"
#include "platform/html/control/page_dialogs.h"
#include "platform/html/control/text.h"

namespace platform::html {

// The check runs when the news arrives, not when it is posted, as the control may close in
// between. The lambda's own CComPtr keeps the Browser alive until then.
void BrowserEvents::tell(std::function<void(Browser&)> news) const {
  thread().tell([browser = browser_, news = std::move(news)] {
    if (!browser->isClosed_) news(*browser);
  });
}

NavigationAnswer BrowserEvents::mayNavigate(const Navigation& navigation) {
  return ask<NavigationAnswer>([browser = browser_, navigation] {
    // A closed control gives the default answer, whose go is false: a refusal.
    return browser->isClosed_ ? NavigationAnswer() : browser->answerNavigation(navigation);
  });
}

// The opener's thread picks the control, that control's thread takes in the wishes, and the page
// is opened back here, because open() belongs to the screen thread.
NewWindow BrowserEvents::openWindow(const WindowWishes& wishes) {
  struct Answer {
    CComPtr<Browser> browser;
    bool outside = false;
  };
  const auto answer = ask<Answer>([browser = browser_, wishes] {
    Answer given;
    if (!browser->isClosed_) given.browser = browser->answerWindow(wishes, given.outside);
    return given;
  });
  if (!answer.browser) return {nullptr, answer.outside};
  // The new control may live on another thread, and its first request already bears its name.
  using Preparation = std::function<void(Page&)>;
  const CComPtr<Browser> other = answer.browser;
  const auto prepare = other->thread_.ask<Preparation>([other, wishes, opener = window()] {
    if (other->window() != opener) other->opener_ = opener;
    other->change([&](Browser::State& state) { state.wishes = wishes; });
    ++other->stops_;  // what it was about to show gives way
    return other->isClosed_ ? Preparation() : other->preparation();
  });
  // The optional is empty when the thread gave no answer, the function when the control had
  // closed. Either leaves page null, as does a missing engine.
  Page* const page = prepare && *prepare ? other->page_.open() : nullptr;
  if (page) (*prepare)(*page);
  return {page, false};
}

void BrowserEvents::loadBegan() {
  tell([](Browser& browser) { browser.loadBegan(); });
}
void BrowserEvents::committed(int frame, const QString& address, const QString& windowName) {
  tell([=](Browser& browser) { browser.committed(frame, address, windowName); });
}
void BrowserEvents::frameCompleted(int frame, const QString& address) {
  tell([=](Browser& browser) { browser.frameCompleted(frame, address); });
}
void BrowserEvents::loadEnded() {
  tell([](Browser& browser) { browser.loadEnded(); });
}
void BrowserEvents::loadFailed(const QString& address, const QString& fault) {
  // Read now and not in the lambda: by the time the news runs, the control may have begun another
  // load, and the failure must name its own.
  const int load = *browser_->begunLoad_;
  tell([=](Browser& browser) { browser.loadFailed(load, address, fault); });
}
void BrowserEvents::movedWithin(const QString& address) {
  tell([=](Browser& browser) { browser.movedWithin(address); });
}
void BrowserEvents::opensOutside(const QString& address) {
  tell([=](Browser& browser) { openInOtherProgram(browser.window(), address); });
}
void BrowserEvents::progressed(int percent) {
  tell([=](Browser& browser) { browser.progressed(percent); });
}
// A page may change it faster than a host can follow.
void BrowserEvents::titled(const QString& title) {
  // If "A", "B" and "C" come before the control takes newTitle, only "A" posts a call; the others
  // replace the text that waits.
  bool isWaiting = false;
  browser_->change(
      [&](Browser::State& state) { isWaiting = std::exchange(state.newTitle, title).has_value(); });
  if (!isWaiting) tell([](Browser& browser) { browser.titled(); });
}
void BrowserEvents::pointsAt(const QString& address) {
  tell([=](Browser& browser) { browser.tellStatus(address); });
}
void BrowserEvents::historyChanged(bool back, bool forward) {
  tell([=](Browser& browser) { browser.historyChanged(back, forward); });
}
void BrowserEvents::selectionChanged(const PageSelection& selection) {
  browser_->change([&](Browser::State& state) { state.selection = selection; });
}
void BrowserEvents::wantsMenu(const MenuWish& wish) {
  tell([=](Browser& browser) { browser.wantsMenu(wish); });
}
void BrowserEvents::wantsClosing() { PostMessage(browser_->window(), WM_CLOSE, 0, 0); }
void BrowserEvents::wantsBack() {
  tell([](Browser& browser) { browser.GoBack(); });
}
void BrowserEvents::wantsPrinting() {
  tell([](Browser& browser) {
    // Out of front, the wish is dropped, not kept for later.
    if (isInFront(browser.window())) browser.print(true, atSite(browser.pageAddress(0)));
  });
}
void BrowserEvents::fillsScreen(bool whole) {
  tell([=](Browser& browser) {
    const QString site = shownHost(QUrl(browser.pageAddress(0)).host(QUrl::FullyEncoded));
    const QString hint =
        (site.isEmpty() ? "This page" : site) + " fills the screen.  Press Esc to leave.";
    if (whole)
      fillScreen(browser.window(), textOf(hint));
    else
      leaveScreen(browser.window());
  });
}
}  // namespace platform::html
