/*
 * Holds the fields of a message's header, for reading or for writing, and places them in rows.
 * Configure has to come before Create, because OnCreate makes only the fields of the shown rows
 * and picks their kind by the mode. The other methods therefore test whether a field has a window.
 * When an address field reports a change, LayOut lets it grow, moves the rows below it, and the
 * parent is told to make room. Tab and the clipboard commands are led to the right field here.
 */
#include "suite/postview/message/header_entry_wnd.h"

#include "suite/postview/widgets/text_drawing.h"

BEGIN_MESSAGE_MAP(CMailHeaderEntryWnd, CWnd)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_CTLCOLOR()
ON_MESSAGE(WM_ADDRESSCTRL_TAB, &CMailHeaderEntryWnd::OnFieldTab)
ON_MESSAGE(WM_HEADER_FIELD_TAB, &CMailHeaderEntryWnd::OnFieldTab)
ON_MESSAGE(WM_ADDRESSCTRL_CHANGED, &CMailHeaderEntryWnd::OnFieldChanged)
ON_MESSAGE(WM_HEADER_FIELD_LEFT, &CMailHeaderEntryWnd::OnFieldLeft)
ON_CBN_SELCHANGE(accountsID, &CMailHeaderEntryWnd::OnAccountSelected)
END_MESSAGE_MAP()

namespace {

constexpr int margin = 8, mostLines = 3;

struct TFieldNumber {
  EHeaderRow m_eRow;
  UINT m_nID;
};
constexpr TFieldNumber addressFields[] = {{rowTo, 7014}, {rowCc, 7015}, {rowBcc, 7016}};
constexpr UINT fromID = 7013, dateID = 7017, subjectID = 7018;

}  // namespace

void CMailHeaderEntryWnd::Configure(const CRowPositions& positions, BOOL compose, CFont& font) {
  // m_positions stays as given; m_current is where the rows are once fields above them have grown.
  m_positions = m_current = positions;
  m_bCompose = compose;
  // Only the address is kept, so the caller's font has to live as long as this window uses it.
  m_pFont = &font;
  m_nLineHeight = GetFontHeight(font);
}

bool CMailHeaderEntryWnd::Create(CWnd* parent) {
  return CWnd::Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(0, 0, 0, 0),
                      parent, id);
}

// ---- The fields --------------------------------------------------------------------------------

bool CMailHeaderEntryWnd::CreateAddressField(CAddressRichEditCtrl& field, UINT fieldID) {
  const DWORD style =
      WS_CHILD | WS_VISIBLE | WS_TABSTOP | WS_VSCROLL | ES_MULTILINE | ES_AUTOVSCROLL;
  field.SetOptions(m_bCompose, !m_bCompose, !m_bCompose);
  if (!field.Create(style, CRect(0, 0, 0, 0), this, fieldID)) return false;
  field.SetFont(m_pFont);
  return true;
}

int CMailHeaderEntryWnd::OnCreate(LPCREATESTRUCT description) {
  if (CWnd::OnCreate(description) == -1) return -1;
  const CRect nowhere(0, 0, 0, 0);
  // The sender is an address field when reading and a list of the own accounts when writing; only
  // one of the two windows is ever made. A result of -1 makes the creation of the whole window
  // fail.
  if (IsShown(rowFrom) && !m_bCompose && !CreateAddressField(m_from, fromID)) return -1;
  if (IsShown(rowFrom) && m_bCompose) {
    // The height is that of the open list.
    const DWORD style = WS_CHILD | WS_VISIBLE | WS_TABSTOP | WS_VSCROLL | CBS_DROPDOWNLIST;
    if (!m_accounts.Create(style, CRect(0, 0, 100, 150), this, accountsID)) return -1;
    m_accounts.SetFont(m_pFont);
    m_accounts.FillAccounts();
  }
  // Goes through FieldOf, since AddressFieldOf gives null as long as a field has no window. The
  // cast holds because these three rows are address fields in both modes.
  for (const TFieldNumber& field : addressFields)
    if (IsShown(field.m_eRow) &&
        !CreateAddressField(static_cast<CAddressRichEditCtrl&>(*FieldOf(field.m_eRow)),
                            field.m_nID))
      return -1;
  const DWORD style =
      WS_CHILD | WS_VISIBLE | WS_TABSTOP | ES_AUTOHSCROLL | (m_bCompose ? 0u : DWORD{ES_READONLY});
  // The date can't be edited even in a message that is being written.
  if (IsShown(rowDate) && !m_date.Create(style | ES_READONLY, nowhere, this, dateID)) return -1;
  if (IsShown(rowSubject) && !m_subject.Create(style | ES_NOHIDESEL, nowhere, this, subjectID))
    return -1;
  if (m_date.m_hWnd) m_date.SetFont(m_pFont);
  if (m_subject.m_hWnd) m_subject.SetFont(m_pFont);
  return 0;
}

