/*
 * Shows the links of one folder as a row of buttons and keeps the two in step. The folder holds
 * the links, while the button windows stand for positions in it: a change goes to the folder
 * first, then Resize matches the buttons, then the bar saves the tree. Clicks arrive as commands
 * or as a message and end in OpenLink, which the bar overrides to unfold folders. Cell size,
 * message boxes and saving come from the bar, so it must outlive the holder's work.
 */
#include "suite/dockbar/bar/button_holder.h"

#include "suite/dockbar/bar/bar_button.h"
#include "suite/dockbar/bar/bar_window.h"
#include "suite/dockbar/resource.h"
#include "suite/skinframe/skinframe.h"

namespace {

constexpr char emptyText[] = "Drag files and shortcuts here";

// Lets callers pass either a button's control number or a plain position. Positions must therefore
// stay below IDC_FIRST_BUTTON; negative ones pass through unchanged.
int positionOf(int number) {
  return number >= IDC_FIRST_BUTTON ? number - IDC_FIRST_BUTTON : number;
}

}  // namespace

BEGIN_MESSAGE_MAP(CWndBtnHolder, CWnd)
ON_WM_DESTROY()
ON_WM_WININICHANGE()
ON_NOTIFY_EX_RANGE(TTN_NEEDTEXT, 0, 0xFFFF, &CWndBtnHolder::OnToolTipNotify)
ON_MESSAGE(notifyClicked, &CWndBtnHolder::OnOpenLink)
END_MESSAGE_MAP()

CABarLink* CWndBtnHolder::GetLink(int position) const {
  return m_pFolder ? m_pFolder->GetLink(positionOf(position)) : nullptr;
}

CABarButton* CWndBtnHolder::GetButton(int position) const {
  // Out of range gives null, which callers can meet when a button couldn't be created for its
  // link.
  return position >= 0 && position < GetButtonCount()
             ? m_buttons[static_cast<std::size_t>(position)]
             : nullptr;
}

CABarButton* CWndBtnHolder::FindButton(const CABarLink& link) const {
  return m_pFolder ? GetButton(m_pFolder->Find(link)) : nullptr;
}

BOOL CWndBtnHolder::AddButton(std::unique_ptr<CABarLink> link, int position) {
  // Asked before anything changes, so a refusal leaves folder and buttons as they were. The
  // refused link is deleted with its pointer. A folder must have been set before.
  if (!m_pFolder->HasRoom(*link)) {
    const CString text(MAKEINTRESOURCE(link->IsFolder() ? IDS_BAR_FOLDERS_FULL : IDS_FOLDER_FULL));
    m_bar.ShowMessage(text);
    return FALSE;
  }
  m_pFolder->Add(std::move(link), position);
  Resize();
  m_bar.SaveTree();
  return TRUE;
}

// A folder takes its buttons with it, and nothing brings them back.
bool CWndBtnHolder::MayRemove(int position) const {
  // A negative position means the last link. A missing link gives null here, as does one that
  // isn't a folder, and both may go without a question, like an empty folder.
  const auto* const folder =
      dynamic_cast<const CABarLinkFolder*>(GetLink(position < 0 ? GetLinkCount() - 1 : position));
  if (!folder || folder->Count() == 0) return true;
  CString question;
  question.Format(CString(MAKEINTRESOURCE(IDS_REMOVE_FOLDER)), folder->GetName().GetString(),
                  folder->Count());
  const CBarDialogOpen open(m_bar);
  return EMessageBox(&m_bar, question, "Remove Folder", MB_YESNO | MB_ICONQUESTION) == IDYES;
}

void CWndBtnHolder::RemoveButton(int position) {
  const CABarLink* const link = GetLink(position < 0 ? GetLinkCount() - 1 : position);
  if (!link) return;
  // Must come before Remove, which ends the link's life: the bar compares its address with the
  // open subfolder's.
  m_bar.LinkGoes(*link);
  m_pFolder->Remove(m_pFolder->Find(*link));
  Resize();
  m_bar.SaveTree();
}

void CWndBtnHolder::MoveButton(int from, int to) {
  // Links change places, buttons don't. Each button then stands for another link, so painting anew
  // is enough and no window moves.
  m_pFolder->Move(positionOf(from), positionOf(to));
  Invalidate();
  for (CABarButton* button : m_buttons) button->Invalidate();
  m_bar.SaveTree();
}

CRect CWndBtnHolder::GetButtonRect(int position) const {
  const CSize cell = m_bar.GetCellSize();
  // A negative position gives the cell behind the last button. With cells of 26, position 3 begins
  // at 78.
  if (position < 0) position = GetButtonCount();
  return {CPoint(position * cell.cx, 0), cell};
}

