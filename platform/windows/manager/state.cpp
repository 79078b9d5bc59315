/*
 * Reaches the per-window screen data that hangs in each window's record and answers small
 * questions about parent chains and window text. The caller holds windowLock() while it uses a
 * ScreenPart.
 */
#include "platform/windows/manager/state.h"

namespace platform {

ScreenPart& screenPart(const Window& window) {
  // The slot is filled on first use, even through a const window, so callers never meet an empty
  // one.
  auto& slot = const_cast<Window&>(window).screen;
  if (!slot.has_value()) slot = std::make_shared<ScreenPart>();
  return *std::any_cast<std::shared_ptr<ScreenPart>&>(slot);
}

const Window& rootOf(const Window& window) {
  const Window* root = &window;
  while (root->parent) root = root->parent.get();
  return *root;
}

bool isShown(const Window& window) {
  for (const Window* each = &window; each; each = each->parent.get())
    if (!(each->style & WS_VISIBLE)) return false;
  return true;
}

DWORD threadOf(HWND window) { return window ? GetWindowThreadProcessId(window, nullptr) : 0; }

std::string windowText(HWND window) {
  // One extra character leaves room for the terminator, which the resize drops.
  std::string text(static_cast<size_t>(GetWindowTextLength(window)) + 1, '\0');
  text.resize(static_cast<size_t>(
      std::max(0, GetWindowText(window, text.data(), static_cast<int>(text.size())))));
  return text;
}

bool isSame(const RECT& a, const RECT& b) { return EqualRect(&a, &b); }

}  // namespace platform
