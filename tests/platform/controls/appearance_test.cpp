// A gallery of the text and list controls in all their states. With QUORVANTA_PICTURES set, its
// picture is left in that folder; a few points that people would miss are checked always.
#include "platform/windows/manager/input/input.h"
#include "tests/platform/controls/form.h"

namespace {

// A window without a frame that holds the controls under test. Because it has no frame, a point in
// its picture is the same as a point in its client area, which the colour checks rely on.
class Gallery {
 public:
  Gallery() : window_(WS_POPUP | WS_VISIBLE, {20, 20, 660, 560}, nullptr, paintGround) {}
  // The place is given by its corners, while CreateWindowEx wants a width and a height: {10, 10,
  // 150, 31} makes a control of 140 x 21. The sunken edge is the default; controls that draw their
  // own frame pass 0.
  HWND add(LPCSTR kind, LPCSTR text, DWORD style, RECT place, DWORD exStyle = WS_EX_CLIENTEDGE) {
    const HWND control =
        CreateWindowEx(exStyle, kind, text, WS_CHILD | WS_VISIBLE | style, place.left, place.top,
                       place.right - place.left, place.bottom - place.top, window_, HMENU(++id_),
                       nullptr, nullptr);
    SendMessage(control, WM_SETFONT, GetStockObject(DEFAULT_GUI_FONT).number(), TRUE);
    return control;
  }
  HWND window() const { return window_; }