CRect CWndBtnHolder::GetStaticRect() const {
  const CSize cell = m_bar.GetCellSize();
  return {0, 0, 4 * cell.cx, cell.cy};
}

void CWndBtnHolder::Resize() { MatchButtons(); }

// Adds or removes buttons at the end until there is one for each link. Which link was removed
// doesn't matter: the others move up, and the last button is the one too many.
void CWndBtnHolder::MatchButtons() {
  ShowEmptyText();
  while (GetButtonCount() < GetLinkCount()) {
    auto* const button = new CABarButton;  // frees itself with its window
    if (!button->Create(*this, GetButtonCount())) {
      delete button;
      // Fewer buttons than links remain then. The next call tries again.
      return;
    }
    m_buttons.push_back(button);
  }
  while (GetButtonCount() > GetLinkCount()) {
    CABarButton* const last = m_buttons.back();
    // Taken off the list first, because the button frees itself with its window and the list must
    // not hold a dead pointer.
    m_buttons.pop_back();
    last->DestroyWindow();
  }
}

void CWndBtnHolder::ShowEmptyText() {
  // The text is there just while a folder is set and empty. This runs with every MatchButtons, so
  // an existing text is left alone.
  if (!m_pFolder || GetLinkCount() > 0) {
    if (m_wndEmptyText.m_hWnd) m_wndEmptyText.DestroyWindow();
    return;
  }
  if (m_wndEmptyText.m_hWnd) return;
  // The size is in tenths of a point, so this is 8 points. The font is made once and kept as a
  // member, since the control uses it without owning it.
  if (!m_fontEmptyText.m_hObject) m_fontEmptyText.CreatePointFont(80, "Arial");
  m_wndEmptyText.Create(emptyText, WS_CHILD | WS_VISIBLE | SS_CENTER, GetStaticRect(), this,
                        IDC_EMPTY_TEXT);
  m_wndEmptyText.SetFont(&m_fontEmptyText);
}

void CWndBtnHolder::OpenLink(int position) {
  CABarLink* const link = GetLink(position);
  if (!link) return;
  // Counts as an open dialog until Open returns, so a bar that hides itself stays out meanwhile.
  const CBarDialogOpen open(m_bar);
  link->Open(&m_bar);
}

BOOL CWndBtnHolder::OnCommand(WPARAM wParam, LPARAM lParam) {
  const int id = LOWORD(wParam);
  if (id >= IDC_FIRST_BUTTON && id < IDC_FIRST_BUTTON + GetButtonCount()) {
    // The control number is passed on as it is; GetLink turns it into a position.
    OpenLink(id);
    return TRUE;
  }
  if (id == ID_LINK_REMOVE) {
    // The sender puts the position into lParam, where a negative one means the last link.
    const int position = static_cast<int>(lParam);
    if (MayRemove(position)) RemoveButton(position);
    return TRUE;
  }
  return CWnd::OnCommand(wParam, lParam);
}

LRESULT CWndBtnHolder::OnOpenLink(WPARAM position, LPARAM) {
  OpenLink(static_cast<int>(position));
  return 0;
}

BOOL CWndBtnHolder::OnToolTipNotify(UINT, NMHDR* notice, LRESULT* result) {
  auto* const tip = reinterpret_cast<TOOLTIPTEXT*>(notice);
  // With this flag idFrom holds the window's handle instead of its number, so the number is asked
  // from the window.
  const int id = tip->uFlags & TTF_IDISHWND
                     ? ::GetDlgCtrlID(HWND(static_cast<DWORD>(notice->idFrom)))
                     : static_cast<int>(notice->idFrom);
  const CABarLink* const link = id >= IDC_FIRST_BUTTON ? GetLink(id) : nullptr;
  if (!link) return FALSE;
  CString name = link->GetName();
  name.Replace("&", "&&");  // tips underline what follows a single one
  // A name too long for the field is cut off.
  lstrcpyn(tip->szText, name, sizeof tip->szText);
  *result = 0;
  return TRUE;
}

void CWndBtnHolder::OnWinIniChange(LPCSTR section) {
  CWnd::OnWinIniChange(section);
  // The cells follow the system's icon sizes, which may have changed with the settings.
  if (m_wndEmptyText.m_hWnd) m_wndEmptyText.MoveWindow(GetStaticRect());
}

void CWndBtnHolder::OnDestroy() {
  m_buttons.clear();  // their windows go with this one, the links stay
  CWnd::OnDestroy();
}
