/*
 * Ties a message being written to its window. It holds the message's numbers and leaves each
 * question about closing to the frame, which knows what is unsaved; without a writing frame,
 * closing is allowed.
 */
#include "suite/postview/message/mail_write_doc.h"

#include "suite/postview/message/mail_write_frame.h"

IMPLEMENT_DYNCREATE(CMailWriteDoc, CMailBaseDocument)

void CMailWriteDoc::SetMessage(DWORD folder, DWORD message, BOOL temporary, BOOL focusHeader) {
  Rebind(folder, message);
  m_bTemporary = temporary;
  m_bFocusHeader = focusHeader;
}

void CMailWriteDoc::Rebind(DWORD folder, DWORD message) {
  m_dwFolderID = folder;
  m_dwMessageID = message;
}

CMailWriteFrame* CMailWriteDoc::GetFrame() {
  return dynamic_cast<CMailWriteFrame*>(GetActiveFrame());
}

BOOL CMailWriteDoc::CanCloseFrame(CFrameWnd*) {
  CMailWriteFrame* const frame = GetFrame();
  // Asks only, whereas CloseIfAllowed also closes the window.
  return !frame || frame->MayClose();
}

bool CMailWriteDoc::CloseIfAllowed() {
  CMailWriteFrame* const frame = GetFrame();
  // False keeps the profile or the program from being left.
  return !frame || frame->CloseFrame();
}

// The numbers mean other messages in the next mailbox, so what was written is kept in this one.
void CMailWriteDoc::LoadNewProfile(const char*) {
  if (CMailWriteFrame* const frame = GetFrame()) frame->LeaveProfile();
}
