// The messages of a combo box; many go on to its list or its field.
#include "platform/kernel/characters.h"
#include "platform/windows/controls/combo/combo_control.h"
#include "platform/windows/controls/edit/edit.h"
#include "platform/windows/controls/lists/list_box_control.h"
#include "platform/windows/manager/control_procedure.h"
#include "platform/windows/manager/dialogs/dialogs.h"
#include "platform/windows/manager/input/input.h"

namespace platform {

namespace {

// Messages that mean the same for the list.
struct MessagePair {
  UINT combo;
  UINT list;
};
constexpr MessagePair listMessages[] = {{CB_ADDSTRING, LB_ADDSTRING},
                                        {CB_INSERTSTRING, LB_INSERTSTRING},
                                        {CB_GETCOUNT, LB_GETCOUNT},
                                        {CB_GETCURSEL, LB_GETCURSEL},
                                        {CB_GETLBTEXT, LB_GETTEXT},
                                        {CB_GETLBTEXTLEN, LB_GETTEXTLEN},
                                        {CB_FINDSTRING, LB_FINDSTRING},
                                        {CB_FINDSTRINGEXACT, LB_FINDSTRINGEXACT},
                                        {CB_GETITEMDATA, LB_GETITEMDATA},
                                        {CB_SETITEMDATA, LB_SETITEMDATA},
                                        {CB_GETTOPINDEX, LB_GETTOPINDEX},
                                        {CB_SETTOPINDEX, LB_SETTOPINDEX},
                                        {CB_GETHORIZONTALEXTENT, LB_GETHORIZONTALEXTENT},
                                        {CB_SETHORIZONTALEXTENT, LB_SETHORIZONTALEXTENT},
                                        {CB_GETLOCALE, LB_GETLOCALE},
                                        {CB_SETLOCALE, LB_SETLOCALE},
                                        {CB_INITSTORAGE, LB_INITSTORAGE}};

}  // namespace

LRESULT ComboBox::setItemHeight(int index, int height) {
  if (height <= 0) return CB_ERR;
  if (index != -1) return ask(LB_SETITEMHEIGHT, static_cast<WPARAM>(index), height);
  fieldHeight_ = height;
  ownHeight_ = true;
  arrange();
  return CB_OKAY;
}

// What was chosen stays so while items come and go in the open list.
void ComboBox::followItems(int index, bool added) {
  for (int* const kept : {&before_, &passed_}) {
    if (!added && *kept == index)
      *kept = -1;
    else if (*kept >= index)
      *kept += added ? 1 : -1;
  }
}

// The text of a combo box is that of its field.
LRESULT ComboBox::textMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  if (edit_) {
    const bool before = std::exchange(quiet_, quiet_ || message == WM_SETTEXT);
    const LRESULT result = SendMessage(edit_, message, wParam, lParam);
    quiet_ = before;
    return result;
  }
  const std::string words = text(shown());
  if (message == WM_GETTEXTLENGTH) return static_cast<LRESULT>(words.size());
  if (message != WM_GETTEXT) return CB_ERR;
  return static_cast<LRESULT>(copyToBuffer(words, reinterpret_cast<char*>(lParam), wParam));
}

LRESULT ComboBox::comboMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  const int number = static_cast<int>(wParam);
  for (const MessagePair& each : listMessages)
    if (each.combo == message) {
      const LRESULT result = ask(each.list, wParam, lParam);
      if ((message == CB_ADDSTRING || message == CB_INSERTSTRING) && result >= 0)
        followItems(static_cast<int>(result), true);
      return result;
    }
  switch (message) {
    case CB_DELETESTRING: {
      const bool chosen = number == current();
      const LRESULT result = ask(LB_DELETESTRING, wParam);
      if (result >= 0) followItems(number, false);
      if (chosen && edit_) setEditText("");
      invalidate();
      return result;
    }
    case CB_RESETCONTENT:
      ask(LB_RESETCONTENT);
      if (edit_) setEditText("");
      invalidate();
      return CB_OKAY;
    case CB_SETCURSEL:
      return setCurrent(number);
    case CB_SELECTSTRING: {
      const LRESULT index = ask(LB_FINDSTRING, wParam, lParam);
      return index < 0 ? CB_ERR : setCurrent(static_cast<int>(index));
    }
    case CB_LIMITTEXT:
      if (edit_) SendMessage(edit_, EM_LIMITTEXT, wParam, 0);
      return TRUE;
    case CB_GETEDITSEL:
      return edit_ ? SendMessage(edit_, EM_GETSEL, wParam, lParam) : CB_ERR;
    case CB_SETEDITSEL:
      if (!edit_) return CB_ERR;
      return SendMessage(
          edit_, EM_SETSEL,
          static_cast<WPARAM>(static_cast<SHORT>(LOWORD(static_cast<DWORD>(lParam)))),
          static_cast<SHORT>(HIWORD(static_cast<DWORD>(lParam))));
    case CB_SHOWDROPDOWN:
      if (wParam)
        open();
      else
        close(false);
      return TRUE;
    case CB_GETDROPPEDSTATE:
      return open_ || kind() == Kind::simple;
    case CB_GETDROPPEDCONTROLRECT: {
      RECT window;
      GetWindowRect(window_, &window);
      if (kind() != Kind::simple) {
        window.right = std::max(window.right, window.left + openWidth_);
        window.bottom = std::max(window.bottom, window.top + openHeight_);
      }
      *reinterpret_cast<RECT*>(lParam) = window;
      return TRUE;
    }
    case CB_GETDROPPEDWIDTH: {
      RECT window;
      GetWindowRect(window_, &window);
      return std::max<int>(widthOf(window), openWidth_);
    }
    case CB_SETDROPPEDWIDTH:
      openWidth_ = number;
      return comboMessage(CB_GETDROPPEDWIDTH, 0, 0);
    case CB_GETITEMHEIGHT:
      return number == -1 ? fieldHeight_ : ask(LB_GETITEMHEIGHT, wParam);
    case CB_SETITEMHEIGHT:
      return setItemHeight(number, static_cast<int>(lParam));
    case CB_GETEXTENDEDUI:
      return extended_;
    case CB_SETEXTENDEDUI:
      extended_ = wParam != 0;
      return CB_OKAY;
    default:
      return 0;
  }
}

