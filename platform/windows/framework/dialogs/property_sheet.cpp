/*
 * Runs several dialogs as pages of one sheet, either behind a tab control or one after the other
 * as a wizard. BuildTemplate measures the pages and makes the sheet's own template in memory,
 * OnInitDialog fills the tabs, and ShowPage creates a page's window when the page is first shown.
 * A tab click or a wizard step first asks the current page through LeavePage, then the new one
 * through ShowPage, and either may refuse. The methods share the page list and active_, an index
 * into it that is -1 while no page is shown.
 */
#include "platform/windows/framework/dialogs/property_sheet.h"

#include "platform/windows/framework/app.h"
#include "platform/windows/framework/controls/controls.h"
#include "platform/windows/framework/dialogs/dialog_layout.h"

using platform::controlAt;

IMPLEMENT_DYNAMIC(CPropertyPage, CDialog)
IMPLEMENT_DYNAMIC(CPropertySheet, CDialog)

namespace {
constexpr int tabId = 0x3020;
constexpr int wizardLineId = 0x3026;
}  // namespace

// ---- Pages -------------------------------------------------------------------------------------

void CPropertyPage::Construct(LPCSTR templateName, UINT captionId) {
  m_lpszTemplateName = templateName;
  // GoInWizard finds a page by this number when a wizard page answers with the template it wants
  // next.
  m_nIDHelp = static_cast<UINT>(platform::ResourceName(templateName).number());
  // The pointer itself is kept, so a name given as text must live as long as the page uses it.
  m_psp.pszTemplate = templateName;
  m_psp.hInstance = AfxGetInstanceHandle();
  if (captionId) {
    m_strCaption.LoadString(captionId);
    m_psp.pszTitle = m_strCaption;
    m_psp.dwFlags |= PSP_USETITLE;
  }
}

CPropertySheet* CPropertyPage::GetParentSheet() const { return sheet_; }

void CPropertyPage::SetModified(BOOL changed) {
  changed_ = changed;
  if (sheet_) sheet_->SetPageModified(this, changed);
}

// ShowPage calls this before the page becomes visible. From the second time on, the controls are
// filled again from the members, so changes that other pages made to them appear.
BOOL CPropertyPage::OnSetActive() {
  if (m_bFirstSetActive)
    m_bFirstSetActive = FALSE;  // OnInitDialog has filled it just now
  else
    UpdateData(FALSE);
  return TRUE;
}
BOOL CPropertyPage::OnKillActive() { return UpdateData(TRUE); }
// The controls aren't read here: ApplyAll has called LeavePage for the active page, and other
// pages handed over their data when they were left.
BOOL CPropertyPage::OnApply() {
  OnOK();
  return TRUE;
}
void CPropertyPage::OnReset() { OnCancel(); }

BOOL CPropertyPage::PreTranslateMessage(MSG* message) {
  // Enter, Esc and the sheet's letters belong to the sheet.
  return CWnd::PreTranslateMessage(message);
}

// ---- The sheet ---------------------------------------------------------------------------------

void CPropertySheet::Construct(LPCSTR caption, CWnd* parent, UINT firstPage) {
  m_strCaption = caption;
  m_pParentWnd = parent;
  // Checked against the number of pages in OnInitDialog, since the pages are added after this.
  first_ = static_cast<int>(firstPage);
}
void CPropertySheet::Construct(UINT captionId, CWnd* parent, UINT firstPage) {
  CString caption;
  caption.LoadString(captionId);
  Construct(caption, parent, firstPage);
}

void CPropertySheet::AddPage(CPropertyPage* page) {
  pages_.push_back(page);
  page->sheet_ = this;
  // Before the window exists there is nothing to insert into; OnInitDialog makes the tabs then. A
  // page added to an open sheet gets the page area measured earlier, whatever its own size.
  if (!m_hWnd || IsWizard()) return;
  CString title;
  GetTabControl()->InsertItem(GetPageCount() - 1, page->m_strCaption);
}

void CPropertySheet::RemovePage(int index) {
  CPropertyPage* const page = GetPage(index);
  if (!page) return;
  if (m_hWnd) {
    if (index == active_) {
      // With -1, ShowPage sees no earlier page, so it neither hides the one being removed nor goes
      // back to it.
      active_ = -1;
      // The left neighbour takes over, or page 1 when page 0 goes. Removing page 0 thus makes
      // active_ 1 for a moment, and the decrement below brings it to 0.
      if (GetPageCount() > 1) ShowPage(index ? index - 1 : 1);
    }
    if (page->m_hWnd) page->DestroyWindow();
    if (!IsWizard()) GetTabControl()->DeleteItem(index);
    if (active_ > index) --active_;
  }
  page->sheet_ = nullptr;
  // Erased last, because the index given to ShowPage above still counts the removed page.
  pages_.erase(pages_.begin() + index);
}

