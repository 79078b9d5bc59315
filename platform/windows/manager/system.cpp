/*
 * Answers the metric, parameter and monitor calls from one locked record of settings, a fixed
 * table and values computed from the monitor list. A metric is looked up among the replaced values
 * first, then in the table, and is computed only if both lack it. Monitor questions go through
 * monitors(), which copies the stored list and lets leaveRoomForBars adjust the copy. A new list
 * enters through setMonitors, which stores it under the lock and tells the windows after releasing
 * it.
 */
#include "platform/windows/manager/system.h"

#include "platform/messages/window.h"
#include "platform/windows/manager/host/application_bars.h"
#include "platform/windows/manager/settings.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/painting/surface.h"

namespace platform {

namespace {

// Sizes of the classic look at 96 dots an inch. What depends on the screens is computed.
const std::map<int, int>& defaultMetrics() {
  static const auto& metrics = *new std::map<int, int>{
      {SM_CXVSCROLL, 16},
      {SM_CYHSCROLL, 16},
      {SM_CYCAPTION, 19},
      {SM_CXBORDER, 1},
      {SM_CYBORDER, 1},
      {SM_CXDLGFRAME, 3},
      {SM_CYDLGFRAME, 3},
      {SM_CYVTHUMB, 16},
      {SM_CXHTHUMB, 16},
      {SM_CXICON, 32},
      {SM_CYICON, 32},
      {SM_CXCURSOR, 32},
      {SM_CYCURSOR, 32},
      {SM_CYMENU, 19},
      {SM_MOUSEPRESENT, 1},
      {SM_CYVSCROLL, 16},
      {SM_CXHSCROLL, 16},
      {SM_CXMIN, 112},
      {SM_CYMIN, 27},
      {SM_CXSIZE, 18},
      {SM_CYSIZE, 18},
      {SM_CXFRAME, 4},
      {SM_CYFRAME, 4},
      {SM_CXMINTRACK, 112},
      {SM_CYMINTRACK, 27},
      {SM_CXDOUBLECLK, 4},
      {SM_CYDOUBLECLK, 4},
      {SM_CXICONSPACING, 75},
      {SM_CYICONSPACING, 75},
      {SM_CMOUSEBUTTONS, 3},
      {SM_CXEDGE, 2},
      {SM_CYEDGE, 2},
      {SM_CXMINSPACING, 160},
      {SM_CYMINSPACING, 24},
      {SM_CXSMICON, 16},
      {SM_CYSMICON, 16},
      {SM_CYSMCAPTION, 16},
      {SM_CXSMSIZE, 15},
      {SM_CYSMSIZE, 15},
      {SM_CXMENUSIZE, 18},
      {SM_CYMENUSIZE, 18},
      {SM_ARRANGE, 8},
      {SM_CXMINIMIZED, 160},
      {SM_CYMINIMIZED, 24},
      {SM_NETWORK, 3},
      {SM_CXDRAG, 4},
      {SM_CYDRAG, 4},
      {SM_CXMENUCHECK, 13},
      {SM_CYMENUCHECK, 13},
      {SM_MOUSEWHEELPRESENT, 1},
      {SM_SAMEDISPLAYFORMAT, 1},
  };
  return metrics;
}

constexpr int monitorHandleBase = 0x10001;

// The lock guards all the other fields and cannot be taken twice by one thread, so nothing that
// runs under it may call back into a function that takes it. The monitor list starts with one
// entry and setMonitors refuses an empty one, which is why front() needs no check elsewhere.
struct Settings {
  std::mutex lock;
  std::map<int, int> metrics;  // set by a test
  std::vector<Monitor> monitors{{{0, 0, 800, 800}, {0, 0, 800, 800}}};
  SystemSettings values;
};
Settings& settings() {
  static Settings& instance = *new Settings;
  return instance;
}

// The GetSystemMetrics calls below ask only for entries of the fixed table, so they never come
// back here. A replaced metric still counts in them: a caption of 30 instead of 19 changes
// SM_CYFULLSCREEN on a work area 800 high from 781 to 770.
int screenMetric(int index, const std::vector<Monitor>& screens) {
  const RECT& first = screens.front().area;
  const RECT& work = screens.front().workArea;
  RECT all = first;
  // The result is the bounding box of all monitors. With areas from 0 to 800 and from 800 to 1600
  // it is 1600 wide, and a monitor left of the first one makes its left edge negative.
  for (const Monitor& monitor : screens) UnionRect(&all, &all, &monitor.area);
  switch (index) {
    case SM_CXSCREEN:
      return first.right - first.left;
    case SM_CYSCREEN:
      return first.bottom - first.top;
    case SM_CXFULLSCREEN:
      return work.right - work.left;
    case SM_CYFULLSCREEN:
      return work.bottom - work.top - GetSystemMetrics(SM_CYCAPTION);
    case SM_CXMAXTRACK:
      return all.right - all.left + 12;
    case SM_CYMAXTRACK:
      return all.bottom - all.top + 12;
    case SM_CXMAXIMIZED:
      // The frame hangs over on both sides: a work area 800 wide with a frame of 4 gives 808.
      return work.right - work.left + 2 * GetSystemMetrics(SM_CXFRAME);
    case SM_CYMAXIMIZED:
      return work.bottom - work.top + 2 * GetSystemMetrics(SM_CYFRAME);
    case SM_XVIRTUALSCREEN:
      return all.left;
    case SM_YVIRTUALSCREEN:
      return all.top;
    case SM_CXVIRTUALSCREEN:
      return all.right - all.left;
    case SM_CYVIRTUALSCREEN:
      return all.bottom - all.top;
    case SM_CMONITORS:
      return static_cast<int>(screens.size());
    default:
      return 0;
  }
}

LOGFONT guiFont(int weight) {
  LOGFONT font{};
  // A negative height asks for the height of the characters themselves, without the internal
  // leading.
  font.lfHeight = -11;
  font.lfWeight = weight;
  font.lfCharSet = ANSI_CHARSET;
  std::strcpy(font.lfFaceName, "MS Sans Serif");
  return font;
}

bool nonClientMetrics(LPVOID data) {
  auto* metrics = static_cast<NONCLIENTMETRICS*>(data);
  // The size is compared before anything is written, so a structure of another size stays
  // untouched.
  if (metrics->cbSize != sizeof *metrics) return false;
  metrics->iBorderWidth = GetSystemMetrics(SM_CXFRAME) - GetSystemMetrics(SM_CXDLGFRAME);
  metrics->iScrollWidth = GetSystemMetrics(SM_CXVSCROLL);
  metrics->iScrollHeight = GetSystemMetrics(SM_CYHSCROLL);
  metrics->iCaptionWidth = GetSystemMetrics(SM_CXSIZE);
  metrics->iCaptionHeight = GetSystemMetrics(SM_CYCAPTION) - 1;
  metrics->lfCaptionFont = guiFont(FW_BOLD);
  metrics->iSmCaptionWidth = GetSystemMetrics(SM_CXSMSIZE);
  metrics->iSmCaptionHeight = GetSystemMetrics(SM_CYSMCAPTION) - 1;
  metrics->lfSmCaptionFont = guiFont(FW_NORMAL);
  metrics->iMenuWidth = GetSystemMetrics(SM_CXMENUSIZE);
  metrics->iMenuHeight = GetSystemMetrics(SM_CYMENU) - 1;
  metrics->lfMenuFont = metrics->lfStatusFont = metrics->lfMessageFont = guiFont(FW_NORMAL);
  return true;
}

// Squared distance of a point to a rectangle, 0 inside.
long long distance(const RECT& area, POINT point) {
  // The right edge is outside the rectangle, hence the 1 added there. For an area from 0 to 800
  // both ways, the point (803, -2) gives x = 4 and y = 2, so the result is 20.
  const long long x = point.x < area.left     ? area.left - point.x
                      : point.x >= area.right ? point.x - area.right + 1
                                              : 0;
  const long long y = point.y < area.top       ? area.top - point.y
                      : point.y >= area.bottom ? point.y - area.bottom + 1
                                               : 0;
  return x * x + y * y;
}

}  // namespace

SystemSettings systemSettings() {
  std::lock_guard guard(settings().lock);
  return settings().values;
}
// The change runs under the lock. It must only touch the values it is given; a call to
// systemSettings() or GetSystemMetrics from inside it would wait for itself.
void changeSystemSettings(const std::function<void(SystemSettings&)>& change) {
  std::lock_guard guard(settings().lock);
  change(settings().values);
}
void replaceMetric(int index, int value) {
  std::lock_guard guard(settings().lock);
  settings().metrics[index] = value;
}

std::vector<Monitor> screens() {
  std::lock_guard guard(settings().lock);
  return settings().monitors;
}

// Works on a copy, so the stored work areas keep the values given to setMonitors and the bars are
// taken into account anew at each call.
std::vector<Monitor> monitors(HWND withoutBar) {
  auto list = screens();
  leaveRoomForBars(list, withoutBar);
  return list;
}

void setMonitors(std::vector<Monitor> list) {
  if (list.empty()) return;
  bool changed = false;  // also by a panel of the host
  {
    std::lock_guard guard(settings().lock);
    // Compared before the move, since the old list is overwritten there. Equal lists still reach
    // workAreasChanged below, but not screensChanged.
    changed =
        !std::ranges::equal(list, settings().monitors, [](const Monitor& a, const Monitor& b) {
          return isSame(a.area, b.area) && isSame(a.workArea, b.workArea);
        });
    settings().monitors = std::move(list);
    const RECT& first = settings().monitors.front().area;
    setScreenSize(first.right - first.left, first.bottom - first.top);
  }
  // The lock is free again here, because whoever reads metrics or monitors in answer to the change
  // needs it.
  workAreasChanged();
  if (changed) screensChanged();
}

// The messages are posted, not sent, so the caller doesn't wait for the threads of other windows.
void workAreasChanged() {
  for (const WindowPointer& window : topLevelWindows())
    PostMessage(window->handle, WM_SETTINGCHANGE, SPI_SETWORKAREA, 0);
  fitMaximizedWindows();
}

RECT workAreaAt(POINT point) {
  const auto screens = monitors();
  // The distance is measured to the whole monitor, not to its work area, so a point on a bar still
  // belongs to the monitor around it. On a tie the earlier monitor wins.
  return std::min_element(screens.begin(), screens.end(),
                          [point](const Monitor& a, const Monitor& b) {
                            return distance(a.area, point) < distance(b.area, point);
                          })
      ->workArea;
}

static MONITORINFO monitorOf(HWND window) {
  MONITORINFO monitor{};
  monitor.cbSize = sizeof monitor;
  GetMonitorInfo(MonitorFromWindow(window, MONITOR_DEFAULTTOPRIMARY), &monitor);
  return monitor;
}

RECT workAreaOf(HWND window) { return monitorOf(window).rcWork; }

POINT screenCenterOf(HWND window) {
  // Uses the full monitor and not the work area, so the centre stays put when only the work area
  // changes. An area from 0 to 800 both ways gives (400, 400).
  const RECT screen = monitorOf(window).rcMonitor;
  return {(screen.left + screen.right) / 2, (screen.top + screen.bottom) / 2};
}

// Needs a real overlap: a rectangle that only touches an edge, or an empty one, is not on the
// screen.
bool isOnScreen(const RECT& area) {
  RECT common;
  for (const Monitor& monitor : monitors())
    if (IntersectRect(&common, &monitor.area, &area)) return true;
  return false;
}

}  // namespace platform

