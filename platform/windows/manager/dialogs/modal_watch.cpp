/*
 * Holds a single watcher for the whole process, atomic so that any thread may set or read it.
 */
#include "platform/windows/manager/dialogs/modal_watch.h"

#include <atomic>

namespace platform {

namespace {
std::atomic<ModalWatcher*> current{nullptr};
}

void setModalWatcher(ModalWatcher* watcher) { current = watcher; }
ModalWatcher* modalWatcher() { return current; }

}  // namespace platform
