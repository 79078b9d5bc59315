#include "suite/webpane/frame/browser_frame.h"

#include "platform/internet/host_names.h"
#include "suite/basekit/basekit.h"
#include "suite/basekit/programs/bound_library.h"
#include "suite/basekit/tips.h"
#include "suite/postprefs/component_ids.h"
#include "suite/webpane/browser_component.h"
#include "suite/webpane/favorites/favorites_change.h"
#include "suite/webpane/favorites/open_dialog.h"
#include "suite/webpane/frame/address_history.h"
#include "suite/webpane/resource.h"
#include "suite/webpane/view/browser_view.h"
#include "suite/webpane/view/browser_windows.h"

IMPLEMENT_DYNCREATE(CBrowserChildWnd, CBaseMDIChildWnd)

BEGIN_MESSAGE_MAP(CBrowserChildWnd, CBaseMDIChildWnd)
ON_WM_MDIACTIVATE()
ON_WM_SIZE()
ON_WM_DESTROY()
ON_WM_CONTEXTMENU()
ON_WM_DRAWITEM()
ON_WM_MEASUREITEM()
ON_MESSAGE(WM_NAVIGATE_REQUEST, &CBrowserChildWnd::OnNavigateRequest)
ON_MESSAGE(WM_FAVORITES_CHANGED, &CBrowserChildWnd::OnFavoritesChanged)
ON_COMMAND(IDOK, &CBrowserChildWnd::OnGoToTypedAddress)  // Enter in the address field
ON_COMMAND(IDC_GO, &CBrowserChildWnd::OnGoToTypedAddress)
ON_CBN_SELENDOK(IDC_ADDRESS_BOX, &CBrowserChildWnd::OnAddressChosen)
ON_COMMAND(ID_FILE_OPEN, &CBrowserChildWnd::OnFileOpen)
ON_COMMAND(ID_FILE_SAVE, &CBrowserChildWnd::OnFileSave)
ON_COMMAND(ID_SEND_LINK, &CBrowserChildWnd::OnSendLink)
ON_COMMAND(ID_EDIT_CUT, &CBrowserChildWnd::OnEditCut)
ON_COMMAND(ID_EDIT_COPY, &CBrowserChildWnd::OnEditCopy)
ON_COMMAND(ID_EDIT_PASTE, &CBrowserChildWnd::OnEditPaste)
ON_COMMAND(ID_EDIT_SELECT_ALL, &CBrowserChildWnd::OnSelectAll)
ON_UPDATE_COMMAND_UI(ID_EDIT_CUT, &CBrowserChildWnd::OnUpdateEditCut)
ON_UPDATE_COMMAND_UI(ID_EDIT_COPY, &CBrowserChildWnd::OnUpdateEditCopy)
ON_UPDATE_COMMAND_UI(ID_EDIT_PASTE, &CBrowserChildWnd::OnUpdateEditPaste)
ON_UPDATE_COMMAND_UI(ID_FILE_OPEN, &CBrowserChildWnd::OnUpdateAlways)
ON_UPDATE_COMMAND_UI(ID_FILE_SAVE_AS, &CBrowserChildWnd::OnUpdateAlways)
ON_UPDATE_COMMAND_UI(ID_FILE_PRINT, &CBrowserChildWnd::OnUpdateAlways)
ON_NOTIFY(TBN_DROPDOWN, toolBarBand, &CBrowserChildWnd::OnToolDropDown)
ON_COMMAND(ID_ADD_FAVORITE, &CBrowserChildWnd::OnAddFavorite)
ON_COMMAND(ID_ORGANIZE_FAVORITES, &CBrowserChildWnd::OnOrganizeFavorites)
ON_COMMAND(ID_SEARCH, &CBrowserChildWnd::OnSearchPane)
ON_COMMAND(ID_FAVORITES, &CBrowserChildWnd::OnFavoritesPane)
ON_UPDATE_COMMAND_UI(ID_SEARCH, &CBrowserChildWnd::OnUpdateSearchPane)
ON_UPDATE_COMMAND_UI(ID_FAVORITES, &CBrowserChildWnd::OnUpdateFavoritesPane)
ON_COMMAND(ID_CLEAR_HISTORY, &CBrowserChildWnd::OnClearHistory)
ON_COMMAND(ID_DELETE_TEMPORARY_FILES, &CBrowserChildWnd::OnDeleteTemporaryFiles)
ON_COMMAND(ID_TEXT_LABELS, &CBrowserChildWnd::OnTextLabels)
ON_COMMAND(ID_SMALL_TOOLBAR, &CBrowserChildWnd::OnSmallToolBar)
ON_COMMAND(ID_LARGE_TOOLBAR, &CBrowserChildWnd::OnLargeToolBar)
ON_COMMAND(viewToolBarCommand, &CBrowserChildWnd::OnViewToolBar)
END_MESSAGE_MAP()