CWnd* CMailHeaderEntryWnd::FieldOf(EHeaderRow row) {
  // In the order of EHeaderRow, which is the index. The result is never null, but its window may
  // not exist.
  CWnd* const fields[headerRowCount] = {m_bCompose ? static_cast<CWnd*>(&m_accounts) : &m_from,
                                        &m_to,
                                        &m_cc,
                                        &m_bcc,
                                        &m_date,
                                        &m_subject};
  return fields[row];
}

CAddressRichEditCtrl* CMailHeaderEntryWnd::AddressFieldOf(EHeaderRow row) {
  CAddressRichEditCtrl* const fields[] = {&m_from, &m_to, &m_cc, &m_bcc};
  // The row is compared first, as the array ends with rowBcc. When writing, rowFrom gives null,
  // because m_from has no window then.
  return row <= rowBcc && fields[row]->m_hWnd ? fields[row] : nullptr;
}

void CMailHeaderEntryWnd::SetFrom(const TAddress& address) {
  if (m_bCompose) return m_accounts.SelectAddress(address.m_strAddress);
  CMailAddressList senders;
  senders.Add(address);
  AddAddresses(rowFrom, senders);
}

void CMailHeaderEntryWnd::SetDate(const CString& text) {
  if (m_date.m_hWnd) m_date.SetWindowText(text);
}

void CMailHeaderEntryWnd::AddAddress(EHeaderRow row, const TAddress& address) {
  CAddressRichEditCtrl* const field = AddressFieldOf(row);
  if (!field) return;
  // An address alone is added as address text, a name alone as plain text, and both together as a
  // resolved address. With neither, nothing is added.
  if (address.m_strDisplayName.IsEmpty()) {
    if (!address.m_strAddress.IsEmpty()) field->AddAddressText(address.m_strAddress);
  } else if (address.m_strAddress.IsEmpty()) {
    field->AddText(address.m_strDisplayName);
  } else {
    field->AddResolvedAddress(address.m_strDisplayName, address.m_strAddress);
  }
}

void CMailHeaderEntryWnd::AddAddresses(EHeaderRow row, const CMailAddressList& addresses,
                                       BOOL areKnown) {
  CAddressRichEditCtrl* const field = AddressFieldOf(row);
  if (field && !addresses.IsEmpty()) field->AddAddresses(addresses, areKnown);
}

void CMailHeaderEntryWnd::GetAddresses(EHeaderRow row, CMailAddressList& list) {
  if (CAddressRichEditCtrl* const field = AddressFieldOf(row)) field->GetUnresolvedAddresses(list);
}

bool CMailHeaderEntryWnd::ResolveAddresses(EHeaderRow row, CMailAddressList& list) {
  CAddressRichEditCtrl* const field = AddressFieldOf(row);
  // Also false when the row isn't shown.
  return field && field->GetResolvedAddresses(list);
}

// Line breaks in it would be lines of the message's header.
CString CMailHeaderEntryWnd::GetSubject() const {
  CString subject;
  if (m_subject.m_hWnd) m_subject.GetWindowText(subject);
  // Pairs first, so that "a\r\nb" becomes "a b" with one blank and not two.
  subject.Replace("\r\n", " ");
  subject.Replace('\r', ' ');
  subject.Replace('\n', ' ');
  return subject;
}

bool CMailHeaderEntryWnd::IsChanged() const {
  // The sender counts only through the chosen account, and the date not at all.
  return m_bAccountChanged || m_to.IsChanged() || m_cc.IsChanged() || m_bcc.IsChanged() ||
         (m_subject.m_hWnd && m_subject.GetModify());
}

