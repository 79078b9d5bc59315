/*
 * Wraps the system's toolbar control, with the control itself as the record of the buttons. Styles
 * and states are read from it, packed into one number, changed and written back, which is also how
 * command updates reach a button. Layout tries out line breaks on the live control and measures
 * the result, keeping them only when the caller commits. Borders and gripper lie in the non-client
 * area, so layout sizes and OnNcCalcSize have to use the same insets.
 */
#include "platform/kernel/modules/resources.h"
#include "platform/windows/framework/app.h"
#include "platform/windows/framework/bars/bars.h"

IMPLEMENT_DYNAMIC(CToolBar, CControlBar)

BEGIN_MESSAGE_MAP(CToolBar, CControlBar)
ON_WM_NCCALCSIZE()
ON_WM_NCHITTEST()
ON_WM_NCPAINT()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

CToolBar::CToolBar() = default;

CToolBar::~CToolBar() {
  // The bar owns the bitmap that SetBitmap has accepted.
  if (m_hbmImageWell) ::DeleteObject(m_hbmImageWell);
}

// ---- Making -------------------------------------------------------------------------------------

BOOL CToolBar::Create(CWnd* parent, DWORD style, UINT id) {
  return CreateEx(parent, 0, style,
                  CRect(m_cxLeftBorder, m_cyTopBorder, m_cxRightBorder, m_cyBottomBorder), id);
}

BOOL CToolBar::CreateEx(CWnd* parent, DWORD controlStyle, DWORD style, CRect borders, UINT id) {
  // Borders and bar style are set before the window is made, because WM_NCCALCSIZE arrives during
  // creation and is answered from them.
  SetBorders(borders);
  m_dwStyle = style & CBRS_ALL;
  constexpr DWORD free = CCS_NOPARENTALIGN | CCS_NOMOVEY | CCS_NODIVIDER | CCS_NORESIZE;
  style = (style & ~CBRS_ALL) | WS_CHILD | free | controlStyle;
  return CWnd::Create(TOOLBARCLASSNAME, nullptr, style, CRect(0, 0, 0, 0), parent, id);
}

int CToolBar::OnCreate(LPCREATESTRUCT description) {
  if (CControlBar::OnCreate(description) == -1) return -1;
  // The control must know the size of the structure before it gets its first button. The sizes
  // follow because SetSizes merely stores them while there is no window.
  GetToolBarCtrl().SetButtonStructSize(sizeof(TBBUTTON));
  SetSizes(m_sizeButton, m_sizeImage);
  return 0;
}

CToolBarCtrl& CToolBar::GetToolBarCtrl() const {
  control_.m_hWnd = m_hWnd;
  return control_;
}

void CToolBar::SetSizes(SIZE button, SIZE image) {
  m_sizeButton = button;
  m_sizeImage = image;
  if (!m_hWnd) return;
  GetToolBarCtrl().SetBitmapSize(image);
  GetToolBarCtrl().SetButtonSize(button);
  Invalidate();
}

BOOL CToolBar::LoadToolBar(LPCSTR name) {
  const LPCSTR type = MAKEINTRESOURCE(241);
  const HINSTANCE module = AfxFindResourceHandle(name, type);
  const HRSRC found = ::FindResource(module, name, type);
  if (!found) return FALSE;
  const DWORD size = ::SizeofResource(module, found);
  const auto* const numbers =
      static_cast<const WORD*>(::LockResource(::LoadResource(module, found)));
  constexpr DWORD header = 4 * sizeof(WORD);  // version, width, height, count
  // The length is checked before the first word is read, and the count before the ids are. With a
  // count of 5 the resource needs at least 8 + 10 = 18 bytes.
  if (!numbers || size < header || numbers[0] != 1 || size < header + numbers[3] * sizeof(WORD))
    return FALSE;
  const std::vector<UINT> commands(numbers + 4, numbers + 4 + numbers[3]);
  if (!SetButtons(commands.data(), static_cast<int>(commands.size()))) return FALSE;
  const CSize image(numbers[1], numbers[2]);
  // The button leaves room for its frame around the image, so an image of 16 by 15 gives a button
  // of 23 by 22. This has to come before the bitmap, whose images are counted by this width.
  SetSizes(CSize(image.cx + 7, image.cy + 7), image);
  LoadBitmap(name);  // a bar of texts has none
  return TRUE;
}

