// Dialogs from templates, the keyboard rules inside them, and message boxes.
#pragma once

#include "platform/kernel/modules/resources.h"
#include "platform/messages/messages.h"
#include "platform/windows/painting/gdi.h"

using DLGPROC = INT_PTR (*)(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam);
using LPCDLGTEMPLATE = const platform::DialogTemplate*;

// Modeless: returns with the dialog open, or null if it could not be made. The caller's message
// loop has to pass messages to IsDialogMessage for the keyboard rules to work.
HWND CreateDialogIndirectParam(HINSTANCE module, LPCDLGTEMPLATE dialogTemplate, HWND parent,
                               DLGPROC procedure, LPARAM parameter);
// Returns after the dialog has closed, or -1 if the template is missing or the dialog could not be
// made.
INT_PTR DialogBoxParam(HINSTANCE module, LPCSTR name, HWND parent, DLGPROC procedure,
                       LPARAM parameter);
INT_PTR DialogBoxIndirectParam(HINSTANCE module, LPCDLGTEMPLATE dialogTemplate, HWND parent,
                               DLGPROC procedure, LPARAM parameter);
inline INT_PTR DialogBoxIndirect(HINSTANCE module, LPCDLGTEMPLATE dialogTemplate, HWND parent,
                                 DLGPROC procedure) {
  // The procedure gets 0 as the lParam of WM_INITDIALOG.
  return DialogBoxIndirectParam(module, dialogTemplate, parent, procedure, 0);
}
BOOL EndDialog(HWND dialog, INT_PTR result);
// Call it before translating and dispatching, and do both just when it returns FALSE.
BOOL IsDialogMessage(HWND dialog, MSG* message);
LRESULT DefDlgProc(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam);

BOOL SetDlgItemText(HWND dialog, int id, LPCSTR text);
UINT GetDlgItemText(HWND dialog, int id, LPSTR text, int size);
BOOL SetDlgItemInt(HWND dialog, int id, UINT value, BOOL isSigned);
// `translated` may be null; the result is then 0 for a failure as well as for the number 0.
UINT GetDlgItemInt(HWND dialog, int id, BOOL* translated, BOOL isSigned);
LRESULT SendDlgItemMessage(HWND dialog, int id, UINT message, WPARAM wParam, LPARAM lParam);
BOOL CheckDlgButton(HWND dialog, int id, UINT state);
UINT IsDlgButtonChecked(HWND dialog, int id);
BOOL CheckRadioButton(HWND dialog, int first, int last, int checked);
// Goes round at the ends. A null control asks for the first tab stop, or the last if `previous`;
// if there is no tab stop, the control passed in comes back.
HWND GetNextDlgTabItem(HWND dialog, HWND control, BOOL previous);
// Moves as the arrow keys do, within the controls from one WS_GROUP to the next, whether or not
// they are tab stops.
HWND GetNextDlgGroupItem(HWND dialog, HWND control, BOOL previous);
BOOL MapDialogRect(HWND dialog, RECT* area);

// Extra bytes of a dialog, each as wide as a pointer.
inline constexpr int DWLP_MSGRESULT = 0;
// With results and pointers of eight bytes the offsets are 0, 8 and 16, and the user's value ends
// at 24, well inside DLGWINDOWEXTRA.
inline constexpr int DWLP_DLGPROC = sizeof(LRESULT);
inline constexpr int DWLP_USER = DWLP_DLGPROC + sizeof(void*);
// The creation of a dialog widens a window's extra bytes to at least this, so the offsets above
// are valid for template classes too.
inline constexpr int DLGWINDOWEXTRA = 48;

// These bits lie in the low half of the style word, where each window class has its own meanings,
// so test them on a dialog's style and never on a control's.
inline constexpr DWORD DS_ABSALIGN = 0x1;
inline constexpr DWORD DS_SYSMODAL = 0x2;
inline constexpr DWORD DS_3DLOOK = 0x4;
inline constexpr DWORD DS_FIXEDSYS = 0x8;
inline constexpr DWORD DS_NOFAILCREATE = 0x10;
inline constexpr DWORD DS_LOCALEDIT = 0x20;
inline constexpr DWORD DS_SETFONT = 0x40;
inline constexpr DWORD DS_MODALFRAME = 0x80;
inline constexpr DWORD DS_NOIDLEMSG = 0x100;
inline constexpr DWORD DS_SETFOREGROUND = 0x200;
inline constexpr DWORD DS_CONTROL = 0x400;
inline constexpr DWORD DS_CENTER = 0x800;
inline constexpr DWORD DS_CENTERMOUSE = 0x1000;
inline constexpr DWORD DS_CONTEXTHELP = 0x2000;
// Numbers from 0x400 up are private to a window class, so send these to dialogs alone.
inline constexpr UINT DM_GETDEFID = 0x400;
inline constexpr UINT DM_SETDEFID = 0x401;
inline constexpr UINT DM_REPOSITION = 0x402;
// Stands in the high word of the answer to DM_GETDEFID when the low word is a real id; without it,
// the Enter key falls back to IDOK.
inline constexpr WORD DC_HASDEFID = 0x534B;
// Bits of the answer to WM_GETDLGCODE: the WANT ones keep keys from the dialog, the others tell
// what kind of control it is.
inline constexpr LRESULT DLGC_WANTARROWS = 0x1;
inline constexpr LRESULT DLGC_WANTTAB = 0x2;
inline constexpr LRESULT DLGC_WANTALLKEYS = 0x4;
// The same bit as DLGC_WANTALLKEYS: a control that is asked about one message sets it to claim
// just that one.
inline constexpr LRESULT DLGC_WANTMESSAGE = 0x4;
inline constexpr LRESULT DLGC_HASSETSEL = 0x8;
inline constexpr LRESULT DLGC_DEFPUSHBUTTON = 0x10;
// A push button that is not the default at the moment. Enter presses a focused button with either
// of the two bits.
inline constexpr LRESULT DLGC_UNDEFPUSHBUTTON = 0x20;
inline constexpr LRESULT DLGC_RADIOBUTTON = 0x40;
inline constexpr LRESULT DLGC_WANTCHARS = 0x80;
// Together with DLGC_BUTTON it marks a control that has a mnemonic but cannot be pressed, so the
// letter leads on to the next control.
inline constexpr LRESULT DLGC_STATIC = 0x100;
inline constexpr LRESULT DLGC_BUTTON = 0x2000;

