// The buttons of a tool bar and its messages.
#include "platform/windows/controls/bars/tool_bar.h"

#include <algorithm>
#include <cstring>

#include "platform/kernel/modules/resources.h"
#include "platform/windows/controls/bars/tool_bar_control.h"
#include "platform/windows/manager/dialogs/dialogs.h"
#include "platform/windows/painting/icons.h"

namespace platform {

// Keeps a tool bar's buttons, texts and pictures and answers the messages that change or query
// them. Window messages enter at handle, which passes the tool bar's own to buttonMessage; what
// that doesn't know goes on to barMessage and at last to DefWindowProc. Changes that can move
// buttons mark the layout as waiting and ask for a repaint, and queries about places call layOut
// first. Notices to the receiver may destroy the window or change the buttons, so code that goes
// on after one checks alive() or looks the button up again.
Toolbar::~Toolbar() {
  // Only the list that addBitmap made is destroyed; lists handed over with TB_SETIMAGELIST and its
  // kin are not touched here.
  if (ownImages_) ImageList_Destroy(ownImages_);
}

// Gives null for an index out of range, so callers can pass on a program's number or the -1 of
// indexOf unchecked. The pointer goes stale once buttons_ grows or shrinks.
Toolbar::Button* Toolbar::at(int index) {
  return index >= 0 && index < count() ? &buttons_[static_cast<std::size_t>(index)] : nullptr;
}

// If several buttons share a command, the first one answers.
int Toolbar::indexOf(int command) const {
  for (int i = 0; i < count(); ++i)
    if (buttons_[static_cast<std::size_t>(i)].data.idCommand == command) return i;
  return -1;
}

// A button names its text by number or brings it along.
std::string Toolbar::textFor(INT_PTR string) const {
  // This test has to come first: as a pointer, -1 is no small number and would be read as the
  // address of a text.
  if (string == -1) return {};
  if (!IS_INTRESOURCE(reinterpret_cast<const void*>(string)))
    return textFrom(reinterpret_cast<LPCSTR>(string));
  // Values below 0x10000 count as numbers into strings_. With three strings, 2 gives the last one
  // and 3 gives an empty text.
  return static_cast<std::size_t>(string) < strings_.size()
             ? strings_[static_cast<std::size_t>(string)]
             : std::string();
}

// What a program may insert again: a text that has no number comes along.
TBBUTTON Toolbar::dataOf(const Button& button) const {
  // The copy may point into button.text, so its iString holds only while the button stays in place
  // and keeps its text.
  TBBUTTON data = button.data;
  const bool numbered = IS_INTRESOURCE(reinterpret_cast<const void*>(data.iString));
  // After an insertion with a pointer, data.iString still holds the program's address, which may
  // be gone by now, so it is replaced by the button's own copy. A number stays only while its
  // string still equals the text: if string 2 is "Open" and setInfo made the text "Close", the
  // pointer to "Close" goes out instead.
  if (!numbered || textFor(data.iString) != button.text)
    data.iString = button.text.empty() ? -1 : reinterpret_cast<INT_PTR>(button.text.c_str());
  return data;
}

// An index out of range is clamped and not refused: -1 inserts at the front, a number beyond the
// end appends.
bool Toolbar::insert(int index, const TBBUTTON& data) {
  Button button;
  button.data = data;
  // The text is looked up once, here. Strings must be added before the buttons that name them by
  // number, or the text stays empty.
  button.text = textFor(data.iString);
  buttons_.insert(buttons_.begin() + std::clamp(index, 0, count()), std::move(button));
  askedHolds_ = false;
  // Both are indexes, which the insertion may have shifted, so they are dropped.
  hot_ = pressed_ = -1;
  layoutWaits_ = true;
  invalidate(nullptr, true);
  return true;
}

bool Toolbar::remove(int index) {
  const Button* const button = at(index);
  if (!button) return false;
  NMTOOLBAR told{};
  told.iItem = button->data.idCommand;
  told.tbButton = dataOf(*button);
  // The notice goes out before the erasure because its tbButton may point to the button's text.
  notify(TBN_DELETINGBUTTON, told);
  // The receiver may have destroyed the window or deleted buttons itself. The old pointer may be
  // stale, so the index is tested again.
  if (!alive() || !at(index)) return true;
  buttons_.erase(buttons_.begin() + index);
  hot_ = pressed_ = -1;
  layoutWaits_ = true;
  invalidate(nullptr, true);
  return true;
}

// The target counts in the finished row: moving 0 to 2 in A B C D erases A, leaves B C D, and
// inserts at 2 to give B C A D.
bool Toolbar::move(int from, int to) {
  if (!at(from) || !at(to)) return false;
  Button moved = *at(from);
  buttons_.erase(buttons_.begin() + from);
  buttons_.insert(buttons_.begin() + to, std::move(moved));
  layoutWaits_ = true;
  invalidate(nullptr, true);
  return true;
}

// Compares the letter after the first & of each text, without regard to case, so "E&xit" answers
// to x and X. The first match wins; without one, command stays as it was.
bool Toolbar::findMnemonic(char letter, UINT& command) const {
  for (const Button& button : buttons_) {
    const std::size_t mark = button.text.find('&');
    if (mark == std::string::npos || mark + 1 >= button.text.size()) continue;
    if (lowerCase(button.text[mark + 1]) != lowerCase(letter)) continue;
    command = static_cast<UINT>(button.data.idCommand);
    return true;
  }
  return false;
}

// Each row gets the same number of buttons.
void Toolbar::setRows(int rows) {
  // Rounds up, so there may be fewer rows than asked for: 5 buttons in 4 rows give (5 + 3) / 4 = 2
  // per row and rows of 2, 2 and 1. The number of rows must be at least 1, which TB_SETROWS sees
  // to.
  const int perRow = std::max(1, (count() + rows - 1) / rows);
  for (int i = 0; i < count(); ++i) {
    BYTE& state = buttons_[static_cast<std::size_t>(i)].data.fsState;
    // The last button gets no wrap, as no row follows it.
    const bool ends = (i + 1) % perRow == 0 && i + 1 < count();
    state = static_cast<BYTE>(ends ? state | TBSTATE_WRAP : state & ~TBSTATE_WRAP);
  }
  resize();
}

void Toolbar::createTips() {
  tips_ = CreateWindowEx(0, TOOLTIPS_CLASS, nullptr, WS_POPUP, 0, 0, 0, 0, window_, nullptr,
                         nullptr, nullptr);
  // Marks the tip window as the bar's own, so that WM_DESTROY takes it down.
  ownsTips_ = true;
  NMTOOLTIPSCREATED told{};
  told.hwndToolTips = tips_;
  notify(NM_TOOLTIPSCREATED, told);
}

// Asks the receiver for the text with TBN_GETINFOTIP, giving the tip's id as the item. If the
// buffer stays empty, the request is left untouched, and the receiver can still answer the
// TTN_NEEDTEXT that handle forwards.
void Toolbar::askTip(NMTTDISPINFO& ask) const {
  NMTBGETINFOTIP tip{};
  char buffer[256]{};
  tip.pszText = buffer;
  tip.cchTextMax = sizeof buffer;
  tip.iItem = static_cast<int>(ask.hdr.idFrom);
  notify(TBN_GETINFOTIP, tip);
  if (alive() && buffer[0]) copyText(buffer, ask.szText, sizeof ask.szText);
}

// Texts one after another with an empty one at the end, or a string of a module whose first
// letter separates them.
int Toolbar::addStrings(HINSTANCE module, LPARAM text) {
  const int first = static_cast<int>(strings_.size());
  if (module || IS_INTRESOURCE(reinterpret_cast<const void*>(text))) {
    char buffer[1024]{};
    // On failure nothing has been added. A longer resource is cut to the 1023 characters that fit
    // beside the closing zero.
    if (!LoadString(module, static_cast<UINT>(text), buffer, sizeof buffer)) return -1;
    const std::string all = buffer;
    // Starts at 1 to skip the separator itself. "/New/Open/" gives "New" from 1 to 4 and "Open"
    // from 5 to 9, then stops at 10. Without the last slash, find fails and min puts the end at
    // the size.
    for (std::size_t from = 1; from < all.size();) {
      const std::size_t to = std::min(all.find(all[0], from), all.size());
      strings_.push_back(all.substr(from, to - from));
      from = to + 1;
    }
  } else {
    for (const char* each = reinterpret_cast<const char*>(text); *each;
         each += std::strlen(each) + 1)
      strings_.emplace_back(each);
  }
  return first;
}

// With a module, nID names a resource in it; without one, nID is itself a bitmap handle. Returns
// the number of the first new picture, or -1.
int Toolbar::addBitmap(int images, const TBADDBITMAP& source) {
  const HBITMAP bitmap =
      source.hInst ? LoadBitmap(source.hInst, MAKEINTRESOURCE(static_cast<int>(source.nID)))
                   : HBITMAP(source.nID);
  if (!bitmap) return -1;
  // The list takes the picture size that holds at the first bitmap, so TB_SETBITMAPSIZE has to
  // come earlier. The count only reserves room; the image list works out the pictures from the
  // bitmap's width.
  if (!ownImages_)
    ownImages_ = ImageList_Create(bitmap_.cx, bitmap_.cy, ILC_COLOR32 | ILC_MASK, images, 4);
  // The light grey of old bitmaps is the bar's ground.
  const int first = ImageList_AddMasked(ownImages_, bitmap, RGB(192, 192, 192));
  // The image list keeps its own copy, so the bitmap loaded here can go. One passed in as a handle
  // stays the caller's.
  if (source.hInst) DeleteObject(bitmap);
  invalidate(nullptr, true);
  return first;
}

// The button must be an element of buttons_, since its index is worked out from its address.
// Unchecking leaves the rest of the group alone.
void Toolbar::setChecked(Button& button, bool checked) {
  if (checked && button.is(TBSTYLE_CHECKGROUP)) {
    // The group reaches to the next separator or other kind of button on each side.
    const int own = static_cast<int>(&button - buttons_.data());
    // Walks left, then right. With two group buttons, a separator and a third group button,
    // checking the second clears the first but not the third.
    for (const int direction : {-1, 1})
      for (int i = own + direction; i >= 0 && i < count(); i += direction) {
        Button& other = buttons_[static_cast<std::size_t>(i)];
        if (!other.is(TBSTYLE_CHECKGROUP) || other.isSeparator()) break;
        other.data.fsState &= static_cast<BYTE>(~TBSTATE_CHECKED);
      }
  }
  if (checked)
    button.data.fsState |= TBSTATE_CHECKED;
  else
    button.data.fsState &= static_cast<BYTE>(~TBSTATE_CHECKED);
  invalidate(nullptr, true);
}

bool Toolbar::setState(int command, BYTE state, bool on) {
  Button* const button = byCommand(command);
  if (!button) return false;
  // Already as wanted counts as success and saves a repaint; only an unknown command gives false.
  if (button->in(state) == on) return true;
  // Checking goes through setChecked, because the rest of a group may have to be unchecked.
  if (state == TBSTATE_CHECKED) {
    setChecked(*button, on);
    return true;
  }
  button->data.fsState =
      static_cast<BYTE>(on ? button->data.fsState | state : button->data.fsState & ~state);
  if (state == TBSTATE_HIDDEN) layoutWaits_ = true;
  // Hiding or showing moves other buttons, so the whole bar is redrawn; other states touch only
  // the button's own area.
  invalidate(state == TBSTATE_HIDDEN ? nullptr : &button->area, true);
  return true;
}

LRESULT Toolbar::getInfo(int which, TBBUTTONINFO& info) {
  // Without TBIF_BYINDEX, the number is a command. The answer is the index in both cases, or -1.
  const int index = info.dwMask & TBIF_BYINDEX ? which : indexOf(which);
  const Button* const button = at(index);
  if (!button) return -1;
  if (info.dwMask & TBIF_COMMAND) info.idCommand = button->data.idCommand;
  if (info.dwMask & TBIF_IMAGE) info.iImage = button->data.iBitmap;
  if (info.dwMask & TBIF_STATE) info.fsState = button->data.fsState;
  if (info.dwMask & TBIF_STYLE) info.fsStyle = button->data.fsStyle;
  if (info.dwMask & TBIF_LPARAM) info.lParam = button->data.dwData;
  if (info.dwMask & TBIF_TEXT) copyText(button->text, info.pszText, info.cchText);
  if (info.dwMask & TBIF_SIZE) {
    // A waiting layout would leave an old area, so it is brought up to date before the width is
    // read.
    layOut();
    info.cx = static_cast<WORD>(widthOf(button->area));
  }
  return index;
}

bool Toolbar::setInfo(int which, const TBBUTTONINFO& info) {
  Button* const button = at(info.dwMask & TBIF_BYINDEX ? which : indexOf(which));
  if (!button) return false;
  // Kept to find out below whether the change can move anything.
  const TBBUTTON before = button->data;
  if (info.dwMask & TBIF_COMMAND) button->data.idCommand = info.idCommand;
  if (info.dwMask & TBIF_IMAGE) button->data.iBitmap = info.iImage;
  if (info.dwMask & TBIF_STATE) button->data.fsState = info.fsState;
  if (info.dwMask & TBIF_STYLE) button->data.fsStyle = info.fsStyle;
  if (info.dwMask & TBIF_LPARAM) button->data.dwData = info.lParam;
  if (info.dwMask & TBIF_TEXT) {
    button->text = textFrom(info.pszText);
    // A new text may need another size, so the one from TB_SETBUTTONSIZE no longer holds.
    askedHolds_ = false;
  }
  if (info.dwMask & TBIF_SIZE) button->width = info.cx;
  // Tips stay while a button only looks different.
  const TBBUTTON& now = button->data;
  // The exclusive or leaves the bits that changed. From 0x04 to 0x0C leaves 0x08, TBSTATE_HIDDEN,
  // and asks for a new layout; from 0x04 to 0x05 leaves only TBSTATE_CHECKED and does not.
  if ((info.dwMask & (TBIF_TEXT | TBIF_SIZE)) || before.idCommand != now.idCommand ||
      before.iBitmap != now.iBitmap || before.fsStyle != now.fsStyle ||
      ((before.fsState ^ now.fsState) & (TBSTATE_HIDDEN | TBSTATE_WRAP)))
    layoutWaits_ = true;
  invalidate(nullptr, true);
  return true;
}

// ---- Messages ---------------------------------------------------------------------------------

LRESULT Toolbar::buttonMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  const int number = static_cast<int>(wParam);
  // Each row pairs the message that sets a state with the one that reads it, so one loop serves
  // them all. TB_HIDEBUTTON, for example, ends up in setState with TBSTATE_HIDDEN.
  static constexpr struct {
    UINT set, get;
    BYTE state;
  } states[] = {{TB_ENABLEBUTTON, TB_ISBUTTONENABLED, TBSTATE_ENABLED},
                {TB_CHECKBUTTON, TB_ISBUTTONCHECKED, TBSTATE_CHECKED},
                {TB_PRESSBUTTON, TB_ISBUTTONPRESSED, TBSTATE_PRESSED},
                {TB_HIDEBUTTON, TB_ISBUTTONHIDDEN, TBSTATE_HIDDEN},
                {TB_INDETERMINATE, TB_ISBUTTONINDETERMINATE, TBSTATE_INDETERMINATE},
                {TB_MARKBUTTON, TB_ISBUTTONHIGHLIGHTED, TBSTATE_MARKED}};
  for (const auto& each : states) {
    if (message == each.set)
      return setState(number, each.state, LOWORD(static_cast<DWORD>(lParam)) != 0);
    // -1 for an unknown command keeps it apart from 0, the state being off.
    if (message == each.get) return byCommand(number) ? byCommand(number)->in(each.state) : -1;
  }
  // Makes sense only where wParam is a command; messages that carry an index use at(number)
  // instead.
  Button* const named = byCommand(number);
  switch (message) {
    case TB_SETSTATE: {
      if (!named) return FALSE;
      const BYTE before = named->data.fsState;
      named->data.fsState = static_cast<BYTE>(lParam);
      if ((before ^ named->data.fsState) & (TBSTATE_HIDDEN | TBSTATE_WRAP)) layoutWaits_ = true;
      if (before != named->data.fsState) invalidate(nullptr, true);
      return TRUE;
    }
    case TB_GETSTATE:
      return named ? named->data.fsState : -1;
    case TB_ADDBUTTONS:
      // lParam points to wParam structures in a row. Each goes to the current end, which keeps
      // their order.
      for (std::size_t i = 0; i < wParam; ++i)
        insert(count(), reinterpret_cast<const TBBUTTON*>(lParam)[i]);
      return TRUE;
    case TB_INSERTBUTTON:
      return insert(number, *reinterpret_cast<const TBBUTTON*>(lParam));
    case TB_DELETEBUTTON:
      return remove(number);
    case TB_GETBUTTON:
      if (!at(number)) return FALSE;
      *reinterpret_cast<TBBUTTON*>(lParam) = dataOf(*at(number));
      return TRUE;
    case TB_BUTTONCOUNT:
      return count();
    case TB_COMMANDTOINDEX:
      return indexOf(number);
    case TB_MOVEBUTTON:
      return move(number, static_cast<int>(lParam));
    case TB_SETCMDID:
      if (!at(number)) return FALSE;
      at(number)->data.idCommand = static_cast<int>(lParam);
      tipsWait_ = true;
      return TRUE;
    case TB_CHANGEBITMAP:
      if (!named) return FALSE;
      // Only the low word is taken as the picture's number.
      named->data.iBitmap = LOWORD(static_cast<DWORD>(lParam));
      invalidate(&named->area, true);
      return TRUE;
    case TB_GETBITMAP:
      return named ? named->data.iBitmap : 0;
    case TB_GETBUTTONTEXT:
      if (!named) return -1;
      // A null lParam asks just for the length. Otherwise the buffer needs room for the length
      // plus the closing zero, as no size comes with this message.
      if (lParam)
        std::copy_n(named->text.c_str(), named->text.size() + 1, reinterpret_cast<char*>(lParam));
      return static_cast<LRESULT>(named->text.size());
    case TB_GETBUTTONINFO:
      return getInfo(number, *reinterpret_cast<TBBUTTONINFO*>(lParam));
    case TB_SETBUTTONINFO:
      return setInfo(number, *reinterpret_cast<const TBBUTTONINFO*>(lParam));
    case TB_GETITEMRECT:
    case TB_GETRECT: {
      layOut();
      // TB_GETRECT names the button by command, TB_GETITEMRECT by index.
      const Button* const button = message == TB_GETRECT ? named : at(number);
      if (!button || button->in(TBSTATE_HIDDEN)) return FALSE;
      *reinterpret_cast<RECT*>(lParam) = button->area;
      return TRUE;
    }
    case TB_HITTEST:
      return hit(*reinterpret_cast<const POINT*>(lParam));
    case TB_GETHOTITEM:
      return hot_;
    case TB_SETHOTITEM: {
      const int before = hot_;
      // An index out of range, such as -1, leaves no button hot.
      setHot(at(number) ? number : -1, HICF_OTHER);
      return before;
    }
    case TB_MAPACCELERATOR:
      return findMnemonic(static_cast<char>(wParam), *reinterpret_cast<UINT*>(lParam));
    default:
      return barMessage(message, wParam, lParam);
  }
}

