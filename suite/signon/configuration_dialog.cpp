/*
 * Shows two small dialogs whose result tells the caller what to do next. The configuration dialog
 * offers two choices, each as a picture and a title; mouse, accelerator keys and Enter all end in
 * OnCommand, which closes it with the id of the choice. It may also play a clip that the install
 * script names, opened at the start, played by a timer and closed with the window. The password
 * dialog offers to update the account or to go back.
 */
#include "suite/signon/configuration_dialog.h"

#include "suite/basekit/basekit.h"
#include "suite/installdata/installdata.h"
#include "suite/signon/resource.h"

namespace {
constexpr char helpFile[] = "QUORVANTA.HLP";
constexpr UINT_PTR clipTimer = 100;
constexpr UINT clipDelay = 1500;
}  // namespace

// ---- A picture to press ------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CImageLinkButton, CButton)
ON_WM_SETCURSOR()
END_MESSAGE_MAP()

void CImageLinkButton::DrawItem(LPDRAWITEMSTRUCT item) {
  CDC& context = *CDC::FromHandle(item->hDC);
  CRect area(item->rcItem);
  // The parent is asked for its background brush as for a static control, so the picture's
  // surroundings match the dialog.
  const HBRUSH ground(static_cast<DWORD>(
      GetParent()->SendMessage(WM_CTLCOLORSTATIC, item->hDC.number(), m_hWnd.number())));
  ::FillRect(item->hDC, area, ground);
  BITMAP size{};
  m_image.GetBitmap(&size);
  // A pressed picture moves one pixel right and down. In an area 100 wide, a picture of 60 starts
  // at 20, or at 21 while pressed.
  const int pressed = item->itemState & ODS_SELECTED ? 1 : 0;
  CImageList image;
  image.Create(size.bmWidth, size.bmHeight, ILC_COLORDDB | ILC_MASK, 1, 1);
  // Magenta marks the transparent parts, through which the ground painted above shows.
  image.Add(&m_image, RGB(255, 0, 255));
  image.Draw(&context, 0,
             CPoint((area.Width() - size.bmWidth) / 2 + pressed,
                    (area.Height() - size.bmHeight) / 2 + pressed),
             ILD_TRANSPARENT);
  if (item->itemState & ODS_FOCUS) context.DrawFocusRect(area);
}

BOOL CImageLinkButton::OnSetCursor(CWnd*, UINT, UINT) {
  ::SetCursor(::LoadCursor(nullptr, IDC_HAND));
  // TRUE ends the handling of the message; otherwise the default would put the normal cursor back.
  return TRUE;
}

// ---- The choice --------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CConfigurationDlg, CEDialog)
ON_WM_TIMER()
ON_WM_DESTROY()
END_MESSAGE_MAP()

CConfigurationDlg::CConfigurationDlg(CWnd* parent)
    : CEDialog(IDD_CONFIGURATION, parent),
      m_btnProfiles(IDB_MANAGE_PROFILES),
      m_btnLocations(IDB_MANAGE_LOCATIONS) {
  m_strHelpFile = helpFile;
  m_nHelpID = IDD_CONFIGURATION;
}

BOOL CConfigurationDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  const LPCSTR keys = MAKEINTRESOURCE(IDR_CONFIGURATION_KEYS);
  // The handle comes from the module that really holds the table, which need not be the program
  // itself.
  m_hKeys = ::LoadAccelerators(AfxFindResourceHandle(keys, RT_ACCELERATOR), keys);
  // Subclassing routes the controls' messages to these members; without it DrawItem and
  // OnSetCursor would not be called.
  m_btnProfiles.SubclassDlgItem(IDC_MANAGE_PROFILES, this);
  m_btnLocations.SubclassDlgItem(IDC_MANAGE_LOCATIONS, this);
  ShowTitle(m_lnkProfiles, IDC_PROFILES_TITLE, IDS_PROFILES_TITLE);
  ShowTitle(m_lnkLocations, IDC_LOCATIONS_TITLE, IDS_LOCATIONS_TITLE);
  SetDlgItemText(IDC_PROFILES_TEXT, CString(MAKEINTRESOURCE(IDS_PROFILES_TEXT)));
  SetDlgItemText(IDC_LOCATIONS_TEXT, CString(MAKEINTRESOURCE(IDS_LOCATIONS_TEXT)));
  // What a reader of the screen hears of the pictures.
  m_btnProfiles.SetWindowText(CString(MAKEINTRESOURCE(IDS_PROFILES_TITLE)));
  m_btnLocations.SetWindowText(CString(MAKEINTRESOURCE(IDS_LOCATIONS_TITLE)));
  OpenClip();
  EnableToolTips(TRUE);
  return TRUE;
}

