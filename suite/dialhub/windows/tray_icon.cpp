#include "suite/dialhub/windows/tray_icon.h"

#include "suite/dialhub/resource.h"

namespace {

constexpr int pictures[CTrayIcon::count] = {IDI_TRAY_QUIET, IDI_TRAY_SENDING, IDI_TRAY_RECEIVING,
                                            IDI_TRAY_DIALING, IDI_TRAY_ENDING};

}  // namespace

CTrayIcon::CTrayIcon(HWND owner, UINT message, Picture picture, const CString& tip)
    : m_picture(picture) {
  for (int i = 0; i < count; ++i) {
    m_icons[i] = HICON(LoadImage(GetModuleHandle(nullptr), MAKEINTRESOURCE(pictures[i]), IMAGE_ICON,
                                 GetSystemMetrics(SM_CXSMICON), GetSystemMetrics(SM_CYSMICON), 0));
  }
  m_data.cbSize = sizeof m_data;
  m_data.hWnd = owner;
  m_data.uFlags = NIF_TIP | NIF_ICON | NIF_MESSAGE;
  m_data.uCallbackMessage = message;
  m_data.hIcon = m_icons[picture];
  lstrcpyn(m_data.szTip, tip, sizeof m_data.szTip);
  Shell_NotifyIcon(NIM_ADD, &m_data);
}

CTrayIcon::~CTrayIcon() {
  Shell_NotifyIcon(NIM_DELETE, &m_data);
  for (const HICON icon : m_icons) DestroyIcon(icon);
}

void CTrayIcon::Show(Picture picture) {
  if (picture == m_picture) return;
  m_picture = picture;
  m_data.hIcon = m_icons[picture];
  Shell_NotifyIcon(NIM_MODIFY, &m_data);
}

void CTrayIcon::Step() { Show(static_cast<Picture>((m_picture + 1) % steps)); }

void CTrayIcon::SetTip(const CString& tip) {
  if (tip == m_data.szTip) return;
  lstrcpyn(m_data.szTip, tip, sizeof m_data.szTip);
  Shell_NotifyIcon(NIM_MODIFY, &m_data);
}
