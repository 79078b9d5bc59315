// A gallery of the common controls in all their states. With QUORVANTA_PICTURES set, its pictures
// are left in that folder; that each control shows something is checked always.
#include "tests/platform/controls/common.h"

using namespace platform::test;

namespace {

// Plain pictures: a folder, a letter and a globe, good enough to see where they go.
HIMAGELIST pictures(int size) {
  const HDC screen = GetDC(nullptr);
  const HDC context = CreateCompatibleDC(screen);
  const HIMAGELIST list = ImageList_Create(size, size, ILC_COLOR32 | ILC_MASK, 3, 1);
  for (int i = 0; i < 3; ++i) {
    // Made to match the screen, not the memory context: a new memory context holds a bitmap of one
    // bit, and a match for that would have no colours.
    const HBITMAP bitmap = CreateCompatibleBitmap(screen, size, size);
    const HGDIOBJ old = SelectObject(context, bitmap);
    // Magenta stands for "nothing here". ImageList_AddMasked makes the points of this colour
    // transparent, so none of the shapes may use it.
    const HBRUSH ground = CreateSolidBrush(RGB(255, 0, 255));
    const RECT all{0, 0, size, size};
    FillRect(context, &all, ground);
    DeleteObject(ground);
    const HBRUSH color = CreateSolidBrush(i == 0   ? RGB(255, 215, 80)
                                          : i == 1 ? RGB(255, 255, 255)
                                                   : RGB(60, 150, 255));
    const HGDIOBJ oldBrush = SelectObject(context, color);
    if (i == 2)
      Ellipse(context, 1, 1, size - 1, size - 1);
    else
      Rectangle(context, 1, size / 4, size - 1, size - size / 8);
    // A brush must be out of the context before it is deleted. The bitmap must be out as well
    // before the image list can read it.
    SelectObject(context, oldBrush);
    DeleteObject(color);
    SelectObject(context, old);
    ImageList_AddMasked(list, bitmap, RGB(255, 0, 255));
    DeleteObject(bitmap);
  }
  DeleteDC(context);
  ReleaseDC(nullptr, screen);
  return list;
}

// The window that holds the controls. WS_CLIPCHILDREN keeps its ground from being painted over
// them, and they are numbered from 101 on.
class Gallery {
 public:
  explicit Gallery(SIZE size)
      : window_(WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, {10, 10, 10 + size.cx, 10 + size.cy},
                nullptr, [](UINT message, WPARAM wParam, LPARAM) -> std::optional<LRESULT> {
                  if (message != WM_ERASEBKGND) return {};
                  const RECT all{0, 0, 2000, 2000};
                  FillRect(HDC(wParam), &all, GetSysColorBrush(COLOR_3DFACE));
                  return 1;
                }) {}
  // The place is relative to the parent, which is the gallery's window unless another control is
  // given, as for the bands of a rebar.
  HWND add(LPCSTR kind, DWORD style, RECT place, DWORD exStyle = 0, HWND parent = nullptr) {
    return CreateWindowEx(exStyle, kind, "", WS_CHILD | WS_VISIBLE | style, place.left, place.top,
                          place.right - place.left, place.bottom - place.top,
                          parent ? parent : window_.handle, HMENU(++id_), nullptr, nullptr);
  }
  HWND window() const { return window_; }