BOOL CToolBar::LoadBitmap(LPCSTR name) {
  const HBITMAP bitmap = ::LoadBitmap(AfxFindResourceHandle(name, RT_BITMAP), name);
  return bitmap && SetBitmap(bitmap);
}

BOOL CToolBar::SetBitmap(HBITMAP bitmap) {
  BITMAP size{};
  ::GetObject(bitmap, sizeof size, &size);
  // A bitmap 160 wide holds ten images of 16. The lower limit of 1 avoids a division by zero when
  // no image size is set.
  const int count = size.bmWidth / std::max<int>(m_sizeImage.cx, 1);
  if (m_hbmImageWell) {
    // Replacing the old bitmap, instead of adding a second one, keeps the image numbers of the
    // buttons valid.
    const TBREPLACEBITMAP change{{}, m_hbmImageWell.number(), {}, bitmap.number(), count};
    if (!SendMessage(TB_REPLACEBITMAP, 0, reinterpret_cast<LPARAM>(&change))) return FALSE;
  } else {
    const TBADDBITMAP added{{}, bitmap.number()};
    if (SendMessage(TB_ADDBITMAP, static_cast<WPARAM>(count), reinterpret_cast<LPARAM>(&added)) < 0)
      return FALSE;
  }
  // The old bitmap is deleted only after the control has taken the new one. Giving the same bitmap
  // again is allowed and must not delete it. If a call fails above, the bar still holds the old
  // one.
  if (m_hbmImageWell && m_hbmImageWell != bitmap) ::DeleteObject(m_hbmImageWell);
  m_hbmImageWell = bitmap;
  return TRUE;
}

BOOL CToolBar::SetButtons(const UINT* commands, int count) {
  CToolBarCtrl& control = GetToolBarCtrl();
  while (control.GetButtonCount() > 0)
    if (!control.DeleteButton(0)) return FALSE;
  m_nCount = count;
  // Separators use no image, so the counter runs over the real buttons: for a button, a separator
  // and a button the images are 0 and 1.
  int image = 0;
  for (int i = 0; i < count; ++i) {
    TBBUTTON button{};
    button.fsState = TBSTATE_ENABLED;
    button.iString = -1;
    const UINT id = commands ? commands[i] : 0;
    if (id == ID_SEPARATOR) {
      button.fsStyle = TBSTYLE_SEP;
      // For a separator this field is its width in pixels and not an image number.
      button.iBitmap = 8;
    } else {
      button.idCommand = static_cast<int>(id);
      button.iBitmap = image++;
    }
    if (!control.AddButtons(1, &button)) return FALSE;
  }
  return TRUE;
}

// ---- Buttons ------------------------------------------------------------------------------------

namespace {
TBBUTTON buttonOf(const CToolBar& bar, int index) {
  // Zeroed first, so an index that the control refuses gives an empty button with command 0.
  TBBUTTON button{};
  bar.SendMessage(TB_GETBUTTON, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(&button));
  return button;
}
}  // namespace

int CToolBar::CommandToIndex(UINT id) const {
  return static_cast<int>(SendMessage(TB_COMMANDTOINDEX, id));
}
UINT CToolBar::GetItemID(int index) const {
  return static_cast<UINT>(buttonOf(*this, index).idCommand);
}
void CToolBar::GetItemRect(int index, LPRECT rect) const {
  if (!SendMessage(TB_GETITEMRECT, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(rect)))
    ::SetRectEmpty(rect);
}

UINT CToolBar::GetButtonStyle(int index) const {
  const TBBUTTON button = buttonOf(*this, index);
  // The style is in the low word and the state in the high word, with the enabled bit turned over.
  // An ordinary enabled button so has a high word of 0, and a disabled one has that bit set.
  // SetButtonInfo undoes this in the same way.
  return button.fsStyle | static_cast<UINT>(button.fsState ^ TBSTATE_ENABLED) << 16;
}

void CToolBar::SetButtonStyle(int index, UINT style) {
  UINT id = 0, before = 0;
  int image = 0;
  GetButtonInfo(index, id, before, image);
  if (before != style) SetButtonInfo(index, id, style, image);
}

