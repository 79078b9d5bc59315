// The dialog that both measurements of dialogs open: fifteen rows of four controls.
#pragma once

#include "platform/windows/windows.h"

// Builds the dialog's template in memory. The columns table gives each row a label, an edit field,
// a checkbox and a button, and the loops turn it into items placed by row and column.
inline constexpr int rows = 15;

inline platform::DialogTemplate sixtyControls() {
  platform::DialogTemplate dialog;
  dialog.style = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_SETFONT;
  dialog.caption = "Sixty";
  dialog.fontName = "MS Sans Serif";
  dialog.fontSize = 8;
  dialog.width = 320;
  // 250 in all: the last row starts at 5 + 14 * 16 = 229 and ends at 243.
  dialog.height = rows * 16 + 10;
  constexpr struct {
    const char* kind;
    const char* text;
    DWORD style;
  } columns[] = {{"Static", "Name:", SS_LEFT},
                 {"Edit", "Quorvanta", ES_AUTOHSCROLL | WS_BORDER | WS_TABSTOP},
                 {"Button", "Remember", BS_AUTOCHECKBOX | WS_TABSTOP},
                 {"Button", "Change...", BS_PUSHBUTTON | WS_TABSTOP}};
  for (int row = 0; row < rows; ++row)
    for (int column = 0; column < 4; ++column) {
      platform::DialogItem item;
      item.className = columns[column].kind;
      item.text = columns[column].text;
      item.style = columns[column].style | WS_CHILD | WS_VISIBLE;
      // Ids run from 100 to 159: row 14, column 3 is 100 + 56 + 3.
      item.id = 100 + row * 4 + column;
      item.x = 5 + column * 78;
      item.y = 5 + row * 16;
      item.width = 74;
      item.height = 14;
      dialog.items.push_back(item);
    }
  return dialog;
}
