// The bars of a browser window and their looks.
#include "suite/basekit/basekit.h"
#include "suite/skinframe/shared_strings.h"
#include "suite/webpane/browser_component.h"
#include "suite/webpane/frame/browser_frame.h"
#include "suite/webpane/local_pages.h"
#include "suite/webpane/resource.h"
#include "suite/webpane/texts.h"

namespace {

// Pixels of this colour become the see-through parts when a strip is added to a masked image list.
constexpr COLORREF holes = RGB(255, 0, 255);

// The place of a row is both the index of its button and that of its picture in the strips, and
// ApplyLook hands out the texts by the same count. A row that is added or moved needs its picture
// moved in the normal, hot and disabled strips too.
constexpr struct {
  UINT command;
  UINT textId;
  UINT style;
} tools[] = {
    {ID_GO_BACK, IDS_BACK, TBSTYLE_BUTTON},
    {ID_GO_FORWARD, IDS_FORWARD, TBSTYLE_BUTTON},
    {ID_STOP, IDS_STOP, TBSTYLE_BUTTON},
    {ID_REFRESH, IDS_REFRESH, TBSTYLE_BUTTON},
    {ID_GO_HOME, IDS_HOME, TBSTYLE_BUTTON},
    {ID_SEARCH, IDS_SEARCH, TBSTYLE_BUTTON},
    {ID_FAVORITES, IDS_FAVORITES, TBSTYLE_DROPDOWN},
    {ID_FILE_PRINT, IDS_PRINT, TBSTYLE_BUTTON},
};

// A strip of pictures as a list that belongs to the bar.
CImageList* stripOf(CImageList& images, UINT id, CSize size) {
  // Null means that the bitmap is missing and `images` is untouched. Otherwise the caller has to
  // detach `images` once the bar has the list, or the destructor would destroy what the bar draws
  // from.
  CBitmap bitmap;
  if (!bitmap.LoadBitmap(MAKEINTRESOURCE(static_cast<int>(id)))) return nullptr;
  images.Create(size.cx, size.cy, ILC_COLORDDB | ILC_MASK, 8, 8);
  images.Add(&bitmap, holes);
  return &images;
}

}  // namespace

// The tool bar is large or small, with or without texts.
struct CBrowserChildWnd::Look {
  CSize image;
  UINT normal, hot, disabled;
  const char* film;  // beside the program; else the module's own
  UINT ownFilm;
  // Width in pixels of the animation's band; its height follows that of the buttons.
  int filmSize;
};

// The first index is the size, the second the texts: a small bar with texts is looks[1][1], whose
// film is 32 wide. The texts change nothing but the film, so the pictures need loading again only
// when the size changes.
const CBrowserChildWnd::Look& CBrowserChildWnd::GetLook() const {
  static const Look looks[2][2] = {{{{34, 24},
                                     IDB_TOOLS_LARGE,
                                     IDB_TOOLS_LARGE_HOT,
                                     IDB_TOOLS_LARGE_GRAY,
                                     "BrowseLargeWithoutText.avi",
                                     IDA_BUSY_30,
                                     30},
                                    {{34, 24},
                                     IDB_TOOLS_LARGE,
                                     IDB_TOOLS_LARGE_HOT,
                                     IDB_TOOLS_LARGE_GRAY,
                                     "BrowseLargeWithText.avi",
                                     IDA_BUSY_40,
                                     40}},
                                   {{{34, 16},
                                     IDB_TOOLS_SMALL,
                                     IDB_TOOLS_SMALL_HOT,
                                     IDB_TOOLS_SMALL_GRAY,
                                     "BrowseSmallWithoutText.avi",
                                     IDA_BUSY_22,
                                     22},
                                    {{34, 16},
                                     IDB_TOOLS_SMALL,
                                     IDB_TOOLS_SMALL_HOT,
                                     IDB_TOOLS_SMALL_GRAY,
                                     "BrowseSmallWithText.avi",
                                     IDA_BUSY_32,
                                     32}}};
  return looks[m_bSmallToolBar ? 1 : 0][m_bTextLabels ? 1 : 0];
}

// ---- Making ------------------------------------------------------------------------------------

