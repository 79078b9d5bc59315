// The messages EM_*, and the class "Edit".
#include <cstring>

#include "platform/kernel/characters.h"
#include "platform/windows/controls/edit/edit_box.h"
#include "platform/windows/manager/control_procedure.h"
#include "platform/windows/manager/state.h"
#include "platform/windows/painting/icons.h"

namespace platform {

LRESULT EditBox::getSelection(WPARAM wParam, LPARAM lParam) const {
  const Range range = selection();
  if (wParam) *reinterpret_cast<DWORD*>(wParam) = static_cast<DWORD>(range.from);
  if (lParam) *reinterpret_cast<DWORD*>(lParam) = static_cast<DWORD>(range.to);
  return range.to > 0xFFFF ? -1 : MAKELPARAM(range.from, range.to);
}

LRESULT EditBox::setSelection(int from, int to) {
  if (from < 0)
    select(caret_, caret_, false);
  else
    select(from, to < 0 ? size() : to, false);
  return TRUE;
}

LRESULT EditBox::lineLength(int position) const {
  if (position > size()) return 0;
  if (position >= 0) {
    const TextLayout::Line& line = layout_.line(layout_.lineOf(position));
    return line.end - line.start;
  }
  // What isn't selected on the lines that the selection touches.
  const Range range = selection();
  return range.from - layout_.line(layout_.lineOf(range.from)).start +
         layout_.line(layout_.lineOf(range.to)).end - range.to;
}

// The buffer's first word tells its size; no zero is added.
LRESULT EditBox::getLine(int index, char* buffer) const {
  if (index < 0 || index >= layout_.count() || !buffer) return 0;
  WORD room;
  std::memcpy(&room, buffer, sizeof room);
  const TextLayout::Line& line = layout_.line(index);
  const std::string_view shown(text_.bytes.data() + line.start,
                               static_cast<std::size_t>(line.end - line.start));
  return static_cast<LRESULT>(cutToSize(shown, room).copy(buffer, room));
}

void EditBox::setMargins(UINT which, int left, int right) {
  if (which == EC_USEFONTINFO) {
    leftMargin_ = rightMargin_ = std::max(1, text_.letterFormats[0].average / 2);
  } else {
    if (which & EC_LEFTMARGIN)
      leftMargin_ =
          left == static_cast<int>(EC_USEFONTINFO) ? text_.letterFormats[0].average / 2 : left;
    if (which & EC_RIGHTMARGIN)
      rightMargin_ =
          right == static_cast<int>(EC_USEFONTINFO) ? text_.letterFormats[0].average / 2 : right;
  }
  layOut();
  invalidate();
}

void EditBox::setTabs(int count, const int* stops) {
  std::vector<int>& tabs = text_.paragraphFormats[0].tabs;
  tabs.clear();
  tabUnits_ = count == 1 ? stops[0] : 32;
  for (int i = 0; count > 1 && i < count; ++i)
    tabs.push_back(stops[i] * text_.letterFormats[0].average / 4);
  layOut();
}

LRESULT EditBox::editMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  const int number = static_cast<int>(wParam);
  switch (message) {
    case EM_GETSEL:
      return getSelection(wParam, lParam);
    case EM_SETSEL:
      return setSelection(number, static_cast<int>(lParam));
    case EM_REPLACESEL:
      replaceSelection(lParam ? reinterpret_cast<const char*>(lParam) : "", Source::message);
      if (!wParam) history_.clear();
      return 0;
    case EM_GETRECT:
      *reinterpret_cast<RECT*>(lParam) = textArea();
      return 0;
    case EM_SETRECT:
    case EM_SETRECTNP:
      if (!isMultiline()) return 0;
      ownArea_.reset();
      if (lParam) ownArea_ = *reinterpret_cast<const RECT*>(lParam);
      layOut();
      if (message == EM_SETRECT) invalidate();
      return 0;
    case EM_SCROLL:
      return isMultiline() ? scrollBy(number) : 0;
    case EM_LINESCROLL:
      if (!isMultiline()) return FALSE;
      scrollTo(topLine_ + static_cast<int>(lParam),
               scrollX_ + number * text_.letterFormats[0].average);
      return TRUE;
    case EM_SCROLLCARET:
      showCaret(true);
      return TRUE;
    case EM_GETMODIFY:
      return modified_;
    case EM_SETMODIFY:
      modified_ = wParam != 0;
      return 0;
    case EM_GETLINECOUNT:
      return layout_.count();
    case EM_LINEINDEX: {
      const int line = number < 0 ? layout_.lineOf(caret_) : number;
      return line < layout_.count() ? layout_.line(line).start : -1;
    }
    case EM_GETTHUMB:
      return GetScrollPos(window_, SB_VERT);
    case EM_LINELENGTH:
      return lineLength(number);
    case EM_GETLINE:
      return getLine(number, reinterpret_cast<char*>(lParam));
    case EM_LIMITTEXT:
      limit_ = wParam ? static_cast<UINT>(std::min<WPARAM>(wParam, 0x7FFFFFFE)) : 0x7FFFFFFE;
      return 0;
    case EM_GETLIMITTEXT:
      return limit_;
    case EM_CANUNDO:
      return history_.canUndo();
    case EM_EMPTYUNDOBUFFER:
      history_.clear();
      return 0;
    case EM_FMTLINES:
      formatsLines_ = wParam != 0;
      return formatsLines_;
    case EM_LINEFROMCHAR:
      return layout_.lineOf(number < 0 ? selection().from : number);
    case EM_SETTABSTOPS:
      if (!isMultiline()) return FALSE;
      setTabs(number, reinterpret_cast<const int*>(lParam));
      return TRUE;
    case EM_SETPASSWORDCHAR:
      if (isMultiline()) return 0;
      password_ = static_cast<char>(wParam);
      SetWindowLong(window_, GWL_STYLE,
                    static_cast<LONG>(password_ ? style() | ES_PASSWORD : style() & ~ES_PASSWORD));
      layOut();
      if (focused_) makeCaret();
      invalidate();
      return 0;
    case EM_GETPASSWORDCHAR:
      return static_cast<unsigned char>(password_);
    case EM_GETFIRSTVISIBLELINE:
      if (isMultiline()) return topLine_;
      return layout_.positionAt(0, scrollX_);  // the first letter that shows
    case EM_SETREADONLY:
      SetWindowLong(window_, GWL_STYLE,
                    static_cast<LONG>(wParam ? style() | ES_READONLY : style() & ~ES_READONLY));
      if (focused_) makeCaret();
      invalidate();
      return TRUE;
    case EM_SETWORDBREAKPROC:
      wordBreak_ = reinterpret_cast<EDITWORDBREAKPROC>(lParam);
      return 0;
    case EM_GETWORDBREAKPROC:
      return reinterpret_cast<LRESULT>(wordBreak_);
    case EM_SETMARGINS:
      setMargins(static_cast<UINT>(wParam), LOWORD(static_cast<DWORD>(lParam)),
                 HIWORD(static_cast<DWORD>(lParam)));
      return 0;
    case EM_GETMARGINS:
      return MAKELPARAM(leftMargin_, rightMargin_);
    case EM_POSFROMCHAR: {
      if (number < 0 || number >= size()) return -1;
      const POINT place = placeOf(number);
      return MAKELPARAM(place.x, place.y);
    }
    case EM_CHARFROMPOS: {
      const POINT place = pointOf(lParam);
      RECT client;
      GetClientRect(window_, &client);
      if (!contains(client, place)) return -1;
      const int position = positionAt(place);
      return MAKELPARAM(position, layout_.lineOf(position));
    }
    default:
      return 0;
  }
}

void registerEdit() {
  registerControl<EditBox>("Edit", CS_DBLCLKS | CS_PARENTDC, ControlCursor::beam);
}

}  // namespace platform
