/*
 * Shows an address list as rows that carry the persons' IDs as item data, and keeps both in step.
 * What the user asks for goes to the parent as a message; the parent has the data entered and
 * calls back to store it, or agrees to a deletion. Changes made elsewhere arrive as WM_MAIL_
 * messages and touch only the row concerned. Rows move when names change or the list is sorted, so
 * a person is found again by ID and not by row.
 */
#include "suite/postview/address/person_list_ctrl.h"

#include <map>

#include "platform/windows/controls/lists/sorting.h"
#include "suite/postcore/store/mail_notifications.h"
#include "suite/postview/message/message_ids.h"

BEGIN_MESSAGE_MAP(CPersonListCtrl, CListCtrl)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_CONTEXTMENU()
ON_NOTIFY_REFLECT(LVN_KEYDOWN, &CPersonListCtrl::OnKey)
ON_NOTIFY_REFLECT(NM_DBLCLK, &CPersonListCtrl::OnDoubleClick)
ON_NOTIFY_EX(HDN_ITEMCLICK, 0, &CPersonListCtrl::OnHeaderClick)
ON_COMMAND(ID_PERSON_ADD, &CPersonListCtrl::OnAdd)
ON_COMMAND(ID_PERSON_EDIT, &CPersonListCtrl::OnEdit)
ON_COMMAND(ID_PERSON_DELETE, &CPersonListCtrl::OnDelete)
ON_MESSAGE(WM_MAIL_ADD_PERSON, &CPersonListCtrl::OnPersonAdded)
ON_MESSAGE(WM_MAIL_EDIT_PERSON, &CPersonListCtrl::OnPersonEdited)
ON_MESSAGE(WM_MAIL_DELETE_PERSON, &CPersonListCtrl::OnPersonDeleted)
END_MESSAGE_MAP()

namespace {

// Kept free at the right, so that a vertical scroll bar doesn't cover the columns.
constexpr int scrollBarWidth = 16;
constexpr UINT chosen = LVIS_SELECTED | LVIS_FOCUSED;

// While the list changes persons itself it needn't hear of it.
class CDeaf {
 public:
  // The destructor registers the window again, on an early return too, so a failed change doesn't
  // leave the list deaf for good.
  CDeaf(CPersonList& persons, CWnd& window) : m_persons(persons), m_window(window) {
    m_persons.RemoveNotificationWnd(&m_window);
  }
  ~CDeaf() { m_persons.AddNotificationWnd(&m_window); }
  CDeaf(const CDeaf&) = delete;
  CDeaf& operator=(const CDeaf&) = delete;

 private:
  CPersonList& m_persons;
  CWnd& m_window;
};

// SortItems() hands the item data of two rows to its callback, not the rows themselves, so the
// sort keys are looked up by ID.
struct TOrder {
  std::map<LPARAM, std::string> m_keys;  // by the persons' IDs
  BOOL m_bAscending;
};

}  // namespace

// ---- The window --------------------------------------------------------------------------------

int CPersonListCtrl::OnCreate(LPCREATESTRUCT description) {
  if (CListCtrl::OnCreate(description) == -1) return -1;
  m_persons.AddNotificationWnd(this);
  return 0;
}

void CPersonListCtrl::OnDestroy() {
  // No notice may reach the window once it is being destroyed.
  m_persons.RemoveNotificationWnd(this);
  DeleteAllItems();
  CListCtrl::OnDestroy();
}

