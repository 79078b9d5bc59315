// What the objects of controls do beyond sending a message: they are made by class name, read texts
// of any length, and draw the items that their parents ask for.
#include "platform/windows/framework/controls/controls.h"

// Supplies the parts of the control classes that take more than a plain message. Create hands a
// window class name to CWnd::Create. Requests that a parent sends back arrive in OnChildNotify,
// which offers them to CWnd first and then to virtual methods such as DrawItem. Text readers ask
// for the length or let a buffer grow until the text fits, and overloads with many parameters fill
// one record and pass it on. The second name in each line below has to be the direct base class.
IMPLEMENT_DYNAMIC(CStatic, CWnd)
IMPLEMENT_DYNAMIC(CButton, CWnd)
IMPLEMENT_DYNAMIC(CScrollBar, CWnd)
IMPLEMENT_DYNAMIC(CEdit, CWnd)
IMPLEMENT_DYNAMIC(CListBox, CWnd)
IMPLEMENT_DYNAMIC(CComboBox, CWnd)
IMPLEMENT_DYNAMIC(CComboBoxEx, CComboBox)
IMPLEMENT_DYNAMIC(CHeaderCtrl, CWnd)
IMPLEMENT_DYNAMIC(CListCtrl, CWnd)
IMPLEMENT_DYNAMIC(CTreeCtrl, CWnd)
IMPLEMENT_DYNAMIC(CToolTipCtrl, CWnd)
IMPLEMENT_DYNAMIC(CToolBarCtrl, CWnd)
IMPLEMENT_DYNAMIC(CReBarCtrl, CWnd)
IMPLEMENT_DYNAMIC(CStatusBarCtrl, CWnd)
IMPLEMENT_DYNAMIC(CTabCtrl, CWnd)
IMPLEMENT_DYNAMIC(CSliderCtrl, CWnd)
IMPLEMENT_DYNAMIC(CProgressCtrl, CWnd)
IMPLEMENT_DYNAMIC(CSpinButtonCtrl, CWnd)
IMPLEMENT_DYNAMIC(CIPAddressCtrl, CWnd)
IMPLEMENT_DYNAMIC(CAnimateCtrl, CWnd)
IMPLEMENT_DYNAMIC(CRichEditCtrl, CWnd)

BOOL CStatic::Create(LPCSTR text, DWORD style, const RECT& rect, CWnd* parent, UINT id) {
  return CWnd::Create("Static", text, style, rect, parent, id);
}
BOOL CButton::Create(LPCSTR text, DWORD style, const RECT& rect, CWnd* parent, UINT id) {
  return CWnd::Create("Button", text, style, rect, parent, id);
}

// These classes take no text on creation, so the window gets none. The window class has to be
// registered in the process before Create runs, or no window is made.
#define MADE_OF_CLASS(name, className)                                      \
  BOOL name::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) { \
    return CWnd::Create(className, nullptr, style, rect, parent, id);       \
  }
MADE_OF_CLASS(CScrollBar, "ScrollBar")
MADE_OF_CLASS(CEdit, "Edit")
MADE_OF_CLASS(CListBox, "ListBox")
MADE_OF_CLASS(CComboBox, "ComboBox")
MADE_OF_CLASS(CComboBoxEx, WC_COMBOBOXEX)
MADE_OF_CLASS(CHeaderCtrl, WC_HEADER)
MADE_OF_CLASS(CListCtrl, WC_LISTVIEW)
MADE_OF_CLASS(CTreeCtrl, WC_TREEVIEW)
MADE_OF_CLASS(CToolBarCtrl, TOOLBARCLASSNAME)
MADE_OF_CLASS(CReBarCtrl, REBARCLASSNAME)
MADE_OF_CLASS(CStatusBarCtrl, STATUSCLASSNAME)
MADE_OF_CLASS(CTabCtrl, WC_TABCONTROL)
MADE_OF_CLASS(CSliderCtrl, TRACKBAR_CLASS)
MADE_OF_CLASS(CProgressCtrl, PROGRESS_CLASS)
MADE_OF_CLASS(CSpinButtonCtrl, UPDOWN_CLASS)
MADE_OF_CLASS(CIPAddressCtrl, WC_IPADDRESS)
MADE_OF_CLASS(CAnimateCtrl, ANIMATE_CLASS)
MADE_OF_CLASS(CRichEditCtrl, RICHEDIT_CLASS10)

