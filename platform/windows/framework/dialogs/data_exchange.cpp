#include "platform/windows/framework/dialogs/data_exchange.h"

#include <charconv>

#include "platform/windows/framework/app.h"
#include "platform/windows/framework/controls/controls.h"

// ---- The exchange itself -----------------------------------------------------------------------

HWND CDataExchange::PrepareCtrl(int id) {
  const HWND control = GetDlgItem(m_pDlgWnd->m_hWnd, id);
  if (!control) AfxThrowNotSupportedException();
  m_hWndLastControl = control;
  m_bEditLastControl = FALSE;
  return control;
}

HWND CDataExchange::PrepareEditCtrl(int id) {
  const HWND control = PrepareCtrl(id);
  m_bEditLastControl = TRUE;
  return control;
}

void CDataExchange::Fail() {
  if (m_bSaveAndValidate && m_hWndLastControl) {
    SetFocus(m_hWndLastControl);
    if (m_bEditLastControl) SendMessage(m_hWndLastControl, EM_SETSEL, 0, -1);
  }
  AfxThrowUserException();
}

namespace {

// Dialogs whose data is under way on this thread: notifications that the exchange itself causes
// must not begin another one.
thread_local HWND exchanging;

}  // namespace

BOOL CWnd::UpdateData(BOOL saveAndValidate) {
  if (exchanging == m_hWnd) return FALSE;
  const HWND before = std::exchange(exchanging, m_hWnd);
  CDataExchange exchange(this, saveAndValidate);
  BOOL done = FALSE;
  try {
    DoDataExchange(&exchange);
    done = TRUE;
  } catch (CUserException* told) {
    told->Delete();
  } catch (CException* exception) {
    exception->ReportError(MB_ICONEXCLAMATION);
    exception->Delete();
  } catch (...) {
    exchanging = before;
    throw;
  }
  exchanging = before;
  return done;
}

// ---- What the person is told -------------------------------------------------------------------

namespace {

// A program may bring wordings of its own under the same numbers.
struct Wording {
  UINT id;
  LPCSTR text;
};
constexpr Wording parseInteger{0xF110, "Please enter an integer."};
constexpr Wording parseNumber{0xF111, "Please enter a number."};
constexpr Wording integerRange{0xF112, "Please enter an integer between %1 and %2."};
constexpr Wording numberRange{0xF113, "Please enter a number between %1 and %2."};
constexpr Wording textSize{0xF114, "Please enter no more than %1 characters."};
constexpr Wording chooseButton{0xF115, "Please select a button."};
constexpr Wording parseByte{0xF116, "Please enter an integer between 0 and 255."};
constexpr Wording parseUnsigned{0xF117, "Please enter a positive integer."};

[[noreturn]] void refuse(CDataExchange* exchange, const Wording& wording,
                         std::initializer_list<std::string> values = {}) {
  CString format;
  if (!format.LoadString(wording.id)) format = wording.text;
  std::vector<LPCSTR> texts;
  for (const std::string& value : values) texts.push_back(value.c_str());
  CString text;
  AfxFormatStrings(text, format, texts.data(), static_cast<int>(texts.size()));
  AfxMessageBox(text, MB_ICONEXCLAMATION, wording.id);
  exchange->Fail();
}

CString textOf(HWND control) {
  CString text;
  const int length = GetWindowTextLength(control);
  GetWindowText(control, text.GetBuffer(length), length + 1);
  text.ReleaseBuffer();
  return text;
}

// Unchanged text is left alone, so nothing flickers and no change is told.
void setText(HWND control, LPCSTR text) {
  if (textOf(control) != text) SetWindowText(control, text);
}

// ---- Numbers -----------------------------------------------------------------------------------

template <class Number>
std::optional<Number> parse(const CString& text) {
  CString trimmed = text;
  trimmed.Trim();
  std::string_view digits = trimmed.view();
  if (digits.starts_with('+')) digits.remove_prefix(1);
  Number value{};
  const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value);
  if (error != std::errc() || digits.empty() || end != digits.data() + digits.size()) return {};
  return value;
}