 private:
  TestWindow window_;
  int id_ = 100;
};

// Five rows of three texts. The second is too long for the name column and shows how a title is
// cut; views without columns show just the first text of each row.
void fill(HWND list) {
  addRow(list, {"Inbox", "12", "Today"}, 1, 0);
  addRow(list, {"Letter from Anna with a long title", "3", "Yesterday"}, 2, 1);
  addRow(list, {"Web space", "204", "Monday"}, 3, 2);
  addRow(list, {"Sent items", "7", "Tuesday"}, 4, 0);
  addRow(list, {"Trash", "0", "Never"}, 5, 0);
}

void selectRow(HWND list, int row) {
  LVITEM state{};
  // The state holds the new bits and the mask says which bits may change. With both equal, the two
  // are switched on and the others stay.
  state.state = state.stateMask = LVIS_SELECTED | LVIS_FOCUSED;
  SendMessage(list, LVM_SETITEMSTATE, static_cast<WPARAM>(row), reinterpret_cast<LPARAM>(&state));
}

// More than one colour: something is painted there.
bool shows(const QImage& picture, HWND top, HWND control) {
  RECT area, around;
  GetWindowRect(control, &area);
  GetWindowRect(top, &around);
  std::set<QRgb> colors;
  for (int y = area.top; y < area.bottom; ++y)
    for (int x = area.left; x < area.right; ++x)
      colors.insert(picture.pixel(x - around.left, y - around.top));
  return colors.size() > 2;
}

}  // namespace

