#include "platform/windows/manager/host/tray.h"

#include <QCursor>
#include <QSystemTrayIcon>

#include "platform/kernel/files/files.h"
#include "platform/windows/manager/host/screen.h"
#include "platform/windows/manager/host/screen_views.h"
#include "platform/windows/manager/system.h"
#include "platform/windows/painting/surface.h"

namespace platform {

namespace {

using Key = std::pair<HWND, UINT>;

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
std::map<Key, std::unique_ptr<QSystemTrayIcon>>& hostIcons() {
  static std::map<Key, std::unique_ptr<QSystemTrayIcon>>& icons =
      *new std::map<Key, std::unique_ptr<QSystemTrayIcon>>;
  return icons;
}

void report(const Key& key, QSystemTrayIcon::ActivationReason reason) {
  const std::map<QSystemTrayIcon::ActivationReason, std::vector<UINT>> messages{
      {QSystemTrayIcon::Trigger, {WM_LBUTTONDOWN, WM_LBUTTONUP}},
      {QSystemTrayIcon::DoubleClick, {WM_LBUTTONDBLCLK, WM_LBUTTONUP}},
      {QSystemTrayIcon::Context, {WM_RBUTTONDOWN, WM_RBUTTONUP}}};
  const auto found = messages.find(reason);
  if (found == messages.end()) return;
  // The icon is no window of the program, which opens its menu at the pointer.
  const QPoint pointer = QCursor::pos();
  setPointerPosition({pointer.x(), pointer.y()});
  for (const TrayEntry& entry : trayEntries())
    if (Key(entry.window, entry.id) == key)
      for (const UINT message : found->second) sendTrayMouse(entry, message);
}

void showOnHost(const TrayEntry& entry) {
  const QImage image = entry.icon ? imageOf(entry.icon) : QImage();
  const std::string tip = toUtf8(entry.tip);
  postToScreen([key = Key(entry.window, entry.id), image, tip] {
    if (!hasDesktop()) return;
    auto& icon = hostIcons()[key];
    if (!icon) {
      icon = std::make_unique<QSystemTrayIcon>();
      QObject::connect(icon.get(), &QSystemTrayIcon::activated,
                       [key](QSystemTrayIcon::ActivationReason reason) { report(key, reason); });
    }
    icon->setIcon(QIcon(QPixmap::fromImage(image)));
    icon->setToolTip(QString::fromStdString(tip));
    icon->show();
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
