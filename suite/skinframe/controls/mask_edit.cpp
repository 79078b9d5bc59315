#include "suite/skinframe/controls/mask_edit.h"

namespace {
constexpr const char* phoneMask = "(###) ###-####";
}

BOOL CMaskEdit::SetMask(const char* mask, BOOL showEmptyAsIs) {
  m_bShowEmpty = showEmptyAsIs;
  const CString data = GetData();
  const BOOL done = SetMask(mask);
  SetData(data, 0, 0, TRUE);
  return done;
}

void CMaskEdit::UpdateDisplay() {
  if (places_.empty()) return;
  if (!GetData().IsEmpty() || GetPromptChar() != ' ') {
    SetWindowText(GetDisplayText());
  } else if (!m_bShowEmpty) {
    SetWindowText("");
  }
  SetModify(TRUE);
  previousDisplay_ = GetDisplayText();
}

void DDX_MaskEdit(CDataExchange* exchange, UINT id, CMaskEdit& control, CString& value) {
  if (!exchange->m_bSaveAndValidate) control.SetData(value);
  DDX_Text(exchange, static_cast<int>(id), value);
  if (exchange->m_bSaveAndValidate) control.SetData(value);
}

void DDX_MaskEdit(CDataExchange* exchange, CMaskEdit& control, CString& value, CString& data) {
  DDX_MaskEdit(exchange, static_cast<SECMaskEdit&>(control), value, data);
}

CString GetFormattedPhoneNumber(HWND parent, CString& number) {
  if (!::IsWindow(parent) || number.IsEmpty()) return "";
  int id = 100;
  while (::GetDlgItem(parent, id)) ++id;
  const HWND edit = ::CreateWindow("EDIT", "", WS_CHILD, 0, 0, 0, 0, parent, HMENU(DWORD(id)),
                                   AfxGetInstanceHandle(), nullptr);
  if (!edit) return "";
  CMaskEdit control;  // destroys the window
  control.SubclassWindow(edit);
  control.SetMask(phoneMask, FALSE);
  control.SetData(number);
  return control.GetDisplayText();
}