// ---- Items that the program draws --------------------------------------------------------------

namespace {

template <class Record>
Record* recordOf(LPARAM address) {
  return reinterpret_cast<Record*>(address);
}

// The message is the control's when a handler of its own map takes it, else it draws.
template <class Control>
bool drawItem(Control& control, UINT message, LPARAM lParam) {
  if (message != WM_DRAWITEM) return false;
  control.DrawItem(recordOf<DRAWITEMSTRUCT>(lParam));
  return true;
}

template <class List>
bool listItem(List& list, UINT message, LPARAM lParam, LRESULT* result) {
  switch (message) {
    case WM_DRAWITEM:
      list.DrawItem(recordOf<DRAWITEMSTRUCT>(lParam));
      return true;
    case WM_MEASUREITEM:
      list.MeasureItem(recordOf<MEASUREITEMSTRUCT>(lParam));
      return true;
    case WM_COMPAREITEM:
      // Without a place for the answer the comparison is skipped, yet the message still counts as
      // handled.
      if (result) *result = list.CompareItem(recordOf<COMPAREITEMSTRUCT>(lParam));
      return true;
    case WM_DELETEITEM:
      list.DeleteItem(recordOf<DELETEITEMSTRUCT>(lParam));
      return true;
    default:
      return false;
  }
}

}  // namespace

// The order matters: || stops after a handler that took the message, so DrawItem does not paint
// the item a second time.
#define DRAWS_ITEMS(name)                                                                 \
  BOOL name::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) { \
    return CWnd::OnChildNotify(message, wParam, lParam, result) ||                        \
           drawItem(*this, message, lParam);                                              \
  }
DRAWS_ITEMS(CStatic)
DRAWS_ITEMS(CButton)
DRAWS_ITEMS(CHeaderCtrl)
DRAWS_ITEMS(CListCtrl)
DRAWS_ITEMS(CTabCtrl)
DRAWS_ITEMS(CStatusBarCtrl)

BOOL CComboBox::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
  return CWnd::OnChildNotify(message, wParam, lParam, result) ||
         listItem(*this, message, lParam, result);
}

BOOL CListBox::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
  if (CWnd::OnChildNotify(message, wParam, lParam, result)) return TRUE;
  // Both messages carry the key or character in the low word and the caret's position in the high
  // word. The number from the virtual method is the answer the list box acts on.
  if (message == WM_VKEYTOITEM || message == WM_CHARTOITEM) {
    const int answer = message == WM_VKEYTOITEM ? VKeyToItem(LOWORD(wParam), HIWORD(wParam))
                                                : CharToItem(LOWORD(wParam), HIWORD(wParam));
    if (result) *result = answer;
    return TRUE;
  }
  return listItem(*this, message, lParam, result);
}

// ---- Texts -------------------------------------------------------------------------------------

void CListBox::GetText(int index, CString& text) const {
  text.Empty();
  const int length = GetTextLen(index);
  if (length < 0) return;
  GetText(index, text.GetBuffer(length));
  text.ReleaseBuffer(length);
}
void CComboBox::GetLBText(int index, CString& text) const {
  text.Empty();
  const int length = GetLBTextLen(index);
  if (length < 0) return;
  GetLBText(index, text.GetBuffer(length));
  text.ReleaseBuffer(length);
}

// ---- Controls inside controls ------------------------------------------------------------------

namespace {
// Null when the window is of another kind.
template <class Control>
Control* controlAt(LRESULT window) {
  return dynamic_cast<Control*>(CWnd::FromHandle(HWND(window)));
}
}  // namespace