using namespace platform;

int GetSystemMetrics(int index) {
  {
    // The lock ends with this block, since monitors() below takes it again.
    std::lock_guard guard(settings().lock);
    const auto replaced = settings().metrics.find(index);
    if (replaced != settings().metrics.end()) return replaced->second;
  }
  const auto found = defaultMetrics().find(index);
  return found != defaultMetrics().end() ? found->second : screenMetric(index, monitors());
}

BOOL SystemParametersInfo(UINT action, UINT parameter, LPVOID data, UINT change) {
  // A copy is taken first, so no lock is held while the table below calls GetSystemMetrics.
  const SystemSettings now = systemSettings();
  // Settings that are one number, as the caller reads it.
  const std::map<UINT, int> numbers{
      {SPI_GETBEEP, 1},
      {SPI_GETBORDER, GetSystemMetrics(SM_CXFRAME) - GetSystemMetrics(SM_CXDLGFRAME)},
      {SPI_GETKEYBOARDSPEED, 31},
      {SPI_GETKEYBOARDDELAY, 1},
      {SPI_GETSCREENSAVETIMEOUT, 0},
      {SPI_GETSCREENSAVEACTIVE, now.screenSaver},
      {SPI_GETICONTITLEWRAP, 1},
      {SPI_GETMENUDROPALIGNMENT, 0},
      {SPI_GETDRAGFULLWINDOWS, now.dragFullWindows},
      {SPI_GETSCREENREADER, 0},
      {SPI_GETFONTSMOOTHING, isTextSmooth()},
      {SPI_GETKEYBOARDPREF, 0},
      {SPI_GETSNAPTODEFBUTTON, 0},
      {SPI_GETMOUSEHOVERTIME, static_cast<int>(now.hoverTime)},
      {SPI_GETWHEELSCROLLLINES, 3},
      {SPI_GETMENUSHOWDELAY, 0},
      {SPI_GETFOREGROUNDLOCKTIMEOUT, 0},
  };
  const auto number = numbers.find(action);
  if (number != numbers.end()) {
    if (!data) return FALSE;
    *static_cast<int*>(data) = number->second;
    return TRUE;
  }
  switch (action) {
    case SPI_GETWORKAREA:
      // The work area of the first monitor only, with the room for bars already considered.
      if (!data) return FALSE;
      *static_cast<RECT*>(data) = monitors().front().workArea;
      return TRUE;
    case SPI_SETWORKAREA: {
      if (!data) return FALSE;
      // Starts from screens() and not monitors(). Otherwise the adjustment for the bars would be
      // stored with the list and then applied again at the next read.
      auto list = screens();
      list.front().workArea = *static_cast<const RECT*>(data);
      // This tells the windows by itself, whatever the change flags say, so the case returns
      // without reaching the broadcast below.
      setMonitors(std::move(list));
      return TRUE;
    }
    case SPI_GETNONCLIENTMETRICS:
      return data && nonClientMetrics(data);
    case SPI_GETICONTITLELOGFONT:
      // Here the parameter is the size of the caller's buffer.
      if (!data || parameter < sizeof(LOGFONT)) return FALSE;
      *static_cast<LOGFONT*>(data) = guiFont(FW_NORMAL);
      return TRUE;
    case SPI_SETDRAGFULLWINDOWS:
      changeSystemSettings([&](SystemSettings& next) { next.dragFullWindows = parameter != 0; });
      break;
    case SPI_SETSCREENSAVEACTIVE:
      changeSystemSettings([&](SystemSettings& next) { next.screenSaver = parameter != 0; });
      break;
    case SPI_SETFONTSMOOTHING:
      smoothText(parameter != 0);
      break;
    case SPI_SETDOUBLECLICKTIME:
      changeSystemSettings([&](SystemSettings& next) { next.doubleClickTime = parameter; });
      break;
    // Accepted without storing anything, but the broadcast below still goes out if it is asked
    // for.
    case SPI_SETFOREGROUNDLOCKTIMEOUT:
    case SPI_SETDESKWALLPAPER:
      break;
    default:
      SetLastError(ERROR_INVALID_PARAMETER);
      return FALSE;
  }
  if (change & SPIF_SENDCHANGE) SendNotifyMessage(HWND_BROADCAST, WM_SETTINGCHANGE, action, 0);
  return TRUE;
}