void CToolBar::GetButtonInfo(int index, UINT& id, UINT& style, int& image) const {
  const TBBUTTON button = buttonOf(*this, index);
  id = static_cast<UINT>(button.idCommand);
  style = GetButtonStyle(index);
  image = button.iBitmap;
}

void CToolBar::SetButtonInfo(int index, UINT id, UINT style, int image) {
  TBBUTTON button = buttonOf(*this, index);
  const TBBUTTON before = button;
  button.idCommand = static_cast<int>(id);
  button.iBitmap = image;
  button.fsStyle = static_cast<BYTE>(LOWORD(style));
  button.fsState = static_cast<BYTE>(HIWORD(style)) ^ TBSTATE_ENABLED;
  // Command updates pass here often, and writing back equal values would make the control redraw
  // for nothing.
  if (std::tie(button.idCommand, button.iBitmap, button.fsStyle, button.fsState) ==
      std::tie(before.idCommand, before.iBitmap, before.fsStyle, before.fsState))
    return;
  // In place: the button keeps its text and whatever else was given to it.
  TBBUTTONINFO info{};
  info.cbSize = sizeof info;
  // TBIF_BYINDEX makes the message take a position; without it the number is a command id.
  info.dwMask = TBIF_BYINDEX | TBIF_COMMAND | TBIF_IMAGE | TBIF_STATE | TBIF_STYLE;
  info.idCommand = button.idCommand;
  info.iImage = button.iBitmap;
  info.fsState = button.fsState;
  info.fsStyle = button.fsStyle;
  if (button.fsStyle & TBSTYLE_SEP) info.dwMask |= TBIF_SIZE;  // its image is its width
  SendMessage(TB_SETBUTTONINFO, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(&info));
}

BOOL CToolBar::SetButtonText(int index, LPCSTR text) {
  CString copy(text);
  TBBUTTONINFO info{};
  info.cbSize = sizeof info;
  info.dwMask = TBIF_TEXT;
  info.pszText = copy.GetBuffer();
  // There is no TBIF_BYINDEX in this mask, so the button is named by its command id.
  return static_cast<BOOL>(
      SendMessage(TB_SETBUTTONINFO, GetItemID(index), reinterpret_cast<LPARAM>(&info)));
}

// ---- Layout -------------------------------------------------------------------------------------

