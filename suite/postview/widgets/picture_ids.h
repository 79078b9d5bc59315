// Numbers of the pictures in tool bars and lists. Displays with few colours have their own.
#pragma once

#include "suite/pathkit/resource_util.h"
#include "suite/postview/resource.h"

// Chooses between two resource numbers, the usual picture and the one for displays with few
// colours. The functions below each name one such pair and pass it through here, so the test for
// colours stands in one place. They return only numbers and load nothing; the display is asked
// about at every call. A new picture needs both resources, or one kind of display is left without
// it.
inline UINT pictureFor(UINT usual, UINT fewColors) {
  return CResourceManagerBase::IsLowColorResolution() ? fewColors : usual;
}

// Each set for a tool bar has a normal, a disabled and a hot strip. They are listed here in that
// order, while TToolPictures holds normal, hot, disabled, so take care when filling it by
// position.
inline UINT GetMailboxButtonsBitmapID() {
  return pictureFor(IDB_MAILBOX_TOOLS, IDB_LOW_MAILBOX_TOOLS);
}
inline UINT GetMailboxButtonsDisabledBitmapID() {
  return pictureFor(IDB_MAILBOX_TOOLS_DISABLED, IDB_LOW_MAILBOX_TOOLS_DISABLED);
}
inline UINT GetMailboxButtonsHotBitmapID() {
  return pictureFor(IDB_MAILBOX_TOOLS_HOT, IDB_LOW_MAILBOX_TOOLS_HOT);
}
// Small pictures are strips of their own, not scaled from the large ones.
inline UINT GetMailboxSmallButtonsBitmapID() {
  return pictureFor(IDB_MAILBOX_TOOLS_SMALL, IDB_LOW_MAILBOX_TOOLS_SMALL);
}
inline UINT GetMailboxSmallButtonsDisabledBitmapID() {
  return pictureFor(IDB_MAILBOX_TOOLS_SMALL_DISABLED, IDB_LOW_MAILBOX_TOOLS_SMALL_DISABLED);
}
inline UINT GetMailboxSmallButtonsHotBitmapID() {
  return pictureFor(IDB_MAILBOX_TOOLS_SMALL_HOT, IDB_LOW_MAILBOX_TOOLS_SMALL_HOT);
}
inline UINT GetReadButtonsBitmapID() { return pictureFor(IDB_READ_TOOLS, IDB_LOW_READ_TOOLS); }
inline UINT GetReadButtonsDisabledBitmapID() {
  return pictureFor(IDB_READ_TOOLS_DISABLED, IDB_LOW_READ_TOOLS_DISABLED);
}
inline UINT GetReadButtonsHotBitmapID() {
  return pictureFor(IDB_READ_TOOLS_HOT, IDB_LOW_READ_TOOLS_HOT);
}
inline UINT GetReadSmallButtonsBitmapID() {
  return pictureFor(IDB_READ_TOOLS_SMALL, IDB_LOW_READ_TOOLS_SMALL);
}
inline UINT GetReadSmallButtonsDisabledBitmapID() {
  return pictureFor(IDB_READ_TOOLS_SMALL_DISABLED, IDB_LOW_READ_TOOLS_SMALL_DISABLED);
}
inline UINT GetReadSmallButtonsHotBitmapID() {
  return pictureFor(IDB_READ_TOOLS_SMALL_HOT, IDB_LOW_READ_TOOLS_SMALL_HOT);
}
inline UINT GetWriteButtonsBitmapID() { return pictureFor(IDB_WRITE_TOOLS, IDB_LOW_WRITE_TOOLS); }
inline UINT GetWriteButtonsDisabledBitmapID() {
  return pictureFor(IDB_WRITE_TOOLS_DISABLED, IDB_LOW_WRITE_TOOLS_DISABLED);
}
inline UINT GetWriteButtonsHotBitmapID() {
  return pictureFor(IDB_WRITE_TOOLS_HOT, IDB_LOW_WRITE_TOOLS_HOT);
}
inline UINT GetWriteSmallButtonsBitmapID() {
  return pictureFor(IDB_WRITE_TOOLS_SMALL, IDB_LOW_WRITE_TOOLS_SMALL);
}
inline UINT GetWriteSmallButtonsDisabledBitmapID() {
  return pictureFor(IDB_WRITE_TOOLS_SMALL_DISABLED, IDB_LOW_WRITE_TOOLS_SMALL_DISABLED);
}
inline UINT GetWriteSmallButtonsHotBitmapID() {
  return pictureFor(IDB_WRITE_TOOLS_SMALL_HOT, IDB_LOW_WRITE_TOOLS_SMALL_HOT);
}
// First, second and third stand for hot, normal and disabled here, so the first is not the normal
// strip.
inline UINT GetMainToolBarFirstBitmapID() {
  return pictureFor(IDB_MAIN_TOOLS_HOT, IDB_LOW_MAIN_TOOLS_HOT);
}
inline UINT GetMainToolBarSecondBitmapID() {
  return pictureFor(IDB_MAIN_TOOLS, IDB_LOW_MAIN_TOOLS);
}
inline UINT GetMainToolBarThirdBitmapID() {
  return pictureFor(IDB_MAIN_TOOLS_DISABLED, IDB_LOW_MAIN_TOOLS_DISABLED);
}
// The same order as for the large strips: hot, normal, disabled.
inline UINT GetMainToolBarSmallFirstBitmapID() {
  return pictureFor(IDB_MAIN_TOOLS_SMALL_HOT, IDB_LOW_MAIN_TOOLS_SMALL_HOT);
}
inline UINT GetMainToolBarSmallSecondBitmapID() {
  return pictureFor(IDB_MAIN_TOOLS_SMALL, IDB_LOW_MAIN_TOOLS_SMALL);
}
inline UINT GetMainToolBarSmallThirdBitmapID() {
  return pictureFor(IDB_MAIN_TOOLS_SMALL_DISABLED, IDB_LOW_MAIN_TOOLS_SMALL_DISABLED);
}
// From here on each picture number stands alone, without hot, disabled or small variants.
inline UINT GetAttachmentIconsBitmapID() {
  return pictureFor(IDB_ATTACHMENTS, IDB_LOW_ATTACHMENTS);
}
inline UINT GetFilterStateIconsBitmapID() {
  return pictureFor(IDB_FILTER_STATES, IDB_LOW_FILTER_STATES);
}
inline UINT GetFolderIconsBitmapID() { return pictureFor(IDB_FOLDERS, IDB_LOW_FOLDERS); }
inline UINT GetMessageIconsBitmapID() { return pictureFor(IDB_MESSAGES, IDB_LOW_MESSAGES); }
inline UINT GetMessageStateIconsBitmapID() {
  return pictureFor(IDB_MESSAGE_STATES, IDB_LOW_MESSAGE_STATES);
}
