#include "suite/dialhub/windows/status_dialog.h"

#include "platform/media/sound.h"
#include "suite/basekit/basekit.h"
#include "suite/dialhub/app.h"
#include "suite/dialhub/dialing/dialer.h"
#include "suite/dialhub/dialing/fixed_text.h"
#include "suite/dialhub/dialing/pace.h"
#include "suite/dialhub/dialing/ras_library.h"
#include "suite/dialhub/resource.h"
#include "suite/dialhub/windows/idle_dialog.h"
#include "suite/dialhub/windows/status_thread.h"
#include "suite/interfaces/connection_manager.h"

namespace {

constexpr UINT trayMessage = WM_APP + 1;
constexpr UINT refreshInterval = 1000;
constexpr DWORD minute = 60000;

CString formatted(int id, const CString& text) {
  CString result;
  result.Format(id, text);
  return result;
}

// The dial-up system's own counts begin anew at 4 GB, and after 49 days. The first one may come
// late, when the connection stands already.
void follow(LONGLONG& total, DWORD count) {
  if (total == 0)
    total = count;
  else
    total += static_cast<LONG>(count - static_cast<DWORD>(total));
}

CString durationText(LONGLONG milliseconds) {
  const auto seconds = static_cast<DWORD>(milliseconds / 1000);
  CString text;
  text.Format("%02u:%02u:%02u", seconds / 3600, seconds / 60 % 60, seconds % 60);
  return text;
}

CString sizeText(LONGLONG bytes) {
  CString text;
  FormatDiskSpaceString(text, bytes);
  return text;
}

// A tip has little room. Of a connection with a long name the speed goes first.
CString tipFor(const CString& entry, const CString& speed, const CString& duration) {
  constexpr int room = sizeof NOTIFYICONDATA::szTip - 2;  // without the line's end
  CString state = speed + ", " + duration;
  if (entry.GetLength() + state.GetLength() > room) state = duration;
  return cutToSize(entry, room - state.GetLength()) + "\n" + state;
}

// "52,000"
CString grouped(DWORD number) {
  CString text;
  text.Format("%u", number);
  for (int place = text.GetLength() - 3; place > 0; place -= 3) text.Insert(place, ',');
  return text;
}

}  // namespace

BEGIN_MESSAGE_MAP(CStatusDialog, CDialog)
ON_WM_TIMER()
ON_WM_POWERBROADCAST()
ON_MESSAGE(messageStartDial, &CStatusDialog::OnStartDial)
ON_MESSAGE(messageShowConnected, &CStatusDialog::OnShowConnected)
ON_MESSAGE(messageCloseStatus, &CStatusDialog::OnCloseStatus)
ON_MESSAGE(trayMessage, &CStatusDialog::OnTray)
ON_COMMAND(ID_TRAY_STATUS, &CStatusDialog::OnShowStatus)
ON_COMMAND(ID_DISCONNECT, &CStatusDialog::OnDisconnect)
ON_COMMAND(IDC_DETAILS, &CStatusDialog::OnDetails)
END_MESSAGE_MAP()

CStatusDialog::CStatusDialog(COHDialer& dialer) : m_dialer(dialer) {}
CStatusDialog::~CStatusDialog() = default;

BOOL CStatusDialog::OnInitDialog() {
  CDialog::OnInitDialog();
  SetWindowText(formatted(IDS_STATUS_TITLE, m_dialer.m_strEntry));
  const CString heading = formatted(IDS_DIALING_ENTRY, m_dialer.m_strEntry);
  SetDlgItemText(IDC_HEADING, heading);
  SetIcon(AfxGetApp()->LoadIcon(IDR_MAINFRAME), FALSE);
  CRect area;
  GetWindowRect(&area);
  m_fullSize = area.Size();
  ShowDetails(false);
  m_tray = std::make_unique<CTrayIcon>(m_hWnd, trayMessage, CTrayIcon::dialing, heading);
  return TRUE;
}

// --- What the dial thread says ---

LRESULT CStatusDialog::OnStartDial(WPARAM, LPARAM) {
  m_dialer.StartRasDial();
  return 0;
}

