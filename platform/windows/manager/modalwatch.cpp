/*
 * Holds one process-wide watcher pointer, atomic so that threads can exchange it without a lock.
 */
#include "platform/windows/manager/modalwatch.h"

#include <atomic>

namespace platform {

namespace {
std::atomic<ModalWatcher*> current{nullptr};
}

void setModalWatcher(ModalWatcher* watcher) { current = watcher; }
ModalWatcher* modalWatcher() { return current; }

}  // namespace platform
