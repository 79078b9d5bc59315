// The suite's message boxes: the system's kinds in the theme's look, with a check box, a help
// button and buttons of the caller's choice.
#pragma once

#include "platform/windows/framework/framework.h"

// Added to the result when the check box was checked.
inline constexpr int messageBoxChecked = 0x100;

struct EMSGBOXEXPARAMS {
  DWORD cbSize;  // of this record
  HWND hwndOwner;
  const char* lpszText;
  const char* lpszCaption;  // null: the program's name
  const char* lpszButtons;  // up to four labels, with commas between; null: those of the type
  const char* lpszCheck;    // null: no check box
  BOOL bChecked;
  UINT uType;            // MB_*
  HINSTANCE hInstance;   // of the icon
  const char* lpszIcon;  // a resource's number or an icon; null: that of the type
  const char* lpszHelpFile;
  DWORD dwHelpID;
};

// The pressed button's IDOK … IDHELP. IDCANCEL when there was none, 0 for a record of another size.
EXPORTED int EMessageBoxEx(EMSGBOXEXPARAMS* parameters);
EXPORTED int EMessageBox(CWnd* parent, const char* text, const char* caption, UINT type = MB_OK,
                         const char* checkText = nullptr, BOOL checked = FALSE,
                         const char* buttons = nullptr);
// These find owner and help file from the window at work. A help number of -1 stands for the
// text's.
EXPORTED int EMessageBox(const char* text, UINT type = MB_OK, UINT helpId = 0,
                         const char* helpFile = nullptr);
EXPORTED int EMessageBox(const char* text, const char* caption, UINT type, UINT helpId = 0,
                         const char* helpFile = nullptr);
EXPORTED int EMessageBox(UINT textId, UINT type = MB_OK, UINT helpId = 0,
                         const char* helpFile = nullptr);

// Says what needs no answer. The person can go on in the window behind it.
EXPORTED int ENotice(const char* text, const char* caption, const char* checkText = nullptr);
// Presses its first button itself after so many seconds. One at a time.
EXPORTED void ETimedMessageBox(HWND owner, const char* text, const char* caption, DWORD seconds,
                               UINT type = 0);
// Whether the user wants to leave a setup that isn't complete.
EXPORTED BOOL ExitMessageBox(CWnd* parent, const char* appName);
// Whether to restart the system now.
EXPORTED BOOL RestartMessage(CWnd* parent, const char* caption, const char* appName,
                             BOOL mustRestart);
