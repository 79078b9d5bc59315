// How the members of a dialog's object get into its controls and back. DoDataExchange calls a DDX_
// function for each member and DDV_ functions for its limits, directly behind it. A value that
// can't be taken is reported to the person, and the exchange ends there.
#pragma once

#include "platform/classlib/string.h"
#include "platform/kernel/types.h"

class CWnd;

class CDataExchange {
 public:
  CDataExchange(CWnd* dialog, BOOL saveAndValidate)
      : m_bSaveAndValidate(saveAndValidate), m_pDlgWnd(dialog) {}

  HWND PrepareCtrl(int id);  // throws when there is no such control
  HWND PrepareEditCtrl(int id);
  // Puts the focus into the last control and ends the exchange.
  [[noreturn]] void Fail();

  BOOL m_bSaveAndValidate;  // FALSE: from the members to the controls
  CWnd* m_pDlgWnd;
  HWND m_hWndLastControl;
  BOOL m_bEditLastControl = FALSE;
};

void DDX_Text(CDataExchange* exchange, int id, CString& value);
void DDX_Text(CDataExchange* exchange, int id, LPSTR value, int size);
void DDX_Text(CDataExchange* exchange, int id, BYTE& value);
void DDX_Text(CDataExchange* exchange, int id, SHORT& value);
void DDX_Text(CDataExchange* exchange, int id, int& value);
void DDX_Text(CDataExchange* exchange, int id, UINT& value);
void DDX_Text(CDataExchange* exchange, int id, float& value);
void DDX_Text(CDataExchange* exchange, int id, double& value);
void DDX_Check(CDataExchange* exchange, int id, int& value);
// Attaches the object to the control the first time.
void DDX_Control(CDataExchange* exchange, int id, CWnd& control);

// In an edit or combo box the limit also holds while typing.
void DDV_MaxChars(CDataExchange* exchange, const CString& value, int count);
void DDV_MinMaxInt(CDataExchange* exchange, int value, int minimum, int maximum);
