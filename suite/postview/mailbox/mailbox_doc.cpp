/*
 * Forwards the shell's calls to the mailbox frame, which is looked up again for each call. Without
 * such a frame the document may close and the other calls do nothing. Closing is the delicate
 * path, because the frame's CanClose may ask the person and does its cleaning up before it agrees.
 */
#include "suite/postview/mailbox/mailbox_doc.h"

#include "suite/postview/mailbox/mailbox_frame.h"
#include "suite/postview/resource.h"
#include "suite/postview/widgets/app_message_box.h"

IMPLEMENT_DYNAMIC(CMailBaseDocument, CBaseDocument)
IMPLEMENT_DYNCREATE(CMailboxDoc, CMailBaseDocument)
IMPLEMENT_DYNCREATE(CMailboxView, CBaseView)

BEGIN_MESSAGE_MAP(CMailboxDoc, CMailBaseDocument)
ON_COMMAND(ID_FILE_SAVE_AS, &CMailboxDoc::OnSaveAs)
ON_UPDATE_COMMAND_UI(ID_FILE_SAVE_AS, &CMailboxDoc::OnUpdateSaveAs)
END_MESSAGE_MAP()

CMailboxFrame* CMailboxDoc::GetMailboxFrame() {
  // Gives null also when the active frame is of another class.
  return dynamic_cast<CMailboxFrame*>(GetActiveFrame());
}

void CMailboxDoc::OnCloseDocument() {
  CMailboxFrame* const frame = GetMailboxFrame();
  if (!frame || frame->CanClose()) CMailBaseDocument::OnCloseDocument();
}

bool CMailboxDoc::CloseIfAllowed() {
  CMailboxFrame* const frame = GetMailboxFrame();
  if (!frame) return true;
  if (!frame->CanClose()) return false;
  // CanClose has already asked and cleaned up. ForceClose sets a flag that makes the CanClose of
  // the following WM_CLOSE agree at once, so the question does not come twice.
  frame->ForceClose();
  return true;
}

void CMailboxDoc::LoadNewProfile(const char*) {
  // The ordinary way to close, which the person can still refuse.
  if (CMailboxFrame* const frame = GetMailboxFrame()) frame->SendMessage(WM_CLOSE);
}

void CMailboxDoc::ConnectionEstablished() {
  if (CMailboxFrame* const frame = GetMailboxFrame()) frame->StartPendingTransfer();
}

void CMailboxDoc::OnSettingsChanged() {
  if (CMailboxFrame* const frame = GetMailboxFrame()) frame->RefreshPreview();
}

void CMailboxDoc::AskNothing() {
  if (CMailboxFrame* const frame = GetMailboxFrame()) frame->AskNothing();
}

void CMailboxDoc::OnSaveAs() {
  if (CMailboxFrame* const frame = GetMailboxFrame()) frame->SaveSelectedMessage();
}
void CMailboxDoc::OnUpdateSaveAs(CCmdUI* item) {
  if (CMailboxFrame* const frame = GetMailboxFrame()) frame->OnUpdateSaveAs(item);
}

void CMailboxView::OnInitialUpdate() {
  CBaseView::OnInitialUpdate();
  GetDocument()->SetTitle(LoadResourceString(IDS_MAILBOX_NAME));
}