void CConfigurationDlg::ShowTitle(CHyperLink& title, int id, UINT textId) {
  const COLORREF color = GetSysColor(COLOR_BTNTEXT);
  title.SetAutoSize(FALSE);
  title.SetBold(TRUE);
  title.SubclassDlgItem(static_cast<UINT>(id), this);
  // One colour for all states and no underline make the link look like a plain bold title.
  title.SetColors(color, color, color);
  title.SetUnderline(FALSE);
  title.SetWindowText(CString(MAKEINTRESOURCE(textId)));
}

BOOL CConfigurationDlg::PreTranslateMessage(MSG* message) {
  // The keys are tried first, since the dialog's own handling could swallow them. A match is sent
  // as a command and ends in OnCommand.
  return (m_hKeys && ::TranslateAccelerator(m_hWnd, m_hKeys, message)) ||
         CEDialog::PreTranslateMessage(message);
}

BOOL CConfigurationDlg::OnCommand(WPARAM wParam, LPARAM lParam) {
  switch (LOWORD(wParam)) {
    case IDC_MANAGE_PROFILES:
    case IDC_PROFILES_TITLE:
      EndDialog(IDC_MANAGE_PROFILES);
      return TRUE;
    case IDC_MANAGE_LOCATIONS:
    case IDC_LOCATIONS_TITLE:
      EndDialog(IDC_MANAGE_LOCATIONS);
      return TRUE;
    case IDOK:  // there is no such button: Enter was pressed on a picture or its title
      // Sends Enter on as a command of the control with the focus. No control has the id IDOK, so
      // this doesn't call itself again and again; other ids go to the base class.
      return GetFocus() && OnCommand(static_cast<WPARAM>(GetFocus()->GetDlgCtrlID()), 0);
    default:
      return CEDialog::OnCommand(wParam, lParam);
  }
}

// The install script may name one for this place.
void CConfigurationDlg::OpenClip() {
  CString script;
  GetModulePath(script);
  QvaPathAppend(script, "SETUP.CFG");
  CSetupCfg setup;
  CMediaEntry entry;
  // The clip is optional: without a script or an entry for it the dialog simply opens without one.
  if (!FileExists(script) || setup.SetFile(script) != 0 ||
      setup.GetMediaEntry("dialprefs", entry) != 0)
    return;
  _MEDIASTRUCT clip{};
  clip.hwndOwner = m_hWnd;
  clip.dwPlaceholderId = IDC_CLIP;
  clip.dwFlags = mediaNeedsSound;
  lstrcpyn(clip.szPath, entry.GetFile(), sizeof clip.szPath);
  // A clip that can't be opened is closed at once. One that opens waits 1.5 seconds before it
  // plays, and without automatic play it isn't started.
  if (!m_clip.MediaOpen(&clip))
    m_clip.MediaClose();
  else if (GetAutoPlay())
    SetTimer(clipTimer, clipDelay, nullptr);
}

void CConfigurationDlg::OnTimer(UINT_PTR timer) {
  if (timer != clipTimer) return CEDialog::OnTimer(timer);
  // Windows timers repeat, so this one is stopped before it would start the clip again.
  KillTimer(clipTimer);
  m_clip.MediaPlay();
}

void CConfigurationDlg::OnDestroy() {
  // The clip is closed while its owner window still exists.
  m_clip.MediaClose();
  CEDialog::OnDestroy();
}

// ---- A wrong password --------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CInvalidPasswordDlg, CEDialog)
ON_BN_CLICKED(IDC_UPDATE, &CInvalidPasswordDlg::OnUpdateAccount)
END_MESSAGE_MAP()

CInvalidPasswordDlg::CInvalidPasswordDlg(const CString& profile, CWnd* parent)
    : CEDialog(IDD_INVALID_PASSWORD, parent), m_strProfile(profile) {}

BOOL CInvalidPasswordDlg::OnInitDialog() {
  CEDialog::OnInitDialog();
  CString text;
  AfxFormatString1(text, IDS_INVALID_PASSWORD, m_strProfile);
  SetDlgItemText(IDC_INVALID_PASSWORD, text);
  // Enter then means Cancel, which leads back to the password field.
  GotoDlgCtrl(GetDlgItem(IDCANCEL));  // most have mistyped
  // FALSE keeps the focus set here; with TRUE Windows would move it to the first control.
  return FALSE;
}

// The caller starts the update; this result just asks for it.
void CInvalidPasswordDlg::OnUpdateAccount() { EndDialog(IDC_UPDATE); }
