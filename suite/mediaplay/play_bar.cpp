/*
 * Drives one clip from a bar with two buttons and a slider. The clip has a window of its own, an
 * MCI window or a CFlashClipDlg, and the bar steers either by the same messages. Open has to come
 * first: it sets the owner and creates the bar even when it is to stay hidden, because the timer
 * that follows the clip belongs to the bar. That timer moves the slider and calls EndClip at the
 * end.
 */
#include "suite/mediaplay/play_bar.h"

#include "platform/media/mci.h"
#include "suite/installdata/installdata.h"
#include "suite/mediaplay/flash_clip.h"
#include "suite/mediaplay/resource.h"
#include "suite/mediaplay/sound_support.h"
#include "suite/skinframe/dialogs/message_box.h"

namespace {

constexpr UINT_PTR positionTimer = 1246;
constexpr UINT positionInterval = 100;
constexpr int sliderLength = 1000;
constexpr UINT highestId = 0xFFFF;

enum ButtonImage { imagePlay = 0, imageStop = 1, imagePause = 8 };
// Indexes into m_icons, so PrepareButtons has to add the icons in this order.
enum ButtonIcon { iconPlay, iconPause, iconStop };

CRect areaIn(CWnd& owner, HWND window) {
  CRect area;
  ::GetWindowRect(window, &area);
  owner.ScreenToClient(&area);
  return area;
}

}  // namespace

BEGIN_MESSAGE_MAP(CPlayBar, CDialogBar)
ON_WM_TIMER()
ON_WM_HSCROLL()
ON_MESSAGE(WM_CTLCOLORBTN, &CPlayBar::OnControlColor)
ON_MESSAGE(WM_CTLCOLORSTATIC, &CPlayBar::OnControlColor)
ON_MESSAGE(WM_CTLCOLORDLG, &CPlayBar::OnControlColor)
END_MESSAGE_MAP()

CPlayBar::CPlayBar() = default;
CPlayBar::~CPlayBar() {
  // ExtractIcon makes icons that belong to the caller.
  for (const HICON icon : m_icons) DestroyIcon(icon);
}

BOOL CPlayBar::Open(const _MEDIASTRUCT& request) {
  m_dwFlags = request.dwFlags;
  m_pOwner = CWnd::FromHandle(request.hwndOwner);
  m_hwndVideoFrame = request.dwVideoFrameId
                         ? ::GetDlgItem(*m_pOwner, static_cast<int>(request.dwVideoFrameId))
                         : request.hwndVideoFrame;
  m_nPlaceholder = request.dwPlaceholderId;
  m_strPath = request.szPath;
  const DWORD visible = m_dwFlags & (mediaNoBar | mediaHideBar) ? 0 : WS_VISIBLE;
  if (!Create(m_pOwner, IDD_PLAY_BAR, CBRS_ALIGN_BOTTOM | visible, FreeId())) return FALSE;
  m_play.SubclassDlgItem(IDC_PLAY, this);
  m_stop.SubclassDlgItem(IDC_STOP, this);
  m_slider.Init(this, IDC_POSITION);
  if (HasBar()) {
    TakeTabPlace(request.hwndTabOrder);
    Arrange();
    PrepareButtons();
  }
  if (!OpenMedia()) return FALSE;
  if ((m_dwFlags & mediaPlay) && canPlay(m_hwndMedia)) TogglePlay();
  return TRUE;
}

bool CPlayBar::Reopen(const CString& path) {
  if (!path.IsEmpty()) m_strPath = path;
  CloseMedia();
  if (HasBar()) ShowRunning(false);
  if (!OpenMedia()) return false;
  if (m_dwFlags & mediaPlay) TogglePlay();
  return true;
}

BOOL CPlayBar::DestroyWindow() {
  // The clip's window belongs to the owner, not to the bar, and wouldn't go with it.
  CloseMedia();
  return CDialogBar::DestroyWindow();
}

// --- The bar ---

UINT CPlayBar::FreeId() const {
  // Downwards from the highest, so a second bar on the same owner gets 65534 when the first has
  // 65535.
  UINT id = highestId;
  while (::GetDlgItem(*m_pOwner, static_cast<int>(id))) --id;
  return id;
}