LRESULT CStatusDialog::OnShowConnected(WPARAM, LPARAM) {
  CDialup options;
  options.Load(m_dialer.m_strEntry);
  if (options.m_dwEnableAutodisconnect) {
    m_idleTime = paced(options.m_dwDisconnectIdleTime * minute);
  }
  m_isConnected = true;
  m_playsSounds = options.m_dwPlaySound && !m_dialer.m_isRegistration;
  m_lastActivity = GetTickCount();
  m_tray->Show(CTrayIcon::quiet);
  SetDlgItemText(IDC_HEADING, formatted(IDS_CONNECTED_TO, m_dialer.m_strEntry));
  FillDetails();
  SetTimer(1, pacedTimer(refreshInterval), nullptr);
  ShowStatistics();
  if (options.m_dwShowConnectedDlg && !m_dialer.m_isRegistration && m_hWnd) OnShowStatus();
  Play(IDR_CONNECTED_SOUND);
  return 0;
}

void CStatusDialog::Play(UINT sound) const {
  if (m_playsSounds)
    PlaySound(MAKEINTRESOURCE(sound), AfxGetInstanceHandle(), SND_RESOURCE | SND_ASYNC);
}

LRESULT CStatusDialog::OnCloseStatus(WPARAM, LPARAM) {
  End(false);
  return 0;
}

// --- The end ---

void CStatusDialog::End(bool suspended) {
  KillTimer(1);
  if (m_showsMenu) EndMenu();
  if (m_idleDialog) m_idleDialog->EndDialog(IDCANCEL);
  m_tray->Show(CTrayIcon::ending);
  SetDlgItemText(IDC_HEADING, formatted(IDS_DISCONNECTING_ENTRY, m_dialer.m_strEntry));
  m_dialer.EndConnection(suspended);
  Play(IDR_DISCONNECTED_SOUND);
  m_tray.reset();
  DestroyWindow();
}

// The other programs may have reasons to keep the connection.
bool CStatusDialog::MayDisconnect() {
  if (m_dialer.m_isRegistration) return true;
  const bool agreed =
      broadcastNotice(BSF_QUERY | BSF_IGNORECURRENTTASK, noticeMayDisconnect, 0) > 0;
  broadcastNotice(BSF_QUERY | BSF_IGNORECURRENTTASK, noticeDisconnectAnswer,
                  agreed ? answerGoesAhead : answerRefused);
  return agreed;
}

void CStatusDialog::OnDisconnect() {
  if (!m_isConnected) {
    m_dialer.Stop();
    return;
  }
  if (std::exchange(m_isAsking, true)) return;
  CWnd* const button = GetDlgItem(ID_DISCONNECT);
  button->EnableWindow(FALSE);
  const bool agreed = MayDisconnect();
  m_isAsking = false;
  if (!m_hWnd) return;
  if (agreed) {
    End(false);
  } else {
    button->EnableWindow(TRUE);
  }
}

UINT CStatusDialog::OnPowerBroadcast(UINT event, LPARAM data) {
  if (event == PBT_APMSUSPEND) m_isSuspended = m_wasSuspended = true;
  if (event == PBT_APMRESUMESUSPEND) m_isSuspended = false;
  return CDialog::OnPowerBroadcast(event, data);
}

// --- What it shows ---

void CStatusDialog::OnTimer(UINT_PTR) { ShowStatistics(); }

void CStatusDialog::ShowStatistics() {
  const HRASCONN connection = m_dialer.GetConnection();
  RASCONNSTATUS status{};
  status.dwSize = sizeof status;
  if (RAS(RasGetConnectStatus, connection, &status) != 0) {
    End(m_wasSuspended);
    return;
  }
  if (!m_isSuspended) m_wasSuspended = false;
  RAS_STATS statistics{};
  statistics.dwSize = sizeof statistics;
  if (RasLibrary::instance().call(&::RasGetConnectionStatistics, "RasGetConnectionStatistics",
                                  connection, &statistics) != 0) {
    return;
  }
  const CString speed = formatted(IDS_SPEED, grouped(statistics.dwBps));
  follow(m_milliseconds, statistics.dwConnectDuration);
  follow(m_received, statistics.dwBytesRcved);
  follow(m_sent, statistics.dwBytesXmited);
  const CString duration = durationText(m_milliseconds);
  SetDlgItemText(IDC_SPEED, speed);
  SetDlgItemText(IDC_DURATION, duration);
  SetDlgItemText(IDC_RECEIVED, sizeText(m_received));
  SetDlgItemText(IDC_SENT, sizeText(m_sent));
  m_tray->SetTip(tipFor(m_dialer.m_strEntry, speed, duration));
  CheckIdle();
}