// ---- What all windows share --------------------------------------------------------------------

namespace {

HICON padlock(int id) {
  return HICON(LoadImage(platform::thisModule(), MAKEINTRESOURCE(id), IMAGE_ICON, 16, 16, 0));
}

}  // namespace

SharedFrameParts::SharedFrameParts()
    : openPadlock(padlock(IDI_PADLOCK_OPEN)), closedPadlock(padlock(IDI_PADLOCK_CLOSED)) {
  CProfileReg().WriteProfileString("Browser", "Main Browser Class Name",
                                   RUNTIME_CLASS(CBrowserChildWnd)->m_lpszClassName);
  CAddressHistory::Get().Load(CProfileReg::GetDefaultProfileName());
  constexpr int size = 16, grow = 16;
  menuImages.Create(UINT{IDB_FAVORITES}, size, grow, RGB(255, 0, 255));
}

SharedFrameParts::~SharedFrameParts() {
  CAddressHistory::Get().Save();
  DestroyIcon(openPadlock);
  DestroyIcon(closedPadlock);
}

std::shared_ptr<SharedFrameParts> SharedFrameParts::Get() {
  static std::weak_ptr<SharedFrameParts> parts;
  auto shared = parts.lock();
  if (!shared) parts = shared = std::make_shared<SharedFrameParts>();
  return shared;
}

// ---- The window --------------------------------------------------------------------------------

CBrowserChildWnd::CBrowserChildWnd() { m_strHelpFile = "Browser.hlp"; }

BOOL CBrowserChildWnd::OnCreateClient(LPCREATESTRUCT description, CCreateContext* context) {
  return CFrameWnd::OnCreateClient(description, context);
}

CBrowserView* CBrowserChildWnd::GetBrowserView() const {
  return dynamic_cast<CBrowserView*>(GetActiveView());
}

CString CBrowserChildWnd::GetPageWindowName() {
  CBrowserView* const view = GetBrowserView();
  return view ? view->GetWindowName() : CString();
}

void CBrowserChildWnd::OnMDIActivate(BOOL activate, CWnd* activated, CWnd* deactivated) {
  CBaseMDIChildWnd::OnMDIActivate(activate, activated, deactivated);
  if (CBrowserView* const view = GetBrowserView(); activate && view) view->RepaintBrowser();
}

// The page that had all the room before gets it back, with the last of the popups over it.
void CBrowserChildWnd::GiveRoomBack() {
  CMDIChildWnd* const next = GetMDIFrame()->MDIGetActive();
  if (!m_bTookRoom || !next || next == this) return;
  auto* const popup = dynamic_cast<CBrowserChildWnd*>(next);
  if (popup && popup->m_bHasOwnSize)
    popup->m_bTookRoom = true;
  else
    GetParent()->PostMessage(WM_MDIMAXIMIZE, static_cast<WPARAM>(next->m_hWnd.number()));
}

void CBrowserChildWnd::OnDestroy() {
  GiveRoomBack();
  basekit::endTips(m_hWnd);
  if (m_wndAddressBar.m_hWnd)
    if (CImageList* const images = m_wndAddressBar.GetToolBarCtrl().GetImageList())
      images->DeleteImageList();
  CBaseMDIChildWnd::OnDestroy();
}

BOOL CBrowserChildWnd::OnCommand(WPARAM wParam, LPARAM lParam) {
  if (m_wndAddressBox.m_hWnd && m_wndAddressBox.SendMessage(CB_GETDROPPEDSTATE) &&
      HIWORD(wParam) == 0)
    m_wndAddressBox.SendMessage(CB_SHOWDROPDOWN, FALSE);
  return CBaseMDIChildWnd::OnCommand(wParam, lParam);
}

LRESULT CBrowserChildWnd::OnNavigateRequest(WPARAM wParam, LPARAM request) {
  if (const CView* const view = GetActiveView())
    view->SendMessage(WM_NAVIGATE_REQUEST, wParam, request);
  return 0;
}

// ---- How the page gets on ----------------------------------------------------------------------

void CBrowserChildWnd::TrackAnimation(bool busy) {
  if (std::exchange(m_bBusy, busy) == busy) return;
  constexpr UINT last = 0xFFFF, endless = 0xFFFFFFFF;
  if (busy) {
    m_wndAnimation.Play(0, last, endless);
    ShowStatusText("");
  } else {
    m_wndAnimation.Stop();
    m_wndAnimation.Seek(0);
  }
  ShowProgress(0, 0);
}

void CBrowserChildWnd::NavigationStarted(const char* address) {
  TrackAnimation(true);
  if (address) ShowAddress(address);
}