BOOL CBrowserChildWnd::CreateStatusBar(LPCREATESTRUCT) {
  if (!m_pStatusBar) m_pStatusBar = std::make_unique<CCustomStatusBar>();
  if (!m_pStatusBar->Create(this)) return FALSE;
  m_indicators = {ID_SEPARATOR, IDS_PADLOCK_PANE, IDS_PROGRESS_PANE};
  if (!m_pStatusBar->SetIndicators(m_indicators.data(), static_cast<int>(m_indicators.size())))
    return FALSE;
  constexpr int padlockWidth = 15, progressWidth = 100;
  // The first pane takes whatever width the two fixed ones leave.
  m_pStatusBar->SetPaneInfo(0, ID_SEPARATOR, SBPS_STRETCH | SBPS_OWNERDRAW, 0);
  m_pStatusBar->SetPaneInfo(1, IDS_PADLOCK_PANE, SBPS_OWNERDRAW, padlockWidth);
  m_pStatusBar->SetPaneInfo(2, IDS_PROGRESS_PANE, SBPS_OWNERDRAW, progressWidth);
  m_pStatusBar->SetPaneIcon(1, m_shared->openPadlock);
  // The progress bar is a child of the status bar and starts with no size. If it can't be made,
  // the status bar still counts as created.
  if (m_wndProgress.Create(WS_CHILD | WS_VISIBLE | PBS_SMOOTH, CRect(), m_pStatusBar.get(),
                           IDC_PROGRESS))
    m_wndProgress.SetRange(0, 100);
  return TRUE;
}

// The order matters: the flags are read first because GetLook chooses by them, and the bands are
// added before ApplyLook and ShowToolBar, which look them up by their IDs and skip those they
// don't find.
BOOL CBrowserChildWnd::CreateToolBar(LPCREATESTRUCT) {
  const CBrowser& settings = BrowserSettings();
  m_bTextLabels = settings.GetShowToolbarText();
  m_bShowToolBar = settings.GetShowToolbar();
  if (!m_bPositionRestored) BrowserSettings().SpecialSave();
  if (!AddToolButtons() || !AddAddressBar()) return FALSE;
  m_wndAnimation.Create(WS_CHILD | WS_VISIBLE | ACS_TRANSPARENT | ACS_CENTER, CRect(0, 0, 50, 50),
                        this, IDC_ANIMATION);
  AddBands();
  ApplyLook();
  ShowToolBar();
  return TRUE;
}

bool CBrowserChildWnd::AddToolButtons() {
  if (!m_wndToolBar.CreateEx(
          this, TBSTYLE_FLAT | TBSTYLE_TOOLTIPS,
          WS_CHILD | WS_VISIBLE | CBRS_ALIGN_TOP | CBRS_SIZE_DYNAMIC | CBRS_TOOLTIPS, CRect(),
          toolBarBand))
    return false;
  // The arrow beside a drop-down button becomes a part of its own: a click on it sends the
  // drop-down notice, while the button itself still sends its command. Buttons that would be cut
  // off at the edge are hidden.
  m_wndToolBar.GetToolBarCtrl().SetExtendedStyle(TBSTYLE_EX_DRAWDDARROWS |
                                                 TBSTYLE_EX_HIDECLIPPEDBUTTONS);
  LoadToolImages();
  // This only makes empty buttons; the loop gives each its command, style and picture.
  m_wndToolBar.SetButtons(nullptr, static_cast<int>(std::size(tools)));
  int index = 0;
  for (const auto& tool : tools) {
    m_wndToolBar.SetButtonInfo(index, tool.command, tool.style, index);
    ++index;
  }
  return true;
}

bool CBrowserChildWnd::AddAddressBar() {
  if (!m_wndAddressBar.CreateEx(this, TBSTYLE_FLAT | TBSTYLE_TOOLTIPS,
                                WS_CHILD | WS_VISIBLE | CBRS_ALIGN_TOP | CBRS_SIZE_DYNAMIC, CRect(),
                                IDC_ADDRESS_BAR))
    return false;
  // A tool bar wants its buttons at least 7 wider and 6 higher than the picture: 36 + 7 = 43 and
  // 16 + 6 = 22.
  const CSize image(36, 16), button(43, 22);
  CImageList images;
  if (stripOf(images, IDB_GO, image)) m_wndAddressBar.GetToolBarCtrl().SetImageList(&images);
  // The bar goes on using the list, so the local object must let go of it.
  images.Detach();
  m_wndAddressBar.SetSizes(button, image);
  m_wndAddressBar.SetButtons(nullptr, 2);
  constexpr int width = 100, listHeight = 200;
  // For a separator the last argument is a width, not a picture. It keeps a gap free in the bar,
  // and the address box lies over it.
  m_wndAddressBar.SetButtonInfo(0, IDC_ADDRESS_BOX, TBSTYLE_SEP, width);
  m_wndAddressBar.SetButtonInfo(1, IDC_GO, TBSTYLE_BUTTON, 0);
  // The height given to a drop-down box includes its opened list, not just the field.
  if (!m_wndAddressBox.Create(WS_CHILD | WS_VISIBLE | CBS_DROPDOWN | CBS_AUTOHSCROLL,
                              CRect(0, 0, width, listHeight), &m_wndAddressBar, IDC_ADDRESS_BOX))
    return false;
  m_wndAddressBox.ModifyStyleEx(WS_EX_NOPARENTNOTIFY, 0);
  m_wndAddressBox.SetFont(CFont::FromHandle(HFONT(GetStockObject(DEFAULT_GUI_FONT))));
  return true;
}

