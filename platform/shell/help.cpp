#include "platform/shell/help.h"

#include <mutex>
#include <utility>

#include "platform/kernel/errors.h"
#include "platform/messages/messages.h"
#include "platform/shell/help_file.h"
#include "platform/windows/windows.h"

namespace platform {
namespace {

using shell::HelpTopic;

constexpr char popupClass[] = "HelpPopup";
constexpr char topicClass[] = "HelpTopic";
constexpr int margin = 8;
constexpr int popupWidth = 300;
constexpr int lineHeight = 16;

struct HelpState {
  std::mutex lock;
  std::vector<HelpRequest> requests;
  std::optional<POINT> popupPlace;

  static HelpState& instance() {
    static HelpState& state = *new HelpState;
    return state;
  }
};

int textHeight(HDC context, const HelpTopic& topic, int width) {
  RECT area{0, 0, width, 0};
  DrawText(context, topic.text.c_str(), -1, &area, DT_WORDBREAK | DT_CALCRECT | DT_NOPREFIX);
  return area.bottom;
}

// Shows one topic. The window owns its text and ends with itself: a popup at the next click or
// key, a topic when it is closed.
struct HelpWindow {
  HelpTopic topic;
  int scrolled = 0;

  static HelpWindow* of(HWND window) {
    return reinterpret_cast<HelpWindow*>(GetWindowLongPtr(window, GWLP_USERDATA));
  }

  void paint(HWND window) const {
    PAINTSTRUCT paint;
    const HDC context = BeginPaint(window, &paint);
    RECT area;
    GetClientRect(window, &area);
    FillRect(context, &area, GetSysColorBrush(COLOR_INFOBK));
    InflateRect(&area, -margin, -margin);
    area.top -= scrolled;
    SelectObject(context, GetStockObject(DEFAULT_GUI_FONT));
    SetBkMode(context, TRANSPARENT);
    SetTextColor(context, GetSysColor(COLOR_INFOTEXT));
    DrawText(context, topic.text.c_str(), -1, &area, DT_WORDBREAK | DT_NOPREFIX);
    EndPaint(window, &paint);
  }

  void scroll(HWND window, int distance) {
    RECT area;
    GetClientRect(window, &area);
    const HDC context = GetDC(window);
    SelectObject(context, GetStockObject(DEFAULT_GUI_FONT));
    const int hidden =
        textHeight(context, topic, area.right - 2 * margin) + 2 * margin - area.bottom;
    ReleaseDC(window, context);
    scrolled = std::clamp(scrolled + distance, 0, std::max(0, hidden));
    InvalidateRect(window, nullptr, TRUE);
  }
};

LRESULT commonProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
  if (message == WM_NCCREATE) {
    SetWindowLongPtr(
        window, GWLP_USERDATA,
        reinterpret_cast<LONG_PTR>(reinterpret_cast<const CREATESTRUCT*>(lParam)->lpCreateParams));
  } else if (message == WM_PAINT) {
    HelpWindow::of(window)->paint(window);
    return 0;
  } else if (message == WM_NCDESTROY) {
    delete HelpWindow::of(window);
    SetWindowLongPtr(window, GWLP_USERDATA, 0);
  }
  return DefWindowProc(window, message, wParam, lParam);
}

LRESULT popupProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case WM_LBUTTONDOWN:
    case WM_RBUTTONDOWN:
    case WM_KEYDOWN:
    case WM_KILLFOCUS:
      PostMessage(window, WM_CLOSE, 0, 0);
      return 0;
    default:
      return commonProcedure(window, message, wParam, lParam);
  }
}

LRESULT topicProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
  if (message == WM_MOUSEWHEEL) {
    HelpWindow::of(window)->scroll(window,
                                   -static_cast<SHORT>(HIWORD(wParam)) / 120 * 3 * lineHeight);
    return 0;
  }
  if (message == WM_KEYDOWN) {
    if (wParam == VK_ESCAPE) PostMessage(window, WM_CLOSE, 0, 0);
    if (wParam == VK_DOWN) HelpWindow::of(window)->scroll(window, lineHeight);
    if (wParam == VK_UP) HelpWindow::of(window)->scroll(window, -lineHeight);
    return 0;
  }
  return commonProcedure(window, message, wParam, lParam);
}

void registerClasses() {
  static const bool done = [] {
    WNDCLASS kind{};
    kind.hCursor = LoadCursor(nullptr, IDC_ARROW);
    kind.lpfnWndProc = popupProcedure;
    kind.lpszClassName = popupClass;
    RegisterClass(&kind);
    kind.lpfnWndProc = topicProcedure;
    kind.lpszClassName = topicClass;
    RegisterClass(&kind);
    return true;
  }();
  static_cast<void>(done);
}

void showPopup(HWND owner, const HelpTopic& topic, POINT middle) {
  registerClasses();
  const HDC screen = GetDC(nullptr);
  SelectObject(screen, GetStockObject(DEFAULT_GUI_FONT));
  const int height = textHeight(screen, topic, popupWidth - 2 * margin) + 2 * margin + 2;
  ReleaseDC(nullptr, screen);
  MONITORINFO monitor{};
  monitor.cbSize = sizeof monitor;
  GetMonitorInfo(MonitorFromPoint(middle, MONITOR_DEFAULTTONEAREST), &monitor);
  const RECT& work = monitor.rcWork;
  const int x = std::clamp<int>(middle.x - popupWidth / 2, work.left,
                                std::max<int>(work.left, work.right - popupWidth));
  const int y = std::clamp<int>(middle.y, work.top, std::max<int>(work.top, work.bottom - height));
  const HWND window =
      CreateWindowEx(WS_EX_TOOLWINDOW | WS_EX_TOPMOST, popupClass, "", WS_POPUP | WS_BORDER, x, y,
                     popupWidth, height, owner, nullptr, nullptr, new HelpWindow{topic});
  ShowWindow(window, SW_SHOW);
  SetFocus(window);
}

// The window stands by itself, and is served by whatever loop its thread runs.
void showTopic(const HelpTopic& topic) {
  registerClasses();
  const std::string title = topic.title.empty() ? "Help" : topic.title + " - Help";
  const HWND window =
      CreateWindowEx(0, topicClass, title.c_str(), WS_OVERLAPPEDWINDOW, CW_USEDEFAULT,
                     CW_USEDEFAULT, 420, 360, nullptr, nullptr, nullptr, new HelpWindow{topic});
  ShowWindow(window, SW_SHOW);
}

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
    showPopup(owner, *topic, place);
  } else {
    showTopic(*topic);
  }
  return TRUE;
}