// Breaks the row where the width ends, at a gap if there is one near; gives the
// size of all.
CSize CToolBar::Layout(int width, BOOL vertical, bool commit) {
  const int count = GetToolBarCtrl().GetButtonCount();
  struct Item {
    TBBUTTON button;
    int width;
  };
  std::vector<Item> items;
  for (int i = 0; i < count; ++i) {
    const TBBUTTON button = buttonOf(*this, i);
    CRect rect;
    GetItemRect(i, rect);
    // Hidden buttons count as 0 wide and are passed over below, both in breaking the rows and in
    // measuring them.
    const bool hidden = button.fsState & TBSTATE_HIDDEN;
    items.push_back({button, hidden                         ? 0
                             : button.fsStyle & TBSTYLE_SEP ? button.iBitmap
                                                            : rect.Width()});
  }
  std::vector<bool> wraps(items.size(), false);
  int x = 0;
  // Index 0 means that the present row has no gap yet.
  std::size_t gap = 0;
  for (std::size_t i = 0; i < items.size(); ++i) {
    if (items[i].width == 0) continue;
    if (vertical) {
      // A gap ends the row of the button before it and becomes the line below.
      if (i > 0 && (items[i].button.fsStyle & TBSTYLE_SEP)) wraps[i - 1] = false;
      wraps[i] = true;
      continue;
    }
    // With a width of 100, three buttons of 23, a gap of 8 and a button of 23 fill the row
    // exactly. The next button would reach 123, so the row breaks at the gap and the new one
    // starts with the 23 of the button already behind it. Because x must be above 0, a button
    // wider than the whole row still gets placed.
    if (x > 0 && x + items[i].width > width) {
      const std::size_t last = gap ? gap : i - 1;
      wraps[last] = true;
      x = 0;
      for (std::size_t j = last + 1; j < i; ++j) x += items[j].width;
      gap = 0;
    }
    x += items[i].width;
    if (items[i].button.fsStyle & TBSTYLE_SEP) gap = i;
  }
  const auto apply = [&](const auto& wrapped) {
    for (std::size_t i = 0; i < items.size(); ++i) {
      const BYTE state = static_cast<BYTE>((items[i].button.fsState & ~TBSTATE_WRAP) |
                                           (wrapped(i) ? TBSTATE_WRAP : 0));
      // Compared with what the control holds now, not with the copy in items, since an earlier run
      // may have changed it.
      if (state == buttonOf(*this, static_cast<int>(i)).fsState) continue;
      TBBUTTONINFO info{};
      info.cbSize = sizeof info;
      info.dwMask = TBIF_STATE | TBIF_BYINDEX;
      info.fsState = state;
      SendMessage(TB_SETBUTTONINFO, i, reinterpret_cast<LPARAM>(&info));
    }
  };
  // The breaks are set even for a mere question, because the rectangles read below come from the
  // control.
  apply([&](std::size_t i) { return bool(wraps[i]); });
  CSize size;
  for (int i = 0; i < count; ++i) {
    const Item& item = items[static_cast<std::size_t>(i)];
    if (item.width == 0) continue;
    CRect rect;
    GetItemRect(i, rect);
    // A gap at the end of a row doesn't make the bar wider, but a gap can make it higher.
    if (!(item.button.fsStyle & TBSTYLE_SEP)) size.cx = std::max(size.cx, rect.right);
    size.cy = std::max(size.cy, rect.bottom);
  }
  // Without a commit the breaks that were there at the start are put back from the saved states.
  if (!commit) apply([&](std::size_t i) { return (items[i].button.fsState & TBSTATE_WRAP) != 0; });
  // A bar without visible buttons keeps the height of one, so that it doesn't shrink to nothing.
  if (size.cy == 0) size.cy = m_sizeButton.cy;
  return size;
}

CSize CToolBar::CalcFixedLayout(BOOL stretch, BOOL horizontal) {
  return CalcDynamicLayout(-1, (stretch ? LM_STRETCH : 0) |
                                   (horizontal ? LM_HORZ | LM_HORZDOCK : LM_VERTDOCK) | LM_COMMIT);
}

CSize CToolBar::CalcDynamicLayout(int length, DWORD mode) {
  const bool vertical = (mode & LM_VERTDOCK) != 0;
  // Wide enough to mean no break, as for a bar docked at a horizontal side. Otherwise a length
  // that is given limits the width, except with LM_LENGTHY, and LM_MRUWIDTH overrides both with
  // m_nMRUWidth.
  int width = 32767;
  if (!vertical && !(mode & LM_HORZDOCK)) {
    if (length >= 0 && !(mode & LM_LENGTHY)) width = length;
    if (mode & LM_MRUWIDTH) width = static_cast<int>(m_nMRUWidth);
  }
  CSize size = Layout(width, vertical, mode & LM_COMMIT);
  CRect borders(0, 0, 0, 0);
  CalcInsideRect(borders, !vertical);
  // Right and bottom are negative insets, so subtracting them adds the borders: 100 with a left of
  // 7 and a right of -2 becomes 109.
  size.cx += borders.left - borders.right;
  size.cy += borders.top - borders.bottom;
  if (mode & LM_STRETCH) (vertical ? size.cy : size.cx) = 32767;
  return size;
}

void CToolBar::OnBarStyleChange(DWORD, DWORD) { Invalidate(); }

// The borders and the gripper lie around the control's own area.
void CToolBar::OnNcCalcSize(BOOL, NCCALCSIZE_PARAMS* area) {
  // An empty rectangle gives bare insets, which are added to the proposed window rectangle. They
  // match those that CalcDynamicLayout adds, so the buttons get the area they were laid out for.
  CRect inside(0, 0, 0, 0);
  CalcInsideRect(inside, (m_dwStyle & CBRS_ORIENT_VERT) == 0);
  RECT& rect = area->rgrc[0];
  rect.left += inside.left;
  rect.top += inside.top;
  rect.right += inside.right;
  rect.bottom += inside.bottom;
}