// A control of a dialog gets no WM_CREATE, but hears of changes all the same.
BOOL CPersonListCtrl::Initialize(int nameWidth, int addressWidth, BOOL readOnly) {
  m_bReadOnly = readOnly;
  m_nNameWidth = nameWidth;
  m_nAddressWidth = addressWidth;
  // A list that did get WM_CREATE is registered already; removing it first keeps it from being
  // entered twice.
  m_persons.RemoveNotificationWnd(this);
  m_persons.AddNotificationWnd(this);
  InsertColumn(0, CString(MAKEINTRESOURCE(IDS_COLUMN_NAME)), LVCFMT_LEFT, 0, 0);
  InsertColumn(1, CString(MAKEINTRESOURCE(IDS_COLUMN_ADDRESS)), LVCFMT_LEFT, 0, 1);
  // With LVS_SORTASCENDING the control itself finds the place of each new row by its name.
  ModifyStyle(0, LVS_REPORT | LVS_SHOWSELALWAYS | LVS_SORTASCENDING);
  SetExtendedStyle(GetExtendedStyle() | LVS_EX_FULLROWSELECT);
  FitColumns();
  SetRedraw(FALSE);
  // Thousands are put in quickly when each belongs behind the others.
  std::multimap<std::string, CPerson> sorted;
  // IDs may have gaps, which are skipped, and the highest one is included. The multimap keeps
  // persons whose names give the same key.
  for (unsigned int id = 0; id <= m_persons.GetMaxPersonID(); ++id) {
    CPerson person;
    if (m_persons.GetPerson(id, person))
      sorted.emplace(platform::sortKey(person.GetDisplayName()), person);
  }
  for (const auto& [name, person] : sorted)
    AddRow(person.GetPersonID(), person.GetDisplayName(), person.GetAddress());
  SetRedraw(TRUE);
  CHeaderCtrl* const header = GetHeaderCtrl();
  if (!header || !m_header.SubclassWindow(header->m_hWnd)) return FALSE;
  m_header.SetSortImage(0, TRUE);
  return TRUE;
}

void CPersonListCtrl::FitColumns() {
  CRect area;
  GetClientRect(&area);
  // A client area of 216 leaves 200 for the columns; at 40 and 60 per cent they get 80 and 120.
  // The lower limit keeps a very narrow window from giving negative widths.
  const int width = std::max(area.Width() - scrollBarWidth, 0);
  SetColumnWidth(0, width * m_nNameWidth / 100);
  SetColumnWidth(1, width * m_nAddressWidth / 100);
}

void CPersonListCtrl::OnSize(UINT kind, int width, int height) {
  CListCtrl::OnSize(kind, width, height);
  // WM_SIZE can come before Initialize() has made the columns; the subclassed header shows that
  // they exist.
  if (m_header.m_hWnd) FitColumns();
}

void CPersonListCtrl::OnContextMenu(CWnd*, CPoint point) {
  if (m_bReadOnly) return;
  // Windows sends -1, -1 when the menu was called by the keyboard. It then opens at the upper left
  // corner of the list.
  if (point == CPoint(-1, -1)) {
    point = CPoint(0, 0);
    ClientToScreen(&point);
  }
  CMenu menu;
  menu.CreatePopupMenu();
  const auto add = [&](UINT command, UINT textID, BOOL enabled) {
    menu.AppendMenu(MF_STRING | (enabled ? 0u : MF_GRAYED), command,
                    CString(MAKEINTRESOURCE(textID)));
  };
  add(ID_PERSON_EDIT, IDS_PERSON_EDIT, CanEdit());
  add(ID_PERSON_DELETE, IDS_PERSON_DELETE, CanDelete());
  menu.AppendMenu(MF_SEPARATOR);
  add(ID_PERSON_ADD, IDS_PERSON_ADD, CanAdd());
  // The commands come back to this window, and through the message map to OnEdit(), OnDelete() and
  // OnAdd().
  menu.TrackPopupMenu(TPM_RIGHTBUTTON, point.x, point.y, this);
}

void CPersonListCtrl::OnKey(NMHDR* notice, LRESULT* result) {
  const WORD key = reinterpret_cast<NMLVKEYDOWN*>(notice)->wVKey;
  *result = 1;
  if (key == VK_DELETE && CanDelete()) return OnDelete();
  if (key == VK_SPACE && CanEdit()) return OnEdit();
  // Insert counts as handled even in a read-only list, where OnAdd() does nothing. Delete and
  // Space count only if the selection permits them.
  if (key == VK_INSERT) return OnAdd();
  *result = 0;
}

