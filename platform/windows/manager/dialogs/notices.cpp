/*
 * Moves a waiting notice into a detached thread and shows it there in a message box.
 */
#include "platform/windows/manager/dialogs/notices.h"

#include <thread>

#include "platform/kernel/processes/notice.h"
#include "platform/windows/manager/dialogs/dialogs.h"

namespace platform {

void showNotice() {
  auto notice = WaitingNotice::take();
  if (!notice) return;
  std::thread([notice = std::move(*notice)] {
    const int answer = MessageBox(nullptr, notice.text().c_str(), "Settings",
                                  MB_OK | MB_ICONWARNING | MB_SETFOREGROUND);
    // MessageBox returns 0 if it cannot open; the notice then stays unsettled.
    if (answer == IDOK) notice.settle();
  }).detach();
}

}  // namespace platform
