/*
 * Turns key codes and typed characters into selections, openings and choices, by the same calls
 * that the mouse uses. Input goes to the last open popup, or to the bar when none is open. A code
 * that key() refuses is translated by the caller and comes back through character(); a letter that
 * fits no item is passed to the owner, whose answer decides.
 */
#include <algorithm>

#include "platform/kernel/letters.h"
#include "platform/windows/manager/input/input.h"
#include "platform/windows/manager/menus/menu_session.h"
#include "platform/windows/manager/system.h"

namespace platform {

namespace {

// Answers to WM_MENUCHAR.
enum : WORD { MNC_IGNORE, MNC_CLOSE, MNC_EXECUTE, MNC_SELECT };

// Several items may share a letter; one without a letter of its own answers to its first.
std::vector<int> itemsForLetter(const std::vector<MenuItem>& items, const std::string& letter) {
  std::vector<int> found;
  for (size_t i = 0; i < items.size(); ++i) {
    const std::string own = mnemonicOf(items[i].text);
    const std::string first = lowerCase(letterAt(items[i].text, 0));
    if ((own.empty() ? first : own) == letter && !items[i].isSeparator())
      found.push_back(static_cast<int>(i));
  }
  return found;
}

}  // namespace

bool MenuSession::key(int code) {
  OpenPopup* popup = lastPopup();
  switch (code) {
    case VK_MENU:
    case VK_F10:
      done_ = true;
      return true;
    case VK_ESCAPE:
      // With a bar, even the only popup is just closed and its bar item stays selected. Without
      // one, leaving the first popup ends the visit.
      if (popups_.size() > 1 || (bar_ && popup))
        closeLast();
      else
        done_ = true;
      return true;
    case VK_DOWN:
    case VK_UP:
      if (popup) {
        moveSelection(*popup, popup->selected, code == VK_DOWN ? 1 : -1);
      } else {
        selectBar(barSelected_, true);
        selectFirst();
      }
      return true;
    case VK_HOME:
    case VK_END:
      // Starting from no item makes moveSelection() begin at the first or last one.
      if (popup) moveSelection(*popup, noMenuItem, code == VK_HOME ? 1 : -1);
      return true;
    case VK_RIGHT:
      if (popup && popup->hasSubmenuSelected())
        chooseByKey(*popup, popup->selected);
      else
        moveBar(1);
      return true;
    case VK_LEFT:
      if (popups_.size() > 1)
        closeLast();
      else
        moveBar(-1);
      return true;
    case VK_RETURN:
      if (!popup)
        chooseBar(barSelected_);
      else if (popup->selected != noMenuItem)
        chooseByKey(*popup, popup->selected);
      else
        done_ = true;
      return true;
    default:
      return false;
  }
}

void MenuSession::moveSelection(OpenPopup& popup, int from, int direction) {
  const int count = static_cast<int>(popup.items.size());
  for (int i = 0; i < count; ++i) {
    // Wraps at both ends: of 5 items, down from 4 gives (4 + 1 + 5) % 5 = 0, up from 0 gives 4.
    // The loop's limit of count steps ends the search among nothing but separators.
    from =
        from == noMenuItem ? (direction > 0 ? 0 : count - 1) : (from + direction + count) % count;
    if (popup.items[static_cast<size_t>(from)].isSeparator()) continue;
    select(popup, from, false, false);
    return;
  }
}

void MenuSession::selectFirst() {
  OpenPopup* popup = lastPopup();
  if (popup && popup->selected == noMenuItem) moveSelection(*popup, noMenuItem, 1);
}

void MenuSession::chooseByKey(OpenPopup& popup, int item) {
  choose(popup, static_cast<size_t>(item));
  // The choice may have opened a submenu, which then starts with its first item selected.
  if (!done_) selectFirst();
}

void MenuSession::moveBar(int direction) {
  if (!bar_) return;
  const int count = GetMenuItemCount(bar_);
  // Must be read before selectBar(), which closes the popups.
  const bool open = !popups_.empty();
  if (count <= 0) return;
  selectBar((barSelected_ + direction + count) % count, open);
  if (open) selectFirst();
}

void MenuSession::character(char typed) {
  const std::string letter = typed_.add(typed);
  if (letter.empty()) return;
  OpenPopup* popup = lastPopup();
  const std::vector<MenuItem> items = popup ? popup->items : itemsOf(bar_);
  const std::vector<int> meant = itemsForLetter(items, lowerCase(letter));
  if (meant.empty()) {
    askForCharacter(typed);
  } else if (!popup) {
    chooseBar(meant.front());
  } else if (meant.size() == 1) {
    select(*popup, meant.front(), false, false);
    chooseByKey(*popup, meant.front());
  } else {
    // Items sharing a letter take turns and none is chosen. With items 1 and 4 meant, 1 leads to
    // 4, and 4 leads past the end and back to 1. This needs the ascending order that
    // itemsForLetter() gives.
    const auto next = std::ranges::upper_bound(meant, popup->selected);
    select(*popup, next == meant.end() ? meant.front() : *next, false, false);
  }
}

void MenuSession::askForCharacter(char typed) {
  OpenPopup* popup = lastPopup();
  const HMENU menu = popup ? popup->menu : bar_;
  const LRESULT answer = SendMessage(owner_, WM_MENUCHAR, MAKEWPARAM(typed, popup ? MF_POPUP : 0),
                                     static_cast<LPARAM>(menu.number()));
  const int item = LOWORD(static_cast<DWORD>(answer));
  // For a bar this is false, so only MNC_CLOSE has an effect there.
  const bool exists = popup && item < static_cast<int>(popup->items.size());
  switch (HIWORD(static_cast<DWORD>(answer))) {
    case MNC_CLOSE:
      done_ = true;
      break;
    case MNC_EXECUTE:
      if (exists) choose(*popup, static_cast<size_t>(item));
      break;
    case MNC_SELECT:
      if (exists) select(*popup, item, false, false);
      break;
    default:
      MessageBeep(0);
      break;
  }
}

}  // namespace platform