void CPersonListCtrl::OnDoubleClick(NMHDR*, LRESULT* result) {
  *result = 0;
  GetParent()->SendMessage(WM_PERSONLIST_DBLCLK);
}

BOOL CPersonListCtrl::OnHeaderClick(UINT, NMHDR* notice, LRESULT* result) {
  const NMHEADER& click = *reinterpret_cast<NMHEADER*>(notice);
  *result = 0;
  // Only the left button sorts.
  if (click.iButton != 0) return TRUE;
  const CWaitCursor wait;
  // A click on the column that is sorted ascending turns the order round; any other click sorts
  // ascending. So after column 0, a first click on column 1 sorts it upwards and a second one
  // downwards.
  SortByColumn(click.iItem, click.iItem != m_nSortColumn || !m_bAscending);
  return TRUE;
}

// ---- Rows --------------------------------------------------------------------------------------

CPerson CPersonListCtrl::GetPerson(int row) const {
  CPerson person;
  m_persons.GetPerson(IdAt(row), person);
  return person;
}

int CPersonListCtrl::AddRow(unsigned int id, const CString& name, const CString& address) {
  // The 0 is no promise: the sorting style decides where the row goes, so callers must use the
  // returned index.
  const int row = InsertItem(LVIF_TEXT | LVIF_PARAM, 0, name, 0, 0, 0, static_cast<LPARAM>(id));
  SetItemText(row, 1, address);
  return row;
}

void CPersonListCtrl::DeleteRow(int row, BOOL passSelectionOn) {
  if (passSelectionOn && GetItemState(row, chosen)) {
    // The row below inherits, or the one above if there is none below. Of five rows, deleting row
    // 2 selects row 3, which then moves up to 2; deleting row 4 selects row 3. The only row has no
    // heir, as -1 is left out.
    const int heir = row + 1 < GetItemCount() ? row + 1 : row - 1;
    if (heir >= 0) SetItemState(heir, chosen, chosen);
  }
  DeleteItem(row);
}

void CPersonListCtrl::RefreshRow(int row, const CPerson& person, BOOL show) {
  // The row is deleted and inserted anew because another name may belong elsewhere. State and ID
  // have to be read before that, as they go with the old row.
  const UINT state = GetItemState(row, chosen);
  const unsigned int id = IdAt(row);
  DeleteItem(row);
  const int now = AddRow(id, person.GetDisplayName(), person.GetAddress());
  SetItemState(now, state, chosen);
  if (show) EnsureVisible(now, FALSE);
}

// Gives -1 if no row has this ID, which callers use to tell whether a person is shown.
int CPersonListCtrl::FindRow(unsigned int id) const {
  LVFINDINFO wanted{};
  wanted.flags = LVFI_PARAM;
  wanted.lParam = static_cast<LPARAM>(id);
  return FindItem(&wanted);
}

// Row -1 stands for all rows in this call.
void CPersonListCtrl::SelectAll() { SetItemState(-1, LVIS_SELECTED, LVIS_SELECTED); }
void CPersonListCtrl::SelectFirst() {
  if (GetItemCount() > 0) SetItemState(0, chosen, chosen);
}

void CPersonListCtrl::SortByColumn(int column, BOOL ascending) {
  if (column < 0 || column >= m_header.GetItemCount()) return;
  // Remembered for OnHeaderClick(), which decides by them whether to turn the order round.
  m_nSortColumn = column;
  m_bAscending = ascending;
  m_header.SetSortImage(column, ascending);
  TOrder order{{}, ascending};
  // The keys are made once for each row, not again at each comparison. Every row must have one,
  // since at() throws for an ID it doesn't know.
  for (int row = 0; row < GetItemCount(); ++row)
    order.m_keys[IdAt(row)] = platform::sortKey(GetItemText(row, column).view());
  SortItems(
      [](LPARAM first, LPARAM second, LPARAM data) {
        // Points to the local order above, which lasts until SortItems() has returned.
        const TOrder& by = *reinterpret_cast<const TOrder*>(data);
        const int result = by.m_keys.at(first).compare(by.m_keys.at(second));
        return by.m_bAscending ? result : -result;
      },
      reinterpret_cast<DWORD_PTR>(&order));
}