CPropertyPage* CPropertySheet::GetPage(int index) const {
  // GetActivePage relies on the null for -1, and RemovePage on it for a page that isn't in the
  // list.
  return index >= 0 && index < GetPageCount() ? pages_[static_cast<std::size_t>(index)] : nullptr;
}
int CPropertySheet::GetPageIndex(CPropertyPage* page) const {
  const auto found = std::ranges::find(pages_, page);
  return found == pages_.end() ? -1 : static_cast<int>(found - pages_.begin());
}

CTabCtrl* CPropertySheet::GetTabControl() const {
  return dynamic_cast<CTabCtrl*>(GetDlgItem(tabId));
}

// As large as the largest page needs.
void CPropertySheet::BuildTemplate() {
  // In dialog units, and also the smallest page area. Without larger pages, a tabbed sheet gets
  // right = 212 + 22 = 234 and below = 120 + 32 = 152.
  SIZE page{212, 120};
  for (CPropertyPage* const each : pages_) {
    const LPCSTR name = each->m_lpszTemplateName;
    const auto source = platform::loadDialogTemplate(AfxFindResourceHandle(name, RT_DIALOG), name);
    if (!source) continue;
    page.cx = std::max<LONG>(page.cx, source->width);
    page.cy = std::max<LONG>(page.cy, source->height);
    // A page without its own caption takes the one in its template. This has to happen before
    // OnInitDialog labels the tabs.
    if (each->m_strCaption.IsEmpty()) each->m_strCaption = CString(source->caption.c_str());
  }
  const bool wizard = IsWizard();
  const int right = page.cx + (wizard ? 14 : 22);
  const int below = page.cy + (wizard ? 14 : 32);
  std::vector<platform::DialogItem> items;
  // Places count from the right edge, 54 units apart. With right = 234, place 1 runs from 173 to
  // 223 and place 2 from 119 to 169.
  const auto button = [&](int place, int id, const char* text, DWORD style = BS_PUSHBUTTON) {
    const int left = right - 7 - 54 * place;
    items.push_back(
        controlAt({left, below, left + 50, below + 14}, "Button", id, text, style | WS_TABSTOP));
  };
  if (wizard) {
    items.push_back(
        controlAt({0, below - 6, right, below - 5}, "Static", wizardLineId, "", SS_ETCHEDHORZ));
    button(3, ID_WIZBACK, "< &Back");
    button(2, ID_WIZNEXT, "&Next >", BS_DEFPUSHBUTTON);
    // Shares its place with Next; SetWizardButtons shows one of the two and hides the other.
    button(2, ID_WIZFINISH, "Finish");
    button(1, IDCANCEL, "Cancel");
  } else {
    items.push_back(controlAt({7, 7, right - 7, below - 5}, WC_TABCONTROL, tabId, "",
                              WS_TABSTOP | WS_CLIPSIBLINGS | (stacked_ ? TCS_MULTILINE : 0)));
    // Without Apply, OK and Cancel each move one place to the right.
    const bool apply = !(m_psh.dwFlags & PSH_NOAPPLYNOW);
    button(apply ? 3 : 2, IDOK, "OK", BS_DEFPUSHBUTTON);
    button(apply ? 2 : 1, IDCANCEL, "Cancel");
    if (apply) button(1, ID_APPLY_NOW, "&Apply", WS_DISABLED);
  }
  sheet_ =
      platform::dialogOf({right, below + 21}, std::string(m_strCaption.view()), std::move(items));
  // Still in dialog units here. OnInitDialog turns it into pixels in place, so it must be computed
  // anew for each opening.
  pageArea_ =
      wizard ? CRect(7, 7, 7 + page.cx, 7 + page.cy) : CRect(11, 23, 11 + page.cx, 23 + page.cy);
}

INT_PTR CPropertySheet::DoModal() {
  if (pages_.empty()) return -1;
  BuildTemplate();
  InitModalIndirect(&sheet_);
  // An index left from an earlier run would make ShowPage take that page for the one to hide.
  active_ = -1;
  return CDialog::DoModal();
}