CEdit* CComboBoxEx::GetEditCtrl() { return controlAt<CEdit>(SendMessage(CBEM_GETEDITCONTROL)); }
CImageList* CComboBoxEx::GetImageList() const {
  return CImageList::FromHandle(HIMAGELIST(SendMessage(CBEM_GETIMAGELIST)));
}
CImageList* CComboBoxEx::SetImageList(CImageList* list) {
  return CImageList::FromHandle(
      HIMAGELIST(SendMessage(CBEM_SETIMAGELIST, 0, list ? list->m_hImageList.number() : 0)));
}

// ---- List view ---------------------------------------------------------------------------------

int CListCtrl::InsertItem(UINT mask, int index, LPCSTR text, UINT state, UINT stateMask, int image,
                          LPARAM data) {
  // The mask says which fields count, so a value passed without its LVIF bit is ignored. The cast
  // drops const because the same record type also serves for reading.
  const LVITEM item{mask, index, 0, state, stateMask, const_cast<LPSTR>(text), 0, image, data, 0};
  return InsertItem(&item);
}

BOOL CListCtrl::SetItem(int index, int subItem, UINT mask, LPCSTR text, int image, UINT state,
                        UINT stateMask, LPARAM data) {
  const LVITEM item{mask, index, subItem, state, stateMask, const_cast<LPSTR>(text),
                    0,    image, data,    0};
  return SetItem(&item);
}

BOOL CListCtrl::SetItemState(int index, UINT state, UINT mask) {
  // The mask picks the bits to change and state gives their new values: LVIS_SELECTED with a mask
  // of LVIS_SELECTED | LVIS_FOCUSED selects the item and takes the focus from it.
  LVITEM item{};
  item.state = state;
  item.stateMask = mask;
  return SetItemState(index, &item);
}

int CListCtrl::GetItemText(int index, int subItem, LPSTR text, int size) const {
  LVITEM item{};
  item.iSubItem = subItem;
  item.pszText = text;
  item.cchTextMax = size;
  return ask(LVM_GETITEMTEXT, index, address(&item));
}

CString CListCtrl::GetItemText(int index, int subItem) const {
  CString text;
  // A full buffer may hold a cut text, and the answer can't tell, so a length that reaches size -
  // 1 is read again with double the room. A text of 300 characters comes back as 127, then 255,
  // then whole at size 512; one of exactly 127 takes a second pass too.
  for (int size = 128;; size *= 2) {
    const int length = GetItemText(index, subItem, text.GetBuffer(size), size);
    text.ReleaseBuffer(std::max(length, 0));
    if (length < size - 1) return text;
  }
}

BOOL CListCtrl::SetItemText(int index, int subItem, LPCSTR text) {
  LVITEM item{};
  item.iSubItem = subItem;
  item.pszText = const_cast<LPSTR>(text);
  return ask(LVM_SETITEMTEXT, index, address(&item));
}

DWORD_PTR CListCtrl::GetItemData(int index) const {
  LVITEM item{};
  item.iItem = index;
  item.mask = LVIF_PARAM;
  GetItem(&item);
  return static_cast<DWORD_PTR>(item.lParam);
}

// A position is the number of the next selected item, from 1.
POSITION CListCtrl::positionOf(int after) const {
  // GetNextItem gives -1 when nothing more is selected, and adding 1 turns that into the null
  // position that ends a loop.
  return reinterpret_cast<POSITION>(
      static_cast<std::uintptr_t>(GetNextItem(after, LVNI_SELECTED) + 1));
}
int CListCtrl::GetNextSelectedItem(POSITION& position) const {
  // With rows 2 and 5 selected, positionOf(-1) is 3. The first call gives 2 and moves position to
  // 6, the second gives 5 and leaves null. Stop there: a null position gives -1 and starts over at
  // the first selected row. Positions are row numbers, so deleting rows between calls can skip
  // items.
  const int index = static_cast<int>(reinterpret_cast<std::uintptr_t>(position)) - 1;
  position = positionOf(index);
  return index;
}

