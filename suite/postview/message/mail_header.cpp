#include "suite/postview/message/mail_header.h"

#include "suite/postview/message/message_ids.h"
#include "suite/postview/widgets/date_text.h"
#include "suite/postview/widgets/text_drawing.h"

BEGIN_MESSAGE_MAP(CMailHeader, CWnd)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_ERASEBKGND()
ON_MESSAGE(WM_HEADER_LAYOUT, &CMailHeader::OnLayout)
ON_MESSAGE(WM_ADD_SELECTED_TO, &CMailHeader::OnAddSelectedTo)
ON_MESSAGE(WM_ADD_SELECTED_CC, &CMailHeader::OnAddSelectedCc)
ON_MESSAGE(WM_ADD_SELECTED_BCC, &CMailHeader::OnAddSelectedBcc)
ON_MESSAGE(WM_ADDRESS_BOOK_DBLCLK, &CMailHeader::OnAddSelectedTo)
ON_MESSAGE(WM_ADDRESS_BOOK_TAB, &CMailHeader::OnAddressBookTab)
ON_MESSAGE(WM_FOCUS_BODY, &CMailHeader::OnFieldsLeft)
ON_MESSAGE(WM_SUBJECT_CHANGED, &CMailHeader::OnSubjectChanged)
END_MESSAGE_MAP()

namespace {

constexpr int topMargin = 10;

// For a received message when it was written; for one of the person's own when it was sent.
const COleDateTime* dateOf(const CMessageInfo& message) {
  return message.m_eType == messageReceived ? message.GetFirstValidDate() : &message.m_odtAdded;
}

}  // namespace

CMailHeader::~CMailHeader() {
  if (m_hWnd) DestroyWindow();
}

void CMailHeader::Configure(const THeaderLayout& layout) {
  m_layout = layout;
  m_font.DeleteObject();
  m_boldFont.DeleteObject();
  createGuiFont(m_font, FALSE);
  createGuiFont(m_boldFont, TRUE);
  const int lineHeight = GetFontHeight(m_boldFont);
  m_nRowHeight = lineHeight + (layout.m_bCompose ? 8 : 5);

  const BOOL shown[headerRowCount] = {layout.m_bFrom, layout.m_bTo,   layout.m_bCc,
                                      layout.m_bBcc,  layout.m_bDate, layout.m_bSubject};
  CRowPositions positions;
  int top = topMargin, rows = 0;
  for (int row = 0; row < headerRowCount; ++row) {
    positions[row] = shown[row] ? top : hiddenRow;
    if (!shown[row]) continue;
    ++rows;
    top += m_nRowHeight;
    if (row == rowFrom && layout.m_bCompose) top += 6;  // the list of accounts is higher
  }
  m_nBaseHeight = 2 * topMargin + (rows ? lineHeight + (rows - 1) * m_nRowHeight : 0) +
                  (layout.m_bCompose ? 6 : 0);
  m_title.Configure(positions, layout.m_bAddressBookAllowed, m_font, m_boldFont);
  m_entry.Configure(positions, layout.m_bCompose, m_font);
}

bool CMailHeader::Create(CWnd* parent, UINT childID) {
  return CWnd::Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(0, 0, 0, 0),
                      parent, childID);
}

int CMailHeader::OnCreate(LPCREATESTRUCT description) {
  if (CWnd::OnCreate(description) == -1 || !m_title.Create(this) || !m_entry.Create(this))
    return -1;
  if (m_layout.m_bAddressBookAllowed && m_layout.m_bAddressBookShown) ShowAddressBook(TRUE);
  return 0;
}

// ---- The message -------------------------------------------------------------------------------

void CMailHeader::SetMessageInfo(const CMessageInfo* message) {
  if (!message || !m_hWnd) return;
  if (message->m_pFrom) m_entry.SetFrom(*message->m_pFrom);
  m_entry.AddAddresses(rowTo, message->m_lstTo);
  m_entry.AddAddresses(rowCc, message->m_lstCc);
  m_entry.AddAddresses(rowBcc, message->m_lstBcc);
  if (const COleDateTime* const date = dateOf(*message))
    m_entry.SetDate(FormatDateTimeAsLocal(*date, TRUE, TRUE));
  SetSubject(message->m_strSubject);
  m_entry.SetChanged(FALSE);
  OnLayout(0, 0);
}

// What the program fills in is no change by the person.
void CMailHeader::AddAddress(EHeaderRow row, const TAddress& address) {
  const BOOL changed = IsChanged();
  m_entry.AddAddress(row, address);
  SetChanged(changed);
  OnLayout(0, 0);
}

void CMailHeader::GetFromAccount(CString& name, CString& address) {
  name = m_entry.GetAccounts().GetSelectedName();
  address = m_entry.GetAccounts().GetSelectedAddress();
}

void CMailHeader::SetSubject(const CString& subject) {
  CMailHeaderEditCtrl& field = m_entry.GetSubjectField();
  if (!field.m_hWnd) return;
  const BOOL changed = field.GetModify();
  field.SetWindowText(subject);
  field.SetModify(changed);
  GetParent()->PostMessage(WM_SUBJECT_CHANGED);
}