void CMailHeaderEntryWnd::SetChanged(BOOL changed) {
  // Resets or sets the same marks that IsChanged reads; the two have to cover the same fields.
  m_bAccountChanged = changed;
  for (CAddressRichEditCtrl* const field : {&m_to, &m_cc, &m_bcc}) field->SetChanged(changed);
  if (m_subject.m_hWnd) m_subject.SetModify(changed);
}

// ---- Places ------------------------------------------------------------------------------------

bool CMailHeaderEntryWnd::LayOut() {
  CRect area;
  GetClientRect(&area);
  const int width = area.Width() - 2 * margin, oneLine = m_nLineHeight + 4;
  // There is no room for fields yet; places and extra height stay as they were.
  if (width <= 0) return false;
  const int extraBefore = m_nExtraHeight;
  const CRowPositions positionsBefore = m_current;
  // Counted anew each time, so that rows also move up again when a field above them loses lines.
  m_nExtraHeight = 0;
  for (int row = 0; row < headerRowCount; ++row) {
    const auto kind = static_cast<EHeaderRow>(row);
    if (!IsShown(kind)) continue;
    // Only the growth of the rows above is in the sum at this point; the row's own is added below.
    const int top = m_current[row] = m_positions[row] + m_nExtraHeight;
    CWnd* const field = FieldOf(kind);
    int height = oneLine;
    if (CAddressRichEditCtrl* const addresses = kind == rowFrom ? nullptr : AddressFieldOf(kind)) {
      const int lines = std::clamp(addresses->ResizeAndCountLines(width, oneLine), 1, mostLines);
      height += (lines - 1) * m_nLineHeight;
      m_nExtraHeight += height - oneLine;
      addresses->ShowScrollBar(SB_VERT, addresses->GetLineCount() > mostLines);
    }
    // Its 150 includes the opened list; with the height of one line there would be no room to drop
    // down.
    if (field == &m_accounts)  // its line stands where the others have their frames
      field->SetWindowPos(nullptr, margin - 3, top - 3, width + 5, 150, SWP_NOZORDER);
    else
      field->MoveWindow(margin, top, width, height);
  }
  // Both are compared: if To loses a line and Cc gains one, the sum is the same but Cc has moved;
  // if only the lowest row grows, no position changes but the sum does.
  return m_nExtraHeight != extraBefore || m_current != positionsBefore;
}

void CMailHeaderEntryWnd::OnSize(UINT kind, int width, int height) {
  CWnd::OnSize(kind, width, height);
  LayOut();
}

LRESULT CMailHeaderEntryWnd::OnFieldChanged(WPARAM, LPARAM) {
  if (!LayOut()) return 0;
  // The frames are painted on this window around the fields, so they have to be drawn again at the
  // new places.
  Invalidate();
  GetParent()->SendMessage(WM_HEADER_LAYOUT);
  return 0;
}

BOOL CMailHeaderEntryWnd::OnEraseBkgnd(CDC* context) {
  CRect area;
  GetClientRect(&area);
  context->FillSolidRect(&area, GetSysColor(COLOR_WINDOW));
  return TRUE;
}

// A frame around each field that can be written in.
void CMailHeaderEntryWnd::OnPaint() {
  // Made even when nothing is drawn: it marks the area as painted, and without it Windows would
  // keep sending WM_PAINT.
  CPaintDC context(this);
  if (!m_bCompose) return;
  // Begins behind rowFrom, as the list of accounts draws its own border.
  for (int row = rowTo; row < headerRowCount; ++row) {
    const CWnd* const field = FieldOf(static_cast<EHeaderRow>(row));
    if (!field->m_hWnd) continue;
    CRect frame;
    field->GetWindowRect(&frame);
    ScreenToClient(&frame);
    frame.InflateRect(2, 2, 1, 1);
    context.Draw3dRect(&frame, RGB(128, 128, 128), RGB(128, 128, 128));
  }
}

HBRUSH CMailHeaderEntryWnd::OnCtlColor(CDC* context, CWnd*, UINT) {
  // Read-only edit fields would otherwise get the grey of dialogs. The brush belongs to the system
  // and isn't to be deleted.
  context->SetBkColor(GetSysColor(COLOR_WINDOW));
  context->SetTextColor(GetSysColor(COLOR_WINDOWTEXT));
  return GetSysColorBrush(COLOR_WINDOW);
}

// ---- Focus -------------------------------------------------------------------------------------

