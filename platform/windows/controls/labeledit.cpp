#include "platform/windows/controls/labeledit.h"

#include "platform/windows/controls/edit.h"
#include "platform/windows/manager/dialogs.h"

namespace platform {

namespace {

// The edit's own procedure, and whose field it is. Looked up by the field's own thread only, but
// fields of several threads are open at once.
struct Field {
  WNDPROC usual;
  LabelEdit* label;
};
struct Fields {
  std::mutex lock;
  std::unordered_map<HWND, Field> open;
};
Fields& fields() {
  static Fields& all = *new Fields;
  return all;
}
Field fieldOf(HWND edit) {
  std::lock_guard guard(fields().lock);
  const auto found = fields().open.find(edit);
  return found == fields().open.end() ? Field{nullptr, nullptr} : found->second;
}

}  // namespace

LabelEdit::~LabelEdit() {
  std::lock_guard guard(fields().lock);
  const auto found = fields().open.find(edit_);
  if (found != fields().open.end()) found->second.label = nullptr;
}

HWND LabelEdit::prepare(const std::string& text, HFONT font, Ended ended) {
  end(true);
  const HWND edit = CreateWindowEx(0, "Edit", text.c_str(),
                                   WS_CHILD | WS_CLIPSIBLINGS | WS_BORDER | ES_AUTOHSCROLL, 0, 0, 0,
                                   0, owner_, HMENU(1), nullptr, nullptr);
  if (!edit) return nullptr;
  SendMessage(edit, WM_SETFONT, font.number(), FALSE);
  const auto usual = reinterpret_cast<WNDPROC>(GetWindowLongPtr(edit, GWLP_WNDPROC));
  {
    std::lock_guard guard(fields().lock);
    fields().open[edit] = {usual, this};
  }
  SetWindowLongPtr(edit, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(procedure));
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
  const Field field = fieldOf(edit);
  if (!field.usual) return DefWindowProc(edit, message, wParam, lParam);
  const bool current = field.label && field.label->edit_ == edit && !field.label->ending_;
  switch (message) {
    case WM_GETDLGCODE:
      return DLGC_WANTALLKEYS | DLGC_HASSETSEL | DLGC_WANTARROWS | DLGC_WANTCHARS;
    case WM_KEYDOWN:
      if ((wParam == VK_RETURN || wParam == VK_ESCAPE) && current) {
        field.label->end(wParam == VK_RETURN);
        return 0;
      }
      break;
    case WM_CHAR:
      if (wParam == VK_RETURN || wParam == VK_ESCAPE || wParam == VK_TAB) return 0;
      break;
    case WM_KILLFOCUS: {
      const LRESULT result = CallWindowProc(field.usual, edit, message, wParam, lParam);
      if (current && IsWindow(edit) && IsWindowVisible(edit)) field.label->end(true);
      return result;
    }
    case WM_NCDESTROY: {
      std::lock_guard guard(fields().lock);
      fields().open.erase(edit);
      break;
    }
    default:
      break;
  }
  const LRESULT result = CallWindowProc(field.usual, edit, message, wParam, lParam);
  if (message == WM_CHAR && current && IsWindow(edit)) field.label->fit();
  return result;
}

}  // namespace platform