int CListCtrl::HitTest(POINT point, UINT* flags) const {
  LVHITTESTINFO info{};
  info.pt = point;
  const int index = HitTest(&info);
  if (flags) *flags = info.flags;
  return index;
}

CEdit* CListCtrl::EditLabel(int index) {
  return controlAt<CEdit>(SendMessage(LVM_EDITLABEL, static_cast<WPARAM>(index)));
}
CEdit* CListCtrl::GetEditControl() const {
  return controlAt<CEdit>(SendMessage(LVM_GETEDITCONTROL));
}
CHeaderCtrl* CListCtrl::GetHeaderCtrl() const {
  return controlAt<CHeaderCtrl>(SendMessage(LVM_GETHEADER));
}

int CListCtrl::InsertColumn(int index, LPCSTR heading, int format, int width, int subItem) {
  LVCOLUMN column{};
  column.mask = LVCF_TEXT | LVCF_FMT;
  column.pszText = const_cast<LPSTR>(heading);
  column.fmt = format;
  // Here -1 means not given, and without its mask bit the control uses its own default. A width of
  // 0 is a real value and makes a column that can't be seen.
  if (width != -1) {
    column.mask |= LVCF_WIDTH;
    column.cx = width;
  }
  if (subItem != -1) {
    column.mask |= LVCF_SUBITEM;
    column.iSubItem = subItem;
  }
  return InsertColumn(index, &column);
}

// ---- Tree view ---------------------------------------------------------------------------------

HTREEITEM CTreeCtrl::InsertItem(UINT mask, LPCSTR text, int image, int selectedImage, UINT state,
                                UINT stateMask, LPARAM data, HTREEITEM parent, HTREEITEM after) {
  TVINSERTSTRUCT insert;
  insert.hParent = parent;
  insert.hInsertAfter = after;
  insert.item = {mask, {},    state,         stateMask, const_cast<LPSTR>(text),
                 0,    image, selectedImage, 0,         data};
  return InsertItem(&insert);
}

BOOL CTreeCtrl::SetItem(HTREEITEM item, UINT mask, LPCSTR text, int image, int selectedImage,
                        UINT state, UINT stateMask, LPARAM data) {
  TVITEM changed{mask, item,  state,         stateMask, const_cast<LPSTR>(text),
                 0,    image, selectedImage, 0,         data};
  return SetItem(&changed);
}

namespace {
// Reads chosen fields of one item. TVIF_HANDLE is added because hItem names the item, and the
// zeroed record gives the callers below zeros if nothing is filled in. Asking for TVIF_STATE needs
// a stateMask as well.
TVITEM readItem(const CTreeCtrl& tree, HTREEITEM item, UINT mask, UINT stateMask = 0) {
  TVITEM read{};
  read.mask = mask | TVIF_HANDLE;
  read.hItem = item;
  read.stateMask = stateMask;
  tree.GetItem(&read);
  return read;
}
}  // namespace

BOOL CTreeCtrl::ItemHasChildren(HTREEITEM item) const {
  return readItem(*this, item, TVIF_CHILDREN).cChildren;
}
UINT CTreeCtrl::GetItemState(HTREEITEM item, UINT mask) const {
  return readItem(*this, item, TVIF_STATE, mask).state & mask;
}
DWORD_PTR CTreeCtrl::GetItemData(HTREEITEM item) const {
  return static_cast<DWORD_PTR>(readItem(*this, item, TVIF_PARAM).lParam);
}

CString CTreeCtrl::GetItemText(HTREEITEM item) const {
  CString text;
  // The message answers with success, not a length, so the text is measured by its terminator.
  // Writing one first keeps a failed read from returning what the buffer held: the text is then
  // empty and the loop ends.
  for (int size = 128;; size *= 2) {
    TVITEM read{};
    read.mask = TVIF_TEXT | TVIF_HANDLE;
    read.hItem = item;
    read.pszText = text.GetBuffer(size);
    read.cchTextMax = size;
    *read.pszText = '\0';
    GetItem(&read);
    text.ReleaseBuffer();
    if (text.GetLength() < size - 1) return text;
  }
}

