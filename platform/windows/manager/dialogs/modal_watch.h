// Tells what opens and waits for the person, so that a test can see and answer it. Every modal
// loop over a dialog or menu asks here; a program that nobody watches gets no watcher.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "platform/kernel/types.h"

namespace platform {

struct ModalOpening {
  enum class Kind { dialog, messageBox, menu } kind = Kind::dialog;
  HWND window;  // for a menu its owner
  HWND owner;
  int number = 0;  // of the dialog's template
  std::string title;
  std::string text;
  UINT type = 0;
};

// What the person picks in a menu: items by their texts, or a command; neither: it is closed.
struct MenuChoice {
  std::string path;
  UINT command = 0;
};

class ModalWatcher {
 public:
  virtual ~ModalWatcher() = default;
  // Called on the dialog's thread when it is shown and idle. It may be answered at once, by a
  // message or by ending it. The result is given back to closed().
  virtual int opened(const ModalOpening& what) = 0;
  virtual void closed(int ticket, int result) = 0;
  virtual std::optional<MenuChoice> menuChoice(const ModalOpening& what) = 0;
};
void setModalWatcher(ModalWatcher* watcher);
ModalWatcher* modalWatcher();

}  // namespace platform
