#include "platform/windows/controls/lists/label_edit.h"

#include "platform/windows/controls/edit/edit.h"
#include "platform/windows/controls/front_procedure.h"
#include "platform/windows/manager/dialogs/dialogs.h"

namespace platform {

namespace {

// Whose an open field is. Fields of several threads are open at once.
struct Field {
  LabelEdit* label = nullptr;
};
using Fields = FrontProcedures<Field>;

}  // namespace

LabelEdit::~LabelEdit() {
  Fields::instance().change(edit_, [](Field& field) { field.label = nullptr; });
}

HWND LabelEdit::prepare(const std::string& text, HFONT font, Ended ended) {
  end(true);
  const HWND edit = CreateWindowEx(0, "Edit", text.c_str(),
                                   WS_CHILD | WS_CLIPSIBLINGS | WS_BORDER | ES_AUTOHSCROLL, 0, 0, 0,
                                   0, owner_, HMENU(1), nullptr, nullptr);
  if (!edit) return nullptr;
  SendMessage(edit, WM_SETFONT, font.number(), FALSE);
  Fields::instance().put(edit, procedure, [this](Field& field) { field.label = this; });
  edit_ = edit;
  ended_ = std::move(ended);
  ending_ = false;
  return edit;
}

void LabelEdit::drop() {
  ended_ = {};
  const HWND edit = std::exchange(edit_, nullptr);
  if (edit) DestroyWindow(edit);
}

void LabelEdit::show(const RECT& label) {
  label_ = label;
  fit();
  const HWND edit = edit_;
  ShowWindow(edit, SW_SHOWNA);
  SetFocus(edit);
  SendMessage(edit, EM_SETSEL, 0, -1);
}

// As wide as its text, within the owner.
void LabelEdit::fit() {
  RECT area;
  GetClientRect(owner_, &area);
  const Measure measure(HFONT(SendMessage(edit_, WM_GETFONT, 0, 0)));
  const int width = std::max(measure.width(windowText(edit_)) + 16, 40);
  const int left = std::max<int>(label_.left, 0);
  const int height = measure.height() + 2;
  const int top = label_.top + (heightOf(label_) - height) / 2;
  SetWindowPos(edit_, HWND_TOP, left, top,
               std::clamp(width, 20, std::max(20, static_cast<int>(area.right) - left)), height,
               SWP_NOACTIVATE);
}

// The parent may ask for the field, and open the next one, while it hears of the end.
void LabelEdit::end(bool take) {
  if (!edit_ || ending_) return;
  ending_ = true;
  const HWND edit = edit_;
  const HWND owner = owner_;
  const bool hadFocus = GetFocus() == edit;
  const std::string text = windowText(edit);
  ShowWindow(edit, SW_HIDE);
  const Ended ended = std::move(ended_);
  if (ended) ended(take ? std::optional(text) : std::nullopt);
  if (!IsWindow(edit)) return;
  if (IsWindow(owner)) {
    if (edit_ == edit) {
      edit_ = nullptr;
      ending_ = false;
      if (hadFocus && (GetFocus() == edit || !GetFocus())) SetFocus(owner);
    }
  }
  DestroyWindow(edit);
}

LRESULT CALLBACK LabelEdit::procedure(HWND edit, UINT message, WPARAM wParam, LPARAM lParam) {
  const auto known = Fields::instance().at(edit, message);
  if (!known.usual) return DefWindowProc(edit, message, wParam, lParam);
  LabelEdit* const label = known.data.label;
  const bool current = label && label->edit_ == edit && !label->ending_;
  switch (message) {
    case WM_GETDLGCODE:
      return DLGC_WANTALLKEYS | DLGC_HASSETSEL | DLGC_WANTARROWS | DLGC_WANTCHARS;
    case WM_KEYDOWN:
      if ((wParam == VK_RETURN || wParam == VK_ESCAPE) && current) {
        label->end(wParam == VK_RETURN);
        return 0;
      }
      break;
    case WM_CHAR:
      if (wParam == VK_RETURN || wParam == VK_ESCAPE || wParam == VK_TAB) return 0;
      break;
    case WM_KILLFOCUS: {
      const LRESULT result = CallWindowProc(known.usual, edit, message, wParam, lParam);
      if (current && IsWindow(edit) && IsWindowVisible(edit)) label->end(true);
      return result;
    }
    default:
      break;
  }
  const LRESULT result = CallWindowProc(known.usual, edit, message, wParam, lParam);
  if (message == WM_CHAR && current && IsWindow(edit)) label->fit();
  return result;
}

}  // namespace platform