 private:
  // The rectangle is larger than the window on purpose, as painting is clipped anyway. Returning 1
  // says that the ground is done; an empty answer leaves a message to the window's usual handling.
  static std::optional<LRESULT> paintGround(UINT message, WPARAM wParam, LPARAM) {
    if (message != WM_ERASEBKGND) return {};
    const RECT all{0, 0, 2000, 2000};
    FillRect(HDC(wParam), &all, GetSysColorBrush(COLOR_3DFACE));
    return 1;
  }
  TestWindow window_;
  int id_ = 100;
};

// List boxes and combo boxes both take the text in lParam, so the message alone decides which kind
// is filled.
void addStrings(HWND control, UINT message, std::initializer_list<const char*> texts) {
  for (const char* text : texts) SendMessage(control, message, 0, reinterpret_cast<LPARAM>(text));
}

TEST(Appearance, TextAndListControls) {
  Gallery gallery;
  const HWND focused =
      gallery.add("Edit", "Selected text", ES_AUTOHSCROLL | WS_TABSTOP, {10, 10, 150, 31});
  gallery.add("Edit", "Read only", ES_READONLY, {160, 10, 300, 31});
  gallery.add("Edit", "Disabled", WS_DISABLED, {310, 10, 450, 31});
  gallery.add("Edit", "secret", ES_PASSWORD, {460, 10, 600, 31});
  gallery.add("Edit", "centred", ES_CENTER, {10, 40, 150, 61});
  gallery.add("Edit", "right", ES_RIGHT, {160, 40, 300, 61});
  gallery.add("Edit", "plain border", WS_BORDER, {310, 40, 450, 61}, 0);
  std::string letter =
      "Dear subscriber,\r\n\r\nyour connection is ready. Please keep this letter.\r\n";
  // Eleven more lines are more than a box 100 points high can show, which gives the scroll bar
  // something to do.
  for (int i = 1; i < 12; ++i) letter += "\tLine " + std::to_string(i) + "\r\n";
  gallery.add("Edit", letter.c_str(), ES_MULTILINE | WS_VSCROLL, {10, 70, 210, 170});
  gallery.add("Edit", "Short text with both bars", ES_MULTILINE | WS_VSCROLL | WS_HSCROLL,
              {220, 70, 420, 170});

  const HWND rich = gallery.add("RICHEDIT", "Bold and blue\r\ncentred line\r\nlast line",
                                ES_MULTILINE | WS_VSCROLL, {430, 70, 620, 170});
  CHARFORMAT format{};
  format.cbSize = sizeof format;
  // The mask names the fields that count; what it leaves out keeps its old value in the control.
  // The height is in twentieths of a point, so 280 is 14 points.
  format.dwMask = CFM_BOLD | CFM_COLOR | CFM_SIZE;
  format.dwEffects = CFE_BOLD;
  format.crTextColor = RGB(0, 0, 160);
  format.yHeight = 280;
  SendMessage(rich, EM_SETSEL, 0, 4);
  SendMessage(rich, EM_SETCHARFORMAT, SCF_SELECTION, reinterpret_cast<LPARAM>(&format));
  PARAFORMAT paragraph{};
  paragraph.cbSize = sizeof paragraph;
  paragraph.dwMask = PFM_ALIGNMENT;
  paragraph.wAlignment = PFA_CENTER;
  // Position 16 lies in the second line whether a line end counts as one place or two, since that
  // line starts at 14 or 15. In the same way 32 lies in the third, which starts at 27 or 29.
  SendMessage(rich, EM_SETSEL, 16, 16);
  SendMessage(rich, EM_SETPARAFORMAT, 0, reinterpret_cast<LPARAM>(&paragraph));
  // The mask is replaced, not extended: the alignment is still in the record, but the last line
  // gets a bullet and isn't centred.
  paragraph.dwMask = PFM_NUMBERING;
  paragraph.wNumbering = PFN_BULLET;
  SendMessage(rich, EM_SETSEL, 32, 32);
  SendMessage(rich, EM_SETPARAFORMAT, 0, reinterpret_cast<LPARAM>(&paragraph));

  const auto cities = {"Paris",  "London", "Lisbon", "Rome", "Madrid",
                       "Vienna", "Oslo",   "Prague", "Bern"};
  const HWND list = gallery.add("ListBox", "", LBS_NOTIFY | WS_VSCROLL, {10, 180, 150, 270});
  addStrings(list, LB_ADDSTRING, cities);
  SendMessage(list, LB_SETCURSEL, 2, 0);
  const HWND many = gallery.add("ListBox", "", LBS_EXTENDEDSEL, {160, 180, 300, 270});
  addStrings(many, LB_ADDSTRING, cities);
  // Both ends count, so London, Lisbon and Rome are selected.
  SendMessage(many, LB_SELITEMRANGEEX, 1, 3);
  // Two texts need no scrolling. LBS_DISABLENOSCROLL keeps the bar in sight all the same, but
  // disabled.
  const HWND off = gallery.add("ListBox", "", WS_DISABLED | LBS_DISABLENOSCROLL | WS_VSCROLL,
                               {310, 180, 450, 270});
  addStrings(off, LB_ADDSTRING, {"Paris", "London"});
  const HWND columns =
      gallery.add("ListBox", "", LBS_MULTICOLUMN | WS_HSCROLL, {460, 180, 620, 270});
  SendMessage(columns, LB_SETCOLUMNWIDTH, 60, 0);
  // Added twice, the nine cities make eighteen items, enough to run over into further columns.
  addStrings(columns, LB_ADDSTRING, cities);
  addStrings(columns, LB_ADDSTRING, cities);

  // The height of a combo box includes its open list, so these 100 points are mostly the list's.
  // The simple one further down shows its list all the time.
  const HWND choice =
      gallery.add("ComboBox", "", CBS_DROPDOWNLIST | WS_VSCROLL, {10, 280, 150, 380}, 0);
  const HWND written =
      gallery.add("ComboBox", "", CBS_DROPDOWN | WS_VSCROLL, {160, 280, 300, 380}, 0);
  const HWND grey =
      gallery.add("ComboBox", "", CBS_DROPDOWNLIST | WS_DISABLED, {310, 280, 450, 380}, 0);
  const HWND simple = gallery.add("ComboBox", "", CBS_SIMPLE | WS_VSCROLL, {460, 280, 620, 380}, 0);
  for (const HWND combo : {choice, written, grey, simple}) {
    addStrings(combo, CB_ADDSTRING, cities);
    SendMessage(combo, CB_SETCURSEL, 1, 0);
  }
  const HWND pictured = gallery.add("ComboBoxEx32", "", CBS_DROPDOWN, {10, 400, 150, 500}, 0);
  const HWND chosen = gallery.add("ComboBoxEx32", "", CBS_DROPDOWNLIST, {160, 400, 300, 500}, 0);
  const HIMAGELIST pictures = ImageList_Create(16, 16, ILC_COLOR32 | ILC_MASK, 2, 1);
  ImageList_AddIcon(pictures, LoadIcon(nullptr, IDI_INFORMATION));
  for (const HWND combo : {pictured, chosen}) {
    SendMessage(combo, CBEM_SETIMAGELIST, 0, static_cast<LPARAM>(pictures.number()));
    for (int i = 0; i < 3; ++i) {
      std::string name = "Mailbox " + std::to_string(i);
      // The index -1 appends. The last but one number is the indent, so the three mailboxes step
      // further to the right one by one, all with picture 0.
      COMBOBOXEXITEM item{CBEIF_TEXT | CBEIF_IMAGE | CBEIF_SELECTEDIMAGE | CBEIF_INDENT,
                          -1,
                          name.data(),
                          0,
                          0,
                          0,
                          0,
                          i,
                          0};
      SendMessage(combo, CBEM_INSERTITEM, 0, reinterpret_cast<LPARAM>(&item));
    }
    SendMessage(combo, CB_SETCURSEL, 1, 0);
  }
  const HWND bar = gallery.add("ScrollBar", "", SBS_HORZ, {310, 400, 450, 416}, 0);
  // A range from 0 to 100 with a page of 20 at position 30: the thumb is neither at an end nor of
  // the smallest size.
  const SCROLLINFO info{sizeof info, SIF_ALL, 0, 100, 20, 30, 0};
  SetScrollInfo(bar, SB_CTL, &info, TRUE);
  gallery.add("ScrollBar", "", SBS_HORZ | WS_DISABLED, {310, 424, 450, 440}, 0);

  // An edit without ES_NOHIDESEL shows its selection only while it has the focus, so the focus
  // must come before the picture. The range 0 to 8 covers the word "Selected".
  SetFocus(focused);
  SendMessage(focused, EM_SETSEL, 0, 8);
  test::pump();
  savePicture(gallery.window(), "text-controls");
  const QImage picture = test::screenshot(gallery.window());
  // Qt and Windows keep red and blue in opposite places, so the pixel is put together anew before
  // it is compared.
  const auto hasColor = [&](int x, int y, int color) {
    const QRgb pixel = picture.pixel(x, y);
    return RGB(qRed(pixel), qGreen(pixel), qBlue(pixel)) == GetSysColor(color);
  };
  EXPECT_TRUE(hasColor(11, 20, COLOR_3DSHADOW)) << "a line is around an edit";
  EXPECT_TRUE(hasColor(14, 14, COLOR_HIGHLIGHT)) << "selected text";
  // The field reaches from 160 to 300 and its text is short, so x = 290 meets the bare ground.
  EXPECT_TRUE(hasColor(290, 20, COLOR_3DFACE)) << "a read-only field has the dialog's colour";

  SetFocus(choice);
  SendMessage(choice, CB_SHOWDROPDOWN, TRUE, 0);
  test::pump();
  COMBOBOXINFO parts{};
  // The size must be filled in before the call, which uses it to tell the record's layout.
  parts.cbSize = sizeof parts;
  ASSERT_TRUE(GetComboBoxInfo(choice, &parts));
  savePicture(parts.hwndList, "open-list");
  savePicture(gallery.window(), "open-combo");
  SendMessage(choice, CB_SHOWDROPDOWN, FALSE, 0);
  SetFocus(choice);
  SendMessage(pictured, CB_SHOWDROPDOWN, TRUE, 0);
  test::pump();
  // The extended combo box is a wrapper around a plain one. The parts are those of the inner box,
  // so that one has to be asked for first.
  GetComboBoxInfo(HWND(SendMessage(pictured, CBEM_GETCOMBOCONTROL, 0, 0)), &parts);
  savePicture(parts.hwndList, "open-pictures");
  savePicture(gallery.window(), "focused-combo");
  SendMessage(pictured, CB_SHOWDROPDOWN, FALSE, 0);
  ImageList_Destroy(pictures);
}

}  // namespace