// The borders and the gripper answer as client area too, so the mouse is reported there as it is
// over the buttons.
LRESULT CToolBar::OnNcHitTest(CPoint) { return HTCLIENT; }
void CToolBar::OnNcPaint() { EraseNonClient(); }

// A press on a separator, or beside the buttons, may start a drag; one on a real button may not,
// even if that button is disabled.
BOOL CToolBar::IsDragArea(CPoint client) const {
  for (int i = 0; i < GetToolBarCtrl().GetButtonCount(); ++i) {
    CRect rect;
    GetItemRect(i, rect);
    if (rect.PtInRect(client) && !(buttonOf(*this, i).fsStyle & TBSTYLE_SEP)) return FALSE;
  }
  return TRUE;
}

INT_PTR CToolBar::OnToolHitTest(CPoint point, TOOLINFO* info) const {
  for (int i = 0; i < GetToolBarCtrl().GetButtonCount(); ++i) {
    CRect rect;
    GetItemRect(i, rect);
    const TBBUTTON button = buttonOf(*this, i);
    if (!rect.PtInRect(point) || (button.fsStyle & TBSTYLE_SEP)) continue;
    if (info) {
      info->hwnd = m_hWnd;
      info->rect = rect;
      info->uId = static_cast<UINT_PTR>(button.idCommand);
      // The tooltip asks for its text when it is about to show, so none has to be stored here.
      info->lpszText = LPSTR_TEXTCALLBACK;
    }
    return button.idCommand;
  }
  return CWnd::OnToolHitTest(point, info);
}

// ---- Commands -----------------------------------------------------------------------------------

namespace {

// One button as an item whose look follows the program's state.
class ToolItem : public CCmdUI {
 public:
  void Enable(BOOL on) override {
    m_bEnableChanged = TRUE;
    change([on](UINT style) {
      style &= ~TBBS_DISABLED;
      // What can't be used can't stay pressed.
      return on ? style : (style | TBBS_DISABLED) & ~TBBS_PRESSED;
    });
  }
  void SetCheck(int check) override {
    // Both check bits are cleared first, so a button is never checked and undecided at once. 0
    // leaves it unchecked, 1 checks it, and another value makes it undecided. TBBS_CHECKBOX makes
    // it a button that can stay down.
    change([check](UINT style) {
      style &= ~(TBBS_CHECKED | TBBS_INDETERMINATE);
      style |= TBBS_CHECKBOX;
      return check == 0 ? style : style | (check == 1 ? TBBS_CHECKED : TBBS_INDETERMINATE);
    });
  }
  // A command's text is meant for menus and doesn't replace what stands on the button.
  void SetText(LPCSTR) override {}

 private:
  template <class Change>
  void change(Change how) {
    auto& bar = *static_cast<CToolBar*>(m_pOther);
    const int index = static_cast<int>(m_nIndex);
    // SetButtonStyle does nothing if the style comes out the same, so repeated updates don't make
    // the bar flicker.
    bar.SetButtonStyle(index, how(bar.GetButtonStyle(index)));
  }
};

}  // namespace

void CToolBar::OnUpdateCmdUI(CFrameWnd* target, BOOL disableIfNoHandler) {
  ToolItem item;
  item.m_pOther = this;
  item.m_nIndexMax = static_cast<UINT>(GetToolBarCtrl().GetButtonCount());
  for (item.m_nIndex = 0; item.m_nIndex < item.m_nIndexMax; ++item.m_nIndex) {
    const TBBUTTON button = buttonOf(*this, static_cast<int>(item.m_nIndex));
    item.m_nID = static_cast<UINT>(button.idCommand);
    // Separators have no command, and a hidden button is left out until it shows again.
    if ((button.fsStyle & TBSTYLE_SEP) || (button.fsState & TBSTATE_HIDDEN)) continue;
    // The bar itself may know better than its frame.
    if (!CWnd::OnCmdMsg(item.m_nID, CN_UPDATE_COMMAND_UI, &item, nullptr))
      item.DoUpdate(target, disableIfNoHandler);
  }
  // Covers child controls placed in the bar, which aren't among its buttons.
  UpdateDialogControls(target, disableIfNoHandler);
}
