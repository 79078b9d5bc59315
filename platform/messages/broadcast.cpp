// Messages to the top-level windows of all programs.
#include "platform/kernel/processes/threads.h"
#include "platform/messages/programs.h"
#include "platform/messages/send.h"

namespace platform {
namespace {

constexpr SendLimits patient{INFINITE, true, false};
constexpr UINT firstRegistered = 0xC000;

std::vector<ListedWindow> windowsToAsk() {
  if (WindowSystem* const system = windowSystem()) system->beforeAskingAll();
  return listWindows();
}

// Windows that don't know the message answer 0 by default, so only the others count.
bool refuses(const MessageResult& result) {
  return result.end == MessageResult::End::answered && !result.byDefault && result.value == 0;
}

}  // namespace

LRESULT askAllWindows(const SentMessage& message) {
  if (!mayWaitForOthers()) return 0;
  bool refused = false;
  for (const ListedWindow& window : windowsToAsk()) {
    refused = refuses(sendMessage({window.handle, message.message, message.wParam, message.lParam},
                                  patient)) ||
              refused;
    // Nobody else need be asked; what the system tells goes to everyone.
    if (refused && message.message >= firstRegistered) break;
  }
  return refused ? 0 : 1;
}

}  // namespace platform

using namespace platform;

LONG BroadcastSystemMessage(DWORD flags, DWORD* recipients, UINT message, WPARAM wParam,
                            LPARAM lParam) {
  if (recipients && *recipients != BSM_ALLCOMPONENTS && !(*recipients & BSM_APPLICATIONS)) return 1;
  const bool asks = !(flags & BSF_POSTMESSAGE);
  if (asks && !mayWaitForOthers()) return -1;
  for (const ListedWindow& window : asks ? windowsToAsk() : listWindows()) {
    const bool isOwn = findWindow(window.handle) != nullptr;
    if ((flags & BSF_IGNORECURRENTTASK) && isOwn) continue;
    if (!asks) {
      if (isOwn)
        PostMessage(window.handle, message, wParam, lParam);
      else
        postNotice(window.handle, message, wParam, lParam);
      continue;
    }
    const MessageResult result = sendMessage({window.handle, message, wParam, lParam}, patient);
    // Who waits without a limit must know that all agreed: a hung window hasn't.
    const bool denied = result.end == MessageResult::End::hung
                            ? (flags & BSF_NOTIMEOUTIFNOTHUNG) != 0
                            : result.value == BROADCAST_QUERY_DENY;
    if ((flags & BSF_QUERY) && denied) return 0;
  }
  return 1;
}
