// Brings what a page tells and asks from the screen thread to its control's thread.
#pragma once

#include "platform/html/control/browser.h"

namespace platform::html {

class BrowserEvents : public PageHost {
 public:
  explicit BrowserEvents(Browser& browser) : browser_(&browser), thread_(browser.thread_) {}

  NavigationAnswer mayNavigate(const Navigation& navigation) override;
  NewWindow openWindow(const WindowWishes& wishes) override;
  TalkAnswer talk(Talk kind, const QString& text, const QString& proposal) override;
  std::optional<SignIn> signIn(const QString& server, const QString& realm) override;
  QStringList chooseFiles(bool several) override;
  QString chooseTarget(const QString& name) override;

  void loadBegan() override;
  void committed(int frame, const QString& address, const QString& windowName) override;
  void frameCompleted(int frame, const QString& address) override;
  void loadEnded() override;
  void loadFailed(const QString& address) override;
  void movedWithin(const QString& address) override;
  void opensOutside(const QString& address) override;
  void progressed(int percent) override;
  void titled(const QString& title) override;
  void pointsAt(const QString& address) override;
  void historyChanged(bool back, bool forward) override;
  void selectionChanged(const PageSelection& selection) override;
  void caretMoved() override {}
  void edited() override {}
  void wantsMenu(const MenuWish& wish) override;
  void wantsClosing() override;
  void wantsBack() override;
  void painted(const QRect& area) override;
  void pointerChanged(int systemCursor) override;
  void tipChanged(const QString& tip) override;

 private:
  void tell(std::function<void(Browser&)> news) const;

  // Until the control's window goes, which closes the page and with it this.
  const CComPtr<Browser> browser_;
  const OwnerThread thread_;
};

}  // namespace platform::html
