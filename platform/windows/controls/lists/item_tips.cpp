#include "platform/windows/controls/lists/item_tips.h"

#include <utility>

#include "platform/windows/controls/tooltips.h"

namespace platform {

void ItemTips::create(HWND control) {
  if (tips_) return;
  tips_ = CreateWindowEx(0, TOOLTIPS_CLASS, nullptr, WS_POPUP, 0, 0, 0, 0, control, nullptr,
                         nullptr, nullptr);
  own_ = true;
}

HWND ItemTips::use(HWND tips) {
  own_ = false;
  area_ = {};
  return std::exchange(tips_, tips);
}

void ItemTips::end() {
  const HWND tips = own_ ? tips_ : HWND();
  use({});
  if (IsWindow(tips)) DestroyWindow(tips);
}

void ItemTips::pointAt(HWND control, UINT_PTR item, const RECT& area) {
  if (!tips_ || (item == item_ && EqualRect(&area, &area_))) return;
  TOOLINFO tool{};
  tool.cbSize = sizeof tool;
  tool.hwnd = control;
  tool.uId = item_;
  if (!IsRectEmpty(&area_)) SendMessage(tips_, TTM_DELTOOL, 0, reinterpret_cast<LPARAM>(&tool));
  item_ = item;
  area_ = area;
  if (IsRectEmpty(&area)) return;
  tool.uId = item;
  tool.rect = area;
  tool.lpszText = LPSTR_TEXTCALLBACK;
  SendMessage(tips_, TTM_ADDTOOL, 0, reinterpret_cast<LPARAM>(&tool));
}

void ItemTips::relay(HWND control, UINT message, WPARAM wParam, LPARAM lParam) const {
  if (!tips_) return;
  MSG event{control, message, wParam, lParam, 0, {}};
  SendMessage(tips_, TTM_RELAYEVENT, 0, reinterpret_cast<LPARAM>(&event));
}

}  // namespace platform