void CMailHeaderEntryWnd::FocusField(EHeaderRow row) {
  CWnd* const field = FieldOf(row);
  field->SetFocus();
  // Address fields get the caret at their beginning. The subject is selected as a whole when
  // writing, so that typing replaces it.
  if (AddressFieldOf(row) && field != &m_accounts) {
    field->SendMessage(EM_SETSEL, 0, 0);
  } else if (row == rowSubject && m_bCompose) {
    m_subject.SetSel(0, -1);
  }
}

void CMailHeaderEntryWnd::FocusRow(BOOL first) {
  // Who starts a letter begins with the recipient, although the list of accounts stands above.
  if (first && m_bCompose && IsShown(rowTo)) return FocusField(rowTo);
  for (int i = 0; i < headerRowCount; ++i) {
    // Without `first` the rows are tried from the bottom up, for coming back from the body.
    const auto row = static_cast<EHeaderRow>(first ? i : headerRowCount - 1 - i);
    if (IsShown(row)) return FocusField(row);
  }
}

LRESULT CMailHeaderEntryWnd::OnFieldTab(WPARAM backwards, LPARAM field) {
  int row = 0;
  // Finds the row by the window handle that the field sent.
  while (row < headerRowCount &&
         LPARAM{FieldOf(static_cast<EHeaderRow>(row))->m_hWnd.number()} != field)
    ++row;
  // Steps at least once and then over rows that aren't shown: with only To and Subject, Tab in To
  // passes Cc, Bcc and the date.
  do row += backwards ? -1 : 1;
  while (row >= 0 && row < headerRowCount && !IsShown(static_cast<EHeaderRow>(row)));
  if (row >= 0 && row < headerRowCount)
    FocusField(static_cast<EHeaderRow>(row));
  else
    GetParent()->SendMessage(WM_FOCUS_BODY, backwards);
  return 0;
}

LRESULT CMailHeaderEntryWnd::OnFieldLeft(WPARAM, LPARAM field) {
  // Sent each time the subject loses the focus, whether its text has changed or not.
  if (m_subject.m_hWnd && field == LPARAM{m_subject.m_hWnd.number()})
    GetParent()->PostMessage(WM_SUBJECT_CHANGED);
  return 0;
}

// ---- Clipboard ---------------------------------------------------------------------------------

// Calls the function with the field that has the focus; FALSE when none has.
template <class Function>
BOOL CMailHeaderEntryWnd::WithFocused(const Function& function) {
  // The two kinds of field share no base class with these commands, so a generic lambda is
  // compiled for each. The list of accounts isn't among them: with the focus there, nothing can be
  // cut or copied.
  const CWnd* const focus = CWnd::GetFocus();
  for (CAddressRichEditCtrl* const field : {&m_from, &m_to, &m_cc, &m_bcc})
    if (field->m_hWnd && field == focus) return function(*field);
  for (CMailHeaderEditCtrl* const field : {&m_date, &m_subject})
    if (field->m_hWnd && field == focus) return function(*field);
  return FALSE;
}

bool CMailHeaderEntryWnd::CanCut() {
  // Without a focused field the FALSE of WithFocused is the answer, which also holds for the three
  // queries below.
  return WithFocused([](auto& field) { return field.CanCut(); });
}
bool CMailHeaderEntryWnd::CanCopy() {
  return WithFocused([](auto& field) { return field.CanCopy(); });
}
bool CMailHeaderEntryWnd::CanPaste() {
  return WithFocused([](auto& field) { return field.CanPaste(); });
}
bool CMailHeaderEntryWnd::CanSelectAll() {
  return WithFocused([](auto& field) { return field.CanSelectAll(); });
}
void CMailHeaderEntryWnd::Cut() {
  // The comma gives the lambda a BOOL to return, as WithFocused expects; the result isn't used.
  // Without a focused field nothing happens.
  WithFocused([](auto& field) { return field.Cut(), TRUE; });
}
void CMailHeaderEntryWnd::Copy() {
  WithFocused([](auto& field) { return field.Copy(), TRUE; });
}
void CMailHeaderEntryWnd::Paste() {
  WithFocused([](auto& field) { return field.Paste(), TRUE; });
}
void CMailHeaderEntryWnd::SelectAll() {
  WithFocused([](auto& field) { return field.SelectAll(), TRUE; });
}