template <class Number>
void exchangeNumber(CDataExchange* exchange, int id, Number& value, const Wording& wrong) {
  const HWND control = exchange->PrepareEditCtrl(id);
  if (exchange->m_bSaveAndValidate) {
    const std::optional<Number> read = parse<Number>(textOf(control));
    if (!read) refuse(exchange, wrong);
    value = *read;
  } else if constexpr (std::is_floating_point_v<Number>) {
    CString text;
    text.Format("%.*g", std::numeric_limits<Number>::digits10, static_cast<double>(value));
    setText(control, text);
  } else {
    setText(control, std::to_string(value).c_str());
  }
}

template <class Number>
void checkRange(CDataExchange* exchange, Number value, Number minimum, Number maximum) {
  if (value >= minimum && value <= maximum) return;
  if (!exchange->m_bSaveAndValidate) return;  // nobody typed it
  if constexpr (std::is_floating_point_v<Number>) {
    CString low, high;
    low.Format("%g", static_cast<double>(minimum));
    high.Format("%g", static_cast<double>(maximum));
    refuse(exchange, numberRange, {std::string(low.view()), std::string(high.view())});
  } else {
    refuse(exchange, integerRange, {std::to_string(minimum), std::to_string(maximum)});
  }
}

}  // namespace

void DDX_Text(CDataExchange* exchange, int id, BYTE& value) {
  int number = value;
  exchangeNumber(exchange, id, number, parseByte);
  if (number < 0 || number > 255) refuse(exchange, parseByte);
  value = static_cast<BYTE>(number);
}
void DDX_Text(CDataExchange* exchange, int id, SHORT& value) {
  exchangeNumber(exchange, id, value, parseInteger);
}
void DDX_Text(CDataExchange* exchange, int id, int& value) {
  exchangeNumber(exchange, id, value, parseInteger);
}
void DDX_Text(CDataExchange* exchange, int id, UINT& value) {
  exchangeNumber(exchange, id, value, parseUnsigned);
}
void DDX_Text(CDataExchange* exchange, int id, float& value) {
  exchangeNumber(exchange, id, value, parseNumber);
}
void DDX_Text(CDataExchange* exchange, int id, double& value) {
  exchangeNumber(exchange, id, value, parseNumber);
}

void DDX_Text(CDataExchange* exchange, int id, CString& value) {
  const HWND control = exchange->PrepareEditCtrl(id);
  if (exchange->m_bSaveAndValidate)
    value = textOf(control);
  else
    setText(control, value);
}

void DDX_Text(CDataExchange* exchange, int id, LPSTR value, int size) {
  const HWND control = exchange->PrepareEditCtrl(id);
  if (!exchange->m_bSaveAndValidate) return setText(control, value);
  if (GetWindowTextLength(control) >= size) refuse(exchange, textSize, {std::to_string(size - 1)});
  GetWindowText(control, value, size);
}

// ---- Buttons, lists, other controls ------------------------------------------------------------

void DDX_Check(CDataExchange* exchange, int id, int& value) {
  const HWND control = exchange->PrepareCtrl(id);
  if (exchange->m_bSaveAndValidate) {
    value = static_cast<int>(SendMessage(control, BM_GETCHECK, 0, 0));
  } else {
    if (value < 0 || value > 2) value = 0;
    SendMessage(control, BM_SETCHECK, static_cast<WPARAM>(value), 0);
  }
}

void DDX_Control(CDataExchange* exchange, int id, CWnd& control) {
  if (control.m_hWnd) return;
  if (!control.SubclassWindow(exchange->PrepareCtrl(id))) AfxThrowNotSupportedException();
}

// ---- Limits ------------------------------------------------------------------------------------

void DDV_MaxChars(CDataExchange* exchange, const CString& value, int count) {
  if (exchange->m_bSaveAndValidate) {
    if (value.GetLength() > count) refuse(exchange, textSize, {std::to_string(count)});
  } else if (exchange->m_hWndLastControl && exchange->m_bEditLastControl) {
    // A combo box doesn't know the edit's message, nor an edit the combo box's.
    const HWND control = exchange->m_hWndLastControl;
    SendMessage(control, EM_LIMITTEXT, static_cast<WPARAM>(count), 0);
    SendMessage(control, CB_LIMITTEXT, static_cast<WPARAM>(count), 0);
  }
}
void DDV_MinMaxInt(CDataExchange* exchange, int value, int minimum, int maximum) {
  checkRange(exchange, value, minimum, maximum);
}