HMONITOR MonitorFromPoint(POINT position, DWORD otherwise) {
  // One pixel wide and high, because an empty rectangle would intersect no monitor at all.
  const RECT area{position.x, position.y, position.x + 1, position.y + 1};
  return MonitorFromRect(&area, otherwise);
}

HMONITOR MonitorFromRect(const RECT* area, DWORD otherwise) {
  const auto screens = monitors();
  int best = -1;
  long long bestSize = 0;
  for (size_t i = 0; i < screens.size(); ++i) {
    RECT common;
    if (!IntersectRect(&common, &screens[i].area, area)) continue;
    // The 1LL makes the product 64 bits wide before large sides are multiplied. Only a strictly
    // larger overlap replaces the best, so equal halves go to the earlier monitor.
    const long long size = 1LL * (common.right - common.left) * (common.bottom - common.top);
    if (size > bestSize) {
      best = static_cast<int>(i);
      bestSize = size;
    }
  }
  if (best < 0) {
    if (otherwise == MONITOR_DEFAULTTONULL) return nullptr;
    // The first monitor is the answer for MONITOR_DEFAULTTOPRIMARY and the starting point for the
    // nearest one.
    best = 0;
    const POINT center{area->left + (area->right - area->left) / 2,
                       area->top + (area->bottom - area->top) / 2};
    if (otherwise == MONITOR_DEFAULTTONEAREST)
      for (size_t i = 1; i < screens.size(); ++i)
        if (distance(screens[i].area, center) < distance(screens[best].area, center))
          best = static_cast<int>(i);
  }
  // The handle is the index plus the base, so the first monitor gets 0x10001 and no index gives a
  // null handle. GetMonitorInfo reverses this, so a handle stands for a place in the list and not
  // for a certain monitor after the list changes.
  return HMONITOR(monitorHandleBase + best);
}