TEST(CommonGallery, Lists) {
  Gallery gallery({760, 560});
  const HIMAGELIST small = pictures(16), large = pictures(32);
  std::vector<HWND> all;
  // Makes one list view, fills it and notes it for the check at the end. Both image lists are set
  // in each view: the icon view takes the large pictures, the others the small ones.
  const auto list = [&](DWORD style, RECT place, DWORD extended) {
    const HWND control = gallery.add(WC_LISTVIEW, style, place, WS_EX_CLIENTEDGE);
    SendMessage(control, LVM_SETIMAGELIST, LVSIL_SMALL, small.number());
    SendMessage(control, LVM_SETIMAGELIST, LVSIL_NORMAL, large.number());
    SendMessage(control, LVM_SETEXTENDEDLISTVIEWSTYLE, 0, extended);
    // Columns come before the rows, since texts beyond the first have no column to go to
    // otherwise.
    if ((style & LVS_TYPEMASK) == LVS_REPORT) {
      addColumn(control, 0, "Name", 130);
      addColumn(control, 1, "Size", 50, LVCFMT_RIGHT);
      addColumn(control, 2, "Date", 70, LVCFMT_CENTER);
    }
    fill(control);
    // Row 1 is the one with the long title, so its selection is seen on a cut text.
    selectRow(control, 1);
    all.push_back(control);
    return control;
  };
  // Gets the focus at the end. The others show their selection as it looks without focus, and
  // those without LVS_SHOWSELALWAYS hide it.
  const HWND focused = list(LVS_REPORT | LVS_SHOWSELALWAYS, {10, 10, 280, 130}, 0);
  list(LVS_REPORT | LVS_SHOWSELALWAYS, {290, 10, 560, 130},
       LVS_EX_FULLROWSELECT | LVS_EX_GRIDLINES | LVS_EX_CHECKBOXES);
  list(LVS_ICON | LVS_SHOWSELALWAYS, {10, 140, 280, 330}, 0);
  list(LVS_SMALLICON, {290, 140, 560, 230}, 0);
  list(LVS_LIST | LVS_SHOWSELALWAYS, {290, 240, 560, 330}, 0);

  const HWND checked =
      list(LVS_REPORT | LVS_NOCOLUMNHEADER, {570, 10, 750, 130}, LVS_EX_CHECKBOXES);
  // Changes just the bits in the mask, so the marks don't disturb the selection made above.
  const auto mark = [&](int row, UINT state, UINT mask) {
    LVITEM change{};
    change.state = state;
    change.stateMask = mask;
    SendMessage(checked, LVM_SETITEMSTATE, static_cast<WPARAM>(row),
                reinterpret_cast<LPARAM>(&change));
  };
  // State pictures count from 1: the first is the empty box and the second the ticked one. The
  // number is kept in bits 12 to 15, so 2 becomes 0x2000.
  mark(0, INDEXTOSTATEIMAGEMASK(2), LVIS_STATEIMAGEMASK);
  mark(2, LVIS_DROPHILITED, LVIS_DROPHILITED);
  mark(3, LVIS_CUT, LVIS_CUT);
  EnableWindow(list(LVS_REPORT, {570, 140, 750, 230}, 0), FALSE);
  const HWND many = list(LVS_REPORT | LVS_NOSORTHEADER, {570, 240, 750, 330}, 0);
  // Twenty times five rows on top of the five from list() make 105, far more than fit, so a scroll
  // bar must appear.
  for (int i = 0; i < 20; ++i) fill(many);

  const HWND tree =
      gallery.add(WC_TREEVIEW, TVS_HASBUTTONS | TVS_HASLINES | TVS_LINESATROOT | TVS_SHOWSELALWAYS,
                  {10, 340, 280, 550}, WS_EX_CLIENTEDGE);
  const HWND checks = gallery.add(WC_TREEVIEW, TVS_HASBUTTONS | TVS_HASLINES | TVS_CHECKBOXES,
                                  {290, 340, 560, 550}, WS_EX_CLIENTEDGE);
  // Both trees get the same items, so their pictures differ just by the style and the ticked box.
  for (const HWND each : {tree, checks}) {
    all.push_back(each);
    SendMessage(each, TVM_SETIMAGELIST, TVSIL_NORMAL, small.number());
    const HTREEITEM box = addItem(each, TVI_ROOT, "Mailbox");
    const HTREEITEM inbox = addItem(each, box, "Inbox", 1);
    addItem(each, inbox, "Family", 0);
    addItem(each, inbox, "Friends", 0);
    const HTREEITEM sent = addItem(each, box, "Sent", 1);
    addItem(each, sent, "1999", 0);
    addItem(each, box, "Trash", 1);
    const HTREEITEM web = addItem(each, TVI_ROOT, "Web space", 2);
    addItem(each, web, "index.html", 1);
    // An item can be opened only once it has children, so this follows the filling. "Sent" and
    // "Web space" stay closed and show the button for that.
    SendMessage(each, TVM_EXPAND, TVE_EXPAND, box.number());
    SendMessage(each, TVM_EXPAND, TVE_EXPAND, inbox.number());
    SendMessage(each, TVM_SELECTITEM, TVGN_CARET, inbox.number());
    TVITEM bold{};
    bold.mask = TVIF_STATE;
    bold.hItem = sent;
    bold.state = bold.stateMask = TVIS_BOLD;
    SendMessage(each, TVM_SETITEM, 0, reinterpret_cast<LPARAM>(&bold));
    // The record is used a second time, with a new mask. Bold isn't in that mask and therefore
    // stays; the box of "Sent" gets the second state picture, the tick.
    bold.state = 2u << 12;
    bold.stateMask = TVIS_STATEIMAGEMASK;
    if (each == checks) SendMessage(each, TVM_SETITEM, 0, reinterpret_cast<LPARAM>(&bold));
  }
  const HWND plain = gallery.add(WC_TREEVIEW, TVS_FULLROWSELECT | TVS_SHOWSELALWAYS | WS_DISABLED,
                                 {570, 340, 750, 550}, WS_EX_CLIENTEDGE);
  // The parent is never opened, so the inner item must not show.
  addItem(plain, addItem(plain, TVI_ROOT, "Without lines"), "Hidden");
  // Marks the item as the target of a drop without selecting it.
  SendMessage(plain, TVM_SELECTITEM, TVGN_DROPHILITE,
              addItem(plain, TVI_ROOT, "Drop here").number());
  all.push_back(plain);
  // Comes after the other controls are made and filled, so that the first list has the focus when
  // the picture is taken.
  SetFocus(focused);
  pump();
  const QImage picture = screenshot(gallery.window());
  for (const HWND each : all) EXPECT_TRUE(shows(picture, gallery.window(), each));
  savePicture(gallery.window(), "lists");
  ImageList_Destroy(small);
  ImageList_Destroy(large);
}