void CBrowserChildWnd::AddBands() {
  // The buttons and the animation share the first row; RBBS_BREAK starts a second one for the
  // address.
  m_wndReBar.AddBar(&m_wndToolBar, nullptr, nullptr, RBBS_GRIPPERALWAYS | RBBS_FIXEDBMP);
  m_wndReBar.AddBar(&m_wndAnimation, nullptr, nullptr, RBBS_FIXEDSIZE | RBBS_FIXEDBMP);
  m_wndReBar.AddBar(&m_wndAddressBar, textOf(IDS_ADDRESS), nullptr, RBBS_BREAK | RBBS_FIXEDBMP);
}

// ---- Looks -------------------------------------------------------------------------------------

void CBrowserChildWnd::LoadToolImages() {
  CToolBarCtrl& bar = m_wndToolBar.GetToolBarCtrl();
  const Look& look = GetLook();
  // Each bitmap goes with the setter for its state, so one loop serves all three lists. A strip
  // that can't be loaded leaves the bar with the list it had.
  for (const auto& [id, set] : {std::pair(look.normal, &CToolBarCtrl::SetImageList),
                                {look.hot, &CToolBarCtrl::SetHotImageList},
                                {look.disabled, &CToolBarCtrl::SetDisabledImageList}}) {
    CImageList images;
    if (!stripOf(images, id, look.image)) continue;
    // The setter returns the list used until now, which the bar doesn't free. It is null the first
    // time; later, after a change of size, it would leak if it weren't deleted here.
    if (CImageList* const before = (bar.*set)(&images)) before->DeleteImageList();
    images.Detach();
  }
}

// Brings texts, sizes, film and bands in line with the two flags and stores the flags. It doesn't
// load the pictures, so whoever changes the size must call LoadToolImages first.
void CBrowserChildWnd::ApplyLook() {
  const Look& look = GetLook();
  // An empty text takes the label away again.
  int index = 0;
  for (const auto& tool : tools)
    m_wndToolBar.SetButtonText(index++, m_bTextLabels ? textOf(tool.textId) : CString());
  constexpr int textHeight = 13;
  // Large with texts: 34 + 7 + 14 = 55 wide and 24 + 6 + 13 = 43 high; without texts it is 41 by
  // 30.
  CSize button = look.image + CSize(7, 6);
  if (m_bTextLabels) button += CSize(14, textHeight);
  m_wndToolBar.SetSizes(button, look.image);

  const CString film = localPagePath(look.film);
  // A film beside the program wins; if it is missing or won't open, the one in the module is used.
  if (!FileExists(film) || !m_wndAnimation.Open(film)) m_wndAnimation.Open(look.ownFilm);
  // While a page is loading, the film just opened has to be started. The flag is dropped first so
  // that the call is a step from idle to busy, not from busy to busy.
  if (m_bBusy) {
    m_bBusy = false;
    TrackAnimation(true);
  }

  CReBarCtrl& bands = m_wndReBar.GetReBarCtrl();
  CRect box;
  m_wndAddressBox.GetWindowRect(box);
  for (const auto& [id, size] : {std::pair(toolBarBand, button),
                                 {UINT{IDC_ANIMATION}, CSize(look.filmSize, button.cy)},
                                 {UINT{IDC_ADDRESS_BAR}, CSize(60, box.Height())}}) {
    REBARBANDINFO band{};
    band.cbSize = sizeof band;
    band.fMask = RBBIM_CHILDSIZE;
    band.cxMinChild = static_cast<UINT>(size.cx);
    band.cyMinChild = static_cast<UINT>(size.cy);
    // Bands can be moved by the user, so their place is looked up by ID each time.
    if (const int place = bands.IDToIndex(id); place >= 0)
      bands.SetBandInfo(static_cast<UINT>(place), &band);
  }
  // Stored under the name of the frame. LoadNewProfile reads the size back from here, but takes
  // the texts from the browser settings.
  CProfileReg settings;
  settings.WriteProfileInt("Positions", m_strFrameName + " Text Labels",
                           static_cast<DWORD>(m_bTextLabels));
  settings.WriteProfileInt("Positions", m_strFrameName + " Small ToolBar",
                           static_cast<DWORD>(m_bSmallToolBar));
}

void CBrowserChildWnd::ShowToolBar() {
  CReBarCtrl& bands = m_wndReBar.GetReBarCtrl();
  // The address band isn't in this list and so stays visible whatever the flag says.
  for (const UINT id : {toolBarBand, UINT{IDC_ANIMATION}})
    if (const int place = bands.IDToIndex(id); place >= 0)
      bands.ShowBand(static_cast<UINT>(place), m_bShowToolBar);
}

