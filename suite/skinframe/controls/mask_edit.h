// Telephone numbers and other entries that follow a mask, such as "(###) ###-####".
#pragma once

#include "platform/windows/toolkit/toolkit.h"

class EXPORTED CMaskEdit : public SECMaskEdit {
 public:
  using SECMaskEdit::SetMask;
  // Keeps what was entered. `showEmptyAsIs`: an empty field stays as it is, else it shows nothing.
  BOOL SetMask(const char* mask, BOOL showEmptyAsIs);

  void UpdateDisplay() override;

 private:
  BOOL m_bShowEmpty = TRUE;
};

EXPORTED void DDX_MaskEdit(CDataExchange* exchange, UINT id, CMaskEdit& control, CString& value);
EXPORTED void DDX_MaskEdit(CDataExchange* exchange, CMaskEdit& control, CString& value,
                           CString& data);

// The number as "(###) ###-####"; empty without a number or a parent.
EXPORTED CString GetFormattedPhoneNumber(HWND parent, CString& number);