BOOL CTreeCtrl::GetItemRect(HTREEITEM item, LPRECT rect, BOOL textOnly) const {
  // The message takes the item's handle from the first bytes of the same record it writes the
  // result to. The old content of rect is therefore lost even when the call fails.
  const DWORD number = item.number();  // the rectangle begins with it
  std::memcpy(rect, &number, sizeof number);
  return ask(TVM_GETITEMRECT, static_cast<WPARAM>(textOnly), address(rect));
}

HTREEITEM CTreeCtrl::HitTest(POINT point, UINT* flags) const {
  TVHITTESTINFO info{};
  info.pt = point;
  const HTREEITEM item = HitTest(&info);
  if (flags) *flags = info.flags;
  return item;
}

CEdit* CTreeCtrl::EditLabel(HTREEITEM item) {
  return controlAt<CEdit>(SendMessage(TVM_EDITLABEL, 0, item.number()));
}
CEdit* CTreeCtrl::GetEditControl() const {
  return controlAt<CEdit>(SendMessage(TVM_GETEDITCONTROL));
}

// ---- Tips --------------------------------------------------------------------------------------

BOOL CToolTipCtrl::Create(CWnd* parent, DWORD style) {
  // The window is a popup, so the parent becomes its owner; null makes a tip without one. The
  // control sets size and place itself when it shows a tip.
  return CreateEx(0, TOOLTIPS_CLASS, nullptr, WS_POPUP | style, CW_USEDEFAULT, CW_USEDEFAULT,
                  CW_USEDEFAULT, CW_USEDEFAULT, parent ? parent->m_hWnd : HWND(), nullptr);
}

// Without a number the tool is the window itself.
TOOLINFO CToolTipCtrl::toolOf(const CWnd* window, UINT_PTR id) {
  TOOLINFO tool{};
  tool.cbSize = sizeof tool;
  // With an id the tool is an area of the window, found by window and id. Otherwise uId carries
  // the window's handle and hwnd its parent, which then gets the notifications, TTN_NEEDTEXT among
  // them. The window must not be null in either case.
  if (id) {
    tool.hwnd = window->m_hWnd;
    tool.uId = id;
  } else {
    tool.uFlags = TTF_IDISHWND;
    tool.hwnd = ::GetParent(window->m_hWnd);
    tool.uId = window->m_hWnd.number();
  }
  return tool;
}

BOOL CToolTipCtrl::AddTool(CWnd* window, LPCSTR text, LPCRECT rect, UINT_PTR id) {
  TOOLINFO tool = toolOf(window, id);
  if (rect) tool.rect = *rect;
  tool.lpszText = const_cast<LPSTR>(text);
  return static_cast<BOOL>(SendMessage(TTM_ADDTOOL, 0, address(&tool)));
}
BOOL CToolTipCtrl::AddTool(CWnd* window, UINT textId, LPCRECT rect, UINT_PTR id) {
  TOOLINFO tool = toolOf(window, id);
  if (rect) tool.rect = *rect;
  tool.hinst = AfxFindStringResourceHandle(textId);
  tool.lpszText = const_cast<LPSTR>(MAKEINTRESOURCE(static_cast<int>(textId)));
  return static_cast<BOOL>(SendMessage(TTM_ADDTOOL, 0, address(&tool)));
}
void CToolTipCtrl::GetText(CString& text, CWnd* window, UINT_PTR id) const {
  TOOLINFO tool = toolOf(window, id);
  // An empty text is written first, so a tool the control doesn't know yields an empty string. The
  // buffer has room for 255 characters and the terminator.
  tool.lpszText = text.GetBuffer(256);
  *tool.lpszText = '\0';
  SendMessage(TTM_GETTEXT, 256, address(&tool));
  text.ReleaseBuffer();
}
void CToolTipCtrl::UpdateTipText(LPCSTR text, CWnd* window, UINT_PTR id) {
  TOOLINFO tool = toolOf(window, id);
  // Matters only when text is a string's number, as the overload with textId passes it; a real
  // text is taken without the module.
  tool.hinst = AfxGetResourceHandle();
  tool.lpszText = const_cast<LPSTR>(text);
  SendMessage(TTM_UPDATETIPTEXT, 0, address(&tool));
}
BOOL CToolTipCtrl::HitTest(CWnd* window, POINT point, TOOLINFO* info) const {
  TTHITTESTINFO test{};
  test.hwnd = window->m_hWnd;
  test.pt = point;
  test.ti.cbSize = sizeof test.ti;
  if (!SendMessage(TTM_HITTEST, 0, address(&test))) return FALSE;
  *info = test.ti;
  return TRUE;
}