void CBrowserChildWnd::NavigationFinished(const char* address) {
  TrackAnimation(false);
  ShowProgress(0, 0);
  if (address) ShowAddress(address);
  ShowStatusText("");
}

void CBrowserChildWnd::ShowProgress(LONG progress, LONG maximum) {
  if (m_wndProgress.m_hWnd)
    m_wndProgress.SetPos(maximum > 0 ? static_cast<int>(LONGLONG{progress} * 100 / maximum) : 0);
}

void CBrowserChildWnd::ShowAddress(const CString& address) {
  constexpr int longest = 1024;
  m_strPageAddress = address;
  if (!address.IsEmpty())
    m_wndAddressBox.SetURL(cutToSize(CString(platform::readableAddress(address.view())), longest));
  constexpr int padlockPane = 1;
  const CBrowserView* const view = GetBrowserView();
  const bool isSafe = IsHttpsURL(address) && !(view && view->ShowsErrorPage());
  const HICON icon = isSafe ? m_shared->closedPadlock : m_shared->openPadlock;
  if (!m_pStatusBar || m_pStatusBar->GetPaneIcon(padlockPane) == icon) return;
  m_pStatusBar->SetPaneIcon(padlockPane, icon);
  m_pStatusBar->Invalidate();
}

void CBrowserChildWnd::ShowStatusText(const CString& text) {
  if (!m_pStatusBar || !m_pStatusBar->m_hWnd) return;
  m_pStatusBar->SetPaneText(
      0, text.IsEmpty() ? GetRestText() : CString(platform::briefAddress(text.view())));
}

// While nobody has anything to say.
CString CBrowserChildWnd::GetRestText() const {
  return m_bBusy ? CString(MAKEINTRESOURCE(IDS_WAITING))
                 : CString(platform::briefAddress(m_strPageAddress.view()));
}

void CBrowserChildWnd::GetMessageString(UINT id, CString& text) const {
  if (id == AFX_IDS_IDLEMESSAGE)
    text = GetRestText();
  else
    CBaseMDIChildWnd::GetMessageString(id, text);
}

void CBrowserChildWnd::UpdateTitleAndWindowMenu() {
  OnUpdateFrameTitle(TRUE);
  CBaseMDIFrameWnd::RefreshWindowMenu();
}

// ---- Size --------------------------------------------------------------------------------------

void CBrowserChildWnd::SizeToContent(int width, int height, bool plain, bool keepMaximized) {
  CRect frame, page;
  GetWindowRect(frame);
  if (const CView* const view = GetActiveView()) view->GetClientRect(page);
  CSize size(width + frame.Width() - page.Width(), height + frame.Height() - page.Height());

  auto* const main = dynamic_cast<CBaseMDIFrameWnd*>(AfxGetMainWnd());
  const bool isInside = main && main != static_cast<CWnd*>(this);
  if (isInside) {
    constexpr int margin = 20;
    const CRect room = main->GetAvailableRect();
    size.cx = std::min<LONG>(size.cx, room.Width() - margin);
    size.cy = std::min<LONG>(size.cy, room.Height() - margin);
  }
  // Activating a window makes it as large as the one before.
  if (!IsWindowVisible()) ShowWindow(SW_SHOWNOACTIVATE);
  MDIActivate();
  if (IsZoomed()) {
    if (plain || keepMaximized) return;
    MDIRestore();
    m_bTookRoom = true;
  }
  m_bHasOwnSize = true;
  SetWindowPos(nullptr, 0, 0, size.cx, size.cy, SWP_NOMOVE | SWP_NOZORDER);
  if (!isInside) return;
  constexpr LONG corner = 5;
  CRect room;
  GetParent()->GetClientRect(room);
  GetWindowRect(frame);
  GetParent()->ScreenToClient(frame);
  SetWindowPos(nullptr,
               std::clamp<LONG>(frame.left, corner, std::max(corner, room.Width() - size.cx)),
               std::clamp<LONG>(frame.top, corner, std::max(corner, room.Height() - size.cy)), 0, 0,
               SWP_NOSIZE | SWP_NOZORDER);
}

void CBrowserChildWnd::OnSize(UINT type, int width, int height) {
  CBaseMDIChildWnd::OnSize(type, width, height);
  if (m_wndProgress.m_hWnd) {
    CRect pane;
    m_pStatusBar->GetItemRect(m_pStatusBar->CommandToIndex(IDS_PROGRESS_PANE), pane);
    m_wndProgress.SetWindowPos(nullptr, pane.left, pane.top, pane.Width(), pane.Height(),
                               SWP_NOZORDER | SWP_NOACTIVATE);
  }
  LayoutAddressBar();
}

// ---- Address -----------------------------------------------------------------------------------

