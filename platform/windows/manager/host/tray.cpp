#include "platform/windows/manager/host/tray.h"

#include <QApplication>
#include <QCursor>
#include <QEventLoop>
#include <QMenu>
#include <QSystemTrayIcon>
#include <QTimer>

#include "platform/kernel/files/files.h"
#include "platform/windows/manager/announced_icon.h"
#include "platform/windows/manager/host/host_activation.h"
#include "platform/windows/manager/host/host_notification.h"
#include "platform/windows/manager/host/screen.h"
#include "platform/windows/manager/host/screen_views.h"
#include "platform/windows/manager/host/tray_menu.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/manager/system.h"
#include "platform/windows/painting/host_text.h"
#include "platform/windows/painting/surface.h"

namespace platform {

namespace {

using Key = std::pair<HWND, UINT>;
constexpr UINT clickCommand = 0;  // menus of programs number theirs from 1

struct Tray {
  std::mutex lock;
  std::vector<TrayEntry> entries;
};
Tray& tray() {
  static Tray& all = *new Tray;
  return all;
}

std::vector<TrayEntry>::iterator find(Tray& all, HWND window, UINT id) {
  return std::find_if(all.entries.begin(), all.entries.end(), [=](const TrayEntry& entry) {
    return entry.window == window && entry.id == id;
  });
}

// The host's icons, on the screen thread. They appear as soon as the host has a notification area.
struct HostIcon {
  QSystemTrayIcon icon;
  std::unique_ptr<QMenu> menu;  // only for a host that shows it itself
  TrayMenuItems items;          // in it
  QTimer menuIsOpen;            // for so long at most, as not all hosts tell when it closes
  QString tip;
  std::unique_ptr<HostNotification> news;
};
std::map<Key, std::unique_ptr<HostIcon>>& hostIcons() {
  static std::map<Key, std::unique_ptr<HostIcon>>& icons =
      *new std::map<Key, std::unique_ptr<HostIcon>>;
  return icons;
}

std::optional<TrayEntry> entryOf(const Key& key) {
  for (const TrayEntry& entry : trayEntries())
    if (Key(entry.window, entry.id) == key) return entry;
  return {};
}

// Such a host tells of no double clicks: one click means the same.
void report(const Key& key, QSystemTrayIcon::ActivationReason reason) {
  const auto shown = hostIcons().find(key);
  const bool isRemote = shown != hostIcons().end() && shown->second->menu;
  const std::vector<UINT> click{WM_LBUTTONDOWN, WM_LBUTTONUP};
  const std::vector<UINT> twoClicks{WM_LBUTTONDOWN, WM_LBUTTONUP, WM_LBUTTONDBLCLK, WM_LBUTTONUP};
  const std::map<QSystemTrayIcon::ActivationReason, std::vector<UINT>> messages{
      {QSystemTrayIcon::Trigger, isRemote ? twoClicks : click},
      {QSystemTrayIcon::DoubleClick, {WM_LBUTTONDBLCLK, WM_LBUTTONUP}},
      {QSystemTrayIcon::Context, {WM_RBUTTONDOWN, WM_RBUTTONUP}}};
  const auto found = messages.find(reason);
  if (found == messages.end()) return;
  // The icon is no window of the program, which opens its menu at the pointer.
  const QPoint pointer = QCursor::pos();
  setPointerPosition({pointer.x(), pointer.y()});
  if (const auto entry = entryOf(key))
    for (const UINT message : found->second) sendTrayMouse(*entry, message);
}

void askForMenu(const Key& key, UINT chosen, const std::function<void()>& filled) {
  const auto entry = entryOf(key);
  if (!entry || !entry->message) return;
  postCall(threadOf(entry->window), [entry = *entry, key, chosen, filled] {
    TrayMenuItems items;
    {
      TrayMenuRequest request(chosen);
      for (const UINT message : {WM_RBUTTONDOWN, WM_RBUTTONUP})
        SendMessage(entry.window, entry.message, entry.id, static_cast<LPARAM>(message));
      items = request.items();
    }
    // Some hosts do nothing but open the menu: without one, it offers what a click does.
    if (items.empty()) items.emplace_back().text = entry.tip;
    postToScreen([key, items, filled] {
      const auto icon = hostIcons().find(key);
      // A menu that is made anew loses what the person points at.
      if (icon != hostIcons().end() && icon->second->menu && icon->second->items != items) {
        icon->second->items = items;
        fillTrayMenu(*icon->second->menu, items, [key](UINT command) {
          if (command == clickCommand)
            report(key, QSystemTrayIcon::Trigger);
          else
            askForMenu(key, command, [] {});
        });
      }
      filled();
    });
  });
}

// The host reads the menu as soon as this returns.
void renewMenu(const Key& key) {
  constexpr int patience = 500;  // milliseconds
  const auto waiting = std::make_shared<QEventLoop>();
  QTimer::singleShot(patience, waiting.get(), &QEventLoop::quit);
  askForMenu(key, 0, [waiting] { waiting->quit(); });
  waiting->exec();
}

// Some hosts show a tip that changes at once, in front of the menu.
void showTip(HostIcon& shown) {
  if (!shown.menuIsOpen.isActive()) shown.icon.setToolTip(shown.tip);
}

void watchMenu(const Key& key, HostIcon& shown) {
  constexpr auto longest = std::chrono::seconds(10);
  shown.menuIsOpen.setSingleShot(true);
  shown.menuIsOpen.setInterval(longest);
  QObject::connect(&shown.menuIsOpen, &QTimer::timeout, [&shown] { showTip(shown); });
  QObject::connect(shown.menu.get(), &QMenu::aboutToShow, [key, &shown] {
    shown.menuIsOpen.start();
    renewMenu(key);
  });
  QObject::connect(shown.menu.get(), &QMenu::aboutToHide, [&shown] {
    shown.menuIsOpen.stop();
    showTip(shown);
  });
}

// Else the toolkit has made a window of its own for the icon.
bool showsIconsItself() {
  const QWidgetList windows = QApplication::topLevelWidgets();
  return QSystemTrayIcon::isSystemTrayAvailable() &&
         std::none_of(windows.begin(), windows.end(),
                      [](const QWidget* window) { return window->inherits("QSystemTrayIconSys"); });
}

void showOnHost(const TrayEntry& entry) {
  const QImage image = entry.icon ? imageOf(entry.icon, hostIconSize) : QImage();
  const QString tip = hostText(entry.tip);
  postToScreen([key = Key(entry.window, entry.id), image, tip] {
    if (!hasDesktop()) return;
    auto& shown = hostIcons()[key];
    const bool isNew = !shown;
    if (isNew) {
      shown = std::make_unique<HostIcon>();
      QObject::connect(&shown->icon, &QSystemTrayIcon::activated,
                       [key](QSystemTrayIcon::ActivationReason reason) { report(key, reason); });
    }
    shown->icon.setIcon(QIcon(QPixmap::fromImage(image)));
    shown->tip = tip;
    showTip(*shown);
    shown->icon.show();
    if (isNew && showsIconsItself()) {
      shown->menu = std::make_unique<QMenu>();
      watchMenu(key, *shown);
      shown->icon.setContextMenu(shown->menu.get());
      askForMenu(key, 0, [] {});  // later ones when the host is about to show it
    }
  });
}
void removeFromHost(const TrayEntry& entry) {
  postToScreen([key = Key(entry.window, entry.id)] { hostIcons().erase(key); });
}

}  // namespace

std::vector<TrayEntry> trayEntries() {
  std::lock_guard guard(tray().lock);
  std::erase_if(tray().entries, [](const TrayEntry& entry) {
    const bool gone = !IsWindow(entry.window);
    if (gone) removeFromHost(entry);
    return gone;
  });
  return tray().entries;
}

void sendTrayMouse(const TrayEntry& entry, UINT mouseMessage) {
  if (entry.message)
    PostMessage(entry.window, entry.message, entry.id, static_cast<LPARAM>(mouseMessage));
}

void announceIcon(HWND window, UINT id) {
  const auto entry = entryOf({window, id});
  if (!entry) return;
  const QImage picture = entry->icon ? imageOf(entry->icon, hostIconSize) : QImage();
  postToScreen([entry = *entry, picture] {
    const auto shown = hostIcons().find({entry.window, entry.id});
    if (shown == hostIcons().end() || QSystemTrayIcon::isSystemTrayAvailable()) return;
    std::unique_ptr<HostNotification>& news = shown->second->news;
    news.reset();  // in place of the former one
    news = std::make_unique<HostNotification>(entry.tip, picture, [entry] {
      postCall(threadOf(entry.window), [entry] {
        actForPerson([&entry] {
          for (const UINT mouse : {WM_LBUTTONDOWN, WM_LBUTTONUP})
            SendMessage(entry.window, entry.message, entry.id, static_cast<LPARAM>(mouse));
        });
      });
    });
  });
}

void closeTray() { hostIcons().clear(); }

}  // namespace platform

using namespace platform;

BOOL Shell_NotifyIcon(DWORD message, const NOTIFYICONDATA* data) {
  if (!data || !IsWindow(data->hWnd)) return FALSE;
  TrayEntry entry;
  {
    std::lock_guard guard(tray().lock);
    auto place = find(tray(), data->hWnd, data->uID);
    const bool known = place != tray().entries.end();
    if (known == (message == NIM_ADD)) return FALSE;
    if (message == NIM_DELETE) {
      removeFromHost(*place);
      tray().entries.erase(place);
      return TRUE;
    }
    if (!known) {
      tray().entries.push_back({data->hWnd, data->uID, 0, {}, {}});
      place = tray().entries.end() - 1;
    }
    if (data->uFlags & NIF_MESSAGE) place->message = data->uCallbackMessage;
    if (data->uFlags & NIF_ICON) place->icon = data->hIcon;
    if (data->uFlags & NIF_TIP)
      place->tip.assign(data->szTip, strnlen(data->szTip, sizeof data->szTip));
    entry = *place;
  }
  showOnHost(entry);
  return TRUE;
}