// ---- Bars --------------------------------------------------------------------------------------

int CToolBarCtrl::AddString(UINT textId) {
  // With a module in wParam, lParam is read as a string's number. The answer is the index that a
  // button stores in iString.
  const HINSTANCE module = AfxFindStringResourceHandle(textId);
  return static_cast<int>(SendMessage(TB_ADDSTRING, module.number(), textId));
}

CString CStatusBarCtrl::GetText(int pane, int* type) const {
  CString text;
  // The length is asked for first so that the buffer fits. The answer to SB_GETTEXT packs the
  // length in the low word and the drawing type in the high word: 0x02000005 means 5 characters of
  // type 0x0200.
  const int length = GetTextLength(pane);
  const LRESULT result = SendMessage(SB_GETTEXT, static_cast<WPARAM>(pane),
                                     reinterpret_cast<LPARAM>(text.GetBuffer(length)));
  text.ReleaseBuffer(length);
  if (type) *type = HIWORD(static_cast<DWORD>(result));
  return text;
}
int CStatusBarCtrl::GetTextLength(int pane, int* type) const {
  const auto result = static_cast<DWORD>(SendMessage(SB_GETTEXTLENGTH, static_cast<WPARAM>(pane)));
  if (type) *type = HIWORD(result);
  return LOWORD(result);
}

// ---- The rest ----------------------------------------------------------------------------------

int CTabCtrl::InsertItem(int index, LPCSTR text, int image) {
  TCITEM item{};
  item.mask = TCIF_TEXT | TCIF_IMAGE;
  item.pszText = const_cast<LPSTR>(text);
  item.iImage = image;
  return InsertItem(index, &item);
}

BOOL CAnimateCtrl::Open(UINT id) {
  const LPCSTR name = MAKEINTRESOURCE(static_cast<int>(id));
  return static_cast<BOOL>(SendMessage(ACM_OPEN, AfxFindResourceHandle(name, "AVI").number(),
                                       reinterpret_cast<LPARAM>(name)));
}

CPoint CRichEditCtrl::GetCharPos(LONG index) const {
  POINT point{};
  // A rich edit control writes the place to the address in wParam and takes the character in
  // lParam; a plain edit control packs both coordinates into its answer instead.
  ask(EM_POSFROMCHAR, reinterpret_cast<WPARAM>(&point), index);
  return point;
}
int CRichEditCtrl::CharFromPos(POINT point) const {
  return ask(EM_CHARFROMPOS, 0, address(&point));
}
CString CRichEditCtrl::GetSelText() const {
  CHARRANGE range{};
  GetSel(range);
  return GetTextRange(range.cpMin, range.cpMax);
}
CString CRichEditCtrl::GetTextRange(LONG first, LONG last) const {
  // Here -1 stands for the end of the text. A range from 3 to 10 asks for 7 characters; one whose
  // end lies before its start gets a buffer of 0 instead of a negative size.
  if (last == -1) last = GetTextLength();
  CString text;
  TEXTRANGE range{{first, last}, text.GetBuffer(std::max(last - first, 0))};
  const LONG length = ask(EM_GETTEXTRANGE, 0, address(&range));
  text.ReleaseBuffer(length);
  return text;
}