TEST(CommonGallery, BarsAndPickers) {
  Gallery gallery({700, 560});
  std::vector<HWND> all;
  const HIMAGELIST small = pictures(16);

  // Makes one toolbar with the same six entries. The CCS styles stop it from moving to the top of
  // its parent and taking the full width, so it stays in the place given.
  const auto toolbar = [&](DWORD style, RECT place, HWND parent = nullptr) {
    const HWND bar =
        gallery.add(TOOLBARCLASSNAME, style | CCS_NORESIZE | CCS_NODIVIDER | CCS_NOPARENTALIGN,
                    place, 0, parent);
    SendMessage(bar, TB_SETIMAGELIST, 0, small.number());
    SendMessage(bar, TB_SETEXTENDEDSTYLE, 0, TBSTYLE_EX_DRAWDDARROWS);
    // The fields are picture, command, state, style, filling bytes, data and text. The last holds
    // either a pointer to the text or the number of a stored one, and the separator has -1 for
    // none. A state of 0, as for "Reply", means disabled.
    const TBBUTTON buttons[] = {
        {0, 1, TBSTATE_ENABLED, TBSTYLE_BUTTON, {}, 0, reinterpret_cast<INT_PTR>("Open")},
        {1, 2, TBSTATE_ENABLED, TBSTYLE_DROPDOWN, {}, 0, reinterpret_cast<INT_PTR>("Mail")},
        {0, 0, 0, TBSTYLE_SEP, {}, 0, -1},
        {2,
         3,
         TBSTATE_ENABLED | TBSTATE_CHECKED,
         TBSTYLE_CHECK,
         {},
         0,
         reinterpret_cast<INT_PTR>("Web")},
        {1, 4, 0, TBSTYLE_BUTTON, {}, 0, reinterpret_cast<INT_PTR>("Reply")},
        {2,
         5,
         TBSTATE_ENABLED | TBSTATE_PRESSED,
         TBSTYLE_BUTTON,
         {},
         0,
         reinterpret_cast<INT_PTR>("Go")}};
    // The 6 must match the length of the array above, which the control can't see.
    SendMessage(bar, TB_ADDBUTTONS, 6, reinterpret_cast<LPARAM>(buttons));
    all.push_back(bar);
    return bar;
  };
  toolbar(TBSTYLE_FLAT, {10, 10, 340, 52});
  toolbar(0, {350, 10, 690, 52});
  toolbar(TBSTYLE_FLAT | TBSTYLE_LIST, {10, 56, 400, 84});

  const HWND rebar = gallery.add(
      REBARCLASSNAME, RBS_BANDBORDERS | CCS_NOPARENTALIGN | CCS_NODIVIDER, {10, 90, 690, 120});
  // The toolbar is made before its band, as a child of the rebar, because the band needs its
  // handle.
  const HWND inner = toolbar(TBSTYLE_FLAT, {0, 0, 300, 40}, rebar);
  REBARBANDINFO band{};
  band.cbSize = sizeof band;
  band.fMask = RBBIM_CHILD | RBBIM_CHILDSIZE | RBBIM_SIZE | RBBIM_ID | RBBIM_STYLE;
  band.hwndChild = inner;
  band.cxMinChild = 200;
  band.cyMinChild = 38;
  band.cx = 400;
  band.wID = 1;
  SendMessage(rebar, RB_INSERTBAND, static_cast<WPARAM>(-1), reinterpret_cast<LPARAM>(&band));
  // The record is used again for the second band. The fields that aren't set anew carry over, such
  // as the width of 400, and the text joins the mask.
  band.fMask |= RBBIM_TEXT;
  band.lpText = editable("Address");
  band.hwndChild = gallery.add("Edit", WS_BORDER, {0, 0, 100, 20}, 0, rebar);
  band.cyMinChild = 20;
  band.wID = 2;
  SendMessage(rebar, RB_INSERTBAND, static_cast<WPARAM>(-1), reinterpret_cast<LPARAM>(&band));
  all.push_back(rebar);

  int top = 150;
  // Four tab controls below each other, 80 high with a gap of 8, so they start at 150, 238, 326
  // and 414. The style 0 is the plain one.
  for (const DWORD style : {0u, TCS_BOTTOM, TCS_BUTTONS, TCS_MULTILINE}) {
    const HWND tabs = gallery.add(WC_TABCONTROL, style, {10, top, 340, top + 80});
    // Pictures go to the plain control alone; in the others the tabs ask for -1, which is no
    // picture.
    SendMessage(tabs, TCM_SETIMAGELIST, 0, style ? 0 : small.number());
    std::vector<const char*> titles{"General", "Connection", "Mail", "Advanced"};
    // Nine titles don't fit in a width of 330, so this control has to break them into rows.
    if (style == TCS_MULTILINE)
      titles.insert(titles.end(), {"Web space", "Devices", "Locations", "Updates", "Toolbar"});
    for (const char* title : titles) {
      TCITEM tab{};
      tab.mask = TCIF_TEXT | TCIF_IMAGE;
      tab.pszText = editable(title);
      tab.iImage = style ? -1 : 1;
      // An index past the end appends, so the titles keep their order.
      SendMessage(tabs, TCM_INSERTITEM, 99, reinterpret_cast<LPARAM>(&tab));
    }
    SendMessage(tabs, TCM_SETCURSEL, 1, 0);
    all.push_back(tabs);
    top += 88;
  }

  // The same four titles in 200 points instead of 330, to show what becomes of tabs that run out
  // of room.
  const HWND narrow = gallery.add(WC_TABCONTROL, 0, {360, 330, 560, 400});
  for (const char* title : {"General", "Connection", "Mail", "Advanced"}) {
    TCITEM tab{};
    tab.mask = TCIF_TEXT;
    tab.pszText = editable(title);
    SendMessage(narrow, TCM_INSERTITEM, 99, reinterpret_cast<LPARAM>(&tab));
  }
  all.push_back(narrow);
  const HWND off =
      gallery.add(TRACKBAR_CLASS, WS_DISABLED | TBS_TOP | TBS_AUTOTICKS, {360, 410, 560, 450});
  // The range is packed into one number with the lower end in the low word: 0 to 5 here.
  SendMessage(off, TBM_SETRANGE, TRUE, MAKELPARAM(0, 5));
  all.push_back(off);
  const HWND tall = gallery.add(PROGRESS_CLASS, PBS_VERTICAL, {660, 150, 680, 300});
  // No range is set, so the default of 0 to 100 holds and 30 fills three tenths.
  SendMessage(tall, PBM_SETPOS, 30, 0);
  all.push_back(tall);

  const HWND slider = gallery.add(TRACKBAR_CLASS, TBS_AUTOTICKS, {360, 150, 560, 185});
  const HWND plain =
      gallery.add(TRACKBAR_CLASS, TBS_NOTICKS | TBS_ENABLESELRANGE, {360, 190, 560, 220});
  const HWND upright =
      gallery.add(TRACKBAR_CLASS, TBS_VERT | TBS_AUTOTICKS | TBS_BOTH, {600, 150, 650, 300});
  for (const HWND each : {slider, plain, upright}) {
    SendMessage(each, TBM_SETRANGE, TRUE, MAKELPARAM(0, 10));
    SendMessage(each, TBM_SETPOS, TRUE, 4);
    all.push_back(each);
  }
  // A marked range is shown only by a slider with TBS_ENABLESELRANGE, which this one has. It is
  // set after the range from 0 to 10, in which 2 to 6 must lie.
  SendMessage(plain, TBM_SETSEL, TRUE, MAKELPARAM(2, 6));
  top = 230;
  // The two progress bars differ just by the style: one in blocks, one smooth. They start at 230
  // and 254.
  for (const DWORD style : {0u, PBS_SMOOTH}) {
    const HWND progress = gallery.add(PROGRESS_CLASS, style, {360, top, 560, top + 18});
    SendMessage(progress, PBM_SETPOS, 60, 0);
    all.push_back(progress);
    top += 24;
  }
  const HWND number = gallery.add("Edit", ES_NUMBER, {360, 290, 420, 311}, WS_EX_CLIENTEDGE);
  // The arrows need no place of their own, as they attach to the right edge of the edit. The last
  // three numbers are the upper end, the lower end and the position; UDS_SETBUDDYINT writes the 42
  // into the edit.
  const HWND arrows =
      CreateUpDownControl(WS_CHILD | WS_VISIBLE | UDS_ALIGNRIGHT | UDS_SETBUDDYINT | UDS_ARROWKEYS,
                          0, 0, 0, 0, gallery.window(), 55, nullptr, number, 100, 0, 42);
  all.push_back(arrows);
  const HWND address = gallery.add(WC_IPADDRESS, 0, {430, 290, 560, 311});
  SendMessage(address, IPM_SETADDRESS, 0, MAKEIPADDRESS(192, 168, 0, 1));
  all.push_back(address);

  // The empty place is enough: a status bar lays itself along the lower edge of its parent.
  const HWND status = gallery.add(STATUSCLASSNAME, SBARS_SIZEGRIP | CCS_BOTTOM, {0, 0, 0, 0});
  // These are the right edges of the parts, not their widths; -1 reaches to the end of the bar.
  const int parts[] = {300, 450, -1};
  SendMessage(status, SB_SETPARTS, 3, reinterpret_cast<LPARAM>(parts));
  SendMessage(status, SB_SETTEXT, 0, reinterpret_cast<LPARAM>("Connected to Quorvanta"));
  // The low byte is the part and the bits above it choose the border. One leading tab centres the
  // text and two put it at the right.
  SendMessage(status, SB_SETTEXT, 1 | SBT_POPOUT, reinterpret_cast<LPARAM>("\tcentred"));
  SendMessage(status, SB_SETTEXT, 2 | SBT_NOBORDERS, reinterpret_cast<LPARAM>("\t\tright"));
  all.push_back(status);

  // A tip is a popup and not a child, so it doesn't belong to the gallery's own picture. It is
  // left out of `all`, saved by itself and destroyed by hand.
  const HWND tips = CreateWindowEx(0, TOOLTIPS_CLASS, nullptr, WS_POPUP | TTS_ALWAYSTIP, 0, 0, 0, 0,
                                   gallery.window(), nullptr, nullptr, nullptr);
  TOOLINFO tool{};
  tool.cbSize = sizeof tool;
  // A tracked tip appears when it is told to, not when the mouse rests on something, so the test
  // doesn't depend on the mouse or on time.
  tool.uFlags = TTF_TRACK;
  tool.hwnd = gallery.window();
  tool.lpszText = editable("Opens the mailbox");
  SendMessage(tips, TTM_ADDTOOL, 0, reinterpret_cast<LPARAM>(&tool));
  // The position is set before the tip is switched on, so it appears in the right place at once.
  // The numbers are screen coordinates.
  SendMessage(tips, TTM_TRACKPOSITION, 0, MAKELPARAM(400, 400));
  // The tool is found by its window and number, so the record must be the same as the one that was
  // added.
  SendMessage(tips, TTM_TRACKACTIVATE, TRUE, reinterpret_cast<LPARAM>(&tool));
  // Shows the slider with its focus mark; it has to happen before the messages are pumped and the
  // picture is taken.
  SetFocus(slider);
  pump();
  const QImage picture = screenshot(gallery.window());
  for (const HWND each : all) EXPECT_TRUE(shows(picture, gallery.window(), each));
  savePicture(gallery.window(), "bars");
  savePicture(tips, "tip");
  EXPECT_TRUE(IsWindowVisible(tips));
  DestroyWindow(tips);
  ImageList_Destroy(small);
}
