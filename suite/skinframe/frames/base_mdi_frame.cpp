#include "suite/skinframe/frames/base_mdi_frame.h"

#include "suite/skinframe/frames/base_document.h"
#include "suite/skinframe/frames/frame_tips.h"
#include "suite/skinframe/frames/mdi_background.h"
#include "suite/skinframe/frames/tabbed_control_bar.h"

IMPLEMENT_DYNCREATE(CBaseMDIFrameWnd, CCustomDrawnMDIFrameWnd)

BEGIN_MESSAGE_MAP(CBaseMDIFrameWnd, CCustomDrawnMDIFrameWnd)
ON_NOTIFY_EX_RANGE(TTN_NEEDTEXT, 0, 0xFFFF, &CBaseMDIFrameWnd::OnToolTipText)
END_MESSAGE_MAP()

BOOL CBaseMDIFrameWnd::m_bShowTooltips = TRUE;

CBaseMDIFrameWnd::CBaseMDIFrameWnd() { m_bShowTooltips = profileShowsTooltips(); }

CMenu* CBaseMDIFrameWnd::GetMainMenu() const {
  return m_hMainMenu ? CMenu::FromHandle(m_hMainMenu) : nullptr;
}

void CBaseMDIFrameWnd::RefreshWindowMenu() {
  const auto* const main = dynamic_cast<const CBaseMDIFrameWnd*>(AfxGetMainWnd());
  if (main && main->m_hWndMDIClient) ::SendMessage(main->m_hWndMDIClient, WM_MDIREFRESHMENU, 0, 0);
}

// ---- The area of the documents' windows --------------------------------------------------------

void CBaseMDIFrameWnd::CreateMDIBackgroundWindow() { m_pWndClient = new CMDIBackgroundWnd; }

BOOL CBaseMDIFrameWnd::CreateClient(LPCREATESTRUCT description, CMenu* windowMenu) {
  // The toolkit takes the window over with the object that it finds.
  CreateMDIBackgroundWindow();
  return CCustomDrawnMDIFrameWnd::CreateClient(description, windowMenu);
}

CRect CBaseMDIFrameWnd::GetAvailableRect() {
  CRect rest;
  RepositionBars(0, 0xFFFF, AFX_IDW_PANE_FIRST, reposQuery, rest);
  if (IsWorkbookMode()) rest.bottom -= SECWorkbookClient::tabHeight;
  rest.OffsetRect(-rest.left, -rest.top);
  return rest;
}

// ---- Keys --------------------------------------------------------------------------------------

namespace {

// A name that is edited in its list, as any field, keeps the keys for its text. So does a page in
// the side bar: they would change the document.
bool isForField(const MSG& message, HWND documents) {
  if (message.message != WM_KEYDOWN || ::GetKeyState(VK_CONTROL) >= 0 ||
      ::GetKeyState(VK_MENU) < 0 || !std::strchr("ACVXZ", static_cast<char>(message.wParam)))
    return false;
  char name[16] = "";
  ::GetClassName(message.hwnd, name, sizeof name);
  const bool isPage = ::SendMessage(message.hwnd, WM_GETDLGCODE, 0, 0) & DLGC_WANTALLKEYS;
  return std::string_view(name) == "Edit" || (isPage && !::IsChild(documents, message.hwnd));
}

}  // namespace

BOOL CBaseMDIFrameWnd::PreTranslateMessage(MSG* message) {
  if (isForField(*message, m_hWndMDIClient)) return FALSE;
  if (CCustomDrawnMDIFrameWnd::PreTranslateMessage(message)) return TRUE;
  return message->message == WM_KEYDOWN && message->wParam == VK_F6 &&
         ::GetKeyState(VK_CONTROL) >= 0 && FocusNextPane();
}

bool CBaseMDIFrameWnd::FocusNextPane() {
  std::vector<CWnd*> panes;
  if (CWnd* const document = MDIGetActive()) panes.push_back(document);
  for (CControlBar* const bar : m_listControlBars) {
    auto* const side = dynamic_cast<CTabbedControlBar*>(bar);
    if (side && side->IsWindowVisible() && side->GetActiveView())
      panes.push_back(side->GetActiveView());
  }
  if (panes.empty()) return false;
  const HWND focus = ::GetFocus();
  const auto current = std::ranges::find_if(panes, [focus](const CWnd* pane) {
    return pane->m_hWnd == focus || ::IsChild(*pane, focus);
  });
  const bool last = current == panes.end() || current + 1 == panes.end();
  (last ? panes.front() : *(current + 1))->SetFocus();
  return true;
}

// ---- Title and tips ----------------------------------------------------------------------------

void CBaseMDIFrameWnd::OnUpdateFrameTitle(BOOL addToTitle) {
  if (!(GetStyle() & FWS_ADDTOTITLE)) return;
  CMDIChildWnd* const child = MDIGetActive();
  CDocument* document = nullptr;
  if (addToTitle && child && !child->IsZoomed()) {
    document = GetActiveDocument();
    if (!document) document = child->GetActiveDocument();
  }
  CString name;
  if (const auto* const known = dynamic_cast<const CBaseDocument*>(document))
    name = known->GetDocumentName();
  else if (document)
    name = document->GetTitle();
  else if (child)
    child->GetWindowText(name);
  UpdateFrameTitleForDocument(name);
}

BOOL CBaseMDIFrameWnd::OnToolTipText(UINT id, NMHDR* header, LRESULT* result) {
  if (!m_bShowTooltips) return TRUE;
  prepareFrameTip(*header);
  return CCustomDrawnMDIFrameWnd::OnToolTipText(id, header, result);
}
