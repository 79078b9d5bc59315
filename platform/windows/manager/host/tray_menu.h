// Menus of icons in a notification area that shows menus itself. The program opens its menu when
// the icon is clicked, as ever: it is asked in advance, and what it wants to open goes to the host.
// When the person has chosen, it opens the menu once more, and that returns the choice at once.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/kernel/types.h"

class QMenu;

namespace platform {

struct TrayMenuItem {
  UINT command = 0;
  std::string text;
  bool separator = false, disabled = false, checked = false;
  std::vector<TrayMenuItem> popup;
  bool operator==(const TrayMenuItem&) const = default;
};
using TrayMenuItems = std::vector<TrayMenuItem>;

// While the program handles a click that the host has not yet, or already, shown a menu for.
class TrayMenuRequest {
 public:
  explicit TrayMenuRequest(UINT chosen);  // 0: nothing yet
  ~TrayMenuRequest();
  TrayMenuRequest(const TrayMenuRequest&) = delete;
  TrayMenuRequest& operator=(const TrayMenuRequest&) = delete;

  static TrayMenuRequest* current();  // of this thread; null: menus open as windows
  UINT answer(HMENU menu);            // instead of opening it; 0: nothing is chosen
  const TrayMenuItems& items() const { return items_; }

 private:
  UINT chosen_;
  TrayMenuItems items_;
};

// On the screen thread.
void fillTrayMenu(QMenu& menu, const TrayMenuItems& items, const std::function<void(UINT)>& choose);

}  // namespace platform
