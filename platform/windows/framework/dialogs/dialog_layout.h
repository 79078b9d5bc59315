// Templates of dialogs that the layer lays out itself. Places are in dialog units.
#pragma once

#include "platform/kernel/modules/resources.h"
#include "platform/windows/manager/dialogs/dialogs.h"

namespace platform {

inline DialogItem controlAt(RECT place, const char* className, int id, const char* text,
                            DWORD style) {
  DialogItem item;
  // What has a border lies sunken in the dialog.
  item.style = (style & ~WS_BORDER) | WS_CHILD | WS_VISIBLE;
  item.exStyle = style & WS_BORDER ? WS_EX_CLIENTEDGE : 0;
  item.x = place.left;
  item.y = place.top;
  item.width = place.right - place.left;
  item.height = place.bottom - place.top;
  item.id = id;
  item.className = className;
  item.text = text;
  return item;
}

inline DialogTemplate dialogOf(SIZE size, const std::string& caption,
                               std::vector<DialogItem> items) {
  DialogTemplate dialog;
  dialog.style = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME | DS_SETFONT | DS_3DLOOK;
  dialog.width = size.cx;
  dialog.height = size.cy;
  dialog.caption = caption;
  dialog.fontName = "MS Sans Serif";
  dialog.fontSize = 8;
  dialog.items = std::move(items);
  return dialog;
}

}  // namespace platform