BOOL CPropertySheet::Create(CWnd* parent, DWORD style, DWORD exStyle) {
  BuildTemplate();
  // Makes OnOK and OnCancel destroy the window, as EndDialog is for modal dialogs.
  m_psh.dwFlags |= PSH_MODELESS;
  // 0xFFFFFFFF stands for "not given" and keeps the style that the template was made with.
  if (style != 0xFFFFFFFF) sheet_.style = style | DS_SETFONT;
  sheet_.style |= WS_VISIBLE;
  sheet_.exStyle = exStyle;
  active_ = -1;
  return CreateIndirect(&sheet_, parent);
}

BOOL CPropertySheet::OnInitDialog() {
  CDialog::OnInitDialog();
  // Needs the window, whose font sets the scale, and must come before ShowPage places a page by
  // it.
  MapDialogRect(pageArea_);
  if (!IsWizard()) {
    CTabCtrl* const tabs = GetTabControl();
    for (int i = 0; i < GetPageCount(); ++i) tabs->InsertItem(i, GetPage(i)->m_strCaption);
  } else {
    // Also hides Finish. It comes before ShowPage so that the first page's OnSetActive can choose
    // other buttons.
    SetWizardButtons(PSWIZB_BACK | PSWIZB_NEXT);
  }
  // A first page of 9 in a sheet of 3 pages opens page 2.
  ShowPage(std::clamp(first_, 0, GetPageCount() - 1));
  return TRUE;
}

// False: the page refused to be shown.
bool CPropertySheet::ShowPage(int index) {
  CPropertyPage* const page = GetPage(index);
  if (!page) return false;
  // The window is kept once made. A page without one has never been shown, which ApplyAll and
  // OnCancel rely on.
  if (!page->m_hWnd) {
    const LPCSTR name = page->m_lpszTemplateName;
    const HINSTANCE module = AfxFindResourceHandle(name, RT_DIALOG);
    const auto source = platform::loadDialogTemplate(module, name);
    if (!source) return false;
    platform::DialogTemplate inside = *source;
    // The page becomes a child without a frame. It starts invisible because OnSetActive may still
    // refuse, and DS_CONTROL lets Tab move between its controls and the sheet's.
    inside.style = (inside.style & ~(WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_VISIBLE |
                                     WS_THICKFRAME | DS_MODALFRAME)) |
                   WS_CHILD | DS_CONTROL;
    inside.x = inside.y = 0;
    // Set before creation, so that OnSetActive knows that OnInitDialog has just filled the
    // controls.
    page->m_bFirstSetActive = TRUE;
    if (!page->CreateDlgIndirect(&inside, this, module)) return false;
    page->SetWindowPos(&wndTop, pageArea_.left, pageArea_.top, pageArea_.Width(),
                       pageArea_.Height(), SWP_NOACTIVATE);
  }
  CPropertyPage* const before = GetActivePage();
  // Changed before the question, so that the page already finds itself active inside OnSetActive.
  active_ = index;
  if (!page->OnSetActive()) {
    // Looked up by pointer, so the index is right even if OnSetActive added or removed pages.
    active_ = before ? GetPageIndex(before) : -1;
    return false;
  }
  page->SetWindowPos(&wndTop, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_SHOWWINDOW);
  // The new page is shown first and the old one hidden after it. ApplyAll may show the page that
  // is already active, which must not hide itself.
  if (before && before != page && before->m_hWnd) before->ShowWindow(SW_HIDE);
  if (IsWizard()) {
    if (!page->m_strCaption.IsEmpty()) SetWindowText(page->m_strCaption);
  } else {
    // Selecting by code sends no TCN_SELCHANGE, so this doesn't come back through OnNotify.
    GetTabControl()->SetCurSel(index);
  }
  return true;
}

// Only asks the page and lets it take over its data; hiding it and changing active_ are left to
// ShowPage.
bool CPropertySheet::LeavePage() {
  CPropertyPage* const page = GetActivePage();
  return !page || !page->m_hWnd || page->OnKillActive();
}

// Before the window exists the index is just stored for opening. Later, the active page counts as
// success without being asked, and a refusal by either page gives FALSE.
BOOL CPropertySheet::SetActivePage(int index) {
  if (!m_hWnd) {
    first_ = index;
    return TRUE;
  }
  return index == active_ || (LeavePage() && ShowPage(index));
}

void CPropertySheet::SetTitle(LPCSTR text, UINT flags) {
  m_strCaption = flags & PSH_PROPTITLE ? CString(text) + " Properties" : CString(text);
  if (m_hWnd) SetWindowText(m_strCaption);
}

