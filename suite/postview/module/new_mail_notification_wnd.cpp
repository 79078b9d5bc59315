#include "suite/postview/module/new_mail_notification_wnd.h"

#include "platform/media/sound.h"
#include "platform/windows/manager/announced_icon.h"
#include "suite/browser/component.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/module/mail_templates.h"
#include "suite/postview/resource.h"
#include "suite/postview/transfer/password_dialog.h"
#include "suite/postview/widgets/app_message_box.h"

namespace {

constexpr UINT WM_TRAY_ICON = 13565;
constexpr UINT iconID = 100;
constexpr UINT_PTR soundTimer = 671;
constexpr UINT_PTR iconTimer = 672;
constexpr UINT quietTime = 10'000;

}  // namespace

BEGIN_MESSAGE_MAP(CNewMailNotificationWnd, CWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_TIMER()
ON_MESSAGE(WM_MAIL_NEW_MAIL, &CNewMailNotificationWnd::OnNewMail)
ON_MESSAGE(WM_MAIL_NEW_MAIL_AVAILABLE, &CNewMailNotificationWnd::OnNewMailAvailable)
ON_MESSAGE(WM_MAIL_NO_NEW_MAIL, &CNewMailNotificationWnd::OnNoNewMail)
ON_MESSAGE(WM_MAIL_FOLDER_COUNTS_CHANGED, &CNewMailNotificationWnd::OnFolderCounts)
ON_MESSAGE(WM_MAIL_COMMUNICATION_STATE_CHANGED, &CNewMailNotificationWnd::OnCommunicationState)
ON_MESSAGE(WM_MAIL_ASK_PASSWORD, &CNewMailNotificationWnd::OnAskPassword)
ON_MESSAGE(WM_TRAY_ICON, &CNewMailNotificationWnd::OnTrayIcon)
END_MESSAGE_MAP()

int CNewMailNotificationWnd::OnCreate(LPCREATESTRUCT description) {
  if (CWnd::OnCreate(description) == -1) return -1;
  GetMailCommunicator().RegisterNotificationWnd(this);
  GetMailCommunicator().SetAskPasswordWnd(this);
  GetMailFolderTree().RegisterNotificationWnd(this);
  return 0;
}

void CNewMailNotificationWnd::OnDestroy() {
  RemoveIcon();
  GetMailFolderTree().UnregisterNotificationWnd(this);
  GetMailCommunicator().SetAskPasswordWnd(nullptr);
  GetMailCommunicator().UnregisterNotificationWnd(this);
  CWnd::OnDestroy();
}

// --- New mail ---

LRESULT CNewMailNotificationWnd::Announce(BOOL onServer) {
  SetState(TRUE, onServer);
  PlayNewMailSound();
  ShowIcon();
  return 0;
}

LRESULT CNewMailNotificationWnd::OnNoNewMail(WPARAM, LPARAM) {
  if (m_bOnServer) SetState(FALSE, FALSE);
  return 0;
}

// The shell has a button for each state.
void CNewMailNotificationWnd::SetState(BOOL shown, BOOL onServer) {
  static const UINT showButton = RegisterWindowMessage(shell::message::showToolBarButton);
  if (CWnd* const main = AfxGetMainWnd()) {
    main->SendMessage(showButton, ID_MAILBOX_WITH_NEW_MAIL, shown);
    main->SendMessage(showButton, ID_MAILBOX_WITHOUT_NEW_MAIL, !shown);
  }
  m_bShown = shown;
  m_bOnServer = onServer;
}

LRESULT CNewMailNotificationWnd::OnFolderCounts(WPARAM, LPARAM given) {
  const auto folder = static_cast<DWORD>(given);
  const DWORD unread = GetMailFolderTree().GetUnreadMessageCount(folder);
  if (folder == GetMailFolderTree().GetInboxFolderID()) {
    const BOOL isNew = unread > 0 || m_bOnServer;
    if (isNew != m_bShown) SetState(isNew, m_bOnServer);
  }
  if (folder < m_unread.size()) {
    if (unread < m_unread[folder]) RemoveIcon();  // somebody is reading
    m_unread[folder] = unread;
  }
  return 0;
}

void CNewMailNotificationWnd::PlayNewMailSound() {
  if (m_bSoundQuiet) return;
  const CMail& settings = GetMailProfile();
  if (settings.GetPlaySound() == 2)
    PlaySound(settings.GetPlaySoundFile(), nullptr, SND_FILENAME | SND_ASYNC);
  else if (settings.GetPlaySound() == 1)
    PlaySound(MAKEINTRESOURCE(IDR_NEW_MAIL_SOUND), getMailModule(), SND_RESOURCE | SND_ASYNC);
  else
    return;
  m_bSoundQuiet = TRUE;
  SetTimer(soundTimer, quietTime, nullptr);
}

void CNewMailNotificationWnd::OnTimer(UINT_PTR id) {
  KillTimer(id);
  if (id == soundTimer) m_bSoundQuiet = FALSE;
  if (id == iconTimer) m_bIconQuiet = FALSE;
}

// --- The icon ---

static NOTIFYICONDATA describeIcon(HWND window) {
  NOTIFYICONDATA icon{};
  icon.cbSize = sizeof icon;
  icon.hWnd = window;
  icon.uID = iconID;
  return icon;
}

void CNewMailNotificationWnd::ShowIcon() {
  if (m_bIconQuiet) return;
  m_bIconQuiet = TRUE;
  SetTimer(iconTimer, quietTime, nullptr);
  if (!m_bIconPresent) {
    NOTIFYICONDATA icon = describeIcon(m_hWnd);
    icon.uFlags = NIF_ICON | NIF_TIP | NIF_MESSAGE;
    icon.uCallbackMessage = WM_TRAY_ICON;
    icon.hIcon = ::LoadIcon(getMailModule(), MAKEINTRESOURCE(IDI_NEW_MAIL));
    lstrcpyn(icon.szTip, LoadResourceString(IDS_NEW_MAIL_AVAILABLE), sizeof icon.szTip);
    m_bIconPresent = Shell_NotifyIcon(NIM_ADD, &icon);
  }
  platform::announceIcon(m_hWnd, iconID);
}

void CNewMailNotificationWnd::RemoveIcon() {
  if (!std::exchange(m_bIconPresent, FALSE)) return;
  NOTIFYICONDATA icon = describeIcon(m_hWnd);
  Shell_NotifyIcon(NIM_DELETE, &icon);
}

LRESULT CNewMailNotificationWnd::OnTrayIcon(WPARAM icon, LPARAM mouse) {
  CWnd* const main = AfxGetMainWnd();
  if (icon != iconID || (mouse != WM_LBUTTONDOWN && mouse != WM_LBUTTONDBLCLK) || !main) return 0;
  if (main->IsIconic()) main->ShowWindow(SW_RESTORE);  // maximised as it was
  main->SetForegroundWindow();
  openMailboxWindow();
  return 0;
}

// --- Passwords ---

LRESULT CNewMailNotificationWnd::OnAskPassword(WPARAM, LPARAM texts) {
  CString* const request = reinterpret_cast<CString*>(texts);
  return askForPassword(request[0], request[1], request[2]);
}

LRESULT CNewMailNotificationWnd::OnCommunicationState(WPARAM, LPARAM) {
  if (GetMailCommunicator().IsCommunicating()) return 0;
  const TLastCommunicationStatus status = GetMailCommunicator().GetLastCommunicationStatus();
  for (const TReceiveServerResult& result : status.m_results)
    if (result.m_bPasswordChanged) KeepPassword(result);
  return 0;
}

void CNewMailNotificationWnd::KeepPassword(const TReceiveServerResult& result) {
  CMail& settings = GetMailProfile();
  const TMailAccount& account = result.m_account;
  const auto isSame = [](const CString& a, const CString& b) { return a.CompareNoCase(b) == 0; };
  if (isSame(account.m_strServer, settings.GetInServer()) &&
      isSame(account.m_strAccount, settings.GetSTR(CProfile::PrimEmailID))) {
    if (settings.GetSTR(CProfile::PW2, TRUE) == account.m_strPassword) return;
    settings.SetSTR(CProfile::PW2, account.m_strPassword, TRUE);
  } else {
    BOOL isFound = FALSE;
    for (int i = 0; i < settings.GetServers().GetSize(); ++i) {
      CMailServer& server = settings.GetServers()[i];
      if (!isSame(server.GetIncomingServer(), account.m_strServer) ||
          !isSame(server.GetAccountName(), account.m_strAccount) ||
          static_cast<LONG>(server.GetPortNumber()) != account.m_nPort ||
          server.GetAccountPassword() == account.m_strPassword) {
        continue;
      }
      server.SetAccountPassword(account.m_strPassword);
      isFound = TRUE;
    }
    if (!isFound) return;
  }
  static_cast<void>(settings.Save(settings.GetName()));  // else it is asked for again
}