// The bar follows the placeholder, or goes before a window and all that follow it.
void CPlayBar::TakeTabPlace(HWND tabOrder) {
  constexpr UINT orderOnly = SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE;
  if (!tabOrder) {
    const HWND placeholder = ::GetDlgItem(*m_pOwner, static_cast<int>(m_nPlaceholder));
    if (placeholder) ::SetWindowPos(m_hWnd, placeholder, 0, 0, 0, 0, orderOnly);
    return;
  }
  // Collected first, since each move changes the chain that the loop walks. With the order A, T,
  // B, bar and T given, T and B go behind the bar: A, bar, T, B.
  std::vector<HWND> followers;
  for (HWND next = tabOrder; next; next = ::GetWindow(next, GW_HWNDNEXT))
    if (next != m_hWnd) followers.push_back(next);
  HWND before = m_hWnd;
  for (const HWND follower : followers) {
    ::SetWindowPos(follower, before, 0, 0, 0, 0, orderOnly);
    before = follower;
  }
}

void CPlayBar::Arrange() {
  const HWND placeholder = ::GetDlgItem(*m_pOwner, static_cast<int>(m_nPlaceholder));
  if (!placeholder || !HasBar()) return;
  CRect place = areaIn(*m_pOwner, placeholder);
  ::ShowWindow(placeholder, SW_HIDE);
  MoveWindow(place);
  CRect slider = areaIn(*this, m_slider.m_hWnd);
  slider.right = place.Width();
  m_slider.MoveWindow(slider);
  Invalidate();
}

void CPlayBar::PrepareButtons() {
  constexpr int imageSize = 13;
  CImageList images;
  images.Create(IDB_BUTTONS, imageSize, 0, RGB(192, 192, 192));
  for (const int image : {imagePlay, imagePause, imageStop})
    m_icons.push_back(images.ExtractIcon(image));
  m_stop.SetIcon(m_icons[iconStop]);
  ShowRunning(false);
}

void CPlayBar::ShowRunning(bool runs) {
  m_play.SetIcon(m_icons[runs ? iconPause : iconPlay]);
  m_stop.EnableWindow(runs);
}

// The controls stand on the owner's ground.
LRESULT CPlayBar::OnControlColor(WPARAM context, LPARAM control) {
  return m_pOwner->SendMessage(WM_CTLCOLORSTATIC, context, control);
}

// --- The clip ---

bool CPlayBar::OpenMedia() {
  if (clipKindOf(m_strPath) == ClipKind::flash) {
    m_flash = std::make_unique<CFlashClipDlg>(m_strPath, m_pOwner);
    m_hwndMedia = m_flash->Create(m_pOwner) ? m_flash->m_hWnd : HWND();
  } else {
    m_hwndMedia = MCIWndCreate(*m_pOwner, AfxGetInstanceHandle(),
                               MCIWNDF_NOPLAYBAR | MCIWNDF_NOMENU | MCIWNDF_NOTIFYMODE, m_strPath);
  }
  if (!m_hwndMedia) return false;
  Ask(MCIWNDM_SETZOOM, 100);
  CenterVideo();
  ::ShowWindow(m_hwndMedia, SW_SHOWNA);
  m_lEnd = static_cast<LONG>(Ask(MCIWNDM_GETEND));
  if (HasBar()) {
    m_slider.SetRange(0, sliderLength);
    m_slider.SetPos(0);
  }
  return true;
}

void CPlayBar::CloseMedia() {
  if (m_hWnd) KillTimer(positionTimer);
  // Emptied before the messages go out, so whatever they set off finds no clip any more, and a
  // second call sends nothing.
  const HWND media = std::exchange(m_hwndMedia, HWND());
  if (::IsWindow(media)) {
    ::SendMessage(media, MCI_STOP, 0, 0);
    ::SendMessage(media, WM_CLOSE, 0, 0);
  }
  // Only after WM_CLOSE, at which the Flash dialog destroys its window.
  m_flash.reset();
}

// Uses the owner's whole area when there is no frame or no picture. A film 200 wide in a frame 320
// wide that begins at 100 goes to 160.
void CPlayBar::CenterVideo() {
  CRect source;
  Ask(MCIWNDM_GET_SOURCE, reinterpret_cast<LPARAM>(static_cast<RECT*>(&source)));
  CRect place;
  m_pOwner->GetClientRect(&place);
  if (m_hwndVideoFrame && !source.IsRectEmpty()) place = areaIn(*m_pOwner, m_hwndVideoFrame);
  // Above the frame, which may be as large.
  ::SetWindowPos(m_hwndMedia, HWND_TOP, place.left + (place.Width() - source.Width()) / 2,
                 place.top + (place.Height() - source.Height()) / 2, 0, 0,
                 SWP_NOSIZE | SWP_NOACTIVATE);
}