// Passing PSWIZB_FINISH alone also disables Back.
void CPropertySheet::SetFinishText(LPCSTR text) {
  SetDlgItemText(ID_WIZFINISH, text);
  SetWizardButtons(PSWIZB_FINISH);
}

// Needs an open wizard, since the buttons are used without a test for null. PSWIZB_BACK |
// PSWIZB_DISABLEDFINISH, for example, enables Back and shows a grey Finish in place of Next.
void CPropertySheet::SetWizardButtons(DWORD buttons) {
  const bool finish = buttons & (PSWIZB_FINISH | PSWIZB_DISABLEDFINISH);
  GetDlgItem(ID_WIZBACK)->EnableWindow((buttons & PSWIZB_BACK) != 0);
  CWnd* const next = GetDlgItem(ID_WIZNEXT);
  CWnd* const end = GetDlgItem(ID_WIZFINISH);
  next->EnableWindow((buttons & PSWIZB_NEXT) != 0);
  end->EnableWindow((buttons & PSWIZB_FINISH) != 0);
  next->ShowWindow(finish ? SW_HIDE : SW_SHOW);
  end->ShowWindow(finish ? SW_SHOW : SW_HIDE);
  SetDefID(finish ? ID_WIZFINISH : ID_WIZNEXT);
}

void CPropertySheet::SetPageModified(CPropertyPage* page, BOOL changed) {
  page->changed_ = changed;
  UpdateButtons();
}

void CPropertySheet::UpdateButtons() {
  if (!m_hWnd || IsWizard()) return;
  const bool any =
      std::ranges::any_of(pages_, [](const CPropertyPage* page) { return page->changed_; });
  // A sheet with PSH_NOAPPLYNOW has no such button, hence the test.
  if (const HWND apply = ::GetDlgItem(m_hWnd, ID_APPLY_NOW)) ::EnableWindow(apply, any);
}

// ---- Buttons -----------------------------------------------------------------------------------

BOOL CPropertySheet::PressButton(int button) {
  // Ordered by the PSBTN_ numbers, so that PSBTN_OK, 3, picks IDOK.
  static constexpr UINT commands[] = {ID_WIZBACK,   ID_WIZNEXT, ID_WIZFINISH, IDOK,
                                      ID_APPLY_NOW, IDCANCEL,   IDHELP};
  if (button < 0 || button > PSBTN_HELP) return FALSE;
  SendMessage(WM_COMMAND, commands[button],
              ::GetDlgItem(m_hWnd, static_cast<int>(commands[button])).number());
  return TRUE;
}

bool CPropertySheet::ApplyAll() {
  if (!LeavePage()) return false;
  for (std::size_t i = 0; i < pages_.size(); ++i) {
    CPropertyPage* const page = pages_[i];
    if (!page->m_hWnd) continue;  // never seen: nothing of it changed
    if (!page->OnApply()) {
      // Brings the refusing page to the front. Pages before it have been applied already, and
      // those after it haven't been asked.
      ShowPage(static_cast<int>(i));
      return false;
    }
    page->changed_ = FALSE;
  }
  UpdateButtons();
  return true;
}

void CPropertySheet::OnOK() {
  // IDOK in a wizard counts as Next; the wizard is completed through Finish.
  if (IsWizard()) return GoInWizard(GetActivePage()->OnWizardNext(), 1);
  if (!ApplyAll()) return;
  if (m_psh.dwFlags & PSH_MODELESS)
    DestroyWindow();
  else
    EndDialog(IDOK);
}

void CPropertySheet::OnCancel() {
  CPropertyPage* const active = GetActivePage();
  // Just the active page may prevent the cancelling, but all pages that have a window are reset.
  if (active && !active->OnQueryCancel()) return;
  for (CPropertyPage* const page : pages_)
    if (page->m_hWnd) page->OnReset();
  if (m_psh.dwFlags & PSH_MODELESS)
    DestroyWindow();
  else
    EndDialog(closeOnly_ ? IDOK : IDCANCEL);
}

// With page 1 active and a step of 1, an answer of 0 leads to page 2, and 130 to the page made
// from template 130. A number that no page has falls back to the neighbour. If all pages that way
// refuse, the current one stays, as ShowPage restores active_.
void CPropertySheet::GoInWizard(LRESULT answer, int step) {
  if (answer == -1) return;
  int target = active_ + step;
  if (answer) {
    const auto wanted = std::ranges::find_if(pages_, [answer](const CPropertyPage* page) {
      return page->m_nIDHelp == static_cast<UINT>(answer);
    });
    target = wanted == pages_.end() ? target : static_cast<int>(wanted - pages_.begin());
  }
  if (!LeavePage()) return;
  // A page that doesn't want to be shown is passed over.
  while (target >= 0 && target < GetPageCount() && !ShowPage(target)) target += step;
}

