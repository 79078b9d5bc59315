/*
 * Fills the mailbox window's status bar: a pane for counts, a stretching one that link and
 * transfer text share, and a borderless one that two buttons lie over. Create has to succeed
 * before the other methods have panes and buttons to work with.
 */
#include "suite/postview/mailbox/mailbox_status_bar.h"

#include "suite/postview/resource.h"
#include "suite/postview/widgets/app_message_box.h"
#include "suite/postview/widgets/text_drawing.h"

BEGIN_MESSAGE_MAP(CMailboxStatusBar, CCustomStatusBar)
ON_WM_SIZE()
ON_MESSAGE(WM_SETTEXT, &CMailboxStatusBar::OnSetText)
END_MESSAGE_MAP()

static constexpr UINT panes[] = {IDS_PANE_COUNTS, IDS_PANE_PROGRESS, IDS_PANE_BUTTONS};
static constexpr int countsWidth = 250;

bool CMailboxStatusBar::Create(CWnd* frame) {
  if (!CCustomStatusBar::Create(frame) || !SetIndicators(panes, static_cast<int>(std::size(panes))))
    return false;
  createGuiFont(m_font, FALSE);
  const CString cancel = LoadResourceString(IDS_CANCEL_BUTTON);
  const CString results = LoadResourceString(IDS_RESULTS_BUTTON);
  SetPaneInfo(0, panes[0], SBPS_NORMAL, countsWidth);
  SetPaneInfo(1, panes[1], SBPS_STRETCH, 0);
  SetPaneInfo(2, panes[2], SBPS_NOBORDERS, GetTextWidth(m_font, cancel) + 12);
  const struct {
    CButton& button;
    const CString& text;
    UINT id;
  } buttons[] = {{m_cancel, cancel, IDC_CANCEL_TRANSFER},
                 {m_results, results, IDC_TRANSFER_RESULTS}};
  for (const auto& [button, text, id] : buttons) {
    button.Create(text, WS_CHILD | BS_PUSHBUTTON, CRect(0, 0, 0, 0), this, id);
    button.SetFont(&m_font);
  }
  return true;
}

void CMailboxStatusBar::ShowText(int pane, const CString& text) {
  // Text that stands there already isn't set again, which spares a repaint when the same text is
  // reported over and over.
  if (GetPaneText(pane) != text) SetPaneText(pane, text);
}

void CMailboxStatusBar::ShowLinkOrTransfer(const CString& link, const CString& transfer) {
  // Both are kept, so that the last transfer text comes back once the link is empty.
  m_strLink = link;
  m_strTransfer = transfer;
  ShowText(1, link.IsEmpty() ? transfer : link);
}

void CMailboxStatusBar::ShowButtons(BOOL cancel, BOOL results) {
  m_cancel.ShowWindow(cancel ? SW_SHOW : SW_HIDE);
  // Cancel wins when both are asked for, as they lie in the same place.
  m_results.ShowWindow(results && !cancel ? SW_SHOW : SW_HIDE);
  PlaceButtons();
}

void CMailboxStatusBar::PlaceButtons() {
  // A size message can come before Create has made the buttons. This one is made last, so its
  // handle shows that both exist.
  if (!m_results.m_hWnd) return;
  CRect place;
  GetItemRect(2, place);
  m_cancel.MoveWindow(place);
  m_results.MoveWindow(place);
}

void CMailboxStatusBar::OnSize(UINT type, int width, int height) {
  CCustomStatusBar::OnSize(type, width, height);
  PlaceButtons();
}