LRESULT Toolbar::barMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  // Its argument is worked out before the body runs, so an exchange passed in has already stored
  // the new value, and the old one is returned as the message's answer.
  const auto changed = [&](LRESULT answer) {
    layoutWaits_ = true;
    invalidate(nullptr, true);
    return answer;
  };
  // Low word first, high word second. Both come out as 0 to 65535, never negative.
  const SIZE pair{LOWORD(static_cast<DWORD>(lParam)), HIWORD(static_cast<DWORD>(lParam))};
  switch (message) {
    case TB_ADDBITMAP:
      return addBitmap(static_cast<int>(wParam), *reinterpret_cast<const TBADDBITMAP*>(lParam));
    case TB_REPLACEBITMAP: {
      const auto& change = *reinterpret_cast<const TBREPLACEBITMAP*>(lParam);
      // Empties the list but keeps it, so the new pictures count from 0 again.
      if (ownImages_) ImageList_RemoveAll(ownImages_);
      return addBitmap(change.nButtons, {change.hInstNew, change.nIDNew}) >= 0;
    }
    case TB_ADDSTRING:
      return addStrings(HINSTANCE(wParam), lParam);
    case TB_BUTTONSTRUCTSIZE:
      return 0;
    case TB_SETBUTTONSIZE:
      asked_ = pair;
      // A zero in either direction gives up the asked size.
      askedHolds_ = pair.cx > 0 && pair.cy > 0;
      return changed(TRUE);
    case TB_GETBUTTONSIZE: {
      const SIZE size = usualSize();
      return MAKELPARAM(size.cx, size.cy);
    }
    case TB_SETBITMAPSIZE:
      bitmap_ = {std::max(1, pair.cx), std::max(1, pair.cy)};
      return changed(TRUE);
    case TB_SETBUTTONWIDTH:
      // Here the pair is no size: the low word is the least width and the high word the most.
      leastWidth_ = pair.cx;
      mostWidth_ = pair.cy;
      return changed(TRUE);
    case TB_AUTOSIZE:
      resize();
      return 0;
    case TB_GETMAXSIZE: {
      layOut();
      auto& size = *reinterpret_cast<SIZE*>(lParam);
      size = {0, height_ - top()};
      for (const Button& button : buttons_) size.cx = std::max(size.cx, button.area.right);
      return TRUE;
    }
    case TB_GETTOOLTIPS:
      return tips_.number();
    case TB_SETTOOLTIPS:
      tips_ = HWND(wParam);
      // These tips belong to the program, so WM_DESTROY must leave them alone.
      ownsTips_ = false;
      tipsWait_ = true;
      return 0;
    case TB_SETPARENT: {
      // Read before the change, as the answer is the receiver that held until now.
      const HWND before = receiver();
      receiver_ = HWND(wParam);
      return before.number();
    }
    case TB_SETROWS:
      setRows(std::max<int>(1, LOWORD(static_cast<DWORD>(wParam))));
      if (lParam) *reinterpret_cast<RECT*>(lParam) = {0, 0, clientArea().right, height_};
      return 0;
    case TB_GETROWS:
      layOut();
      return rows_;
    case TB_GETBITMAPFLAGS:
      return 0;
    case TB_SETINDENT:
      indent_ = static_cast<int>(wParam);
      return changed(TRUE);
    case TB_SETIMAGELIST:
      // The picture size follows the new list; taking the list away with null keeps the last size.
      if (lParam) bitmap_ = imageSize(HIMAGELIST(lParam));
      askedHolds_ = false;
      return changed(std::exchange(images_, HIMAGELIST(lParam)).number());
    case TB_SETHOTIMAGELIST:
      return changed(std::exchange(hotImages_, HIMAGELIST(lParam)).number());
    case TB_SETDISABLEDIMAGELIST:
      return changed(std::exchange(disabledImages_, HIMAGELIST(lParam)).number());
    case TB_GETIMAGELIST:
      // The program's list goes before the one built from bitmaps.
      return (images_ ? images_ : ownImages_).number();
    case TB_GETHOTIMAGELIST:
      return hotImages_.number();
    case TB_GETDISABLEDIMAGELIST:
      return disabledImages_.number();
    case TB_SETSTYLE:
      // Confines the change to the low word, where the control's styles are; window styles such as
      // WS_VISIBLE sit in the high word.
      changeStyle(0xFFFF, static_cast<DWORD>(lParam) & 0xFFFF);
      return changed(0);
    case TB_GETSTYLE:
      return style();
    case TB_SETMAXTEXTROWS:
      textRows_ = static_cast<int>(wParam);
      return changed(TRUE);
    case TB_GETTEXTROWS:
      return textRows_;
    case TB_SETDRAWTEXTFLAGS:
      return changed(std::exchange(
          textFormat_, (textFormat_ & ~static_cast<UINT>(wParam)) | static_cast<UINT>(lParam)));
    case TB_SETANCHORHIGHLIGHT:
      return std::exchange(anchored_, wParam != 0);
    case TB_GETANCHORHIGHLIGHT:
      return anchored_;
    case TB_SETEXTENDEDSTYLE: {
      // A zero mask means all bits: mask 0 with value 0x8 replaces everything by 0x8, while mask
      // 0x1 with value 0 clears only the lowest bit.
      const auto mask = wParam ? static_cast<DWORD>(wParam) : ~0u;
      return changed(
          std::exchange(extended_, (extended_ & ~mask) | (static_cast<DWORD>(lParam) & mask)));
    }
    case TB_GETEXTENDEDSTYLE:
      return extended_;
    case TB_GETPADDING:
      return MAKELPARAM(padding_.cx, padding_.cy);
    case TB_SETPADDING: {
      const LRESULT before = MAKELPARAM(padding_.cx, padding_.cy);
      padding_ = pair;
      return changed(before);
    }
    default:
      return DefWindowProc(window_, message, wParam, lParam);
  }
}