LRESULT CMailHeader::OnSubjectChanged(WPARAM, LPARAM) {
  GetParent()->PostMessage(WM_SUBJECT_CHANGED);
  return 0;
}

// ---- Places ------------------------------------------------------------------------------------

int CMailHeader::GetHeaderHeight() { return m_nBaseHeight + m_entry.GetExtraHeight(); }

void CMailHeader::LayOut() {
  CRect area;
  GetClientRect(&area);
  const int left = m_pAddressBook ? m_pAddressBook->GetWidth() : 0;
  const int titleRight = left + m_title.GetWidth();
  if (m_pAddressBook) m_pAddressBook->MoveWindow(0, 0, left, area.bottom);
  m_title.MoveWindow(left, 0, titleRight - left, area.bottom);
  m_entry.MoveWindow(titleRight, 0, std::max(area.right - titleRight, 0), area.bottom);
}

void CMailHeader::OnSize(UINT kind, int width, int height) {
  CWnd::OnSize(kind, width, height);
  if (!m_entry.m_hWnd) return;
  const int before = GetHeaderHeight();
  LayOut();
  m_title.SetPositions(m_entry.GetCurrentPositions());
  // Another width may need other lines.
  if (GetHeaderHeight() != before) PostMessage(WM_HEADER_LAYOUT);
}

LRESULT CMailHeader::OnLayout(WPARAM wParam, LPARAM) {
  if (!m_entry.m_hWnd) return 0;
  m_entry.LayOut();
  m_title.SetPositions(m_entry.GetCurrentPositions());
  GetParent()->SendMessage(WM_HEADER_LAYOUT, wParam, GetHeaderHeight());
  return 0;
}

BOOL CMailHeader::OnEraseBkgnd(CDC* context) {
  CRect area;
  GetClientRect(&area);
  context->FillSolidRect(&area, GetSysColor(COLOR_WINDOW));
  return TRUE;
}

// ---- The address book --------------------------------------------------------------------------

void CMailHeader::ShowAddressBook(BOOL show) {
  if (!m_layout.m_bAddressBookAllowed || show == IsAddressBookShown()) return;
  if (show) {
    CRect area;
    GetClientRect(&area);
    m_pAddressBook = std::make_unique<CMailHeaderAddressWnd>();
    area.right = m_pAddressBook->GetWidth();
    if (!m_pAddressBook->Create(this, area)) m_pAddressBook.reset();
  } else {
    m_pAddressBook->DestroyWindow();
    m_pAddressBook.reset();
  }
  m_title.ShowButtons(IsAddressBookShown());
  LayOut();
  OnLayout(0, 0);
}

LRESULT CMailHeader::OnAddSelected(EHeaderRow row) {
  if (!m_pAddressBook) return 0;
  CPersonListCtrl& list = m_pAddressBook->GetList();
  CMessageInfo chosen;  // which owns them
  for (int i = -1; (i = list.GetNextItem(i, LVNI_SELECTED)) >= 0;) {
    const CPerson person = list.GetPerson(i);
    chosen.m_lstTo.Add({person.GetDisplayName(), person.GetAddress()});
  }
  m_entry.AddAddresses(row, chosen.m_lstTo, TRUE);
  OnLayout(0, 0);
  return 0;
}

bool CMailHeader::AddressBookHasFocus() const {
  return m_pAddressBook && CWnd::GetFocus() == &m_pAddressBook->GetList();
}

// ---- Focus and clipboard -----------------------------------------------------------------------

void CMailHeader::FocusRow(BOOL first) { m_entry.FocusRow(first); }

// The address book stands before the fields.
LRESULT CMailHeader::OnFieldsLeft(WPARAM backwards, LPARAM) {
  if (backwards && m_pAddressBook)
    m_pAddressBook->FocusList();
  else
    GetParent()->SendMessage(WM_FOCUS_BODY, backwards);
  return 0;
}

LRESULT CMailHeader::OnAddressBookTab(WPARAM backwards, LPARAM) {
  if (backwards)
    GetParent()->SendMessage(WM_FOCUS_BODY, backwards);
  else
    m_entry.FocusRow(TRUE);
  return 0;
}

bool CMailHeader::CanCut() { return !AddressBookHasFocus() && m_entry.CanCut(); }
void CMailHeader::Cut() {
  if (CanCut()) m_entry.Cut();
}
bool CMailHeader::CanCopy() { return !AddressBookHasFocus() && m_entry.CanCopy(); }
void CMailHeader::Copy() {
  if (CanCopy()) m_entry.Copy();
}
bool CMailHeader::CanPaste() { return !AddressBookHasFocus() && m_entry.CanPaste(); }
void CMailHeader::Paste() {
  if (CanPaste()) m_entry.Paste();
}
bool CMailHeader::CanSelectAll() { return AddressBookHasFocus() || m_entry.CanSelectAll(); }
void CMailHeader::SelectAll() {
  AddressBookHasFocus() ? m_pAddressBook->GetList().SelectAll() : m_entry.SelectAll();
}