HMONITOR MonitorFromWindow(HWND window, DWORD otherwise) {
  RECT area{};
  // Without a rectangle the area is empty, it overlaps nothing, and the otherwise argument
  // decides.
  if (!GetWindowRect(window, &area)) area = {};
  return MonitorFromRect(&area, otherwise);
}

BOOL GetMonitorInfo(HMONITOR monitor, MONITORINFO* info) {
  const auto screens = monitors();
  // Being unsigned, a number below the base wraps to a huge index, so the one comparison below
  // rejects handles on both sides of the range.
  const unsigned index = monitor.number() - monitorHandleBase;
  if (index >= screens.size() || !info || info->cbSize < sizeof *info) {
    SetLastError(ERROR_INVALID_PARAMETER);
    return FALSE;
  }
  info->rcMonitor = screens[index].area;
  info->rcWork = screens[index].workArea;
  info->dwFlags = index == 0 ? MONITORINFOF_PRIMARY : 0;
  return TRUE;
}

BOOL MessageBeep(UINT type) {
  changeSystemSettings([type](SystemSettings& next) {
    // The list stops growing at 1000 entries; later beeps are still shown but no longer recorded.
    if (next.beeps.size() < 1000) next.beeps.push_back(type);
  });
  platform::beepOnScreen();
  return TRUE;
}