// ---- Changes by the person ---------------------------------------------------------------------

void CPersonListCtrl::OnAdd() {
  // The parent has the person entered and then calls AddNewPerson().
  if (CanAdd()) GetParent()->SendMessage(WM_PERSONLIST_NEW_PERSON);
}

void CPersonListCtrl::OnEdit() {
  if (CanEdit()) GetParent()->SendMessage(WM_PERSONLIST_EDIT_PERSON, 0, GetSelectedRow());
}

void CPersonListCtrl::OnDelete() {
  if (!CanDelete()) return;
  // Another one may be selected by the time the person has answered.
  std::vector<unsigned int> persons;
  // IDs are collected, not rows, because each deletion moves the rows below it.
  for (int row = -1; (row = GetNextItem(row, LVNI_SELECTED)) >= 0;) persons.push_back(IdAt(row));
  if (GetParent()->SendMessage(WM_PERSONLIST_QUERY_DELETE)) Delete(persons);
}

bool CPersonListCtrl::AddNewPerson(const CPerson& person) {
  if (m_bReadOnly) return false;
  const char *const name = person.GetDisplayName(), *const address = person.GetAddress();
  unsigned int id = 0;
  {
    // If the notice came in during AddPerson(), OnPersonAdded() would insert a row and the
    // AddRow() below a second one. The block ends before that, so the list hears of changes again
    // at once.
    const CDeaf deaf(m_persons, *this);
    if (!m_persons.AddPerson(name, address, id)) return false;
  }
  EnsureVisible(AddRow(id, name, address), FALSE);
  return true;
}

bool CPersonListCtrl::EditPersonAt(int row, const CPerson& person) {
  if (m_bReadOnly || row < 0) return false;
  {
    const CDeaf deaf(m_persons, *this);
    // The store comes first: if it refuses, the row still shows the old entry.
    if (!m_persons.EditPerson(IdAt(row), person.GetDisplayName(), person.GetAddress()))
      return false;
  }
  RefreshRow(row, person, TRUE);
  return true;
}

// A person that can't be deleted keeps the row; the others go. Whoever follows the last of them is
// selected then.
void CPersonListCtrl::Delete(const std::vector<unsigned int>& persons) {
  const CDeaf deaf(m_persons, *this);
  for (const unsigned int id : persons)
    if (m_persons.DeletePerson(id)) DeleteRow(FindRow(id), id == persons.back());
}

// ---- Changes from elsewhere --------------------------------------------------------------------

LRESULT CPersonListCtrl::OnPersonAdded(WPARAM, LPARAM id) {
  CPerson person;
  const auto number = static_cast<unsigned int>(id);
  // Somebody already shown gets no second row, and somebody who can't be fetched gets none at all.
  if (FindRow(number) < 0 && m_persons.GetPerson(number, person))
    AddRow(number, person.GetDisplayName(), person.GetAddress());
  return 0;
}
LRESULT CPersonListCtrl::OnPersonEdited(WPARAM, LPARAM id) {
  const int row = FindRow(static_cast<unsigned int>(id));
  // The new data are read from the address list by the row's ID. The list doesn't scroll there,
  // since the change wasn't made in this window.
  if (row >= 0) RefreshRow(row, GetPerson(row), FALSE);
  return 0;
}
LRESULT CPersonListCtrl::OnPersonDeleted(WPARAM, LPARAM id) {
  const int row = FindRow(static_cast<unsigned int>(id));
  if (row >= 0) DeleteRow(row, TRUE);
  return 0;
}
