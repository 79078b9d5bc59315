// The class "SysIPAddress32".
#include "platform/windows/controls/ip_address.h"

#include <array>
#include <optional>

#include "platform/windows/controls/common_control.h"
#include "platform/windows/controls/edit/edit.h"
#include "platform/windows/controls/front_procedure.h"
#include "platform/windows/manager/dialogs/dialogs.h"

namespace platform {

namespace {

constexpr int fields = 4;

// What fieldProcedure() must know of a field: the control to ask about its keys.
struct AddressField {
  HWND control;
};
using AddressFields = FrontProcedures<AddressField>;

// Keys that leave a field, sent by it to the control.
constexpr UINT fieldKey = WM_USER + 200;     // wParam: the key, lParam: the field
constexpr UINT fieldLetter = WM_USER + 201;  // nonzero: swallowed

// Stands in front of each field's own procedure, so that the control can take keys before the edit
// sees them.
LRESULT CALLBACK fieldProcedure(HWND field, UINT message, WPARAM wParam, LPARAM lParam) {
  const auto known = AddressFields::instance().at(field, message);
  // At the field's last message the table drops its entry but still returns a copy, so that
  // message reaches the edit as well.
  if (!known.usual) return DefWindowProc(field, message, wParam, lParam);
  const UINT asked = message == WM_KEYDOWN ? fieldKey : message == WM_CHAR ? fieldLetter : 0;
  // A nonzero answer means that the control has used the key, and the edit never gets it.
  if (asked && SendMessage(known.data.control, asked, wParam, field.number())) return 0;
  return CallWindowProc(known.usual, field, message, wParam, lParam);
}

class IPAddress : public CommonControl {
 public:
  using CommonControl::CommonControl;
  LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam);

 private:
  struct Field {
    HWND edit;
    // Both bounds are allowed values. They are checked when the field is left and when an address
    // is set, not while typing.
    int low = 0;
    int high = 255;
  };
  int indexOf(HWND edit) const;
  std::optional<int> valueOf(int field) const;
  void write(int field, std::optional<int> value);
  void make();
  void place();
  void setFont(HFONT font);
  void goTo(int field, int from, int to);
  bool pressKey(int field, int key);
  bool typeLetter(int field, char letter);
  void leave(int field);
  void changed(int field);
  void paint(HDC context) override;

