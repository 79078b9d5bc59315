// The documents' interfaces over the script that runs beside each page. Every object here holds its
// control and fails once the control shows another page.
#pragma once

#include "platform/html/control/page.h"
#include "platform/html/html_document.h"
#include "platform/html/web_browser.h"

namespace platform::html {

// A control that shows pages, as its documents use it.
class DocumentOwner {
 public:
  virtual ~DocumentOwner() = default;
  virtual int shownPage() const = 0;  // each page has a number of its own
  virtual HWND window() const = 0;
  virtual QString pageAddress(int frame) const = 0;
  virtual QString windowName(int frame) const = 0;
  virtual PageSelection selection() const = 0;
  // Functions of page_script.js: waiting for the answer, or without any.
  virtual std::optional<QJsonValue> call(int frame, const QString& function,
                                         const QJsonArray& arguments) = 0;
  virtual void send(int frame, const QString& function, const QJsonArray& arguments) = 0;
  // While the page waits for its host, this is all that can be said of it.
  virtual std::optional<std::vector<PageLink>> linksWhileAsked(int frame) const = 0;
  virtual void runCommand(PageCommand command) = 0;
  virtual void setHandler(IDocHostUIHandler* handler) = 0;
  virtual IOleCommandTarget* commands() = 0;  // null: it has none
};

// Each gives one reference.
IDispatch* newDocument(std::shared_ptr<DocumentOwner> owner, int frame);
// What lies under the mouse when a menu is asked for.
IDispatch* newElementUnderMenu(std::shared_ptr<DocumentOwner> owner, const MenuWish& wish);

}  // namespace platform::html