LRESULT ComboBox::handle(UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case WM_NCCREATE:
      // The bars are those of the list.
      listBars_ = style() & (WS_VSCROLL | WS_HSCROLL);
      SetWindowLong(window_, GWL_STYLE, static_cast<LONG>(style() & ~listBars_));
      break;
    case WM_CREATE:
      return create(*reinterpret_cast<const CREATESTRUCT*>(lParam));
    case WM_DESTROY:
      if (kind() != Kind::simple && IsWindow(list_)) DestroyWindow(list_);
      break;
    case WM_WINDOWPOSCHANGING:
      keepClosedHeight(*reinterpret_cast<WINDOWPOS*>(lParam));
      break;
    case WM_SIZE:
      if (list_) arrange();
      return 0;
    case WM_GETDLGCODE:
      return DLGC_WANTARROWS | DLGC_WANTCHARS |
             (open_ && (wParam == VK_RETURN || wParam == VK_ESCAPE) ? DLGC_WANTMESSAGE : 0);
    case WM_ERASEBKGND:
      return 1;
    case WM_PAINT:
    case WM_PRINTCLIENT:
      return drawControl(window_, message, wParam,
                         [this](HDC context, const RECT&) { paint(context); });
    case WM_SETFONT:
      font_ = HFONT(wParam);
      measureField();
      SendMessage(list_, message, wParam, lParam);
      if (edit_) SendMessage(edit_, message, wParam, lParam);
      arrange();
      return 0;
    case WM_GETFONT:
      return font_.number();
    case WM_ENABLE:
      if (!wParam) close(false);
      if (edit_) EnableWindow(edit_, static_cast<BOOL>(wParam));
      if (kind() == Kind::simple) EnableWindow(list_, static_cast<BOOL>(wParam));
      invalidate();
      return 0;
    case WM_SETFOCUS:
      if (edit_) {
        SetFocus(edit_);
        SendMessage(edit_, EM_SETSEL, 0, -1);
      } else {
        focusChanged(true);
      }
      return 0;
    case WM_KILLFOCUS:
      if (!edit_ || (HWND(wParam) != edit_ && HWND(wParam) != list_)) focusChanged(false);
      return 0;
    case WM_KEYDOWN:
    case WM_SYSKEYDOWN:
      if (useKey(message, wParam)) return 0;
      break;
    case WM_CHAR:
      if (!edit_) ask(WM_CHAR, wParam, lParam);
      return 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
      press(pointOf(lParam));
      return 0;
    case WM_LBUTTONUP:
      if (std::exchange(pushed_, false)) invalidate();
      return 0;
    case WM_MOUSEWHEEL:
      if (open_) return ask(message, wParam, lParam);
      if (!focused_) break;  // the person only scrolls what is around it
      useKey(WM_KEYDOWN,
             static_cast<SHORT>(HIWORD(static_cast<DWORD>(wParam))) > 0 ? VK_UP : VK_DOWN);
      return 0;
    case WM_COMMAND:
      return command(HIWORD(wParam), HWND(lParam));
    case WM_CTLCOLOREDIT:
    case WM_CTLCOLORSTATIC:
    case WM_CTLCOLORLISTBOX:
      return SendMessage(GetParent(window_), message, wParam, lParam);
    case WM_SETTEXT:
    case WM_GETTEXT:
    case WM_GETTEXTLENGTH:
      return textMessage(message, wParam, lParam);
    case WM_CUT:
    case WM_COPY:
    case WM_PASTE:
    case WM_CLEAR:
    case WM_UNDO:
      return edit_ ? SendMessage(edit_, message, wParam, lParam) : 0;
    case comboListDone:
      close(wParam != 0);
      return 0;
    default:
      if (message >= CB_GETEDITSEL && message <= CB_INITSTORAGE)
        return comboMessage(message, wParam, lParam);
      break;
  }
  return DefWindowProc(window_, message, wParam, lParam);
}

}  // namespace platform
