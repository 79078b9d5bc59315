/*
 * Lets the modal watcher answer a menu in place of mouse and keyboard. The answer is a path of
 * item texts or a command number, looked up from the last open popup and carried out by the
 * session's own select and choose, so the owner hears of selections and openings as usual. It runs
 * once, before the loop takes its first message.
 */
#include <algorithm>

#include "platform/windows/manager/dialogs/modal_watch.h"
#include "platform/windows/manager/menus/menu_session.h"

namespace platform {

// A test has said beforehand what the person picks.
void MenuSession::chooseForTest() {
  ModalWatcher* watcher = modalWatcher();
  if (!watcher || done_) return;
  ModalOpening opening;
  opening.kind = ModalOpening::Kind::menu;
  opening.window = opening.owner = owner_;
  const std::optional<MenuChoice> choice = watcher->menuChoice(opening);
  if (!choice) return;
  if (!choice->path.empty())
    choosePath(choice->path);
  else if (choice->command && !popups_.empty())
    chooseCommand(choice->command);
  // Ends the visit even when nothing matched, so a test does not wait for input.
  done_ = true;
}

void MenuSession::choosePath(const std::string& path) {
  for (size_t from = 0; from <= path.size();) {
    // "Sort|Name" gives "Sort" (0 to 4) and then "Name" (5 to 9), where min turns npos into the
    // end.
    const size_t to = std::min(path.find('|', from), path.size());
    const std::string wanted = path.substr(from, to - from);
    from = to + 1;
    if (popups_.empty()) return;
    OpenPopup& popup = *popups_.back();
    const auto found = std::find_if(popup.items.begin(), popup.items.end(), [&](const auto& item) {
      return withoutPrefix(item.text) == wanted;
    });
    if (found == popup.items.end()) return;
    const auto index = static_cast<int>(found - popup.items.begin());
    select(popup, index, false, false);
    choose(popup, static_cast<size_t>(index));
    if (done_) return;
  }
}

// Opens every submenu in turn, since the program may fill or disable items only then.
bool MenuSession::chooseCommand(UINT command) {
  OpenPopup& popup = *popups_.back();
  for (size_t i = 0; i < popup.items.size(); ++i)
    if (!popup.items[i].popup && popup.items[i].id == command && !popup.items[i].isSeparator()) {
      select(popup, static_cast<int>(i), false, false);
      choose(popup, i);
      return true;
    }
  for (size_t i = 0; i < popup.items.size(); ++i) {
    if (!popup.items[i].popup) continue;
    const size_t depth = popups_.size();
    select(popup, static_cast<int>(i), true, false);
    // Nothing opened, as for a disabled item.
    if (popups_.size() == depth) continue;
    if (chooseCommand(command)) return true;
    while (popups_.size() > depth) closeLast();
  }
  return false;
}

}  // namespace platform
