/*
 * Copies a program's menu into plain items and builds a QMenu from such items. A TrayMenuRequest
 * is found by its own thread through current() until it ends or answer() has handed out a choice;
 * answer() stores the menu's items in it and gives the chosen command. fillTrayMenu passes the
 * command of a triggered entry to its callback, from submenus too.
 */
#include "platform/windows/manager/host/tray_menu.h"

#include <QMenu>

#include "platform/kernel/files/files.h"
#include "platform/kernel/unicode.h"
#include "platform/windows/manager/menus/menu_data.h"

namespace platform {

namespace {

thread_local TrayMenuRequest* currentRequest = nullptr;

TrayMenuItems itemsFor(HMENU menu) {
  TrayMenuItems items;
  for (const MenuItem& item : itemsOf(menu))
    items.push_back({item.id, cleanUtf8(item.text), item.isSeparator(), item.isDisabled(),
                     (item.state & MF_CHECKED) != 0,
                     item.popup ? itemsFor(item.popup) : TrayMenuItems()});
  return items;
}

}  // namespace

TrayMenuRequest::TrayMenuRequest(UINT chosen) : chosen_(chosen) { currentRequest = this; }
TrayMenuRequest::~TrayMenuRequest() { currentRequest = nullptr; }
TrayMenuRequest* TrayMenuRequest::current() { return currentRequest; }

UINT TrayMenuRequest::answer(HMENU menu) {
  items_ = itemsFor(menu);
  // With 7 chosen, the first call returns 7 and current() is null afterwards; with 0 the request
  // stays current, and a later menu replaces items_.
  if (chosen_) currentRequest = nullptr;  // what was chosen may open windows and menus
  return std::exchange(chosen_, 0);
}

void fillTrayMenu(QMenu& menu, const TrayMenuItems& items,
                  const std::function<void(UINT)>& choose) {
  menu.clear();
  for (const TrayMenuItem& item : items) {
    const QString text = QString::fromStdString(item.text);
    // A popup without entries comes as an empty list, so it ends up as a plain item here.
    if (!item.popup.empty()) {
      QMenu* const popup = menu.addMenu(text);
      popup->setDisabled(item.disabled);
      fillTrayMenu(*popup, item.popup, choose);
    } else if (item.separator) {
      menu.addSeparator();
    } else {
      QAction* const action = menu.addAction(text);
      action->setDisabled(item.disabled);
      action->setCheckable(item.checked);
      action->setChecked(item.checked);
      QObject::connect(action, &QAction::triggered, [choose, id = item.command] { choose(id); });
    }
  }
}

}  // namespace platform
