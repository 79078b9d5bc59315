// Numbers of the pictures in tool bars and lists. Displays with few colours have their own.
#pragma once

#include "suite/pathkit/resource_util.h"
#include "suite/postview/resource.h"

inline UINT PictureFor(UINT usual, UINT fewColors) {
  return CResourceManagerBase::IsLowColorResolution() ? fewColors : usual;
}

inline UINT GetMailboxButtonsBitmapID() {
  return PictureFor(IDB_MAILBOX_TOOLS, IDB_LOW_MAILBOX_TOOLS);
}
inline UINT GetMailboxButtonsDisabledBitmapID() {
  return PictureFor(IDB_MAILBOX_TOOLS_DISABLED, IDB_LOW_MAILBOX_TOOLS_DISABLED);
}
inline UINT GetMailboxButtonsHotBitmapID() {
  return PictureFor(IDB_MAILBOX_TOOLS_HOT, IDB_LOW_MAILBOX_TOOLS_HOT);
}
inline UINT GetMailboxSmallButtonsBitmapID() {
  return PictureFor(IDB_MAILBOX_TOOLS_SMALL, IDB_LOW_MAILBOX_TOOLS_SMALL);
}
inline UINT GetMailboxSmallButtonsDisabledBitmapID() {
  return PictureFor(IDB_MAILBOX_TOOLS_SMALL_DISABLED, IDB_LOW_MAILBOX_TOOLS_SMALL_DISABLED);
}
inline UINT GetMailboxSmallButtonsHotBitmapID() {
  return PictureFor(IDB_MAILBOX_TOOLS_SMALL_HOT, IDB_LOW_MAILBOX_TOOLS_SMALL_HOT);
}
inline UINT GetReadButtonsBitmapID() { return PictureFor(IDB_READ_TOOLS, IDB_LOW_READ_TOOLS); }
inline UINT GetReadButtonsDisabledBitmapID() {
  return PictureFor(IDB_READ_TOOLS_DISABLED, IDB_LOW_READ_TOOLS_DISABLED);
}
inline UINT GetReadButtonsHotBitmapID() {
  return PictureFor(IDB_READ_TOOLS_HOT, IDB_LOW_READ_TOOLS_HOT);
}
inline UINT GetReadSmallButtonsBitmapID() {
  return PictureFor(IDB_READ_TOOLS_SMALL, IDB_LOW_READ_TOOLS_SMALL);
}
inline UINT GetReadSmallButtonsDisabledBitmapID() {
  return PictureFor(IDB_READ_TOOLS_SMALL_DISABLED, IDB_LOW_READ_TOOLS_SMALL_DISABLED);
}
inline UINT GetReadSmallButtonsHotBitmapID() {
  return PictureFor(IDB_READ_TOOLS_SMALL_HOT, IDB_LOW_READ_TOOLS_SMALL_HOT);
}
inline UINT GetWriteButtonsBitmapID() { return PictureFor(IDB_WRITE_TOOLS, IDB_LOW_WRITE_TOOLS); }
inline UINT GetWriteButtonsDisabledBitmapID() {
  return PictureFor(IDB_WRITE_TOOLS_DISABLED, IDB_LOW_WRITE_TOOLS_DISABLED);
}
inline UINT GetWriteButtonsHotBitmapID() {
  return PictureFor(IDB_WRITE_TOOLS_HOT, IDB_LOW_WRITE_TOOLS_HOT);
}
inline UINT GetWriteSmallButtonsBitmapID() {
  return PictureFor(IDB_WRITE_TOOLS_SMALL, IDB_LOW_WRITE_TOOLS_SMALL);
}
inline UINT GetWriteSmallButtonsDisabledBitmapID() {
  return PictureFor(IDB_WRITE_TOOLS_SMALL_DISABLED, IDB_LOW_WRITE_TOOLS_SMALL_DISABLED);
}
inline UINT GetWriteSmallButtonsHotBitmapID() {
  return PictureFor(IDB_WRITE_TOOLS_SMALL_HOT, IDB_LOW_WRITE_TOOLS_SMALL_HOT);
}
inline UINT GetMainToolBarFirstBitmapID() {
  return PictureFor(IDB_MAIN_TOOLS_HOT, IDB_LOW_MAIN_TOOLS_HOT);
}
inline UINT GetMainToolBarSecondBitmapID() {
  return PictureFor(IDB_MAIN_TOOLS, IDB_LOW_MAIN_TOOLS);
}
inline UINT GetMainToolBarThirdBitmapID() {
  return PictureFor(IDB_MAIN_TOOLS_DISABLED, IDB_LOW_MAIN_TOOLS_DISABLED);
}
inline UINT GetMainToolBarSmallFirstBitmapID() {
  return PictureFor(IDB_MAIN_TOOLS_SMALL_HOT, IDB_LOW_MAIN_TOOLS_SMALL_HOT);
}
inline UINT GetMainToolBarSmallSecondBitmapID() {
  return PictureFor(IDB_MAIN_TOOLS_SMALL, IDB_LOW_MAIN_TOOLS_SMALL);
}
inline UINT GetMainToolBarSmallThirdBitmapID() {
  return PictureFor(IDB_MAIN_TOOLS_SMALL_DISABLED, IDB_LOW_MAIN_TOOLS_SMALL_DISABLED);
}
inline UINT GetAttachmentIconsBitmapID() {
  return PictureFor(IDB_ATTACHMENTS, IDB_LOW_ATTACHMENTS);
}
inline UINT GetFilterStateIconsBitmapID() {
  return PictureFor(IDB_FILTER_STATES, IDB_LOW_FILTER_STATES);
}
inline UINT GetFolderIconsBitmapID() { return PictureFor(IDB_FOLDERS, IDB_LOW_FOLDERS); }
inline UINT GetMessageIconsBitmapID() { return PictureFor(IDB_MESSAGES, IDB_LOW_MESSAGES); }
inline UINT GetMessageStateIconsBitmapID() {
  return PictureFor(IDB_MESSAGE_STATES, IDB_LOW_MESSAGE_STATES);
}