bool CPlayBar::CanGoOn() const {
  // With a visible bar the user can start a standing clip again; without one, a clip that doesn't
  // play is over.
  return !(m_dwFlags & (mediaNoBar | mediaHideBar)) || Ask(MCIWNDM_GETMODE) == MCI_MODE_PLAY;
}

void CPlayBar::TogglePlay() {
  const LRESULT mode = Ask(MCIWNDM_GETMODE);
  const bool stands = mode == MCI_MODE_STOP || mode == MCI_MODE_PAUSE;
  if (stands && !canPlay(m_hwndMedia)) {
    CString title, text;
    GetApplicationTitle(title, nullptr);
    text.LoadString(IDS_DEVICE_IN_USE);
    EMessageBox(m_pOwner, text, title, MB_OK | MB_ICONINFORMATION);
    return;
  }
  if (stands) {
    Ask(mode == MCI_MODE_STOP ? MCI_PLAY : MCI_RESUME);
    SetTimer(positionTimer, positionInterval, nullptr);
  } else if (mode == MCI_MODE_PLAY) {
    Ask(MCI_PAUSE);
    KillTimer(positionTimer);
  } else {
    // In other modes, such as seeking, the button changes nothing.
    return;
  }
  if (HasBar()) ShowRunning(stands);
}

void CPlayBar::Stop() {
  KillTimer(positionTimer);
  Ask(MCI_STOP);
  Ask(MCI_SEEK, MCIWND_START);
  if (!HasBar()) return;
  // Done before ShowRunning disables the button, which would otherwise keep the focus and swallow
  // the keys.
  if (GetFocus() == &m_stop) m_play.SetFocus();
  ShowRunning(false);
  m_slider.SetPos(0);
}

void CPlayBar::OnTimer(UINT_PTR id) {
  if (id != positionTimer) return CDialogBar::OnTimer(id);
  const LONG place = static_cast<LONG>(Ask(MCIWNDM_GETPOSITION));
  if (!m_hwndMedia) return;  // the owner has closed it at its end
  // At 45 of 180 the slider stands at 250. Reckoned in double, as a long clip's place times 1000
  // could overflow a LONG.
  if (HasBar() && m_lEnd > 0)
    m_slider.SetPos(static_cast<int>(static_cast<double>(place) / m_lEnd * sliderLength));
  // Comes last, since it may destroy the bar's window.
  if (place == m_lEnd) EndClip();
}

void CPlayBar::EndClip() {
  if (m_dwFlags & mediaWait) {
    // This ends the loop in MediaOpen, which then frees the player. In a modal player the bar is
    // left as it is.
    if (!(m_dwFlags & mediaModal)) DestroyWindow();
    return;
  }
  // Rewound before the owner hears of it, so the notice finds the clip ready to start again.
  Stop();
  NMHDR notice{m_hWnd, 0, noticeClipEnded};
  m_pOwner->SendMessage(WM_NOTIFY, 0, reinterpret_cast<LPARAM>(&notice));
}

void CPlayBar::OnHScroll(UINT code, UINT, CScrollBar*) {
  // The timer would pull the slider away from the user's hand; TogglePlay starts it anew.
  KillTimer(positionTimer);
  m_nLastScroll = static_cast<int>(code);
  if (code < SB_ENDSCROLL) {
    // Adding 0.5 rounds: with an end of 250, a slider at 335 gives 83.75 and seeks to 84.
    const double place = static_cast<double>(m_slider.GetPos()) / sliderLength * m_lEnd + 0.5;
    Ask(MCI_SEEK, static_cast<LONG>(place));
  }
  if (HasBar()) ShowRunning(false);
}

BOOL CPlayBar::OnCommand(WPARAM wParam, LPARAM lParam) {
  if (HIWORD(wParam) == BN_CLICKED) {
    if (LOWORD(wParam) == IDC_STOP) Stop();
    if (LOWORD(wParam) == IDC_PLAY) TogglePlay();
  }
  return CDialogBar::OnCommand(wParam, lParam);
}