void CStatusDialog::CheckIdle() {
  const DWORD now = GetTickCount();
  const LONGLONG traffic = m_received + m_sent;
  if (traffic != m_lastTraffic) {
    m_lastTraffic = traffic;
    m_lastActivity = now;
    if (m_idleDialog) m_idleDialog->EndDialog(IDCANCEL);  // somebody wants the connection
    m_tray->Step();
    return;
  }
  m_tray->Show(CTrayIcon::quiet);
  if (m_idleTime == 0 || m_idleDialog || now - m_lastActivity < m_idleTime) return;
  CIdleDialog dialog(this);
  m_idleDialog = &dialog;
  const bool disconnect = dialog.DoModal() == IDOK;
  m_idleDialog = nullptr;
  if (!m_hWnd) return;
  m_lastActivity = GetTickCount();
  if (disconnect) End(false);
}

void CStatusDialog::FillDetails() {
  SetDlgItemText(IDC_DEVICE, m_dialer.m_device.Name());
  SetDlgItemText(IDC_NUMBER, m_dialer.m_shownNumber);
  SetDlgItemText(IDC_USER, textOf(m_dialer.m_record.szUserName));
  RASPPPIP addresses{};
  addresses.dwSize = sizeof addresses;
  DWORD size = sizeof addresses;
  if (RAS(RasGetProjectionInfo, m_dialer.GetConnection(), RASP_PppIp, &addresses, &size) == 0) {
    SetDlgItemText(IDC_ADDRESS, addresses.szIpAddress);
    SetDlgItemText(IDC_SERVER, addresses.szServerIpAddress);
  }
}

void CStatusDialog::ShowDetails(bool show) {
  m_showsDetails = show;
  CSize size = m_fullSize;
  if (!show) {
    CRect line, window;
    GetDlgItem(IDC_DETAILS_LINE)->GetWindowRect(&line);
    GetWindowRect(&window);
    size.cy = line.top - window.top;
  }
  SetWindowPos(nullptr, 0, 0, size.cx, size.cy, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
  CString text;
  text.LoadString(show ? IDS_HIDE_DETAILS : IDS_SHOW_DETAILS);
  SetDlgItemText(IDC_DETAILS, text);
}

void CStatusDialog::OnDetails() { ShowDetails(!m_showsDetails); }

void CStatusDialog::OnShowStatus() {
  if (!m_isConnected) return;
  ShowWindow(SW_SHOW);
  SetForegroundWindow();
}

LRESULT CStatusDialog::OnTray(WPARAM, LPARAM mouseMessage) {
  if (mouseMessage == WM_LBUTTONDBLCLK) OnShowStatus();
  if (mouseMessage == WM_RBUTTONUP) ShowMenu();
  return 0;
}

void CStatusDialog::ShowMenu() {
  if (m_showsMenu) return;
  CMenu menu;
  if (!menu.LoadMenu(IDR_TRAY_MENU)) return;
  const HMENU popup = GetSubMenu(menu, 0);
  if (m_isConnected) {
    SetMenuDefaultItem(popup, ID_TRAY_STATUS, FALSE);
  } else {
    CString cancel;
    cancel.LoadString(IDS_CANCEL_DIALING);
    EnableMenuItem(popup, ID_TRAY_STATUS, MF_GRAYED);
    ModifyMenu(popup, ID_DISCONNECT, MF_BYCOMMAND, ID_DISCONNECT, cancel);
  }
  CPoint place;
  GetCursorPos(&place);
  SetForegroundWindow();  // or a click elsewhere wouldn't close the menu
  m_showsMenu = true;
  TrackPopupMenu(popup, TPM_RIGHTBUTTON, place.x, place.y, 0, m_hWnd, nullptr);
  m_showsMenu = false;
}