void CPropertySheet::Finish() {
  // The page's data is taken over first, so OnWizardFinish can use its members.
  if (!LeavePage() || !GetActivePage()->OnWizardFinish()) return;
  EndDialog(ID_WIZFINISH);
}

BOOL CPropertySheet::OnCommand(WPARAM wParam, LPARAM lParam) {
  switch (LOWORD(wParam)) {
    case ID_WIZBACK:
      GoInWizard(GetActivePage()->OnWizardBack(), -1);
      return TRUE;
    case ID_WIZNEXT:
      // The page answers before GoInWizard calls LeavePage, so the default data exchange hasn't
      // yet filled its members while OnWizardNext runs. The same holds for OnWizardBack.
      GoInWizard(GetActivePage()->OnWizardNext(), 1);
      return TRUE;
    case ID_WIZFINISH:
      Finish();
      return TRUE;
    case ID_APPLY_NOW:
      ApplyAll();
      return TRUE;
    default:
      return CDialog::OnCommand(wParam, lParam);
  }
}

BOOL CPropertySheet::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) {
  const auto* const header = reinterpret_cast<const NMHDR*>(lParam);
  // Sent before the tab changes; a nonzero result keeps the old tab.
  if (header->idFrom == tabId && header->code == TCN_SELCHANGING) {
    *result = !LeavePage();
    return TRUE;
  }
  if (header->idFrom == tabId && header->code == TCN_SELCHANGE) {
    CTabCtrl* const tabs = GetTabControl();
    // The control has already switched by now, so a refusal means selecting the old tab again.
    // LeavePage was asked during TCN_SELCHANGING.
    if (!ShowPage(tabs->GetCurSel())) tabs->SetCurSel(active_);
    return TRUE;
  }
  return CDialog::OnNotify(wParam, lParam, result);
}

BOOL CPropertySheet::PreTranslateMessage(MSG* message) {
  const bool control = GetKeyState(VK_CONTROL) < 0;
  if (message->message == WM_KEYDOWN && message->wParam == VK_TAB && control && !IsWizard()) {
    // A step back is written as count - 1 to keep the remainder from going negative: from page 0
    // of 4, (0 + 3) % 4 gives 3.
    const int step = GetKeyState(VK_SHIFT) < 0 ? GetPageCount() - 1 : 1;
    SetActivePage((active_ + step) % GetPageCount());
    return TRUE;
  }
  return CDialog::PreTranslateMessage(message);
}

LRESULT CPropertySheet::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case PSM_SETCURSEL:
      return SetActivePage(static_cast<int>(wParam));
    case PSM_CHANGED:
    case PSM_UNCHANGED:
      // A handle that doesn't belong to a page object is ignored.
      if (auto* const page = dynamic_cast<CPropertyPage*>(FromHandlePermanent(HWND(wParam))))
        SetPageModified(page, message == PSM_CHANGED);
      return 0;
    case PSM_CANCELTOCLOSE:
      // From now on a modal sheet closed through OnCancel answers IDOK.
      closeOnly_ = TRUE;
      SetDlgItemText(IDOK, "Close");
      GetDlgItem(IDCANCEL)->EnableWindow(FALSE);
      return 0;
    case PSM_QUERYSIBLINGS:
      for (CPropertyPage* const page : pages_) {
        // The first nonzero answer ends the round, so later pages don't get the question.
        const LRESULT answer = page->m_hWnd ? page->OnQuerySiblings(wParam, lParam) : 0;
        if (answer) return answer;
      }
      return 0;
    case PSM_SETWIZBUTTONS:
      SetWizardButtons(static_cast<DWORD>(lParam));
      return 0;
    case PSM_PRESSBUTTON:
      return PressButton(static_cast<int>(wParam));
    case PSM_SETFINISHTEXT:
      SetFinishText(reinterpret_cast<LPCSTR>(lParam));
      return 0;
    case PSM_GETTABCONTROL:
      return ::GetDlgItem(m_hWnd, tabId).number();
    case PSM_GETCURRENTPAGEHWND:
      return GetActivePage() ? GetActivePage()->m_hWnd.number() : 0;
    default:
      return CDialog::WindowProc(message, wParam, lParam);
  }
}
