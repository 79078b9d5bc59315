/*
 * Builds the bar for writing formatted text and keeps its two lists in step with the editor.
 * Create makes the buttons first and then lays the lists over the places of the first two. A
 * choice in a list runs a command in the editor and gives the focus back to it; ShowFont goes the
 * other way and selects what the editor reports at the caret.
 */
#include "suite/postview/message/format_bar.h"

#include "suite/postview/message/html_body_editor.h"
#include "suite/postview/message/message_ids.h"
#include "suite/postview/widgets/text_drawing.h"

BEGIN_MESSAGE_MAP(CFormatBar, CCustomToolBar)
ON_CBN_SELENDOK(ID_FORMAT_FONT, &CFormatBar::OnFontSelected)
ON_CBN_SELENDOK(ID_FORMAT_SIZE, &CFormatBar::OnSizeSelected)
END_MESSAGE_MAP()

namespace {

// From ID_FORMAT_BOLD on, the order is also that of the pictures in the three strips; a button
// that is added or moved needs its picture at the same place.
constexpr UINT commands[] = {
    ID_FORMAT_FONT,      ID_FORMAT_SIZE,   ID_SEPARATOR,   ID_FORMAT_BOLD,    ID_FORMAT_ITALIC,
    ID_FORMAT_UNDERLINE, ID_FORMAT_COLOR,  ID_SEPARATOR,   ID_FORMAT_BULLETS, ID_FORMAT_NUMBERS,
    ID_FORMAT_OUTDENT,   ID_FORMAT_INDENT, ID_SEPARATOR,   ID_FORMAT_LEFT,    ID_FORMAT_CENTER,
    ID_FORMAT_RIGHT,     ID_SEPARATOR,     ID_INSERT_LINK, ID_INSERT_PICTURE, ID_INSERT_LINE};

// Fonts that the recipients have as well.
constexpr const char* fonts[] = {"Arial",  "Comic Sans MS",   "Courier New",  "Georgia", "Impact",
                                 "Tahoma", "Times New Roman", "Trebuchet MS", "Verdana"};
// In points, for the sizes 1 to 7 of pages.
constexpr const char* sizes[] = {"8", "10", "12", "14", "18", "24", "36"};

constexpr int margin = 2;

}  // namespace

bool CFormatBar::Create(CWnd* parent) {
  constexpr DWORD style = WS_CHILD | WS_VISIBLE | CBRS_ALIGN_TOP | CBRS_TOOLTIPS | CBRS_FLYBY;
  if (!CreateEx(parent, TBSTYLE_FLAT, style, CRect(margin, margin, margin, margin), id) ||
      !SetButtons(commands, static_cast<int>(std::size(commands))))
    return false;
  CToolBarCtrl& buttons = GetToolBarCtrl();
  const auto load = [](UINT strip) {
    CImageList images;
    images.Create(strip, 16, 1, RGB(255, 0, 255));
    return images.Detach();
  };
  const struct {
    UINT strip;
    CImageList* (CToolBarCtrl::*set)(CImageList*);
  } pictures[] = {{IDB_FORMAT_TOOLS, &CToolBarCtrl::SetImageList},
                  {IDB_FORMAT_TOOLS_HOT, &CToolBarCtrl::SetHotImageList},
                  {IDB_FORMAT_TOOLS_DISABLED, &CToolBarCtrl::SetDisabledImageList}};
  for (const auto& each : pictures) {
    CImageList images;
    // The CImageList would destroy its list at the end of the block, while the bar goes on drawing
    // with it; so it is only lent the handle and detached again.
    images.Attach(load(each.strip));
    (buttons.*each.set)(&images);
    images.Detach();
  }
  // A tool bar needs buttons at least 7 wider and 6 higher than their pictures: 16 + 7 = 23 and 16
  // + 6 = 22.
  SetSizes({23, 22}, {16, 16});
  createGuiFont(m_font, FALSE);
  if (!CreateList(m_fonts, ID_FORMAT_FONT, 130) || !CreateList(m_sizes, ID_FORMAT_SIZE, 50))
    return false;
  // The lists have no pictures.
  int picture = 0;
  // Bold gets picture 0, italic 1, underline 2, colour 3; the separator is passed over, and
  // bullets get 4.
  for (int i = CommandToIndex(ID_FORMAT_BOLD); i < buttons.GetButtonCount(); ++i)
    if (GetItemID(i) != ID_SEPARATOR) SetButtonInfo(i, GetItemID(i), GetButtonStyle(i), picture++);
  for (const char* const font : fonts) m_fonts.AddString(font);
  for (const char* const size : sizes) m_sizes.AddString(size);
  return true;
}

// In the place of a button.
bool CFormatBar::CreateList(CComboBox& list, UINT command, int width) {
  const int index = CommandToIndex(command);
  // For a separator the last argument is its width, not a picture. It has to be set before
  // GetItemRect, which then gives the widened place.
  SetButtonInfo(index, command, TBBS_SEPARATOR, width + margin);
  CRect place;
  GetItemRect(index, &place);
  place.right = place.left + width;
  // The height of a combo box includes its opened list.
  place.bottom = place.top + 200;
  constexpr DWORD style = WS_CHILD | WS_VISIBLE | WS_TABSTOP | WS_VSCROLL | CBS_DROPDOWNLIST;
  if (!list.Create(style, place, this, command)) return false;
  list.SetFont(&m_font);
  return true;
}

int CFormatBar::LayOut(int width) { return CalcDynamicLayout(width, LM_COMMIT).cy; }

void CFormatBar::ShowFont() {
  // While a list is open, its selection belongs to the person who is choosing.
  if (!m_fonts.m_hWnd || m_fonts.GetDroppedState() || m_sizes.GetDroppedState()) return;
  const CComVariant font = m_editor.Ask(DECMD_GETFONTNAME);
  const CString name(font.vt == VT_BSTR ? platform::bstrText(font.bstrVal) : std::string());
  // A page may name several fonts: from "'Arial', sans-serif" only Arial is looked up. No name, or
  // one that isn't in the list, leaves nothing selected.
  const CString first = name.SpanExcluding(",").Trim("\"'");
  const int row = first.IsEmpty() ? -1 : m_fonts.FindStringExact(-1, first);
  if (row != m_fonts.GetCurSel()) m_fonts.SetCurSel(row);
  const CComVariant size = m_editor.Ask(DECMD_GETFONTSIZE);
  // Size 3 is row 2, "12"; OnSizeSelected adds the 1 again. An answer of another type clears the
  // selection.
  const int sizeRow = size.vt == VT_I4 ? static_cast<int>(size.lVal) - 1 : -1;
  if (sizeRow != m_sizes.GetCurSel()) m_sizes.SetCurSel(sizeRow);
}

void CFormatBar::OnFontSelected() {
  CString font;
  if (m_fonts.GetCurSel() < 0) return;
  m_fonts.GetLBText(m_fonts.GetCurSel(), font);
  m_editor.Run(DECMD_SETFONTNAME, CComVariant(font.GetString()));
  m_editor.SetFocus();
}

void CFormatBar::OnSizeSelected() {
  if (m_sizes.GetCurSel() < 0) return;
  m_editor.Run(DECMD_SETFONTSIZE, CComVariant(LONG{m_sizes.GetCurSel() + 1}));
  m_editor.SetFocus();
}
