/*
 * Passes the shell's requests on to the active frame. A false answer from EndWork means not yet:
 * the frame has begun to stop its work and goes on by itself when that has ended. Transfers run
 * apart from the frame, so confirmEndOfTransfers deals with them separately.
 */
#include "suite/sitedrop/window/web_space_document.h"

#include "suite/sitedrop/journal/transfer_journal.h"
#include "suite/sitedrop/resource.h"
#include "suite/sitedrop/transfer/transfer_thread.h"
#include "suite/sitedrop/window/web_space_frame.h"

IMPLEMENT_DYNCREATE(CFTPBaseDoc, CBaseDocument)

bool confirmEndOfTransfers() {
  if (CTransferThread::CountRunning() < 1) return true;
  const CString question(MAKEINTRESOURCE(IDS_TRANSFER_RUNS));
  if (EMessageBox(AfxGetMainWnd(), question, "Discontinue Transfers", MB_YESNO | MB_ICONQUESTION) !=
      IDYES)
    return false;
  // Stopped first, then the journals go, so that the next window doesn't offer to resume what was
  // given up here.
  CTransferThread::StopAll();
  CTransferJournal::DeleteAll();
  return true;
}

CFTPBaseDoc::CFTPBaseDoc() { m_strHelpFile = "Webspace.hlp"; }

bool CFTPBaseDoc::EndWork() {
  auto* const frame = dynamic_cast<CChildFrame*>(GetActiveFrame());
  // Without a WebSpace frame there is no work that could hold the shell up.
  return !frame || frame->EndWork(TRUE);
}

BOOL CFTPBaseDoc::CanDisconnectFromNetwork() { return confirmEndOfTransfers(); }

BOOL CFTPBaseDoc::StopCurrentNetActivity() {
  if (auto* const frame = dynamic_cast<CChildFrame*>(GetActiveFrame())) frame->EndWork(FALSE);
  return TRUE;
}

// Both sides show what belongs to the person who goes.
void CFTPBaseDoc::LoadNewProfile(const char*) {
  if (CFrameWnd* const frame = GetActiveFrame()) frame->SendMessage(WM_CLOSE);
}

void CFTPBaseDoc::ConnectionTerminated() { PrepareToWorkOffline(); }

BOOL CFTPBaseDoc::PrepareToWorkOffline() {
  StopCurrentNetActivity();
  // The work is told to stop before the close is posted; if some of it still runs by then, the
  // frame's OnClose waits for it.
  if (CFrameWnd* const frame = GetActiveFrame()) frame->PostMessage(WM_CLOSE);
  return TRUE;
}