void CBrowserChildWnd::HideTools() {
  // Only this window changes; unlike in OnViewToolBar, the settings aren't touched.
  m_bShowToolBar = FALSE;
  ShowToolBar();
}

void CBrowserChildWnd::LayoutAddressBar() {
  // Nothing can be laid out until both windows exist.
  if (!m_wndAddressBar.m_hWnd || !m_wndAddressBox.m_hWnd) return;
  constexpr int least = 100, goButton = 44, listHeight = 200;
  CRect area;
  m_wndAddressBar.GetClientRect(area);
  if (area.Width() <= least) return;
  // With a bar 500 wide the box gets 456, which leaves 44 for the button of 43. At 100 or less the
  // old layout stays.
  const int width = area.Width() - goButton;
  m_wndAddressBox.SetWindowPos(nullptr, 0, 0, width, listHeight,
                               SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
  // The gap must grow with the box, since it is what pushes the button to the right of it.
  m_wndAddressBar.SetButtonInfo(0, IDC_ADDRESS_BOX, TBSTYLE_SEP, width);
}

// ---- Choices -----------------------------------------------------------------------------------

void CBrowserChildWnd::OnTextLabels() {
  m_bTextLabels = !m_bTextLabels;
  BrowserSettings().SetShowToolbarText(m_bTextLabels);
  BrowserSettings().SpecialSave();
  // Both looks of one size share their pictures, so LoadToolImages isn't needed.
  ApplyLook();
}

void CBrowserChildWnd::SetSmallToolBar(BOOL small) {
  // Choosing the present size again would only load the same pictures once more.
  if (m_bSmallToolBar == small) return;
  m_bSmallToolBar = small;
  LoadToolImages();
  ApplyLook();
}

void CBrowserChildWnd::OnViewToolBar() {
  m_bShowToolBar = !m_bShowToolBar;
  BrowserSettings().SetShowToolbar(m_bShowToolBar);
  BrowserSettings().SpecialSave();
  ShowToolBar();
}

void CBrowserChildWnd::ApplySettings(const CBrowser& settings) {
  // These are still the old settings, and only what differs from them is applied. A window whose
  // buttons HideTools took away therefore keeps them hidden when the user changes some other
  // setting.
  const CBrowser& before = BrowserSettings();
  if (settings.GetShowToolbar() != before.GetShowToolbar()) {
    m_bShowToolBar = settings.GetShowToolbar();
    ShowToolBar();
  }
  if (settings.GetShowToolbarText() != before.GetShowToolbarText()) {
    m_bTextLabels = settings.GetShowToolbarText();
    ApplyLook();
  }
}

void CBrowserChildWnd::LoadNewProfile(const char* profile) {
  m_bTextLabels = BrowserSettings().GetShowToolbarText();
  m_bShowToolBar = BrowserSettings().GetShowToolbar();
  // A profile without this entry leaves the size as it is.
  m_bSmallToolBar =
      CProfileReg(profile).GetProfileInt("Positions", m_strFrameName + " Small ToolBar",
                                         static_cast<DWORD>(m_bSmallToolBar)) != 0;
  LoadToolImages();
  ApplyLook();
}

void CBrowserChildWnd::OnContextMenu(CWnd* window, CPoint screen) {
  // Only a click on the bar that holds the bands brings up the menu.
  if (window && window->m_hWnd == m_wndReBar.m_hWnd) ShowToolBarMenu(screen);
}

void CBrowserChildWnd::ShowToolBarMenu(CPoint screen) {
  CMenu menu;
  menu.CreatePopupMenu();
  const auto add = [&menu](UINT command, UINT textId, BOOL checked) {
    menu.AppendMenu(MF_STRING | (checked ? MF_CHECKED : 0), command, textOf(textId));
  };
  // With the buttons hidden, their texts and size mean nothing, so only the item that brings them
  // back is offered.
  if (m_bShowToolBar) {
    add(ID_TEXT_LABELS, IDS_TEXT_LABELS, m_bTextLabels);
    menu.AppendMenu(MF_SEPARATOR);
    add(ID_SMALL_TOOLBAR, IDS_SMALL_TOOLBAR, m_bSmallToolBar);
    add(ID_LARGE_TOOLBAR, IDS_LARGE_TOOLBAR, !m_bSmallToolBar);
    menu.AppendMenu(MF_SEPARATOR);
  }
  add(viewToolBarCommand, IDS_VIEW_TOOLBAR, m_bShowToolBar);
  menu.TrackPopupMenu(TPM_LEFTALIGN, screen.x, screen.y, this);
}