LRESULT Toolbar::handle(UINT message, WPARAM wParam, LPARAM lParam) {
  if (message > WM_USER && message <= TB_SETPADDING) return buttonMessage(message, wParam, lParam);
  const POINT point = pointOf(lParam);
  // The mouse message is relayed first and then handled below as usual.
  if (message >= WM_MOUSEFIRST && message <= WM_MOUSELAST) relay(message, wParam, lParam);
  switch (message) {
    case WM_CREATE:
      if (has(TBSTYLE_TOOLTIPS)) createTips();
      return 0;
    case WM_DESTROY:
      // The tips are owned by this window and may already have gone with it, hence the IsWindow
      // test.
      if (ownsTips_ && IsWindow(tips_)) DestroyWindow(tips_);
      return 0;
    case WM_ERASEBKGND:
      erase(HDC(wParam));
      return 1;
    case WM_SIZE:
      // A bar that keeps its own size needs a new layout only if its rows break at the width.
      if (!(style() & CCS_NORESIZE))
        resize();
      else if (has(TBSTYLE_WRAPABLE))
        layoutWaits_ = true;
      invalidate(nullptr, true);
      return 0;
    case WM_SETFONT:
      font_ = HFONT(wParam);
      layoutWaits_ = true;
      invalidate(nullptr, true);
      return 0;
    case WM_STYLECHANGED:
      // Tips that exist already are kept, so a second style change makes no second window.
      if (has(TBSTYLE_TOOLTIPS) && !tips_) createTips();
      layoutWaits_ = true;
      invalidate(nullptr, true);
      return 0;
    case WM_ENABLE:
      invalidate(nullptr, true);
      return 0;
    case WM_GETDLGCODE:
      // Keeps a dialog from taking the arrow keys and characters for itself.
      return DLGC_WANTARROWS | DLGC_WANTCHARS;
    case WM_LBUTTONDOWN:
    // The second click of a quick pair arrives as a double click and has to press the button too.
    case WM_LBUTTONDBLCLK:
      press(point);
      return 0;
    case WM_MOUSEMOVE:
      follow(point);
      return 0;
    case WM_MOUSELEAVE:
      // With the anchor set, the last hot button stays hot when the mouse leaves.
      if (!anchored_) setHot(-1, HICF_MOUSE);
      return 0;
    case WM_LBUTTONUP:
      release(point);
      return 0;
    case WM_RBUTTONUP:
      // A nonzero answer means that the receiver dealt with the click. Otherwise the usual
      // handling goes on, unless the window is gone.
      if (notifyMouse(NM_RCLICK, at(hit(point)), point) || !alive()) return 0;
      break;
    case WM_CAPTURECHANGED:
      // Losing the capture to another window cancels the press, so no button stays down.
      if (pressed_ >= 0 && HWND(lParam) != window_) {
        pressed_ = -1;
        inside_ = false;
        invalidate(nullptr, true);
      }
      return 0;
    case WM_KEYDOWN:
      if (pressKey(static_cast<int>(wParam))) return 0;
      break;
    case WM_KILLFOCUS:
      setHot(-1, HICF_OTHER);
      return 0;
    case WM_COMMAND:
      // Of controls that stand in the bar, and of keys pressed in them.
      return SendMessage(receiver(), message, wParam, lParam);
    case WM_NOTIFY: {
      auto& notice = *reinterpret_cast<NMHDR*>(lParam);
      // Only requests from the bar's own tip window are filled in here, not those of other
      // controls in the bar.
      if (notice.code == TTN_NEEDTEXT && notice.hwndFrom == tips_)
        askTip(reinterpret_cast<NMTTDISPINFO&>(notice));
      // askTip sends a notice that may end the window, so this is checked before the message is
      // passed on.
      return alive() ? SendMessage(receiver(), message, wParam, lParam) : 0;
    }
    case WM_SYSCOLORCHANGE:
      invalidate(nullptr, true);
      return 0;
    default:
      break;
  }
  return answerUsual(message, wParam, lParam);
}

// Has to run before a window of this class can be created.
void registerToolbar() { registerControl<Toolbar>(TOOLBARCLASSNAME); }

}  // namespace platform