void CBrowserChildWnd::OnGoToTypedAddress() {
  CBrowserView* const view = GetBrowserView();
  const CString address = m_wndAddressBox.GetWanted().Trim();
  if (!view || address.IsEmpty()) return;
  m_wndAddressBox.SetWindowText(address);
  m_wndAddressBox.ClearModified();  // what the page says comes next
  view->NavigateTyped(address);
  view->SetFocus();
}

void CBrowserChildWnd::OnAddressChosen() {
  CBrowserView* const view = GetBrowserView();
  CString address;
  if (view && m_wndAddressBox.GetURLAt(m_wndAddressBox.GetCurSel(), address) && !address.IsEmpty())
    view->Navigate2(addressOfTyped(address));
}

void CBrowserChildWnd::OnFileOpen() {
  COpenFavoritesDlg dialog;
  CBrowserView* const view = GetBrowserView();
  if (view && dialog.DoModal() == IDOK) view->Navigate2(addressOfTyped(dialog.GetURL()));
}

void CBrowserChildWnd::OnSendLink() {
  const BoundLibrary mail(FindModuleNameForComponentGUID(mailComponent));
  BOOL (*write)(const char* to, const char* subject, const char* body) = nullptr;
  const CBrowserView* const view = GetBrowserView();
  if (mail.find("OpenMailDocument", write)) write("", "", view ? view->GetCurrentLocation() : "");
}

std::vector<CBrowserChildWnd*> CBrowserChildWnd::GetBrowserFrames() const {
  std::vector<CBrowserChildWnd*> frames;
  for (CWnd* window = GetParent()->GetTopWindow(); window; window = window->GetNextWindow())
    if (auto* const frame =
            dynamic_cast<CBrowserChildWnd*>(CWnd::FromHandlePermanent(window->m_hWnd)))
      frames.push_back(frame);
  return frames;
}

void CBrowserChildWnd::KeepTypedAddress(const CString& address) {
  if (m_wndAddressBox.FindURL(address, 0) >= 0) return;
  for (CBrowserChildWnd* const frame : GetBrowserFrames())
    if (CURLComboBox& box = frame->m_wndAddressBox; box.m_hWnd && box.FindURL(address, 0) < 0)
      box.InsertURL(address, 0);
  m_wndAddressBox.SaveList();
  CAddressHistory::Get().Save();
}

void CBrowserChildWnd::ClearAddressList() {
  const CString typed = m_wndAddressBox.GetTyped();
  m_wndAddressBox.RemoveAllURLs();
  m_wndAddressBox.SetWindowText(typed);
}

// ---- Clipboard ---------------------------------------------------------------------------------

CEdit* CBrowserChildWnd::FocusedAddress() {
  CEdit* const edit = m_wndAddressBox.m_hWnd ? m_wndAddressBox.GetEditCtrl() : nullptr;
  return edit && ::GetFocus() == edit->m_hWnd ? edit : nullptr;
}

void CBrowserChildWnd::OnEditCut() {
  if (CEdit* const edit = FocusedAddress()) return edit->Cut();
  if (CBrowserView* const view = GetBrowserView()) view->EditCut();
}
void CBrowserChildWnd::OnEditCopy() {
  if (CEdit* const edit = FocusedAddress()) return edit->Copy();
  if (CBrowserView* const view = GetBrowserView()) view->EditCopy();
}
void CBrowserChildWnd::OnEditPaste() {
  if (CEdit* const edit = FocusedAddress()) return edit->Paste();
  if (CBrowserView* const view = GetBrowserView()) view->EditPaste();
}
void CBrowserChildWnd::OnSelectAll() {
  if (CEdit* const edit = FocusedAddress()) return edit->SetSel(0, -1);
  if (CBrowserView* const view = GetBrowserView()) view->SelectAll();
}

namespace {

bool hasSelection(const CEdit& edit) {
  int start = 0, end = 0;
  edit.GetSel(start, end);
  return end > start;
}

}  // namespace

void CBrowserChildWnd::OnUpdateEditCut(CCmdUI* item) {
  if (const CEdit* const edit = FocusedAddress()) return item->Enable(hasSelection(*edit));
  if (CBrowserView* const view = GetBrowserView()) view->UpdateEdit(item, "Cut");
}
void CBrowserChildWnd::OnUpdateEditCopy(CCmdUI* item) {
  if (const CEdit* const edit = FocusedAddress()) return item->Enable(hasSelection(*edit));
  if (CBrowserView* const view = GetBrowserView()) view->UpdateEdit(item, "Copy");
}
void CBrowserChildWnd::OnUpdateEditPaste(CCmdUI* item) {
  if (FocusedAddress()) return item->Enable(IsClipboardFormatAvailable(CF_TEXT));
  if (CBrowserView* const view = GetBrowserView()) view->UpdateEdit(item, "Paste");
}