// These are control ids and results at once: a message box ends with the id of the pressed button.
// Enter falls back to IDOK, and Escape sends IDCANCEL.
enum DialogButton : int {
  IDOK = 1,
  IDCANCEL = 2,
  IDABORT = 3,
  IDRETRY = 4,
  IDIGNORE = 5,
  IDYES = 6,
  IDNO = 7,
  IDCLOSE = 8,
  IDHELP = 9,
};

// The sets of buttons are numbers under MB_TYPEMASK and not flags: 0x3 is a set of its own, not
// 0x1 with 0x2. Mask first, then compare.
inline constexpr UINT MB_OK = 0x0;
inline constexpr UINT MB_OKCANCEL = 0x1;
inline constexpr UINT MB_ABORTRETRYIGNORE = 0x2;
inline constexpr UINT MB_YESNOCANCEL = 0x3;
inline constexpr UINT MB_YESNO = 0x4;
inline constexpr UINT MB_RETRYCANCEL = 0x5;
// Icons are numbers too, under MB_ICONMASK: 0x30 contains the bits of 0x10 and 0x20, so testing
// single bits would confuse them.
inline constexpr UINT MB_ICONHAND = 0x10;
inline constexpr UINT MB_ICONSTOP = 0x10;
inline constexpr UINT MB_ICONERROR = 0x10;
inline constexpr UINT MB_ICONQUESTION = 0x20;
inline constexpr UINT MB_ICONEXCLAMATION = 0x30;
inline constexpr UINT MB_ICONWARNING = 0x30;
inline constexpr UINT MB_ICONASTERISK = 0x40;
inline constexpr UINT MB_ICONINFORMATION = 0x40;
// The position of the default button, counted from 0 in bits 8 to 11. No constant is needed for
// the first.
inline constexpr UINT MB_DEFBUTTON2 = 0x100;
inline constexpr UINT MB_DEFBUTTON3 = 0x200;
inline constexpr UINT MB_SYSTEMMODAL = 0x1000;
inline constexpr UINT MB_TASKMODAL = 0x2000;
inline constexpr UINT MB_HELP = 0x4000;
inline constexpr UINT MB_SETFOREGROUND = 0x10000;
inline constexpr UINT MB_TOPMOST = 0x40000;
inline constexpr UINT MB_RIGHT = 0x80000;
inline constexpr UINT MB_TYPEMASK = 0xF;
inline constexpr UINT MB_ICONMASK = 0xF0;
inline constexpr UINT MB_DEFMASK = 0xF00;

struct HELPINFO {
  UINT cbSize;
  int iContextType;
  int iCtrlId;
  HANDLE hItemHandle;
  DWORD_PTR dwContextId;
  POINT MousePos;
};
inline constexpr int HELPINFO_WINDOW = 1;
using MSGBOXCALLBACK = void (*)(HELPINFO* help);
// `hInstance` is the module that text, caption and icon are loaded from where they are resource
// names or numbers.
struct MSGBOXPARAMS {
  UINT cbSize;
  HWND hwndOwner;
  HINSTANCE hInstance;
  LPCSTR lpszText;     // or a string's number
  LPCSTR lpszCaption;  // null: "Error"
  DWORD dwStyle;
  LPCSTR lpszIcon;
  DWORD_PTR dwContextHelpId;
  // If set, it gets the request for help in place of a WM_HELP to the owner.
  MSGBOXCALLBACK lpfnMsgBoxCallback;
  DWORD dwLanguageId;
};
// Returns the id of the button that closed the box, or 0 if it could not be opened.
int MessageBox(HWND owner, LPCSTR text, LPCSTR caption, UINT type);