  std::array<Field, fields> fields_;
  // True while write() sets a text. The edit reports that change like a typed one, and changed()
  // must not pass it on.
  bool writing_ = false;
};

int IPAddress::indexOf(HWND edit) const {
  for (int i = 0; i < fields; ++i)
    if (fields_[static_cast<std::size_t>(i)].edit == edit) return i;
  return -1;
}

// An empty field has no value, which is not the same as 0.
std::optional<int> IPAddress::valueOf(int field) const {
  const std::string text = windowText(fields_[static_cast<std::size_t>(field)].edit);
  if (text.empty()) return std::nullopt;
  return std::atoi(text.c_str());
}

void IPAddress::write(int field, std::optional<int> value) {
  writing_ = true;
  SetWindowText(fields_[static_cast<std::size_t>(field)].edit,
                value ? std::to_string(*value).c_str() : "");
  writing_ = false;
}

// All four edits must exist before setFont() at the end, which sends to each of them and places
// them.
void IPAddress::make() {
  for (Field& field : fields_) {
    field.edit = CreateWindowEx(0, "Edit", "", WS_CHILD | WS_VISIBLE | ES_CENTER, 0, 0, 0, 0,
                                window_, nullptr, nullptr, nullptr);
    // Three digits are enough for 255.
    SendMessage(field.edit, EM_LIMITTEXT, 3, 0);
    AddressFields::instance().put(field.edit, fieldProcedure,
                                  [this](AddressField& known) { known.control = window_; });
  }
  if (!(GetWindowLong(window_, GWL_EXSTYLE) & static_cast<LONG>(WS_EX_CLIENTEDGE))) {
    SetWindowLong(window_, GWL_EXSTYLE,
                  GetWindowLong(window_, GWL_EXSTYLE) | static_cast<LONG>(WS_EX_CLIENTEDGE));
    // A changed frame style takes effect only with SWP_FRAMECHANGED; the other flags keep size,
    // place and order.
    SetWindowPos(window_, nullptr, 0, 0, 0, 0,
                 SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
  }
  setFont(font());
}

void IPAddress::place() {
  const RECT area = clientArea();
  // One line of text high, but no higher than the control.
  const int dot = 4, height = std::min(heightOf(area), Measure(font()).height() + 1);
  // Three gaps of 4 pixels are taken off first. A width of 100 leaves (100 - 12) / 4 = 22 for each
  // field, at 0, 26, 52 and 78.
  const int width = (widthOf(area) - (fields - 1) * dot) / fields;
  int left = area.left;
  for (const Field& field : fields_) {
    SetWindowPos(field.edit, nullptr, left, area.top + 1, width, height,
                 SWP_NOZORDER | SWP_NOACTIVATE);
    left += width + dot;
  }
}

void IPAddress::setFont(HFONT font) {
  font_ = font;
  for (const Field& field : fields_) SendMessage(field.edit, WM_SETFONT, font.number(), TRUE);
  place();
}

// From 0 to -1 selects the whole field, so that typing replaces it. Equal numbers only set the
// caret.
void IPAddress::goTo(int field, int from, int to) {
  const HWND edit = fields_[static_cast<std::size_t>(std::clamp(field, 0, fields - 1))].edit;
  SetFocus(edit);
  SendMessage(edit, EM_SETSEL, static_cast<WPARAM>(from), to);
}

// Arrows at the end of a field go on in the next one.
bool IPAddress::pressKey(int field, int key) {
  // True swallows the key; false leaves it to the edit, which then moves its own caret.
  const HWND edit = fields_[static_cast<std::size_t>(field)].edit;
  DWORD from = 0, to = 0;
  SendMessage(edit, EM_GETSEL, reinterpret_cast<WPARAM>(&from), reinterpret_cast<LPARAM>(&to));
  const auto length = static_cast<DWORD>(GetWindowTextLength(edit));
  switch (key) {
    case VK_RIGHT:
    case VK_DOWN:
      // Goes on only with the caret behind the last digit and nothing selected.
      if (field == fields - 1 || from != to || to != length) return false;
      goTo(field + 1, 0, 0);
      return true;
    case VK_LEFT:
    case VK_UP:
    case VK_BACK: {
      // The mirror case: the caret must stand before the first digit, and it lands at the end of
      // the field before.
      if (field == 0 || from != to || from != 0) return false;
      const int end = GetWindowTextLength(fields_[static_cast<std::size_t>(field - 1)].edit);
      goTo(field - 1, end, end);
      return true;
    }
    case VK_HOME:
      goTo(0, 0, 0);
      return true;
    case VK_END: {
      const int end = GetWindowTextLength(fields_[fields - 1].edit);
      goTo(fields - 1, end, end);
      return true;
    }
    default:
      return false;
  }
}

bool IPAddress::typeLetter(int field, char letter) {
  if (letter == '.' || letter == ' ') {
    // A dot or space ends a filled field and selects the next one. In an empty field it does
    // nothing, but it is swallowed there too.
    if (field < fields - 1 && valueOf(field)) goTo(field + 1, 0, -1);
    return true;
  }
  // Digits and control characters such as backspace go on to the edit, the rest is swallowed. The
  // unsigned step puts letters above 127 with the rest.
  return static_cast<unsigned char>(letter) >= ' ' && (letter < '0' || letter > '9');
}

// The parent may change the value; then it must lie within the field's range.
void IPAddress::leave(int field) {
  Field& own = fields_[static_cast<std::size_t>(field)];
  const auto value = valueOf(field);
  NMIPADDRESS told{};
  told.iField = field;
  // An empty field is told as -1, and the parent can answer with a negative value to empty it.
  told.iValue = value.value_or(-1);
  notify(IPN_FIELDCHANGED, told);
  // The parent may have ended the control while it was told, and the fields must not be touched
  // then.
  if (!alive()) return;
  std::optional<int> wanted;
  // With a range of 10 to 20, a value of 25 becomes 20. The text is written only if the value
  // differs from the one read before.
  if (told.iValue >= 0) wanted = std::clamp(told.iValue, own.low, own.high);
  if (wanted != value) write(field, wanted);
}

void IPAddress::changed(int field) {
  if (writing_) return;
  SendMessage(receiver(), WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(window_), EN_CHANGE),
              window_.number());
  if (!alive()) return;
  // The test for the focus keeps a field that is changed from elsewhere from pulling the focus
  // along.
  const HWND edit = fields_[static_cast<std::size_t>(field)].edit;
  // Three digits fill a field.
  if (GetWindowTextLength(edit) == 3 && GetFocus() == edit && field < fields - 1)
    goTo(field + 1, 0, -1);
}

void IPAddress::paint(HDC context) {
  const RECT area = clientArea();
  const bool enabled = IsWindowEnabled(window_);
  fillRect(context, area, GetSysColor(enabled ? COLOR_WINDOW : COLOR_3DFACE));
  const HGDIOBJ old = SelectObject(context, font());
  SetBkMode(context, TRANSPARENT);
  SetTextColor(context, GetSysColor(enabled ? COLOR_WINDOWTEXT : COLOR_GRAYTEXT));
  // The dots are drawn by the control itself in the gaps that place() leaves, one behind each
  // field but the last.
  for (int i = 0; i < fields - 1; ++i) {
    RECT left;
    GetWindowRect(fields_[static_cast<std::size_t>(i)].edit, &left);
    // Window rectangles come in screen coordinates, and the drawing needs those of the control.
    MapWindowPoints(nullptr, window_, &left);
    TextOut(context, left.right, left.top, ".", 1);
  }
  SelectObject(context, old);
}

LRESULT IPAddress::handle(UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case WM_CREATE:
      make();
      return 0;
    case WM_SIZE:
      place();
      return 0;
    case WM_SETFONT:
      setFont(HFONT(wParam));
      return 0;
    case WM_ENABLE:
      // The fields are windows of their own and have to be switched along with the control.
      for (const Field& field : fields_) EnableWindow(field.edit, static_cast<BOOL>(wParam));
      invalidate();
      return 0;
    case WM_SETFOCUS:
      // The control takes no typing itself; the focus goes straight to the first field.
      goTo(0, 0, -1);
      return 0;
    case WM_LBUTTONDOWN:
      goTo(0, 0, -1);
      return 0;
    case fieldKey:
    case fieldLetter: {
      const int field = indexOf(HWND(lParam));
      // Answering 0 for a window that isn't one of the fields lets its key go the usual way.
      if (field < 0) return 0;
      return message == fieldKey ? pressKey(field, static_cast<int>(wParam))
                                 : typeLetter(field, static_cast<char>(wParam));
    }
    case WM_COMMAND: {
      const int field = indexOf(HWND(lParam));
      const UINT code = HIWORD(static_cast<DWORD>(wParam));
      if (field < 0) break;
      if (code == EN_CHANGE) changed(field);
      if (code == EN_KILLFOCUS) leave(field);
      // leave() and changed() call the parent, so the control may be gone by now. Focus messages
      // are passed on only while none of the fields has the focus.
      if (alive() && (code == EN_KILLFOCUS || code == EN_SETFOCUS) && indexOf(GetFocus()) < 0)
        SendMessage(receiver(), WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(window_), code),
                    window_.number());
      return 0;
    }
    case IPM_CLEARADDRESS:
      for (int i = 0; i < fields; ++i) write(i, std::nullopt);
      return 0;
    case IPM_SETADDRESS:
      for (int i = 0; i < fields; ++i) {
        const Field& field = fields_[static_cast<std::size_t>(i)];
        // The first field takes the highest byte: 0xC0A80001 gives 192, 168, 0 and 1.
        const int value = static_cast<int>(lParam >> (24 - 8 * i)) & 0xFF;
        // A part outside its field's range is left out, and that field keeps its old text.
        if (value >= field.low && value <= field.high) write(i, value);
      }
      // One message for the whole address, since write() keeps the single changes quiet.
      SendMessage(receiver(), WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(window_), EN_CHANGE),
                  window_.number());
      return 0;
    case IPM_GETADDRESS: {
      DWORD address = 0;
      int filled = 0;
      for (int i = 0; i < fields; ++i) {
        const auto value = valueOf(i);
        filled += value.has_value();
        // An empty field counts as 0 in the address but not in the answer: 10, empty, empty, 1
        // gives 0x0A000001 and 2 filled fields.
        address = (address << 8) | static_cast<DWORD>(std::clamp(value.value_or(0), 0, 255));
      }
      if (lParam) *reinterpret_cast<DWORD*>(lParam) = address;
      return filled;
    }
    case IPM_SETRANGE: {
      if (wParam >= fields) return 0;
      // The low byte is the lower bound, the high byte the upper one: 0xC80A allows 10 to 200.
      // What a field already holds is not checked here.
      const int low = LOBYTE(static_cast<DWORD>(lParam)), high = HIBYTE(static_cast<DWORD>(lParam));
      if (low > high) return 0;
      fields_[wParam].low = low;
      fields_[wParam].high = high;
      return 1;
    }
    case IPM_SETFOCUS:
      if (wParam < fields) {
        goTo(static_cast<int>(wParam), 0, -1);
      } else {
        // Any other number asks for the first empty field. The search stops at the last field at
        // the latest; if that one is filled too, the first field gets the focus.
        int empty = 0;
        while (empty < fields - 1 && valueOf(empty)) ++empty;
        goTo(valueOf(empty) ? 0 : empty, 0, -1);
      }
      return 0;
    case IPM_ISBLANK:
      for (int i = 0; i < fields; ++i)
        if (valueOf(i)) return FALSE;
      return TRUE;
    default:
      break;
  }
  return answerUsual(message, wParam, lParam);
}

}  // namespace

void registerIPAddress() { registerControl<IPAddress>(WC_IPADDRESS); }

}  // namespace platform
