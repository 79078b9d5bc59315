/*
 * Shows the address book as a list on a grey ground and passes on what is done in it. Requests of
 * the list to add, edit or delete a person are answered here with dialogs, whose result goes back
 * to the list. Enter, Tab and double clicks are reported to the parent, which decides what they
 * mean for the letter.
 */
#include "suite/postview/message/header_address_wnd.h"

#include "suite/postview/address/person_list_editor_dialog.h"
#include "suite/postview/message/header_rows.h"
#include "suite/postview/message/message_ids.h"
#include "suite/postview/module/mail_client.h"
#include "suite/postview/widgets/app_message_box.h"
#include "suite/postview/widgets/text_drawing.h"

BEGIN_MESSAGE_MAP(CMailHeaderAddressWnd, CWnd)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_ERASEBKGND()
ON_MESSAGE(WM_PERSONLIST_NEW_PERSON, &CMailHeaderAddressWnd::OnNewPerson)
ON_MESSAGE(WM_PERSONLIST_EDIT_PERSON, &CMailHeaderAddressWnd::OnEditPerson)
ON_MESSAGE(WM_PERSONLIST_QUERY_DELETE, &CMailHeaderAddressWnd::OnQueryDelete)
ON_MESSAGE(WM_PERSONLIST_DBLCLK, &CMailHeaderAddressWnd::OnListDoubleClick)
END_MESSAGE_MAP()

namespace {
constexpr UINT listID = 7057;
constexpr int left = 5, top = 10;
}  // namespace

CMailHeaderAddressWnd::CMailHeaderAddressWnd() : m_list(GetAddressBook()) {
  CFont font;
  createGuiFont(font, FALSE);
  // Measured in the constructor, so that GetWidth is right before there is a window and the parent
  // can plan its layout with it.
  m_nListWidth = GetTextWidth(font, "MMMMMMMMMMMMMMMM");
}

bool CMailHeaderAddressWnd::Create(CWnd* parent, const RECT& area) {
  return CWnd::Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, area, parent, id);
}

int CMailHeaderAddressWnd::OnCreate(LPCREATESTRUCT description) {
  if (CWnd::OnCreate(description) == -1) return -1;
  const CRect area(left, top, left + m_nListWidth, description->cy - top);
  const DWORD style = WS_CHILD | WS_VISIBLE | WS_BORDER | WS_TABSTOP | LVS_REPORT |
                      LVS_SHOWSELALWAYS | LVS_NOCOLUMNHEADER;
  if (!m_list.Create(style, area, this, listID)) return -1;
  m_list.Initialize(100, 0, FALSE);
  // Takes the single selection away, so that several persons can be put into the letter at once.
  m_list.ModifyStyle(LVS_SINGLESEL, LVS_NOCOLUMNHEADER);
  m_list.SelectFirst();
  return 0;
}

void CMailHeaderAddressWnd::OnSize(UINT kind, int width, int height) {
  CWnd::OnSize(kind, width, height);
  // WM_SIZE can arrive before OnCreate has made the list. The height never gets negative: a window
  // 15 high would give 15 - 20 = -5 and gets 0.
  if (m_list.m_hWnd) m_list.MoveWindow(left, top, m_nListWidth, std::max(height - 2 * top, 0));
}

BOOL CMailHeaderAddressWnd::OnEraseBkgnd(CDC* context) {
  CRect area;
  GetClientRect(&area);
  context->FillSolidRect(&area, RGB(128, 128, 128));
  // TRUE tells Windows that the ground is done; WS_CLIPCHILDREN keeps the filling off the list.
  return TRUE;
}

LRESULT CMailHeaderAddressWnd::OnNewPerson(WPARAM, LPARAM) {
  return askForPerson(
      IDS_ADD_ADDRESS, CPerson(0, "", ""),
      [this](const CPerson& person) { return m_list.AddNewPerson(person); }, this);
}
LRESULT CMailHeaderAddressWnd::OnEditPerson(WPARAM, LPARAM at) {
  const int row = static_cast<int>(at);
  // The row is captured by value and stays the one that the list asked about.
  return askForPerson(
      IDS_EDIT_ADDRESS, m_list.GetPerson(row),
      [this, row](const CPerson& person) { return m_list.EditPersonAt(row, person); }, this);
}

// Always asked: who only wants to take somebody out of the letter presses Delete here, too.
LRESULT CMailHeaderAddressWnd::OnQueryDelete(WPARAM, LPARAM) {
  // The result is the list's answer: nonzero for Yes. "No" is the default button, so pressing
  // Enter at once deletes nobody.
  return AppMessageBox(this, getDeletionQuestion(m_list, IDS_DELETE_PERSON),
                       MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) == IDYES;
}

void CMailHeaderAddressWnd::FocusList() {
  // Without a selected row, Enter would have no person to take.
  if (m_list.GetSelectedRow() < 0) m_list.SelectFirst();
  m_list.SetFocus();
}

// Tab leads on, to the fields or back to the body; Enter takes the selected persons.
BOOL CMailHeaderAddressWnd::PreTranslateMessage(MSG* message) {
  // Caught before the list gets the keys. Only those for the list itself count, TRUE ends their
  // handling, and Shift with Tab is passed on as 1.
  if (message->message == WM_KEYDOWN && message->hwnd == m_list.m_hWnd) {
    if (message->wParam == VK_TAB)
      return GetParent()->SendMessage(WM_ADDRESS_BOOK_TAB, GetKeyState(VK_SHIFT) < 0), TRUE;
    if (message->wParam == VK_RETURN) return OnListDoubleClick(0, 0), TRUE;
  }
  return CWnd::PreTranslateMessage(message);
}

LRESULT CMailHeaderAddressWnd::OnListDoubleClick(WPARAM, LPARAM) {
  // Carries no persons; the parent can read the selection through GetList.
  GetParent()->SendMessage(WM_ADDRESS_BOOK_DBLCLK);
  return 0;
}
