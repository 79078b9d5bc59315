// Brings what a page tells and asks from the screen thread to its control's thread.
#pragma once

#include "platform/html/control/browser.h"
#include "platform/html/control/window_events.h"

namespace platform::html {

class BrowserEvents : public WindowEvents {
 public:
  explicit BrowserEvents(Browser& browser)
      : WindowEvents(browser.window(), browser.page()), browser_(&browser) {}

  NavigationAnswer mayNavigate(const Navigation& navigation) override;
  NewWindow openWindow(const WindowWishes& wishes) override;

  void loadBegan() override;
  void committed(int frame, const QString& address, const QString& windowName) override;
  void frameCompleted(int frame, const QString& address) override;
  void loadEnded() override;
  void loadFailed(const QString& address, const QString& fault) override;
  void movedWithin(const QString& address) override;
  void opensOutside(const QString& address) override;
  void progressed(int percent) override;
  void titled(const QString& title) override;
  void pointsAt(const QString& address) override;
  void historyChanged(bool back, bool forward) override;
  void selectionChanged(const PageSelection& selection) override;
  void wantsMenu(const MenuWish& wish) override;
  void wantsClosing() override;
  void wantsBack() override;
  void wantsPrinting() override;
  void fillsScreen(bool whole) override;

 private:
  HWND asksOver() const override { return browser_->shownWindow(); }
  void tell(std::function<void(Browser&)> news) const;

  // Until the control's window goes, which closes the page and with it this.
  const CComPtr<Browser> browser_;
};

}  // namespace platform::html
