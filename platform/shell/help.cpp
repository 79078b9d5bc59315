#include "platform/shell/help.h"

#include <mutex>
#include <utility>

#include "platform/kernel/errors.h"
#include "platform/shell/help_file.h"
#include "platform/shell/help_window.h"
#include "platform/windows/manager/input/input.h"

namespace platform {
namespace {

struct HelpState {
  std::mutex lock;
  std::vector<HelpRequest> requests;
  std::optional<POINT> popupPlace;

  static HelpState& instance() {
    static HelpState& state = *new HelpState;
    return state;
  }
};

POINT takePopupPlace() {
  POINT place;
  GetCursorPos(&place);
  HelpState& state = HelpState::instance();
  std::lock_guard guard(state.lock);
  if (state.popupPlace) place = *std::exchange(state.popupPlace, std::nullopt);
  return place;
}

}  // namespace

std::vector<HelpRequest> helpRequests() {
  HelpState& state = HelpState::instance();
  std::lock_guard guard(state.lock);
  return state.requests;
}

}  // namespace platform

BOOL WinHelp(HWND owner, LPCSTR file, UINT command, ULONG_PTR data) {
  using namespace platform;
  if (command == HELP_SETPOPUP_POS) {
    HelpState& state = HelpState::instance();
    std::lock_guard guard(state.lock);
    state.popupPlace = POINT{static_cast<SHORT>(LOWORD(data)), static_cast<SHORT>(HIWORD(data))};
    return TRUE;
  }
  const POINT place = takePopupPlace();
  {
    HelpState& state = HelpState::instance();
    std::lock_guard guard(state.lock);
    state.requests.push_back({file ? file : "", command, data, place});
  }
  if (command == HELP_QUIT) return TRUE;
  const std::string path = shell::findHelpFile(file ? file : "");
  if (path.empty()) {
    SetLastError(ERROR_FILE_NOT_FOUND);
    return FALSE;
  }
  const bool isTopic = command == HELP_CONTEXT || command == HELP_CONTEXTPOPUP;
  auto topic = shell::readHelpTopic(path, isTopic ? static_cast<DWORD>(data) : 0);
  if (!topic && command == HELP_CONTEXT) topic = shell::readHelpTopic(path, 0);
  if (!topic) return FALSE;
  if (command == HELP_CONTEXTPOPUP) {
    shell::showHelpPopup(owner, *topic, place);
  } else {
    shell::showHelpTopic(path, *topic);
  }
  return TRUE;
}
